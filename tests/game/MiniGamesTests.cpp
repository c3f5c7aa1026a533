/*
 * Plays the marble, coin and cleaning games with touches, taps and scripts, and checks what they
 * count, pay and save. MiniGame::Enter() starts from the hall, so a test must be back there before
 * it enters a game again. Progress is read through the Lua table Player, the state of a running
 * game through its C++ instance. Several tests break off with Stop() and Start() or with
 * Load(ReadDisk(), 0) and compare what has come back with what was there before. Others call
 * script functions at random, also from inside the game's own callbacks, and then ask whether the
 * game can still be played or left.
 */
#include "devtools/board_tools/GMSvc.h"
#include "engine/scene/Scene.h"
#include "lua/LuaMgr.h"
#include "minigames/Common.h"
#include "minigames/cleanup/CleanupSceneView.h"
#include "minigames/coinpusher/CoinPusherManager.h"
#include "minigames/pinball/PinBallController.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/TurretController.h"
#include "tests/Times.h"
#include "tests/game/SavedGame.h"

#include <random>
#include <set>
#include <tuple>

using namespace Tolvar;
using PinBall::PinBallGameManager;

namespace {

class MiniGame : public SavedGame {
protected:
    static void Run(const std::string& pScript) { LuaMgr::LuaEnv->Run(pScript, "test"); }
    /// Gives scripts a function Meddle() that does something out of their list `calls`, which may bring it about again:
    /// so it does no more than `left` things.
    static void OfferMeddle() {
        // The count is lowered before the call, so a callback that runs Meddle() again from inside
        // finds the smaller number and the nesting must end: with left = 10 at most ten calls are
        // made, however deep they lie in each other. The list is looked up only when something is
        // called, so a test may define it after this.
        Run(R"(
        left = 0
        function Meddle()
            if left > 0 then
                left = left - 1
                calls[LuaHelper.Chance(#calls)]()
            end
        end)");
    }
    static void Wait(int pFrames) {
        for (int i = 0; i < pFrames; ++i) {
            Engine::Display::RunFrame(false);
        }
    }
    /// From the hall.
    static void Enter(const std::string& pGame) {
        // A fatal assertion in a helper leaves only the helper, not the test that called it.
        ASSERT_TRUE(InHall());
        // All three games are marked as introduced. EachBringsTokensForTheFirstGame leaves this
        // out and finds the GameIntro window and ten tokens at a first visit.
        Run("Player.Change(function() Player.level = 20 Player.tokens = 1000 Player.introduced = {pinball = true, "
            "coinpusher = true, cleanup = true} end) GameHallView.ShowButtons()");
        Frames(30);
        // The name serves twice: as the end of the button's name and as the name of the window
        // that must appear.
        Tap("GameHall", ("Tra_Safe/Tra_Left/Btn_" + pGame).c_str());
        ASSERT_TRUE(Until([&] { return IsShowing(pGame.c_str()); }));
    }
};

// Adds to the fixture what the marble tests share. Its Enter() hides the one with a name, so that
// one has to be called with its class.
class MarbleGame : public MiniGame {
protected:
    static PinBallGameManager& Game() { return *PinBallGameManager::Instance; }
    static void Enter() {
        MiniGame::Enter("PinBall");
        ASSERT_TRUE(Until([] { return Game().CanFire; }));
    }
    // Returns when the level has changed and marbles may be fired. Waiting for the index alone
    // could let a shot come too early.
    static void Choose(int pLevel) {
        Run("PinBallView.Choose(" + std::to_string(pLevel) + ")");
        ASSERT_TRUE(Until([&] { return Game().CurrentLevelIndex == pLevel && Game().CanFire; }));
    }
    /// Towards a place given as parts of the screen.
    static void Shoot(float pX, float pY) {
        const Engine::Device& device = Engine::Device::Get();
        Engine::InputFeed::Press(
            {pX * static_cast<float>(device.ScreenWidth), pY * static_cast<float>(device.ScreenHeight)});
        // The touch is held for some frames before the release, so that the game sees an aim and
        // not just a tap.
        Wait(3);
        Look("marbles_aim");
        Engine::InputFeed::Release();
        Wait(2);
    }
    // Sorted by cell id, so that boards can be compared as a whole: equal maps mean the same
    // blocks with the same hits left.
    static std::map<int, int> Blocks() {
        std::map<int, int> blocks;
        for (const auto& block : Game().ExportAliveBlocksForSave()) {
            blocks[*block.cellId] = *block.hp;
        }
        return blocks;
    }
    /// That all blocks together still bear.
    static int HitsLeft() {
        // Blocks of 3 and 2 make 5. A hit that does not break a block shows in this sum, though
        // the number of blocks stays the same.
        int hits = 0;
        for (const auto& [id, hp] : Blocks()) {
            hits += hp;
        }
        return hits;
    }
};

}  // namespace

TEST_F(MarbleGame, TwoHundredShotsOverAllLevels) {
    Enter();
    MiniGames::Chance::Seed(7);
    const int levels = Game().levelManifest->Count();
    ASSERT_EQ(levels, 20);
    int targets = 0, broken = 0;
    // The test keeps its own count and lowers it before comparing: with 12 targets left the next
    // report must say 11. A block that is reported twice, or not at all, puts the two counts
    // apart.
    Game().OnTargetBlockEliminated.Add([&](int pLeft, int) {
        EXPECT_EQ(pLeft, --targets) << "each counts once";
        ++broken;
    });
    for (int level = 0; level < levels; ++level) {
        Choose(level);
        // Asked again although Choose() has waited for it, because a failure in there would not
        // end this test.
        ASSERT_EQ(Game().CurrentLevelIndex, level);
        // Set only after the level has changed, so that the listener counts down from the number
        // of the new board.
        targets = Game().GetTargetBlockCount();
        EXPECT_GT(targets, 0);
        // Ten shots at most in each level. A level that is won earlier ends the loop, since the
        // game then goes on to another one by itself.
        for (int shot = 0; shot < 10 && Game().CurrentLevelIndex == level && targets > 0; ++shot) {
            // The aim moves from 0.15 to 0.85 of the width in eight steps; shots 8 and 9 use the
            // first two places again.
            Shoot(0.15f + 0.1f * static_cast<float>(shot % 8), 0.55f);
            // Marbles are looked at after every second frame, 120 frames for a shot, so that one
            // that slips through a wall is noticed while it is still near.
            for (int i = 0; i < 60; ++i) {
                Wait(2);
                for (const auto* marble : Engine::Scene::FindAll<PinBall::PinBallController>()) {
                    const glm::vec3 place = marble->Owner().Position();  // others may press it into a wall a little
                    ASSERT_TRUE(std::abs(place.x) < 4.5f && place.z < 14.5f) << "through a wall in level " << level;
                }
            }
            if (shot == 4) {
                Look("marbles" + std::to_string(level));
            }
        }
        // A level may have ended with the last shot: the next one is there before this one's end is asked for.
        Until([&] { return targets > 0 || Game().CurrentLevelIndex != level; });
    }
    // On average more than five targets in each of the twenty levels, which shows that the shots
    // did hit something.
    EXPECT_GT(broken, 100);
}

TEST_F(MarbleGame, AStoppedGameGoesOnAndEqualTouchesMakeEqualGames) {
    const auto play = [&] {
        Enter();
        Choose(3);  // whose blocks bear several hits
        while (Engine::Clock::FixedShare() > 0.01f) {
            Wait(1);  // until physics and frames begin together, so that all their steps do in each game
        }
        // Seeded only when the level is there and the steps are in line, so that numbers drawn
        // before cannot shift the series that the shots get.
        MiniGames::Chance::Seed(3);
        for (int shot = 0; shot < 3; ++shot) {
            Shoot(0.3f + 0.2f * static_cast<float>(shot), 0.5f);
            Wait(30);
            Look("marbles" + std::to_string(shot));
            Wait(90);
        }
        return Blocks();
    };
    const auto first = play();
    // Some blocks must be gone. With an untouched board the comparisons below would hold even if
    // nothing had been saved.
    EXPECT_LT(first.size(), Game().CurrentLevelData()->blocks.size());
    Stop();  // as if the phone had died: nobody leaves the game
    Start(0);
    Enter();
    EXPECT_EQ(Blocks(), first);

    // Leaves level 3 before the second stop, so that the saved game is no longer the board just
    // compared and play() has to come to the same result by its own shots.
    Choose(0);
    Stop();
    Start(0);
    EXPECT_EQ(play(), first);
}

TEST_F(MarbleGame, AnotherLevelIsWholeThoughMarblesStillFlew) {
    Enter();
    for (int level = 1; level < 10; ++level) {
        // The marble is 20 frames on its way when the level changes. If it could still hit the new
        // board, a block would be missing from the count below.
        Shoot(0.4f, 0.55f);
        Wait(20);
        Choose(level);
        EXPECT_EQ(Blocks().size(), Game().CurrentLevelData()->blocks.size()) << "level " << level;
    }
}

TEST_F(MarbleGame, OnlyLevelsThatHaveBeenReachedCanBeChosen) {
    Enter();
    // With best at 1, level 2 is the first one out of reach. The rows of the list are named by
    // level index, so row 2 must do nothing and row 1 must load its level.
    Run("Player.games.pinball.best = 1");
    Tap("PinBall", "Tra_Safe/Btn_Levels");
    Wait(30);
    const std::string rows = "Tra_Anim/Tra_List/Viewport/Content/";
    Tap("PinBallLevels", (rows + "2").c_str());
    // Gives the window the time to close, in case the tap on the locked row had been taken.
    Wait(30);
    ASSERT_TRUE(IsShowing("PinBallLevels"));
    Look("marbles_levels");
    Tap("PinBallLevels", (rows + "1").c_str());
    EXPECT_TRUE(Until([] { return !IsShowing("PinBallLevels") && Game().CurrentLevelIndex == 1; }));
}

TEST_F(MarbleGame, EachLevelPaysOnceInARound) {
    Enter();
    const auto gold = [] { return LuaMgr::LuaEnv->Globals().Get<int>("Player.gold").value(); };
    // Wins a level without marbles and tells whether gold was paid for it. It returns only when
    // another level is ready, so the payment has to be there by then.
    const auto win = [&](int pLevel) {
        Choose(pLevel);
        const int before = gold();
        // Clears rows 0 to 29 one after another and begins again at the lowest: the clear with
        // number 31 hits row 1. Five rounds leave time for blocks that bear several hits, and the
        // loop ends as soon as no target is left.
        for (int hit = 0; hit < 5 * 30 && Game().GetTargetBlockCount() > 0; ++hit) {
            // A new set for each clear, so that no block counts as already hit because of the row
            // before.
            std::set<int> hits;
            Game().TriggerLineClear({.IsColumn = false, .Index = hit % 30, .SkippedId = 0, .Position = {}}, hits, 0);
        }
        EXPECT_TRUE(Until([&] { return Game().CurrentLevelIndex != pLevel && Game().CanFire; }));
        return gold() > before;
    };
    EXPECT_TRUE(win(0));
    EXPECT_EQ(Game().CurrentLevelIndex, 1);
    // Level 0 has been won in this round, so it can be played again but pays nothing.
    EXPECT_FALSE(win(0));
    EXPECT_EQ(Game().CurrentLevelIndex, 1) << "the next one that is not won yet";
    // Marks levels 0 to 18 as won, so that level 19 is the last one missing. Winning it ends the
    // round: the game goes on with level 0, which then pays again.
    Run("for level = 0, 18 do Player.games.pinball.won['level' .. level] = true end Player.games.pinball.best = 19");
    EXPECT_TRUE(win(19));
    EXPECT_EQ(Game().CurrentLevelIndex, 0);
    EXPECT_TRUE(win(0)) << "in the next round";

    // A saved game may name levels beyond the last one. Level 30 of 20 must lead to index 19 and
    // not to a board that does not exist.
    Run("Player.Change(function() Player.games.pinball = {level = 30, best = 40, won = {}} end) PinBallView.Load()");
    EXPECT_TRUE(Until([] { return Game().CurrentLevelIndex == 19 && Game().CanFire; })) << "there are fewer now";
}

// With TIMES it plays longer. Shots cost a token each, a level pays only when it is won, what has been broken stays so
// whenever the phone ends the game, marbles that flew then fly on, and there is always a way on.
TEST_F(MarbleGame, WhateverThePlayerDoesNothingIsLostAndThereIsAWayOn) {
    // Draws the player's deeds from a generator of its own, apart from the one the game uses. The
    // same seed of the test program gives the same row of deeds.
    std::mt19937 chance(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    const auto below = [&](int pCount) { return static_cast<int>(chance() % static_cast<uint32_t>(pCount)); };
    const auto owned = [](const char* pWhat) { return LuaMgr::LuaEnv->Globals().Get<int>(pWhat).value(); };
    // tokens is what the player had on entering and shots what has been fired since, so tokens -
    // shots is what must be left at any time.
    int tokens = 0, shots = 0, wins = 0;
    const auto marbles = [] { return Game().ExportMarblesForSave().size(); };
    // The tokens are checked in the hall first, because Enter() sets them to 1000; only then are
    // both counts begun anew. The listeners are added at each entry to the manager of that visit.
    const auto enter = [&] {
        ASSERT_TRUE(InHall());
        EXPECT_EQ(owned("Player.tokens"), tokens - shots);
        GMSvc::SetGMState(false);  // shots go everywhere, but the developers' panel is not the player's
        Enter();
        tokens = owned("Player.tokens");
        shots = 0;
        Game().OnMarblesFired.Add([&](int) { ++shots; });
        Game().OnLevelRewardSettlement.Add([&] { ++wins; });
    };
    ASSERT_TRUE(InHall());
    tokens = owned("Player.tokens");
    enter();
    int gold = owned("Player.gold");
    for (int deed = 0; deed < Times(20) && !HasFailure(); ++deed) {
        // Of twenty numbers fourteen shoot, two choose a level, two leave the game properly and
        // two end it as the phone would.
        const int winsBefore = wins, what = below(20);
        if (what < 14) {
            Shoot(0.05f + 0.009f * static_cast<float>(below(100)), 0.2f + 0.006f * static_cast<float>(below(100)));
            // Two times out of three the next deed comes after 5 to 24 frames, while marbles still
            // fly; otherwise the wait is anything up to 399 frames.
            Wait(below(3) ? 5 + below(20) : below(400));
        } else if (what < 16) {
            // Goes past the helper Choose(), which would wait for the level. Here the checks at
            // the end of the deed may come while it is still changing.
            Run("PinBallView.Choose(" + std::to_string(below(20)) + ")");
            Wait(below(60));
        } else if (what < 18) {
            // Read before leaving. Once no target is left the level is over, and then no marbles
            // are expected in the saved game.
            const size_t flying = Game().GetTargetBlockCount() > 0 ? marbles() : 0;
            Run("MiniGames.Leave('PinBall')");
            // A script has to take the length of the list; through a global it can be read like
            // any other number.
            Run("saved = #Player.games.pinball.marbles");
            EXPECT_EQ(owned("saved"), flying) << "deed " << deed;
            enter();
        } else {
            const int before = HitsLeft(), level = Game().CurrentLevelIndex;
            const size_t flying = marbles();
            Wait(2);  // the time that a write may take
            // What is on the disk may come from before or after these two frames, so both ends are
            // noted. If 40 hits were left before and 38 after, the loaded board may have 38, 39 or
            // 40.
            const int left = HitsLeft(), next = owned("Player.games.pinball.level");
            const bool isWon = Game().GetTargetBlockCount() == 0;
            // Marbles can become more or fewer in that time, so the two numbers are put in order.
            // Given a list, std::minmax returns copies, so nothing refers to the temporary size.
            const auto [least, most] = std::minmax({flying, marbles()});
            Load(ReadDisk(), 0);
            ASSERT_TRUE(InHall());
            // Counted in the hall, before the game takes its marbles up again and they begin to
            // change.
            Run("saved = #Player.games.pinball.marbles");
            const auto saved = static_cast<size_t>(owned("saved"));
            enter();
            EXPECT_EQ(Game().CurrentLevelIndex, next);
            // The hits can be compared only on the same board. If the level was won or changed
            // meanwhile, the game goes on with another one.
            if (level == next && !isWon) {
                EXPECT_LE(HitsLeft(), before) << "deed " << deed;
                EXPECT_GE(HitsLeft(), left) << "deed " << deed;
                EXPECT_TRUE(least <= saved && saved <= most) << saved << " marbles in deed " << deed;
            }
        }
        EXPECT_EQ(owned("Player.tokens"), tokens - shots);
        EXPECT_GE(owned("Player.gold"), gold);
        // Gold may rise only in a deed that also brought the report of a won level.
        EXPECT_TRUE(owned("Player.gold") == gold || wins > winsBefore) << "paid for nothing";
        gold = owned("Player.gold");
        // Whatever the deed was, a shot must become possible again and there must be something
        // left to hit.
        ASSERT_TRUE(Until([] { return Game().CanFire && Game().GetTargetBlockCount() > 0; })) << "stuck after " << what;
    }
}

// With TIMES it plays longer.
TEST_F(MarbleGame, ScriptsMayCallEverythingAtAnyMoment) {
    Enter();
    MiniGames::Chance::Seed(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    // Gives scripts a random marble, or nothing when none is there, so that the calls also meet an
    // empty table. The upper end of Range() must be left out here, since the number is used as an
    // index.
    LuaMgr::LuaEnv->Function("SomeMarble", []() -> Engine::SceneObject* {
        const auto marbles = Engine::Scene::FindAll<PinBall::PinBallController>();
        const int count = static_cast<int>(marbles.size());
        return count ? &marbles[static_cast<size_t>(MiniGames::Chance::Range(0, count))]->Owner() : nullptr;
    });
    OfferMeddle();
    // The list mixes sensible calls with senseless ones: blocks where marbles belong, nil, unknown
    // names of powerups. Chance() counts from 1 and children from 0, hence the - 1. Meddle is also
    // set as the callback of the game's events, so one call can start the next while the first is
    // still at work, for example choose another level in the middle of clearing a row.
    Run(R"(
        local game, chance = PinBallGameManager.Instance(), LuaHelper.Chance
        local function Block()
            local root = game.levelLoader.boardRoot
            return root.ChildCount > 0 and root:Child(chance(root.ChildCount) - 1) or nil
        end
        local powerups = {"powerup_double", "powerup_invincible", "powerup_spike", "powerup_hard", "powerup_bomb",
                          "powerup_col_clear", "powerup_row_clear", "normal", "nothing", ""}
        calls = {
            function() game:TryOnSameColorHit(SomeMarble(), Block()) end,
            function() game:OnSameColorHit(nil, Block()) end,
            function() game:OnSameColorHit(Block(), SomeMarble()) end,
            function() game:NotifyBlockDestroyed(Block()) end,
            function() game:TriggerLineClear(chance(2) == 1 and "col" or "row", chance(30) - 1, 0, nil, 0) end,
            function()
                local hit, block = {}, Block()
                game:TriggerLineClear("row", chance(30) - 1, block and block.InstanceId or 0, hit, 12)
                game:TriggerLineClear("col", chance(15) - 1, 0, hit, chance(14))
            end,
            function()
                game:OnPowerupHitByLaser(powerups[chance(#powerups)], Vector3(0, 0, chance(10)), chance(15), chance(23), 0)
            end,
            function() game:RegisterMarble(SomeMarble()) end,
            function() game:RemoveMarble(SomeMarble()) end,
            function() game:RemoveMarble(Block()) end,
            function() game:DecrementRemainingBlockCount() end,
            function() game:IncrementBallsFired() end,
            function() assert(#game.CurrentLevelData.blocks > 0) end,
            function() game:RecycleAllMarbles(true) end,
            function() PinBallView.Choose(chance(20) - 1) end,
        }
        for _, event in ipairs {"LevelRewardSettlement", "LevelCleared", "TargetBlockEliminated", "BlocksHit",
                                "ComboChanged", "MarblesFired", "AimStarted", "SuperBallFired", "PowerupTriggered",
                                "MarbleKilled", "DynamicDeflectionResult"} do
            game["SetOn" .. event .. "Callback"](game, Meddle)
        end)");
    for (int deed = 0; deed < Times(30) && !HasFailure(); ++deed) {
        Run("left = 10 Meddle()");
        Shoot(0.1f + 0.8f * MiniGames::Chance::Range(0.0f, 1.0f), 0.55f);
        for (int i = 0; i < 30; ++i) {
            // Up to three things in each frame. What Meddle() does not use up itself stays for the
            // callbacks: with 3, one call is made at once and two may follow from events during
            // the frame.
            Run("left = LuaHelper.Chance(3) Meddle()");
            Wait(1);
        }
        // Ends the meddling, also from callbacks, before the game is asked to come to rest.
        // Otherwise a late event could change the level again during the wait.
        Run("left = 0");
        ASSERT_TRUE(Until([] { return Game().CanFire && Game().GetTargetBlockCount() > 0; })) << "after " << deed;
    }
}

TEST_F(MarbleGame, MarblesThatHardlyMoveAreClonedAsFromTheTurretAndEachIsKilledOnce) {
    Enter();
    Shoot(0.3f, 0.5f);
    auto& marble = *Engine::Scene::FindAll<PinBall::PinBallController>().front();
    // The marble is turned away and stopped, so neither its velocity nor its own direction gives
    // the right way for the clone. Only the turret's forward direction passes the check.
    marble.Owner().SetAngles({0, 90, 0});
    marble.rb->SetVelocity(glm::vec3(0));
    const auto& turret = *Engine::Scene::FindAll<PinBall::TurretController>().front();
    Engine::SceneObject* clone = turret.CloneMarble(marble);
    const glm::vec3 way = glm::normalize(clone->Get<PinBall::PinBallController>()->rb->Velocity());
    EXPECT_LT(glm::distance(way, turret.spawnPoint->Forward()), 0.01f);

    int killed = 0;
    // The listener removes the same marble again while its removal is being reported. That must
    // neither count a second time nor go round for ever.
    Game().OnMarbleKilled.Add([&](Engine::SceneObject* pMarble) {
        ++killed;
        Game().RemoveMarble(*pMarble);
    });
    // A marble that was put into the scene directly, neither fired nor cloned by the turret.
    Engine::SceneObject* unknown = MiniGames::Spawn(turret.pinBallTypeObjStructs.front(), turret.ballRoot);
    // Each of the two is removed twice, and the listener tries once more. Still there may be only
    // two reports, and each marble must be inactive after the first call already.
    for (Engine::SceneObject* gone : {clone, clone, unknown, unknown}) {
        Game().RemoveMarble(*gone);
        EXPECT_FALSE(gone->Active());
    }
    EXPECT_EQ(killed, 2);
}

// With TIMES there are more of them.
TEST_F(MiniGame, CoinsGoOverTheEdgeAndNowhereElse) {
    using namespace CoinPusher;
    Enter("CoinPusher");
    MiniGames::Chance::Seed(5);
    CoinPusherManager& game = *CoinPusherManager::Instance;
    CoinSpawnManager& coins = *CoinSpawnManager::Instance;
    const int most = Times(150);
    // Coins that lie there at the start can fall as well, so they belong in the balance.
    int came = coins.ActiveCoinCount();
    static int gone = 0;  // outlive the game, which tells them to its end
    static std::set<int64_t> told;
    // One listener for both events, with a common set: a coin that is reported as collected and as
    // invalid in the same frame is noticed too.
    const auto leave = [](PushCoinType, const Engine::SceneObject* pCoin) {
        ++gone;
        EXPECT_TRUE(told.insert(pCoin->Get<CoinDataComponent>()->CoinId).second) << "told twice in one step";
    };
    game.OnCollectCoin.Add(leave);
    game.OnCollectInvalidCoins.Add(leave);
    game.CanSpawnCoin = false;  // pushers add none
    for (int dropped = 0; dropped < most; ++dropped, ++came) {
        game.SpawnCoinWithDelay({MiniGames::Chance::Range(-0.7f, 0.7f), 1, MiniGames::Chance::Range(-0.8f, 0.4f)},
                                PushCoinType::CoinNormal, 0);
        for (int i = 0; i < 8; ++i) {
            // Emptied before each frame, so the set finds only double reports within one. Those
            // spread over several frames show in the balance after the loop.
            told.clear();
            Wait(1);
        }
        for (const CoinDataComponent* coin : coins.GetActiveCoin()) {
            const glm::vec3 place = coin->Owner().Position();
            // The floor is checked only well inside the shelf, since a coin at the edge may
            // already be tipping over. The side walls count up to z = 0.6; further on a coin may
            // leave to the side.
            const bool onShelf = std::abs(place.x) < 0.9f && place.z < 1.15f;
            ASSERT_TRUE(!onShelf || place.y > -0.08f) << "through the floor at " << place.x << ", " << place.z;
            ASSERT_TRUE(place.z > 0.6f || std::abs(place.x) < 1) << "through a wall at " << place.x << ", " << place.z;
            ASSERT_GT(place.z, -1) << "behind the shelf at " << place.x << ", " << place.y;
        }
    }
    Look("coins");
    EXPECT_GT(gone, most / 10);
    // With 20 coins at the start, 150 dropped and 60 reported, 110 must still be there. A lost
    // coin or a double report breaks this.
    EXPECT_EQ(coins.ActiveCoinCount(), came - gone) << "each has been told once";

    // A game that has been left goes on with the same coins, which lie still, and with what the pusher had to do.
    game.ExeEvent("PausePusherAni", "");
    ASSERT_TRUE(Until([&] { return !game.HasCoinsFalling(); }));
    // The pusher stands still at this point, so the move stays in its queue and has to be found
    // there after the restart.
    game.ExeEvent("PlayPusherAnimWithExitTime", "1");
    Run("LuaHelper.CloseWindow('CoinPusher')");
    const std::vector<CoinSaveData> before = game.GetAllCoinsData();
    Stop();
    Start(0);
    Enter("CoinPusher");
    EXPECT_TRUE(CoinPusherManager::Instance->PusherSync->HasMoveIndexInQueue(1));
    const std::vector<CoinSaveData> after = CoinPusherManager::Instance->GetAllCoinsData();
    // Fatal, because the loop below uses one index for both lists. It also expects the coins to
    // come back in the order in which they were saved.
    ASSERT_EQ(after.size(), before.size());
    for (size_t i = 0; i < after.size(); ++i) {
        EXPECT_LT(glm::distance(after[i].Position, before[i].Position), 0.05f);
    }
}

// With TIMES it plays longer.
TEST_F(MiniGame, WhateverThePlayerDoesNoCoinIsLost) {
    using CoinPusher::CoinPusherManager;
    std::mt19937 chance(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    const auto below = [&](int pCount) { return static_cast<int>(chance() % static_cast<uint32_t>(pCount)); };
    const auto owned = [](const char* pWhat) { return LuaMgr::LuaEnv->Globals().Get<int>(pWhat).value(); };
    // Tuples are compared from the left, so a new stage outweighs a score that begins again: (2,
    // 0, 50) is more than (1, 900, 50). Gold decides only when stage and score are equal.
    const auto reached = [&] {
        return std::tuple(owned("Player.games.coinpusher.stage"), owned("Player.games.coinpusher.score"),
                          owned("Player.gold"));
    };
    const glm::vec2 screen(Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight);
    Enter("CoinPusher");
    for (int deed = 0; deed < Times(20) && !HasFailure(); ++deed) {
        const int what = below(20);
        const auto before = reached();
        // Sixteen of twenty deeds drop a coin, two move the pusher and two end the game as the
        // phone would.
        if (what < 16) {
            const int tokens = owned("Player.tokens");
            Engine::InputFeed::Press(screen * glm::vec2(0.2f + 0.006f * static_cast<float>(below(100)), 0.65f));
            Wait(2);
            Engine::InputFeed::Release();
            Wait(below(60));
            // A touch may cost one token at most. There may be more than that, since falling coins
            // can bring some.
            EXPECT_GE(owned("Player.tokens"), tokens - 1);
        } else if (what < 18) {
            // Gives the pusher move 1 or 2, for 16 and 17.
            CoinPusherManager::Instance->ExeEvent("PlayPusherAnimWithExitTime", std::to_string(what - 15));
            Wait(below(600));
        } else {
            // The saved state may come from any of these frames, so only the lowest count can be
            // demanded: after 42, 45 and 41 coins at least 41 must be in the save.
            int least = 1000;  // in the last second, after which all is written
            for (int i = 0; i < 70; ++i) {
                Wait(1);
                least = std::min(least, static_cast<int>(CoinPusherManager::Instance->GetAllCoinsData().size()));
            }
            const int tokens = owned("Player.tokens");
            Load(ReadDisk(), 0);
            ASSERT_TRUE(InHall());
            // Unlike the coins, tokens must be saved exactly as they were at the end.
            EXPECT_EQ(owned("Player.tokens"), tokens);
            Run("saved = #Player.games.coinpusher.coins");
            EXPECT_GE(owned("saved"), least) << "deed " << deed;
            Enter("CoinPusher");
        }
        EXPECT_GE(reached(), before) << "deed " << deed;
    }
}

// With TIMES it plays longer.
TEST_F(MiniGame, ScriptsMayCallAllThatCoinsDoAtAnyMoment) {
    Enter("CoinPusher");
    MiniGames::Chance::Seed(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    OfferMeddle();
    // Part() draws twice: the first coin only tells that there are any, the second gives the
    // component. So CollectCoin() often gets the component of one coin with the object of another.
    // Kinds of coins run from 0 to 5, and some calls change counters, pause the game or empty the
    // field while others are still at work.
    Run(R"(
        local game, chance = CoinPusherManager.Instance(), LuaHelper.Chance
        local coins = game.CoinClickSpawnParent
        local function Coin() return coins.ChildCount > 0 and coins:Child(chance(coins.ChildCount) - 1) or nil end
        local function Part() return Coin() and Coin():Get("CoinDataComponent") end
        calls = {
            function() game:CollectCoin(Part(), Coin()) end,
            function() game:CollectInvalidCoins(Part(), nil) end,
            function() game:TriggerCompensationCoins(chance(6) - 1) end,
            function() game:TriggerCoinsFallToPusher(chance(6) - 1) end,
            function() game:TriggerPlayCoinDropAudio(chance(6) - 1) end,
            function() game:ClearAllCoinsOnPlayfield() end,
            function() game:SpawnCoinMountain() end,
            function() game:SpawnCoinWithDelay(Vector3(0, 1, 0), chance(6) - 1, 0) end,
            function() game.CurTapTime = game.CurTapTime - 1 end,
            function() game.ShakeForce = game.ShakeForce + 1 end,
            function() game:SetCanClick(chance(2) == 1) end,
            function() game:SetCanSpawnCoin(chance(2) == 1) end,
            function() game:PauseGame(not game:GetIsPause()) end,
            function()
                local coin = Part()
                if coin then
                    coin.CollectScore = coin.CollectScore + 1
                end
            end,
        }
)");
    // The events hand over different arguments, so the listener takes whatever comes and drops it.
    // Each event then runs Meddle(), which may bring about the next event from inside.
    const auto meddleAt = [](auto&... pEvents) { (pEvents.Add([](const auto&...) { Run("Meddle()"); }), ...); };
    auto& game = *CoinPusher::CoinPusherManager::Instance;
    meddleAt(game.OnClickSpawnCoin, game.OnCollectCoin, game.OnCollectInvalidCoins, game.OnTriggerCompensationCoins,
             game.OnTriggerCoinsFallToPusher, game.OnTriggerPlayCoinDropAudio);
    for (int frame = 0; frame < Times(600); ++frame) {
        Run("left = 5 Meddle()");
        Wait(1);
    }
    // The meddling has to end before the game is left, so that no callback drops coins or clears
    // the field during the closing.
    Run("left = 0 MiniGames.Leave('CoinPusher')");
    ASSERT_TRUE(InHall());
}

TEST_F(MiniGame, ReleasedCoinsHangInTheAirAndNobodyHearsOfThem) {
    Enter("CoinPusher");
    // If both functions were kept, one event would raise told by two, and the assertion further
    // down that it is 1 would fail.
    Run(R"(
        game, told = CoinPusherManager.Instance(), 0
        for _ = 1, 2 do  -- the second function takes the place of the first one
            game:SetOnTriggerPlayCoinDropAudioCallback(function() told = told + 1 end)
        end
        game:SpawnCoinWithDelay(Vector3(0, 1, 0), 0, 0))");
    // The coin is taken from the end of the list, as the one just dropped. The reference is used
    // again after Release(), so the coin has to stay in the scene.
    const Engine::SceneObject& coin = CoinPusher::CoinSpawnManager::Instance->GetActiveCoin().back()->Owner();
    const auto falls = [&] {
        const float before = coin.Position().y;
        Wait(5);
        return coin.Position().y < before;
    };
    // First shows that the coin does fall, or hanging still after the release would mean nothing.
    EXPECT_TRUE(falls());
    Run("game:Release() game:TriggerPlayCoinDropAudio(0) assert(told == 1 and not CoinPusherManager.Instance())");
    Wait(1);
    EXPECT_FALSE(falls());
    Run("MiniGames.Leave('CoinPusher')");
    ASSERT_TRUE(InHall());
}

TEST_F(MiniGame, WhatWasCleanedStaysClean) {
    const glm::vec2 screen(Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight);
    const auto spots = [] { return CleanupMiniGame::CleanupSceneView::Instance->GetCleanSpots(); };
    // Starts the cleaning and draws one stroke from 0.2 to 0.78 of the width at the given height,
    // one movement in each frame. It returns the spots after that as text.
    const auto clean = [&](float pHeight) {
        Tap("Cleanup", "Btn_Start");
        Engine::InputFeed::Press(glm::vec2(0.5f, 0.2f) * screen);
        for (int i = 0; i < 30; ++i) {
            Wait(1);
            Engine::InputFeed::Move(glm::vec2(0.2f + 0.02f * static_cast<float>(i), pHeight) * screen);
        }
        Engine::InputFeed::Release();
        Wait(3);  // the last movement and the release have a frame each
        return spots();
    };
    Enter("Cleanup");
    const std::string dirty = spots(), first = clean(0.5f);
    // The stroke must have changed something; otherwise the same text after coming back would
    // prove nothing.
    ASSERT_NE(first, dirty);
    Run("MiniGames.Leave('Cleanup')");
    Enter("Cleanup");
    EXPECT_EQ(spots(), first);

    // Another height than before, so that the second stroke meets places that are still dirty.
    const std::string second = clean(0.6f);
    ASSERT_NE(second, first);
    // Nobody leaves the game this time, so what was cleaned must reach the disk by itself; 70
    // frames are to be enough for that.
    Wait(70);
    Load(ReadDisk(), 0);  // the phone has ended the game
    Enter("Cleanup");
    EXPECT_EQ(spots(), second);
}

TEST_F(MiniGame, EachBringsTokensForTheFirstGame) {
    ASSERT_TRUE(InHall());
    Run("Player.Change(function() Player.level = 40 Player.tokens = 0 end) GameHallView.ShowButtons()");
    for (const char* game : {"PinBall", "CoinPusher", "Cleanup"}) {
        // The first visit shows the introduction and brings ten tokens. The second shows none, and
        // the tokens must still be 10, not 20.
        for (int visit = 0; visit < 2; ++visit) {
            Tap("GameHall", (std::string("Tra_Safe/Tra_Left/Btn_") + game).c_str());
            ASSERT_TRUE(Until([&] { return IsShowing(game); }));
            EXPECT_EQ(IsShowing("GameIntro"), visit == 0);
            EXPECT_EQ(LuaMgr::LuaDriverEnv.Get<int>("Player.tokens"), 10) << game;
            Run("LuaHelper.CloseWindow('GameIntro') MiniGames.Leave('" + std::string(game) + "')");
            ASSERT_TRUE(InHall());
        }
        // Back to nothing, so that the ten tokens of the next game are not mixed with those of
        // this one.
        Run("Player.Change(function() Player.tokens = 0 end)");
    }
}

TEST_F(MiniGame, EverythingCanBeWipedClean) {
    Enter("Cleanup");
    const auto thing = [] { return LuaMgr::LuaDriverEnv.Get<int>("Player.games.cleanup.thing").value(); };
    const glm::vec2 screen(Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight);
    Wait(30);
    Look("dirty");
    for (int number = 1; number <= 6; ++number) {
        Tap("Cleanup", "Btn_Start");
        Wait(5);
        // There and back over the whole thing, from its lower end on.
        glm::vec2 finger(0.5f, 0.14f);
        Engine::InputFeed::Press(finger * screen);
        Wait(2);
        // Sixty rows are two rounds of thirty, from 0.14 up to 0.72 of the height; row 30 begins
        // at the lower end again for what the first round missed. Both loops stop as soon as the
        // game goes on to the next thing, so that the finger does not already work on that one.
        for (int row = 0; row < 60 && thing() == number; ++row) {
            for (int step = 0; step <= 24 && thing() == number; ++step) {
                // Odd rows run backwards: row 0 ends at 0.98 of the width and row 1 starts there,
                // so the finger never jumps across the thing.
                const float share = static_cast<float>(step) / 24, x = row % 2 ? 1 - share : share;
                finger = {0.02f + 0.96f * x, 0.14f + 0.6f * static_cast<float>(row % 30) / 30};
                Engine::InputFeed::Move(finger * screen);
                Wait(1);
            }
            if (row == 12) {
                Look("cleaning" + std::to_string(number));
            }
        }
        Engine::InputFeed::Release();
        // After the sixth thing comes the first again: 6 % 6 + 1 is 1.
        EXPECT_EQ(thing(), number % 6 + 1) << "it shines";
        Wait(40);
        Look("clean" + std::to_string(number));
        // Time for the change to the next thing before its start button is tapped.
        Wait(150);
    }
}
