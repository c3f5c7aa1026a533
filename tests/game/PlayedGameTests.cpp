/*
 * Plays the game as a player does: the tests tap buttons by window and node name, let frames pass,
 * and compare what the windows, the level's context and the script's Player table then say. Each
 * test first makes sure that the game is in the hall. Where an outcome would depend on the board,
 * the level's state is set directly or by a line of Lua, and the windows must follow. Tests that
 * provoke an error on the way empty mErrors at their end.
 */
#include "tests/game/PlayedGame.h"

#include "board/view/BoardView.h"
#include "board/view/ParticleComps.h"
#include "engine/render/Particles.h"
#include "engine/ui/Graphics.h"
#include "ids/Layers.h"
#include "lua/LuaMgr.h"
#include "resources/PoolService.h"
#include "widgets/dialogs/TipsUtil.h"

using namespace Tolvar;

TEST_F(PlayedGame, FromTheStartThroughAWonLevelToTheNext) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    Look("level");
    Win();
    ASSERT_TRUE(Until([] { return IsShowing("LevelReward"); }, 60));
    Look("won");
    // At most 20 taps, 60 frames apart. The state is asked before each tap, so the button is left
    // alone once the hall is reached.
    for (int i = 0; i < 20 && !IsIn(GameState::Hall); ++i) {  // it counts up before it lets the player go
        Tap("Level", "Btn_continue");
        Frames(60);
    }
    Frames(60);
    Look("hall");
    EXPECT_EQ(EliminateModule::Instance().GetLevel(), 2);
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.level"), 2);

    // What nobody uses may go at any time.
    ZeduvuRadur::PoolService::Instance()->ForceReleaseUnusedAssets();
    ASSERT_TRUE(EnterLevel());
    ZeduvuRadur::PoolService::Instance()->ForceReleaseUnusedAssets();
    Swap();
    ASSERT_TRUE(Until(CanPlay));
    Look("next");
}

/// The race's banner, and the way over several boards.
TEST_F(PlayedGame, ATouchShortensTheWayToTheFirstMove) {
    ASSERT_TRUE(InHall());
    LuaMgr::LuaEnv->Run("Player.Change(function() Player.level = 100 end) LevelMgr.SetLevel()", "test");
    std::vector<int> ticks;  // before it
    // Added once and heard in both runs below. As enter() empties the list first, the checks at
    // the end see the ticks of the second run, the touched one.
    EliminateModule::Instance().Board->LogicUpdateEvent.Add([&](HMath::HInt) {
        if (Env().LogicApi->GetLevelState() != Eliminate::LevelState::Running) {
            ticks.push_back(Env().LogicApi->GetCurTick());
        }
    });
    const auto enter = [&](bool pIsTouched) {
        ticks.clear();
        const auto begin = Engine::Clock::Frame();
        Tap("GameHall", "Btn_Play");
        // The touch must fall between the building of the level and the first move: the context
        // has to be there first, then 30 frames pass.
        EXPECT_TRUE(Until([] { return Env().Context.Has<Eliminate::LevelStateMgr>(); }));
        Frames(30);
        if (pIsTouched) {
            Engine::InputFeed::Press({135, 240});
            Frames(2);
            Engine::InputFeed::Release();
        }
        EXPECT_TRUE(Until(CanPlay));
        EXPECT_EQ(Engine::Clock::TimeScale(), 1);
        return Engine::Clock::Frame() - begin;
    };
    const auto usual = enter(false);
    ASSERT_TRUE(ToHall());
    // Both ways are counted in frames. If the usual one takes 600, the touched one may take 299 at
    // most.
    EXPECT_LT(enter(true), usual / 2);
    EXPECT_GT(ticks.size(), 100u);
    // adjacent_find stops at the first pair that breaks the row: for 4, 5, 7 it gives the place of
    // the 5, as 7 is not 5 + 1. Reaching the end means that the shorter way still ran tick by
    // tick.
    const auto isLeftOut = [](int pTick, int pNext) { return pNext != pTick + 1; };
    EXPECT_EQ(std::ranges::adjacent_find(ticks, isLeftOut), ticks.end()) << "records need each of them";
}

