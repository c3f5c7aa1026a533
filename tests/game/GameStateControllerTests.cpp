/*
 * Checks the transitions of GameStateController without the game: states that do nothing take the
 * place of the real ones, and a fresh global event service carries the wishes. A test publishes
 * events through After, which then updates the controller frame by frame and returns the names of
 * the states it passed through. The expected texts therefore show both the target and the frame in
 * which it is reached.
 */
#include "game/GameStateController.h"

#include "engine/core/NamedEnum.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "ids/GlobalEvent.h"
#include "level/EliminateModule.h"

#include <gtest/gtest.h>

using namespace Tolvar;
using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace {

struct TestState : GameStateBase {
    explicit TestState(GameState pType) : GameStateBase(pType, Fulfilled(pType)) {}
    // The keys handed to the base class for each state. The hall names just the return, while a
    // level names its start, its restart and also the return, so that a leftover wish for the hall
    // is settled on entry.
    static std::vector<GameFsmKey> Fulfilled(GameState pType) {
        switch (pType) {
            case GameState::Hall: return {GameFsmKey::IsBackToHall};
            case GameState::LevelGoing:
                return {GameFsmKey::IsLevelStart, GameFsmKey::IsLevelRestart, GameFsmKey::IsBackToHall};
            default: return {};
        }
    }
};

struct GameStateControllerTest : testing::Test {
    void SetUp() override {
        // The service is made before the controller and anew for each test, so no event reaches a
        // controller of an earlier one.
        ZelDriver::GlobalEventSvc = std::make_shared<ZelFramework::Core::EventService>();
        ZelDriver::GlobalEventSvc->Init(ZelFramework::HEnum::ContextType::Global);
        GameStateController::States states;
        for (size_t i = 0; i < states.size(); ++i) {
            // Takes the index as the state's value, so the values of GameState must run from 0
            // without gaps.
            states[i] = std::make_unique<TestState>(static_cast<GameState>(i));
        }
        mGame.emplace(std::move(states));
    }
    /// Publishes events, lets frames pass and tells the state after each of them.
    std::string After(std::initializer_list<int> pEvents, int pFrames = 1) {
        for (int event : pEvents) {
            // Only these two events carry level parameters; the others are sent with an empty
            // value.
            const bool withLevel = event == GlobalEvent::Global_StartLevel || event == GlobalEvent::Global_RestartLevel;
            ZelDriver::GlobalEventSvc->PublishImmediately(
                event, withLevel ? ZelFramework::Value(std::make_shared<EliLevelParams>()) : ZelFramework::Value());
        }
        // All events are out before the first update, so they count as wishes of the same frame.
        // The names are joined by spaces, one for each frame.
        std::string states;
        for (int i = 0; i < pFrames; ++i) {
            mGame->Update();
            states += (i ? " " : "") + Engine::NameOf(mGame->GetCurState());
        }
        return states;
    }
    std::optional<GameStateController> mGame;
};

}  // namespace

TEST_F(GameStateControllerTest, GoesTheMainRoadOneStateAFrame) {
    EXPECT_EQ(mGame->GetCurState(), GameState::Default);
    // Both wishes are there at once, yet the first frame reaches ReGengXin and the second
    // GameInit. The third shows that it stays there.
    EXPECT_EQ(After({GlobalEvent::Global_GoReGengXinState, GlobalEvent::Global_GoGameInitFromReGengXinState}, 3),
              "ReGengXin GameInit GameInit");
    // The start of a level is asked for before the init is done. The wish is kept through the hall
    // and fulfilled one frame later.
    EXPECT_EQ(After({GlobalEvent::Global_StartLevel, GlobalEvent::Global_GameInitDone}, 3),
              "Hall LevelGoing LevelGoing");
    EXPECT_EQ(After({GlobalEvent::Global_RestartLevel}), "LevelGoing");
    EXPECT_EQ(After({GlobalEvent::Global_BackHall}, 2), "Hall Hall");
}

TEST_F(GameStateControllerTest, TheLastWishCounts) {
    After({GlobalEvent::Global_GoGameInitState, GlobalEvent::Global_GameInitDone}, 2);
    EXPECT_EQ(After({GlobalEvent::Global_StartLevel}), "LevelGoing");
    // The return was asked for last, so the restart is dropped. Below, the reverse order keeps the
    // level.
    EXPECT_EQ(After({GlobalEvent::Global_RestartLevel, GlobalEvent::Global_BackHall}, 2), "Hall Hall");
    EXPECT_EQ(After({GlobalEvent::Global_StartLevel}, 2), "LevelGoing LevelGoing");
    EXPECT_EQ(After({GlobalEvent::Global_BackHall, GlobalEvent::Global_RestartLevel}, 3),
              "LevelGoing LevelGoing LevelGoing");
    // A second wish for the hall, late, must not end the next level.
    EXPECT_EQ(After({GlobalEvent::Global_BackHall}), "Hall");
    EXPECT_EQ(After({GlobalEvent::Global_BackHall, GlobalEvent::Global_StartLevel}, 3),
              "LevelGoing LevelGoing LevelGoing");
}
