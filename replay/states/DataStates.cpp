/*
 * Copies a board and turns the copy into JSON, finding the fields of components without
 * hand-written lists. ToJson goes through the entities, StatesOf tries the component types on one,
 * and AddState hands a component that is present to Write. Write settles plain values itself and
 * gives other structs to FieldWriter, which calls Write again for their fields.
 */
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

template <class T>
Json Write(const T& pValue);

// Converts to whatever type a field asks for. The operator needs no body, since it serves an
// unevaluated requires test alone.
struct AnyField {
    template <class T>
    operator T() const;
};
// Adds initializers until T{...} no longer compiles: a struct of two ints accepts one and two but
// not three, so the result is 2.
template <class T, class... Fields>
constexpr size_t CountFields() {
    if constexpr (requires { T{Fields()..., AnyField()}; }) {
        return CountFields<T, Fields..., AnyField>();
    } else {
        return sizeof...(Fields);
    }
}

/// Stands for each field when another T is made from it: so it learns their types, and finds them in the one that is
/// written, where they lie in the same order.
class FieldWriter {
public:
    template <class T>
    static Json WriteAll(const T& pValue) {
        FieldWriter fields(reinterpret_cast<const std::byte*>(&pValue));
        [&]<size_t... Is>(std::index_sequence<Is...>) {
            // Braces evaluate from left to right, which keeps mEnd in step with the fields. The
            // object made is thrown away.
            [[maybe_unused]] const T made{(static_cast<void>(Is), Next{fields})...};
        }
        (std::make_index_sequence<CountFields<T>()>());
        // The end of the last field, rounded up to T's alignment, must be the size of T: an int
        // and a bool end at 5 and round to 8. A wrong count or type that shifts this sum throws.
        if (fields.PlaceOf(alignof(T)) != sizeof(T)) {
            throw std::logic_error("fields that cannot be told apart: " + std::string(ZelFramework::TypeName<T>()));
        }
        return std::move(fields.mList);
    }

private:
    struct Next {
        FieldWriter& mFields;
        template <class T>
        operator T() const {
            // After a bool mEnd is 1, so an int is looked for at (1 + 3) / 4 * 4 = 4.
            const size_t place = mFields.PlaceOf(alignof(T));
            mFields.mList.push_back(Write(*reinterpret_cast<const T*>(mFields.mBegin + place)));
            mFields.mEnd = place + sizeof(T);
            return T();
        }
    };
    explicit FieldWriter(const std::byte* pBegin) : mBegin(pBegin) {}
    size_t PlaceOf(size_t pAlignment) const { return (mEnd + pAlignment - 1) / pAlignment * pAlignment; }

    const std::byte* const mBegin;
    size_t mEnd = 0;  // of the field before
    Json mList = Json::array();
};

template <class T>
Json Write(const T& pValue) {
    // The order of the tests matters: a string has begin() too, and would otherwise become a list
    // of characters.
    if constexpr (std::is_enum_v<T>) {
        return static_cast<int>(pValue);
    } else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
        return pValue;
    } else if constexpr (std::is_same_v<T, HMath::HInt>) {
        return pValue.ScaleValue();
    } else if constexpr (std::is_same_v<T, HMath::HVector3>) {
        return Json::array({Write(pValue.x), Write(pValue.y), Write(pValue.z)});
    } else if constexpr (std::is_same_v<T, EliminateReasonSet>) {
        return nullptr;  // the rules of the cell's kind
    } else if constexpr (requires { pValue.begin(); }) {
        Json list = Json::array();
        for (const auto& item : pValue) {
            list.push_back(Write(item));
        }
        return list;
    } else {
        return FieldWriter::WriteAll(pValue);
    }
}

// ---- An entity

template <class T>
void AddState(const Entity& pEntity, Json& pStates) {
    // A stripped type is dropped at compile time, so Write need not be able to handle its fields.
    if constexpr (!StripRecordTypes::Contains<T>) {
        if (pEntity.Has<T>()) {
            Json data = Json::array();
            // A type that is declared but not defined has no size to ask for; its Data stays [].
            if constexpr (requires { sizeof(T); }) {
                data = Write(pEntity.Get<T>());
            }
            pStates.push_back({{"Name", ZelFramework::ShortTypeName<T>()},
                               {"Data", data.dump()},
                               {"Type", ZelFramework::TypeName<T>()}});
        }
    }
}

// The type list fixes the order of the states. Records are matched by the dumped array, so two
// runs must be written with the same order.
template <class... Types>
Json StatesOf(const Entity& pEntity, ZelFramework::TypeList<Types...>) {
    Json states = Json::array();
    (AddState<Types>(pEntity, states), ...);
    return states;
}

}  // namespace

// Reads the live board, so nothing may change it meanwhile; afterwards ToJson needs the copy
// alone. Eliminate::Tick is qualified because the member Tick hides the type.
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