TEST_F(PlayedGame, ALostLevelCanBeTriedAgainOrLeft) {
    ASSERT_TRUE(InHall());
    Tap("GameHall", "Btn_Play");
    // Again starts the level anew, so the second pass can lose it once more; Quit then has to lead
    // to the hall. Neither moves the player on.
    for (const char* answer : {"Tra_Anim/Btn_Again", "Tra_Anim/Btn_Quit"}) {
        ASSERT_TRUE(Until(CanPlay));
        RunOutOfMoves();
        Look("lost");
        Tap("LevelFail", answer);
    }
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    EXPECT_EQ(EliminateModule::Instance().GetLevel(), 1);
}

TEST_F(PlayedGame, BoughtMovesLetALostLevelGoOn) {
    ASSERT_TRUE(InHall());
    const auto player = LuaMgr::LuaDriverEnv.Get<Engine::ScriptRef>("Player");
    // Enough for two offers: 360 - 150 leaves 210, and 210 - 200 leaves 10.
    player->Set("gold", 360);
    Tap("GameHall", "Btn_Play");
    const auto steps = [] { return Env().Context.Get<Eliminate::StepMgr>().CurStep; };
    for (int gold : {210, 10}) {  // the second time is dearer
        ASSERT_TRUE(Until(CanPlay));
        RunOutOfMoves();
        Tap("LevelFail", "Tra_Anim/Btn_More");
        EXPECT_EQ(player->Get<int>("gold"), gold);
        // An offer gives five moves to a level that had none. The swap uses one of them, which
        // shows that the board really goes on.
        EXPECT_EQ(steps(), 5);
        ASSERT_TRUE(Until(CanPlay));
        Swap();
        EXPECT_EQ(steps(), 4);
    }
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 5);
}

TEST_F(PlayedGame, ALostLevelOffersFirstWhatHelps) {
    ASSERT_TRUE(InHall());
    Tap("GameHall", "Btn_Play");
    // One of the five hearts goes beforehand, so the window shows 4 at first. Again, at the end of
    // the pass, costs another, hence the 3.
    LuaMgr::Call("Player.LoseHeart");
    const auto node = [](const std::string& pName) {
        return Managers::LuaUI->GetWindow("LevelFail")->Find("Tra_Anim/" + pName);
    };
    const auto text = [&](const char* pPath) { return node(pPath)->Get<Engine::Label>()->Text(); };
    const auto height = [&](const char* pButton) { return node(pButton)->Rect()->AnchoredPosition().y; };
    for (const auto& [missing, hearts] : {std::pair(5, "4"), {6, "3"}}) {
        const std::string count = std::to_string(missing);
        ASSERT_TRUE(Until(CanPlay));
        // Replaces the script's forecast, which would otherwise depend on the board. Below zero
        // means that moves are lacking: -5 is told as 5.
        LuaMgr::LuaEnv->Run("LuaHelper.PredictRemainStepInLevelFail = function() return -" + count + " end", "test");
        RunOutOfMoves();
        ASSERT_TRUE(IsShowing("LevelFail"));
        Look("fail" + count);
        EXPECT_EQ(text("Txt_Message"), "Moves still needed: about " + count);
        // A greater y is higher up. With 5 moves missing both sides must be false, so Again is not
        // above More; with 6 both must be true, and another try comes first.
        EXPECT_EQ(height("Btn_Again") > height("Btn_More"), missing > 5);
        EXPECT_TRUE(node("Img_Heart")->Active());
        EXPECT_EQ(text("Img_Heart/Txt_Count"), hearts);
        EXPECT_EQ(text("Img_Heart/Txt_Costs"), "Giving up costs a heart");
        Tap("LevelFail", "Tra_Anim/Btn_Again");
    }
}

