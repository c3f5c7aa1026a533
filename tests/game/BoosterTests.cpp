/*
 * Uses boosters, buys them and receives them as gifts in real levels, through the same buttons and
 * touches a player has. Choosing a booster sets CurSelectedMagicIndex in MagicMgr, and a touch on
 * the board or a direct UseMagic spends or drops that choice; -1 means that none is chosen. The
 * counts live in the Lua player and are read from there or from the button's label. Waiting for
 * CanPlay lets the board come to rest before the next booster is tried.
 */
#include "engine/ui/Graphics.h"
#include "replay/record/OperationRecorderMgr.h"
#include "tests/game/PlayedGame.h"

#include <gmock/gmock.h>

using namespace Tolvar;

TEST_F(PlayedGame, BoostersActAndAreUsedUp) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    for (int booster = 1; booster <= 3; ++booster) {
        const std::string button = "Tra_Bottom/MagicGroup/Btn_Magic" + std::to_string(booster);
        // Reads the number the player sees, looked up anew on each call, so both the stock and its
        // display have to change.
        const auto left = [&] {
            const Engine::SceneObject* text =
                Managers::LuaUI->GetWindow("Level")->Find(button + "/Item/Img_Count/Txt_Count");
            return std::stoi(text->Get<Engine::Label>()->Text());
        };
        const int before = left();
        Tap("Level", button.c_str());
        if (booster != 3) {  // the dice need no place
            Frames(20);
            Look("booster" + std::to_string(booster) + "_chosen");
            const auto places = Env().LogicApi->GetGridsInCurBoard(Eliminate::LogicApi::Pieces::Normal);
            // The middle of the list is taken as the target; the first two boosters act only when
            // a place is touched.
            Engine::InputFeed::Press(PlaceOf(places[places.size() / 2]));
            Frames(2);
            Engine::InputFeed::Release();
        }
        EXPECT_TRUE(Until([&] { return left() == before - 1; }, 5)) << booster;
        if (booster == 1) {
            Frames(60);
            // The first booster is still at work, so the tap on the second must be ignored. A
            // scale of 1 is how the button looks when it is not chosen.
            ASSERT_TRUE(Env().LogicApi->CheckIsMagicUsing());
            Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic2");
            EXPECT_EQ(Managers::LuaUI->GetWindow("Level")->Find(button)->LocalScale(), glm::vec3(1))
                << "a second one that is wanted too early does not choose the first again";
        }
        ASSERT_TRUE(Until(CanPlay)) << booster;
        EXPECT_EQ(Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex, -1) << booster;
        Look("booster" + std::to_string(booster));
    }
    // Three boosters have acted and none has cost a move.
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 0);

    const auto selected = [] { return Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex; };
    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic1");
    EXPECT_EQ(selected(), 1);
    // A position outside any grid drops the choice at once, without a frame in between.
    Env().LogicApi->UseMagic(Eliminate::GridPosition::None);
    EXPECT_EQ(selected(), -1) << "given up where it cannot be used";
    Frames(1);

    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic2");
    EXPECT_EQ(selected(), 2);
    Engine::InputFeed::Press({5, 5});
    Frames(2);
    Engine::InputFeed::Release();
    EXPECT_EQ(selected(), -1) << "given up beside the board";
    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic1");
    Engine::InputFeed::Press(PlaceOf(Env().LogicApi->GetGridsInCurBoard(Eliminate::LogicApi::Pieces::Normal).front()));
    Frames(2);
    // A cancelled touch is neither a use nor a refusal: the choice survives, unlike after the
    // release beside the board above.
    Engine::InputFeed::Cancel();
    Frames(5);
    EXPECT_EQ(selected(), 1) << "the phone has taken the finger";
    Managers::LuaUI->GoBack();
    EXPECT_EQ(selected(), -1) << "given up by the phone's back key";
    // The back key is used up by dropping the booster and must not open the settings as well.
    EXPECT_FALSE(IsShowing("Setting"));
    Frames(10);
    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic2");
    EXPECT_EQ(selected(), 2);
    Tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic2");
    EXPECT_EQ(selected(), -1) << "given up by its button";
}

/// At any time while a level is played, also over pieces that fall.
TEST_F(PlayedGame, BoostersThatHaveRunOutAreBought) {
    const auto gold = [] { return LuaMgr::LuaDriverEnv.Get<int>("Player.gold"); };
    const auto boosters = [] { return *LuaMgr::LuaDriverEnv.Get<std::vector<int>>("Player.magic"); };
    const auto tap = [](const char* pWindow, const char* pPath) {
        Tap(pWindow, pPath);
        Frames(20);
    };
    constexpr const char *Hammer = "Tra_Bottom/MagicGroup/Btn_Magic1", *Yes = "Tra_Anim/Btn_Ok",
                         *No = "Tra_Anim/Btn_Cancel";
    ASSERT_TRUE(InHall());
    // A hammer costs 60, so 150 gold pays for the first purchase and leaves 90. Taking away 50
    // later leaves 40, too little for the second.
    LuaMgr::LuaEnv->Run("Player.Change(function() Player.magic, Player.gold = {0, 0, 1}, 150 end)", "test");
    ASSERT_TRUE(EnterLevel());
    Look("plus");
    tap("Level", Hammer);
    ASSERT_TRUE(IsShowing("Message"));
    Look("offer");
    tap("Message", No);
    EXPECT_EQ(gold(), 150);
    // No wait follows the swap, so the offer is opened and accepted while pieces may still be
    // moving.
    Swap();
    tap("Level", Hammer);
    tap("Message", Yes);
    EXPECT_EQ(gold(), 90);
    EXPECT_THAT(boosters(), testing::ElementsAre(1, 0, 1));
    Look("bought");

    tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic2");
    LuaMgr::LuaEnv->Run("Player.AddGold(-50)", "test");
    tap("Message", Yes);
    EXPECT_TRUE(IsShowing("Message")) << "no gold can be bought without a connection";
    EXPECT_EQ(gold(), 40);
    EXPECT_THAT(boosters(), testing::ElementsAre(1, 0, 1));
    // Ends the level under the open offer, which has to give way to the fail window.
    Env().LogicApi->SetLevelState(Eliminate::LevelState::NoStep);
    Frames(30);
    EXPECT_TRUE(IsShowing("LevelFail"));
    EXPECT_FALSE(IsShowing("Message")) << "the level is over";
    Look("fail");

    // The key is read while the level's record is still at hand; after the return to the hall it
    // is what finds the record again.
    const std::string key = EliminateModule::Instance().Recorder->Data.Key;
    ASSERT_TRUE(ToHall());
    ASSERT_TRUE(EliminateModule::Instance().ReshowLevel(key));
    ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) && IsShowing("Level"); }));
    Frames(60);
    tap("Level", "Tra_Bottom/MagicGroup/Btn_Magic2");
    EXPECT_FALSE(IsShowing("Message")) << "a record is watched";
    Look("watched");
}

