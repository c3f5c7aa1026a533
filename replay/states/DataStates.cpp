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
#define FIELDS_OF(COUNT, ...)               \
    if constexpr (count == COUNT) {         \
        const auto& [__VA_ARGS__] = pValue; \
        return List(__VA_ARGS__);           \
    } else
    FIELDS_OF(1, a)
    FIELDS_OF(2, a, b)
    FIELDS_OF(3, a, b, c)
    FIELDS_OF(4, a, b, c, d)
    FIELDS_OF(5, a, b, c, d, e)
    FIELDS_OF(6, a, b, c, d, e, f)
    FIELDS_OF(7, a, b, c, d, e, f, g)
    FIELDS_OF(8, a, b, c, d, e, f, g, h)
    FIELDS_OF(9, a, b, c, d, e, f, g, h, i)
    FIELDS_OF(10, a, b, c, d, e, f, g, h, i, j)
    FIELDS_OF(11, a, b, c, d, e, f, g, h, i, j, k)
    FIELDS_OF(12, a, b, c, d, e, f, g, h, i, j, k, l)
    static_assert(count == 1, "a component with more fields than any before: add its line here");
#undef FIELDS_OF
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