TEST_F(PlayedGame, AnotherTryNeedsAHeart) {
    ASSERT_TRUE(InHall());
    LuaMgr::LuaDriverEnv.Get<Engine::ScriptRef>("Player")->Set("gold", 100);  // for one time
    Tap("GameHall", "Btn_Play");
    const auto loseOtherHearts = [] {
        while (LuaMgr::Call<int>("Player.Hearts") > 1) {
            LuaMgr::Call("Player.LoseHeart");
        }
    };
    ASSERT_TRUE(Until(CanPlay));
    loseOtherHearts();
    RunOutOfMoves();
    Tap("LevelFail", "Tra_Anim/Btn_Again");
    Tap("Message", "Tra_Anim/Btn_Ok");
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 5);

    ASSERT_TRUE(Until(CanPlay));
    loseOtherHearts();
    Swap();
    Tap("Level", "Tra_Bottom/Btn_Setting");
    Tap("Setting", "Tra_Anim/Btn_Again");
    ASSERT_TRUE(IsShowing("Message"));
    // Two questions follow each other in the same window, so its name does not tell them apart.
    // Once the first is answered, the second must be up.
    Tap("Message", "Tra_Anim/Btn_Cancel");
    ASSERT_TRUE(IsShowing("Message"));  // and now the hearts
    // The goals are met while the question about hearts is still open. The level has been given up
    // by then, so the player must stay at level 1.
    Env().Context.Get<Eliminate::GoalMgr>().IsAllCompleted = true;
    Frames(60);
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.level"), 1) << "won after it was given up";
    Tap("Message", "Tra_Anim/Btn_Ok");
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 0);
    ASSERT_TRUE(IsShowing("Message")) << "the shop is closed, and leads back";
    Tap("Message", "Tra_Anim/Btn_Cancel");
    EXPECT_TRUE(Until([] { return IsIn(GameState::Hall); }));
}

TEST_F(PlayedGame, ALevelThatIsOverCannotBeLeftAsALostOne) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    Swap();
    Tap("Level", "Tra_Bottom/Btn_Setting");
    Tap("Setting", "Tra_Anim/Btn_Quit");
    // The level ends while the question about quitting is still open. Ok then answers for a level
    // that is already over, so it must not cost a heart.
    Env().LogicApi->SetLevelState(Eliminate::LevelState::DeadGame);
    Frames(30);
    Tap("Message", "Tra_Anim/Btn_Ok");  // to another try now
    Frames(10);
    ASSERT_TRUE(Until(CanPlay));
    EXPECT_EQ(LuaMgr::Call<int>("Player.Hearts"), 5);

    Tap("Level", "Tra_Bottom/Btn_Setting");
    ASSERT_TRUE(IsShowing("Setting"));
    Env().LogicApi->SetLevelState(Eliminate::LevelState::Success);
    Frames(20);
    EXPECT_FALSE(IsShowing("Setting"));
}

TEST_F(PlayedGame, ALevelThatIsLostWhileItIsLeftAsksNothing) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    // The loss is set in the same frame in which leaving begins. The 30 frames in the hall give a
    // late LevelFail time to show up.
    EliminateModule::Instance().BackToGameHall();
    Env().LogicApi->SetLevelState(Eliminate::LevelState::NoStep);
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    Frames(30);
    EXPECT_FALSE(IsShowing("LevelFail"));
}

TEST_F(PlayedGame, NothingStaysOfLevelsThatAreLeft) {
    ASSERT_TRUE(InHall());
    EliminateModule& module = EliminateModule::Instance();
    // While a level opens, while the player waits, in a cascade.
    for (int frames : {1, 2, 3, 7, 20, 45, 90, 160}) {
        for (int level : {1, 5, 12}) {
            module.StartLevel(level, Eliminate::LevelProcessMode::FirstIn);
            Frames(frames);
            if (CanPlay()) {
                Swap();
            }
            module.RestartLevel(level + 1);
            Frames(frames);
            module.BackToGameHall();
            ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall") && !IsShowing("Level"); }));
            // Views and entities must all have been given back; what is left over here would pile
            // up from level to level.
            EXPECT_EQ(module.View->GetPool().CountLive(), 0u) << level << " left after " << frames;
            EXPECT_EQ(Env().Context.Entities().Size(), 0u);
        }
    }
    // In the show after a win.
    for (int frames : {1, 40, 150, 300, 600, 900}) {
        module.StartLevel(1, Eliminate::LevelProcessMode::FirstIn);
        ASSERT_TRUE(Until(CanPlay));
        Win();
        Frames(frames);
        // 1, 40 and 150 leave a remainder, so there a restart cuts the show off. 300, 600 and 900
        // go to the hall at once, and the BackToGameHall below is then a second call, which must
        // do no harm.
        frames % 100 ? module.RestartLevel(2) : module.BackToGameHall();
        Frames(5);
        module.BackToGameHall();
        ASSERT_TRUE(InHall());
        Frames(60);
        EXPECT_EQ(module.View->GetPool().CountLive(), 0u) << "left " << frames << " after the win";
        Look("left" + std::to_string(frames));
    }
    // With a finger on a piece.
    ASSERT_TRUE(EnterLevel());
    // The piece goes away under the finger, which is lifted only in the hall. The next level must
    // open all the same.
    Engine::InputFeed::Press(PlaceOf(Env().HintApi->TryFindHints({}).front().CurPos));
    Frames(2);
    module.BackToGameHall();
    ASSERT_TRUE(InHall());
    Engine::InputFeed::Release();
    Frames(2);
    EXPECT_TRUE(EnterLevel());
}