TEST_F(PlayedGame, SweepsEmptyARowOrAColumn) {
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    for (const int sweep : {4, 5}) {
        const auto places = Env().LogicApi->GetGridsInCurBoard(Eliminate::LogicApi::Pieces::Normal);
        const Eliminate::GridPosition chosen = places[places.size() / 2];
        // References instead of pointers, because the pieces are expected to be destroyed; looking
        // up a reference to a dead piece gives null.
        std::vector<Eliminate::EntityRef> swept;
        for (const Eliminate::GridPosition place : places) {
            if (sweep == 4 ? place.Row == chosen.Row : place.Column == chosen.Column) {
                swept.emplace_back(*Env().LogicApi->GetGrid(place)->CellIn<Eliminate::Mid>());
            }
        }
        // The index is set directly rather than by a button: 4 empties the row of the chosen
        // place, 5 its column.
        Env().Context.Get<Eliminate::MagicMgr>().CurSelectedMagicIndex = sweep;
        Env().LogicApi->UseMagic(chosen);
        for (int part = 0; part < 12; ++part) {
            Frames(6);
            Look("sweep" + std::to_string(sweep) + "_" + std::to_string(part));
        }
        ASSERT_TRUE(Until(CanPlay)) << sweep;
        // Without enough pieces collected, the loop below would pass while checking nothing.
        EXPECT_GT(swept.size(), 3u);
        for (const Eliminate::EntityRef piece : swept) {
            EXPECT_FALSE(Env().Context.Find(piece)) << sweep;
        }
    }
    EXPECT_EQ(Env().LogicApi->GetUseStep(), 0);
}

TEST_F(PlayedGame, WhatIsGivenForLevelsIsThereAtTheNextOnesBeginning) {
    const auto gifts = [] {
        int count = 0;
        Env().LogicApi->EachGrid([&](Eliminate::Entity& pGrid) { count += Eliminate::LogicApi::CheckHasProp(pGrid); });
        return count;
    };
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    LuaMgr::LuaEnv->Run("Player.Change(function() Player.Receive {[9999] = 1, [1001] = 2} end)", "test");
    // A gift received in the middle of a level must not change the board being played.
    EXPECT_EQ(gifts(), 0);
    ASSERT_TRUE(ToHall());
    Stop();
    // The gifts have to outlive a restart. Of the two, each level's beginning takes one, so the
    // counts that follow are 1, 1 and 0.
    Start(1);
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    EXPECT_EQ(gifts(), 1);
    Swap();
    LuaMgr::LuaEnv->Run("LevelMgr.GiveUp(LevelMgr.Again)", "test");
    // The replay mode shows that the level was begun anew, so the gift counted next is not the one
    // from the level given up.
    ASSERT_TRUE(Until([] { return Env().ProcessMode == Eliminate::LevelProcessMode::Replay && CanPlay(); }));
    EXPECT_EQ(gifts(), 1) << "the second one";
    Swap();
    LuaMgr::LuaEnv->Run("LevelMgr.GiveUp(LuaHelper.BackToGameHall)", "test");
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    EXPECT_EQ(gifts(), 0) << "the lost levels have had them";
}

TEST_F(PlayedGame, BoostersAndGiftsThatOnlyLaterContentKnowsAreKept) {
    Stop();
    // Written while the game is stopped, since the player is read at the start. The lists are
    // longer than the three boosters used above, and the extra entries must come through unharmed.
    Engine::Settings::Get().SetText("Player", R"({"level": 9, "magic": [1, 1, 1, 2], "gifts": [0, 0, 0, 0, 0, 0, 4],
        "spent": {"magic": [1, 0, 0, 1], "steps": 0, "gifts": [0, 0, 0, 0, 0, 0, 1]}})");
    Start(1);
    ASSERT_TRUE(InHall());
    ASSERT_TRUE(EnterLevel());
    // What the unfinished level had spent is given back entry by entry: {1, 1, 1, 2} + {1, 0, 0,
    // 1} = {2, 1, 1, 3}.
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<std::vector<int>>("Player.magic"), (std::vector{2, 1, 1, 3}));
    Win();
    EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<std::vector<int>>("Player.gifts")->back(), 4);
}
