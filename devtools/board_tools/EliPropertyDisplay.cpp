/*
 * Draws coloured dots over the grids of the running board, so that developers see which grid is in
 * which state. A table of named tests is matched by index with the stored switches and colours:
 * the same index gives the name of a switch, its test, its saved settings and its colour.
 * Operations() flips the switches, and IsSeen() lets the drawing go on only while one of them is
 * on. OnGui() works in two passes: it first gathers the places for each shown property, then
 * spreads the dots sideways, which needs the number of properties found.
 */
#include "devtools/board_tools/EliPropertyDisplay.h"

#include "board/model/components/Props.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/LogicApi.h"
#include "engine/render/Camera.h"
#include "engine/scene/Vectors.h"
#include "level/GameFacts.h"

namespace Tolvar {

using namespace Eliminate;

namespace {

template <GridState State>
bool IsIn(EcsEnv&, const Entity& pGrid) {
    return pGrid.Get<GState>().Value == State;
}
template <class Component>
bool Carries(EcsEnv&, const Entity& pGrid) {
    return pGrid.Has<Component>();
}
template <FallingStateType State>
bool Falls(EcsEnv&, const Entity& pGrid) {
    // A grid without the component counts as having none of the falling states, so the pointer is
    // tested before its value is read.
    const auto* falling = pGrid.TryGet<FallingState>();
    return falling && falling->Value == State;
}
// Asks pTest about the cell in the Mid layer. A grid with no such cell gives false, so the tests
// passed in can take the cell for granted.
template <class Test>
bool MidIs(const Entity& pGrid, Test pTest) {
    const Entity* cell = pGrid.CellIn<Mid>();
    return cell && pTest(*cell);
}

/// The properties, in the order in which they are looked for.
constexpr struct {
    const char* Name;
    bool (*Has)(EcsEnv& pEnv, const Entity& pGrid);
    // The default colour, used by OnGui() while the property's own colour has an alpha of 0.
    glm::vec4 Color;
} Tests[] = {
    {"GridIsIdle", &IsIn<GridState::Idle>, {0.16f, 0.89f, 0, 1}},
    {"GridIsEliminating", &IsIn<GridState::Eliminating>, {0, 1, 0.89f, 1}},
    {"GridIsFalling", &IsIn<GridState::Falling>, {0, 0.37f, 1, 1}},
    {"GridIsGenerating", &IsIn<GridState::Generating>, {1, 0, 0.93f, 1}},
    {"GridHasMid", [](EcsEnv&, const Entity& pGrid) { return pGrid.CellIn<Mid>() != nullptr; }, {0, 0, 0, 1}},
    {"GridHasTop", [](EcsEnv&, const Entity& pGrid) { return pGrid.CellIn<Top>() != nullptr; }, {1, 0, 1, 1}},
    {"CellIsGoal",
     [](EcsEnv& pEnv, const Entity& pGrid) {
         return MidIs(pGrid,
                      [&](const Entity& pCell) { return pEnv.LogicApi->CheckIsValidGoal(pCell.Get<CellCfg>().Id); });
     },
     {0.98f, 1, 0.96f, 1}},
    {"CellIsSelectedByFly",
     [](EcsEnv&, const Entity& pGrid) {
         return MidIs(pGrid, [](const Entity& pCell) { return pCell.Has<BeFlySelectedData>(); });
     },
     {1, 0.87f, 0, 1}},
    {"GridHasFallingCellComp", &Carries<FallingCell>, {1, 1, 1, 1}},
    {"GridHasGeneratingCellComp", &Carries<GeneratingCell>, {0.6f, 0.6f, 1, 1}},
    {"GridHasLocking", &Carries<LockingGrid>, {1, 0, 0, 1}},
    {"GridLockingBy_FlyAttack",
     [](EcsEnv&, const Entity& pGrid) {
         // This looks at the same component as GridHasLocking, so a grid locked for this reason
         // shows both dots when both are switched on.
         const auto* lock = pGrid.TryGet<LockingGrid>();
         return lock && lock->LockReason == GridLockReason::FlyAttack;
     },
     {1, 0.5f, 0, 1}},
    {"FallingState_Begin", &Falls<FallingStateType::FallingBegin>, {0.3f, 0.9f, 0.9f, 1}},
    {"FallingState_Left", &Falls<FallingStateType::FallingLeft>, {0.2f, 0.6f, 0.9f, 1}},
    {"FallingState_Completed", &Falls<FallingStateType::FallingCompleted>, {0.1f, 0.3f, 0.9f, 1}},
    {"FallingState_FallDown", &Falls<FallingStateType::FallDown>, {0.5f, 0.3f, 0.9f, 1}},
    {"EliminateAndGenerateCellData", &Carries<EliminateAndGenerateCellData>, {0.9f, 0.4f, 0.6f, 1}},
    {"IsIsHasCrab",
     [](EcsEnv&, const Entity& pGrid) {
         return MidIs(pGrid, [](const Entity& pCell) { return pCell.Is<IsHasCrab>(); });
     },
     {0.6f, 0.3f, 0, 1}},
};
// Tests and mProperties are walked with one index. A row added to the table without raising
// PropertyCount in the header stops the build here.
static_assert(std::size(Tests) == EliPropertyDisplay::PropertyCount);

}  // namespace

void EliPropertyDisplay::Property::Describe(Engine::Fields& pFields) {
    pFields("shown", IsShown);
    pFields("color", Color);
}

void EliPropertyDisplay::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(ColorPointRadius, ColorPointInterval);
    for (size_t i = 0; i < PropertyCount; ++i) {
        // The name in the table is also the field's name, so renaming a row changes what the
        // settings are described under.
        pFields(Tests[i].Name, mProperties[i]);
    }
}