TEST_F(PlayedGame, AfterTheLastLevelTheTopLevelsBegin) {
    ASSERT_TRUE(InHall());
    const EliminateModule& module = EliminateModule::Instance();
    LuaMgr::LuaDriverEnv.Get<Engine::ScriptRef>("Player")->Set("level", GameFacts::Get().MaxLevel);
    LuaMgr::Call("LevelMgr.SetLevel");
    for (auto mode : {Eliminate::ELevelMode::Normal, Eliminate::ELevelMode::TopLevels}) {
        ASSERT_TRUE(EnterLevel());
        EXPECT_EQ(module.GetLevelMode(), mode);
        // The win must count although the show is cut off: only then does the second pass find the
        // top levels.
        Env().LogicApi->SetLevelState(Eliminate::LevelState::Success);
        Frames(200);
        EliminateModule::Instance().BackToGameHall();  // in the middle of the show
        ASSERT_TRUE(InHall());
    }
}

TEST_F(PlayedGame, WhoWasInTheRoundsGoesOnWithNewLevels) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    // The save knew 32 levels. 7, 32 and 33 stay as they are, while 200, which is beyond the old
    // end by more than one, goes on with 33, the first new level.
    for (const auto& [level, goesOnWith] : {std::pair(7, 7), {32, 32}, {33, 33}, {200, 33}}) {
        const std::string script = "Player.level = " + std::to_string(level) +
                                   " Player.levels = 32 LevelMgr.MeetNewLevels() " +
                                   "assert(Player.level == " + std::to_string(goesOnWith) + " and Player.levels > 32)";
        LuaMgr::LuaEnv->Run(script, "test");
    }
    // Nobody goes back to the first level because a save does not tell how many there were.
    LuaMgr::LuaEnv->Run("Player.level = 30 Player.levels = 0 LevelMgr.MeetNewLevels() assert(Player.level == 30)",
                        "test");
    // Nobody pays for what cannot be given.
    LuaMgr::LuaEnv->Run(
        "Player.gold = 100 assert(not Shop.Buy {Name = '', Cost1 = 60, Items = '999999;1;0;0'} and Player.gold == 100)",
        "test");
}

TEST_F(PlayedGame, ALevelThatDoesNotExistIsTold) {
    ASSERT_TRUE(InHall());
    EliminateModule::Instance().StartLevel(999, Eliminate::LevelProcessMode::FirstIn);
    Frames(20);
    Look("tip");
    EXPECT_NE(TipsUtil::Showing(), "");
    const Engine::SceneObject* tip =
        Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Notice)->FindDeep("TipsRoot1");
    EXPECT_TRUE(Managers::LuaUI->UICamera->CullingMask.Has(tip->Layer));
    const auto bottomOf = [](const Engine::SceneObject& pPart) {
        const glm::vec3 corner(pPart.Rect()->Rect().Min, 0);
        return Managers::LuaUI->UICamera->WorldToScreen(pPart.ToWorld(corner)).y;
    };
    const Engine::SceneObject& play = *Managers::LuaUI->GetWindow("GameHall")->Find("Btn_Play");
    // Pixels for one unit of a screen 1920 high: 0.5 at a height of 960. The tip's lower edge must
    // be above the button's upper edge, give or take one unit, and its upper edge below 364 units.
    const float unit = static_cast<float>(Engine::Device::Get().ScreenHeight) / 1920;
    EXPECT_GT(bottomOf(*tip) + unit, bottomOf(play) + play.Rect()->Rect().Size.y * unit);
    EXPECT_LT(bottomOf(*tip) + tip->Rect()->Rect().Size.y * unit, 364 * unit) << "below a board of ten rows";
    Frames(120);
    EXPECT_EQ(TipsUtil::Showing(), "");
    EXPECT_TRUE(IsIn(GameState::Hall));
    mErrors.clear();
}

