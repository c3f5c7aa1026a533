#include "replay/states/DataStates.h"

#include "board/model/components/All.h"
#include "framework/util/TypeName.h"

#include <nlohmann/json.hpp>

using Json = nlohmann::ordered_json;

namespace Tolvar {

using namespace Eliminate;

namespace {

using StripRecordTypes =
    ZelFramework::TypeList<CellCfg, Widget, Top, Mid, Bottom, BottomCollection, BirdExitComp, SlideEnterComp,
                           SlideExitComp, Board, EliminateCellData, DelayEliminateGrid, ShufflingBoard,
                           DelayConvertToOtherCell, LockAndDelayEliminate, IsNeedEliminateAfterSwap, IsTriPropByInput,
                           DelaySkillTrigger, FlyFlyingData, FlyCfgData, HintMgr, BeFlySelectedData,
                           DelayProcessDirSkill, DelayProcessNonDirSkill, RainbowCfgData, RainbowSelectTargetData,
                           BeRainbowSelected, ThrowCellData, CombineCell, BombWaveDatas, DivingHelmetCtrl, BigCell,
                           BigCellRef, DelayEliminateCell, CollectorMgr, CollectorQue, CollectorRef, LogicView,
                           ClickAnimEffectComp, RewardMgr, WinStreakReward>;

// ---- The fields of any plain struct

struct AnyField {
    template <class T>
    operator T() const;
};
template <class T, class... Fields>
constexpr size_t CountFields() {
    if constexpr (requires { T{Fields()..., AnyField()}; }) {
        return CountFields<T, Fields..., AnyField>();
    } else {
        return sizeof...(Fields);
    }
}

template <class T>
Json Write(const T& pValue);

template <class... Fields>
Json List(const Fields&... pFields) {
    return Json::array({Write(pFields)...});
}

template <class T>
Json WriteFields(const T& pValue) {
    constexpr size_t count = CountFields<T>();
    if constexpr (count == 1) {
        const auto& [a] = pValue;
        return List(a);
    } else if constexpr (count == 2) {
        const auto& [a, b] = pValue;
        return List(a, b);
    } else if constexpr (count == 3) {
        const auto& [a, b, c] = pValue;
        return List(a, b, c);
    } else if constexpr (count == 4) {
        const auto& [a, b, c, d] = pValue;
        return List(a, b, c, d);
    } else if constexpr (count == 5) {
        const auto& [a, b, c, d, e] = pValue;
        return List(a, b, c, d, e);
    } else if constexpr (count == 6) {
        const auto& [a, b, c, d, e, f] = pValue;
        return List(a, b, c, d, e, f);
    } else if constexpr (count == 7) {
        const auto& [a, b, c, d, e, f, g] = pValue;
        return List(a, b, c, d, e, f, g);
    } else if constexpr (count == 8) {
        const auto& [a, b, c, d, e, f, g, h] = pValue;
        return List(a, b, c, d, e, f, g, h);
    } else {
        static_assert(count == 11);
        const auto& [a, b, c, d, e, f, g, h, i, j, k] = pValue;
        return List(a, b, c, d, e, f, g, h, i, j, k);
    }
}

template <class T>
Json Write(const T& pValue) {
    if constexpr (std::is_enum_v<T>) {
        return static_cast<int>(pValue);
    } else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
        return pValue;
    } else if constexpr (std::is_same_v<T, HMath::HInt>) {
        return pValue.ScaleValue();
    } else if constexpr (std::is_same_v<T, HMath::HVector3>) {
        return List(pValue.x, pValue.y, pValue.z);
    } else if constexpr (std::is_same_v<T, EliminateReasonSet>) {
        return nullptr;  // the rules of the cell's kind
    } else if constexpr (requires { pValue.begin(); }) {
        Json list = Json::array();
        for (const auto& item : pValue) {
            list.push_back(Write(item));
        }
        return list;
    } else {
        return WriteFields(pValue);
    }
}

// ---- An entity

template <class T>
void AddState(const Entity& pEntity, Json& pStates) {
    if constexpr (!StripRecordTypes::Contains<T>) {
        if (pEntity.Has<T>()) {
            Json data = Json::array();
            if constexpr (requires { sizeof(T); }) {
                data = Write(pEntity.Get<T>());
            }
            pStates.push_back({{"Name", ZelFramework::ShortTypeName<T>()},
                               {"Data", data.dump()},
                               {"Type", ZelFramework::TypeName<T>()}});
        }
    }
}

template <class... Types>
Json StatesOf(const Entity& pEntity, ZelFramework::TypeList<Types...>) {
    Json states = Json::array();
    (AddState<Types>(pEntity, states), ...);
    return states;
}

}  // namespace

DataStates::DataStates(EcsEnv& pEnv)
    : Tick(pEnv.Context.Get<Eliminate::Tick>().Value),
      mRandomSeed(pEnv.EliminateRand.Rand.Seed),
      mRandomLastIndex(pEnv.EliminateRand.Rand.LastIndex),
      mContent(pEnv.Context) {}

std::string DataStates::ToJson() const {
    Json content = Json::array();
    for (const EntityRef ref : mContent.Entities()) {
        const Entity& entity = *mContent.Find(ref);
        content.push_back({{"EntityIndex", entity.CreationIndex()}, {"States", StatesOf(entity, ComponentTypes())}});
    }
    return Json{{"Tick", Tick},
                {"RandomSeed", mRandomSeed},
                {"RandomLastIndex", mRandomLastIndex},
                {"Content", std::move(content)}}
        .dump();
}

}  // namespace Tolvar