std::vector<ZelFramework::DeveloperTool::Operation> EliPropertyDisplay::Operations() {
    std::vector<Operation> switches;
    for (size_t i = 0; i < PropertyCount; ++i) {
        // The index is captured by value because the loop variable is gone when the switch is
        // used; the captured this means the operations must not outlive the display.
        switches.emplace_back(Tests[i].Name, [this, i] { mProperties[i].IsShown ^= true; });
    }
    return switches;
}

bool EliPropertyDisplay::IsSeen() const {
    const EcsController* board = EcsController::Main();
    // The board is tested for null before its flag is read, so this order has to stay.
    return GameFacts::Get().IsDevelopment && board && board->AllowLogicFrameLoop &&
           std::ranges::any_of(mProperties, &Property::IsShown);
}

void EliPropertyDisplay::OnGui() {
    EcsEnv& env = *EcsController::MainEnv();
    std::vector<std::pair<size_t, std::vector<glm::vec3>>> found;  // places by properties, as they are met
    env.LogicApi->EachGrid([&](Entity& pGrid) {
        for (size_t i = 0; i < PropertyCount; ++i) {
            if (mProperties[i].IsShown && Tests[i].Has(env, pGrid)) {
                // A property has at most one entry in found, so its places from all grids end up
                // in one list and share one slot.
                auto known = std::ranges::find(found, i, &std::pair<size_t, std::vector<glm::vec3>>::first);
                if (known == found.end()) {
                    // Inserting may move the vector's storage, so the iterator is taken anew from
                    // insert().
                    known = found.insert(known, {i, {}});
                }
                known->second.push_back(pGrid.Get<Position>().Value.ConvertViewVector3());
            }
        }
    });
    const Engine::Camera* camera = Engine::Camera::Main();
    const float height = ScreenSize().y;
    const auto toScreen = [&](const glm::vec3& pPlace) {
        const glm::vec3 point = camera->WorldToScreen(pPlace);
        // Turns the vertical axis over: with a height of 1000, a point at y 200 is drawn at 800.
        return glm::vec2(point.x, height - point.y);
    };
    // Converts the radius from world units to pixels by measuring how far apart two projected
    // points are. It is measured once at the origin, so the dots all have one size.
    const float radius = glm::distance(toScreen(glm::vec3(0)), toScreen({ColorPointRadius, 0, 0}));
    for (size_t slot = 0; slot < found.size(); ++slot) {
        const auto& [property, places] = found[slot];
        // Centres the row of dots on the grid. Two properties get the offsets -0.5 and 0.5, three
        // get -1, 0 and 1; with an interval of 0.25, two dots lie 0.125 to either side. The count
        // is that of the whole board, so a property keeps its place on each grid.
        const float offset = (1 - static_cast<float>(found.size())) / 2 + static_cast<float>(slot);
        const glm::vec4& own = mProperties[property].Color;
        for (const glm::vec3& place : places) {
            const glm::vec2 middle = toScreen(place + glm::vec3(ColorPointInterval * offset, 0, 0));
            // The box is centred on the middle by starting one radius before it and being two
            // wide.
            DrawBox({middle - radius, glm::vec2(radius * 2)}, own.a > 0 ? own : Tests[property].Color, radius);
        }
    }
}

}  // namespace Tolvar