TEST_F(PlayedGame, WhatFliesInTheHallIsSeenNowhereElse) {
    ASSERT_TRUE(InHall());
    // Counts cameras by what they draw. One that still drew this layer in a level would show the
    // hall's things over the board.
    const auto watching = [] {
        return std::ranges::count_if(Engine::Camera::All(), [](const Engine::Camera* pCamera) {
            return pCamera->CullingMask.Has(ZelFramework::HConst::SortingLayer::GameHall);
        });
    };
    EXPECT_EQ(watching(), 2) << "the interface's own";
    ASSERT_TRUE(EnterLevel());
    EXPECT_EQ(watching(), 0);
}

TEST_F(PlayedGame, ADamagedLevelLeadsBackToTheHall) {
    ASSERT_TRUE(InHall());
    EliminateModule& module = EliminateModule::Instance();
    // Exists agrees to every key and Load gives text that is no level, so the failure comes only
    // when the data is read.
    module.Loader.emplace(
        Eliminate::LevelDataLoader::Source{.Load = [](const std::string&) { return std::string("damaged"); },
                                           .Exists = [](const std::string&) { return true; },
                                           .GetLevelEditorId = [](int pLevel) { return pLevel; }},
        *module.Config);
    Tap("GameHall", "Btn_Play");
    // The hall must be left first, or the next wait could be met by the hall that is still there.
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing); }));
    EXPECT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall") && !IsShowing("Loading"); }));
    EXPECT_NE(TipsUtil::Showing(), "");
    EXPECT_FALSE(mErrors.empty());
    mErrors.clear();
}

TEST_F(PlayedGame, ALevelThatCannotBeBuiltLeadsBackToTheHall) {
    ASSERT_TRUE(InHall());
    EliminateModule& module = EliminateModule::Instance();
    bool hasFailed = false;
    // Outside LevelGoing the || stops early, so the id is returned and hasFailed stays as it is.
    // The first call during LevelGoing finds false, sets true and throws; later calls return the
    // id again, so the failure happens just once.
    const auto failOnce = [&](int pLevel) {
        return !IsIn(GameState::LevelGoing) || std::exchange(hasFailed, true) ? pLevel
                                                                              : throw std::runtime_error("no such id");
    };
    module.Loader.emplace(
        Eliminate::LevelDataLoader::Source{.Load = [](const std::string& pKey) { return Engine::LoadAsset(pKey); },
                                           .Exists = [](const std::string&) { return true; },
                                           .GetLevelEditorId = failOnce},
        *module.Config);
    Tap("GameHall", "Btn_Play");
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing); }));
    EXPECT_TRUE(Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall") && !IsShowing("Loading"); }));
    EXPECT_TRUE(hasFailed);
    EXPECT_FALSE(mErrors.empty());
    mErrors.clear();
}

TEST_F(PlayedGame, ScriptsPlayGroupsOfParticlesOnce) {
    ASSERT_TRUE(Until([] { return IsIn(GameState::Hall); }));
    Engine::SceneObject* node = Engine::SceneObject::Create("Sparks", nullptr);
    LuaMgr::Call("LuaHelper.PlayParticleComps", node, 5);  // there are none yet
    auto& system = node->Add<Engine::ParticleSystem>();
    auto& group = node->Add<Eliminate::ParticleComps>();
    group.Particles.emplace_back(&system);
    // The second pass starts a group that is playing already, which must go on playing with the
    // order it was given.
    for (int i = 0; i < 2; ++i) {
        LuaMgr::Call("LuaHelper.PlayParticleComps", node, 5);
        EXPECT_TRUE(group.IsPlaying());
        EXPECT_EQ(system.Order, 5);
    }
    LuaMgr::Call("LuaHelper.StopParticleComps", node);
    EXPECT_FALSE(group.IsPlaying());
}
