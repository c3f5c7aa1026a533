#include "engine/core/Application.h"
#include "engine/ui/Controls.h"
#include "lua/LuaMgr.h"
#include "minigames/Common.h"
#include "tests/Times.h"
#include "tests/game/SavedGame.h"
#include "tests/game/ServersHere.h"
#include "world/camera/BuildCameraView.h"
#include "world/map/BuildMapMgr.h"

#include <array>
#include <deque>
#include <iostream>

using namespace Tolvar;

namespace {

/// What must hold of the player's things whenever a frame is over. Returns what does not.
constexpr const char* Checks = R"(
    -- Where two values differ first; nil when they are the same.
    local function Difference(one, other, where)
        if type(one) ~= "table" or type(other) ~= "table" then
            return one ~= other and ("%s is %s, saved as %s"):format(where, one, other) or nil
        end
        for key, value in pairs(one) do
            local saved = other[key] == nil and other[tostring(key)] or other[key]
            local isNew = where == "Player.games" and saved == nil  -- it is saved once something has happened there
            local difference = type(value) ~= "function" and not isNew and Difference(value, saved, where .. "." .. key)
            if difference then
                return difference
            end
        end
    end
    -- Gold and hearts may shrink only by the amounts that were reported as spent or lost.
    local before, spent, report = {}, {gold = 0, hearts = 0}, Services.Report
    function Services.Report(event, fields)
        if event == "Purchase" then
            spent.gold = spent.gold + fields.gold
        elseif event == "LevelEnd" and not fields.won then
            spent.hearts = spent.hearts + 1
        end
        report(event, fields)
    end
    LuaHelper.Subscribe(GlobalEvent.Global_OpenUIViewBeforeOpenAnim, function(_, name) Seen("window " .. name) end)
    LuaHelper.Subscribe(GlobalEvent.Global_ClickButton, function(_, name) Seen("button " .. name) end)
    LuaHelper.Subscribe(GlobalEvent.Global_InitGoalData, function() Seen("level " .. LuaHelper.GetLevel()) end)

    -- Whether the numbers above the board are those of what is left, or of what there is of goals without an end.
    function AreGoalsRight()
        for slot, goal in ipairs(LevelMgr.Goals()) do
            local label = LevelView:Node("Cav_top/Goals/HorGrp_Goals/Tra_Goal" .. slot .. "/Txt_GoalCount"):Get("Label")
            if label.Text ~= tostring(goal.count < 99999 and goal.count or 2147483647 - goal.count) then
                return false
            end
        end
        return true
    end

    function WrongWithPlayer()
        local wrong, home = {}, Player.home
        local function Check(isRight, what) wrong[#wrong + 1] = not isRight and what or nil end
        for _, name in ipairs {"gold", "cash", "tokens", "hearts", "streak"} do
            Check(math.type(Player[name]) == "integer" and Player[name] >= 0, name .. " " .. tostring(Player[name]))
        end
        for _, name in ipairs {"gold", "hearts"} do
            Check(Player[name] >= (before[name] or 0) - (spent[name] or 0), name .. " is gone")
            before[name], spent[name] = Player[name], 0
        end
        for index, count in ipairs(Player.magic) do Check(count >= 0, "booster " .. index) end
        Check(Player.hearts <= 5, "too many hearts")
        Check(Player.level >= 1, "level " .. Player.level)
        for id, stage in pairs(home.buildings) do Check(stage >= 1 and stage <= 3, "building " .. id .. " " .. stage) end
        for one, record in ipairs(home.decorations) do
            for other = 1, one - 1 do
                local second = home.decorations[other]
                Check(record.land ~= second.land or record.x ~= second.x or record.y ~= second.y, "two decorations on a cell")
            end
        end
        wrong[#wrong + 1] = Difference(Player, require("rapidjson").decode(Settings.GetText("Player")), "Player")
        return table.concat(wrong, ", ")
    end)";

/// Somebody who presses and drags whatever there is, plays levels badly, and whose phone ends the game when it likes.
struct WanderingPlayer : SavedGame {
    ZelFramework::Utility::HRandom mChance;
    ServersHere mServers;
    std::deque<std::string> mDone;               // the latest deeds, told when something breaks
    std::map<std::string, int> mPressed, mSeen;  // how often each thing was pressed or seen
    std::map<std::string, double> mLongest;      // the longest frame after each deed, in milliseconds
    int mDay = 0;

    WanderingPlayer() : mChance(testing::UnitTest::GetInstance()->random_seed()) {}

    int Below(int pCount) { return mChance.GetInt(0, pCount); }
    glm::vec2 Anywhere() {
        const Engine::Device& device = Engine::Device::Get();
        return {Below(device.ScreenWidth), Below(device.ScreenHeight)};
    }
    static glm::vec2 Middle() {
        const Engine::Device& device = Engine::Device::Get();
        return glm::vec2(device.ScreenWidth, device.ScreenHeight) * 0.5f;
    }
    void Note(const std::string& pDone) {
        mDone.push_back(pDone);
        if (mDone.size() > 25) {
            mDone.pop_front();
        }
    }
    std::string Told() const {
        std::string text = "after " + std::to_string(Engine::Clock::Frame()) + " frames:";
        for (const std::string& done : mDone) {
            text += "\n    " + done;
        }
        for (const std::string& error : mErrors) {
            text += "\nerror: " + error;
        }
        return text;
    }

    /// Drawn now and then only: the picture takes most of the time.
    void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            if (Engine::Clock::Frame() % 60 == 0) {
                Engine::Display::RunFrame();
                continue;
            }
            const double begin = ProcessorMilliseconds();
            Engine::Display::RunFrame(false);
            double& longest = mLongest[mDone.back()];
            longest = std::max(longest, ProcessorMilliseconds() - begin);
        }
    }
    static double ProcessorMilliseconds() {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) * 1e-6;
    }

    // ---- What the player does

    /// Something that the player does. Weights tell how likely it is on a board, in a mini-game, and elsewhere.
    struct Deed {
        const char* Name;
        std::array<int, 3> Weights;
        void (WanderingPlayer::*Do)();
    };
    void Act() {
        static constexpr Deed Deeds[] = {
            {"move", {80, 0, 0}, &WanderingPlayer::Move},
            {"press", {6, 4, 60}, &WanderingPlayer::Press},
            {"touch", {6, 50, 12}, &WanderingPlayer::TouchSomething},
            {"drag", {5, 20, 10}, &WanderingPlayer::Drag},
            {"wipe", {1, 20, 1}, &WanderingPlayer::Wipe},
            {"back", {1, 1, 4}, &WanderingPlayer::GoBack},
            {"wait", {4, 4, 5}, &WanderingPlayer::Wait},
            {"look away", {1, 1, 2}, &WanderingPlayer::LookAway},
            {"come into money", {1, 2, 2}, &WanderingPlayer::ComeIntoMoney},
            {"come near the end", {4, 0, 0}, &WanderingPlayer::ComeNearTheEnd},
            {"come further", {1, 0, 3}, &WanderingPlayer::ComeFurther},
            {"go out of reach", {1, 1, 1}, &WanderingPlayer::GoOutOfReach},
        };
        const bool isBeside = IsShowing("PinBall") || IsShowing("CoinPusher") || IsShowing("Cleanup");
        const bool isOnBoard = IsIn(GameState::LevelGoing) && Managers::LuaUI->GetCurrentPopupCount() == 0;
        const size_t place = isOnBoard && !IsShowing("Message") ? 0 : isBeside ? 1 : 2;
        const Deed& deed = Deeds[Choose(std::size(Deeds), [&](size_t pDeed) { return Deeds[pDeed].Weights[place]; })];
        Note(deed.Name);
        (this->*deed.Do)();
    }
    size_t Choose(size_t pCount, const std::function<int(size_t)>& pWeight) {
        int sum = 0;
        for (size_t i = 0; i < pCount; ++i) {
            sum += pWeight(i);
        }
        int drawn = Below(sum);
        size_t chosen = 0;
        while ((drawn -= pWeight(chosen)) >= 0) {
            ++chosen;
        }
        return chosen;
    }

    void Touch(glm::vec2 pPlace, int pFrames) {
        Engine::InputFeed::Press(pPlace);
        Frames(pFrames);
        Engine::InputFeed::Release();
        Frames(2);
    }
    void TouchSomething() { Touch(Anywhere(), Below(10) == 0 ? 60 : 2); }
    /// Presses a control, preferably one that was seldom pressed before.
    void Press() {
        Press([this](const std::string& pPath) { return 1 + 1000 / (1 + mPressed[pPath]); });
    }
    /// Presses a control, preferably one that leads out of a window.
    void PressWayOut() {
        Press([](const std::string& pPath) {
            const std::string name = pPath.substr(pPath.rfind('/') + 1);
            return name == "Btn_Back" || name == "Btn_Quit" || name == "Btn_Cancel" || name == "Btn_Close" ? 10 : 1;
        });
    }
    void Press(const std::function<int(const std::string& pPath)>& pWeight) {
        std::vector<Engine::Selectable*> controls = Managers::LuaUI->UIRoot->GetAllInChildren<Engine::Selectable>();
        std::erase_if(controls, [](const Engine::Selectable* pControl) { return !IsInReach(*pControl); });
        if (controls.empty()) {
            return Frames(10);
        }
        const auto weight = [&](size_t pControl) { return pWeight(PathOf(controls[pControl]->Owner())); };
        const Engine::SceneObject& control = controls[Choose(controls.size(), weight)]->Owner();
        const std::string path = PathOf(control);
        ++mPressed[path];
        Note("    " + path);
        Touch(MiddleOf(control), 2 + Below(4));
    }
    /// The names of the objects from a control's window down to the control.
    static std::string PathOf(const Engine::SceneObject& pControl) {
        std::string path = pControl.Name;
        for (const auto* above = pControl.Parent(); above->Parent()->Parent() != Managers::LuaUI->UIRoot;
             above = above->Parent()) {
            path = above->Name + "/" + path;
        }
        return path;
    }
    static glm::vec2 MiddleOf(const Engine::SceneObject& pControl) {
        const glm::vec3 middle = pControl.ToWorld(glm::vec3(pControl.Rect()->Rect().Center(), 0));
        return glm::vec2(Managers::LuaUI->UICamera->WorldToScreen(middle));
    }
    static bool IsInReach(const Engine::Selectable& pControl) {
        const auto hits = Engine::EventSystem::Raycast(MiddleOf(pControl.Owner()));
        return !hits.empty() && hits.front().Graphic->Owner().GetInParents<Engine::Selectable>() == &pControl;
    }
    /// Drags one finger or two across the screen.
    void Drag() {
        const int fingers = 1 + Below(4) / 3;
        const glm::vec2 from[] = {Anywhere(), Anywhere()}, to[] = {Anywhere(), Anywhere()};
        const int steps = 3 + Below(20);
        for (int step = 0; step <= steps; ++step) {
            for (int finger = 0; finger < fingers; ++finger) {
                const glm::vec2 place =
                    glm::mix(from[finger], to[finger], static_cast<float>(step) / static_cast<float>(steps));
                step == 0 ? Engine::InputFeed::Press(place, finger) : Engine::InputFeed::Move(place, finger);
            }
            Frames(1);
        }
        for (int finger = 0; finger < fingers; ++finger) {
            Engine::InputFeed::Release(finger);
        }
        Frames(2);
    }
    /// Drags a finger back and forth and upwards, as if to clean something.
    void Wipe() {
        const glm::vec2 screen = Middle() * 2.0f;
        Engine::InputFeed::Press(screen * glm::vec2(0.5f, 0.14f));
        Frames(2);
        for (int row = 0; row < 30; ++row) {
            for (int step = 0; step <= 12; ++step) {
                const float share = static_cast<float>(row % 2 ? 12 - step : step) / 12;
                Engine::InputFeed::Move(screen *
                                        glm::vec2(0.02f + 0.96f * share, 0.14f + 0.02f * static_cast<float>(row)));
                Frames(1);
            }
        }
        Engine::InputFeed::Release();
        Frames(2);
    }
    void Move() {
        if (!CanPlay()) {
            return Below(30) == 0 ? Press() : Frames(10);
        }
        const auto moves = Env().HintApi->TryFindHints({.SingleProps = true, .TwoProps = true});
        if (!moves.empty()) {
            Make(moves[static_cast<size_t>(Below(static_cast<int>(moves.size())))]);
        }
    }
    void GoBack() {
        Managers::LuaUI->GoBack();
        Frames(2);
    }
    void Wait() { Frames(Below(120)); }
    /// Puts another program in front, perhaps for hours.
    void LookAway() {
        Engine::World::Focus(false);
        StayAway(Below(2) * Below(100'000));
        Engine::World::Focus(true);
    }
    /// Gives the player money, so that an hour shows more than its levels could pay for.
    void ComeIntoMoney() {
        LuaMgr::LuaEnv->Run(
            "Player.Change(function() Player.cash = Player.cash + 300 Player.gold = Player.gold + 100 "
            "Player.tokens = Player.tokens + 30 end)",
            "test");
    }
    /// Leaves two moves, or three pieces of each goal, so that the level is soon lost or won.
    void ComeNearTheEnd() {
        if (!CanPlay()) {
            return;
        }
        if (Below(2) == 0) {
            int& steps = Env().Context.Get<Eliminate::StepMgr>().CurStep;
            steps = std::min(steps, 2);
            return;
        }
        for (auto& [goal, count] : Env().Context.Get<Eliminate::GoalMgr>().Data) {
            const int before = std::exchange(count, std::min(count, 3));
            Env().ViewApi->RefreshGoal(goal, count - before);
        }
    }
    /// Makes any level the next one, earlier or later.
    void ComeFurther() {
        const std::string level = std::to_string(2 + Below(99));
        LuaMgr::LuaEnv->Run("Player.Change(function() Player.level = " + level + " end)", "test");
        if (IsIn(GameState::Hall)) {
            LuaMgr::Call("LevelMgr.SetLevel");
        }
    }
    /// Takes the network away, or gives it back.
    void GoOutOfReach() {
        Engine::Reachability& network = Engine::Device::Get().Network;
        network = network == Engine::Reachability::None ? Engine::Reachability::Local : Engine::Reachability::None;
    }

    // ---- What must hold

    /// In the hall with nothing in front of the way into a level.
    static bool IsHome() {
        return IsIn(GameState::Hall) && IsShowing("GameHall") &&
               IsInReach(*Managers::LuaUI->GetWindow("GameHall")->Find<Engine::Button>("Btn_Play"));
    }
    /// By whatever buttons there are, and stays there.
    bool FindsHome() {
        for (int tries = 0; tries < 600; ++tries) {
            if (IsHome()) {
                Frames(300);  // the story may go on, and the camera go somewhere
                if (IsHome()) {
                    return true;
                }
            }
            if (CanPlay() && Below(4) == 0) {  // where a tutorial shows something, there is no other way on
                Move();
            } else if (Below(4) == 0) {
                Managers::LuaUI->GoBack();
            } else if (Below(4) == 0) {  // where the land is shown, too
                Touch(Middle(), 2);
            } else {
                PressWayOut();
            }
            Frames(20);
        }
        Look("stuck");
        return false;
    }
    /// And a finger can move the land.
    bool CanLookAround() {
        const Engine::SceneObject& eye = Build::BuildMapMgr::Instance().GetBuildCameraView()->Owner();
        const glm::vec3 before = eye.Position();
        const glm::vec2 from = Middle() - glm::vec2(0, 60);  // the price of the clouds may hang in the middle
        for (const glm::vec2 way : {glm::vec2(40, 40), glm::vec2(-40, -40)}) {  // it may be at an edge
            Engine::InputFeed::Press(from);
            Frames(3);
            Engine::InputFeed::Move(from + way);
            Frames(20);
            Engine::InputFeed::Release();
            Frames(2);
            if (eye.Position() != before) {
                return true;
            }
        }
        Look("stuck");
        return false;
    }
    /// These errors are expected: servers are out of reach, or a goal has grown too large to be predicted.
    void Forgive() {
        std::erase_if(mErrors, [](const std::string& pError) {
            return pError.starts_with("TqFileUpload") || pError.find("no network") != std::string::npos ||
                   pError.find("PredictCompleteStepByBootstrap") != std::string::npos;
        });
    }
    void Check() {
        const auto wrong = LuaMgr::Call<std::string>("WrongWithPlayer");
        ASSERT_EQ(wrong, "") << Told();
        Forgive();
        ASSERT_TRUE(mErrors.empty()) << Told();
        ASSERT_TRUE(Until([] { return Engine::Clock::TimeScale() == 1 || MayHurry(); }, 1)) << Told();
        if (CanPlay() && Below(8) == 0) {
            const auto isRight = [] { return !CanPlay() || LuaMgr::Call<bool>("AreGoalsRight"); };
            ASSERT_TRUE(Until(isRight, 5)) << "everything has arrived, " << Told();
        }
    }
    /// A level that goes on, or the show before one: a touch makes that shorter.
    static bool MayHurry() {
        using enum Eliminate::LevelState;
        const auto state = IsIn(GameState::LevelGoing) && Env().Context.Has<Eliminate::LevelStateMgr>()
                               ? Env().LogicApi->GetLevelState()
                               : Quit;
        return state == None || state == Before || state == CameraMoving ||
               EliminateModule::Instance().Recover->IsRecover();
    }
    void Begin() {
        Engine::Application::Get().QuitRequested = false;
        ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) || IsIn(GameState::Hall); })) << Told();
        LuaMgr::LuaEnv->Function("Seen", [this](const std::string& pWhat) { ++mSeen[pWhat]; });
        LuaMgr::LuaEnv->Run(Checks, "test");
        Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test)
            ->SetActive(false);  // what players don't have
    }
    /// What was on the disk at some moment of the next deeds; each is as likely.
    Disk SomeMoment() {
        Disk disk = ReadDisk();
        int moments = 1;
        const auto remember = [&] {
            if (Below(++moments) == 0) {
                disk = ReadDisk();
            }
        };
        OnReplaced = remember;
        for (int deeds = Below(4); deeds > 0; --deeds) {
            Act();
        }
        OnReplaced = nullptr;
        remember();
        return disk;
    }
    /// For so many frames, with at most so many between two ends of the game.
    void Play(int64_t pFrames, int pBetweenKills) {
        const int seed = testing::UnitTest::GetInstance()->random_seed();
        Engine::Random::Seed(static_cast<uint64_t>(seed));
        MiniGames::Chance::Seed(static_cast<uint32_t>(seed));
        Start(0);
        Begin();
        int64_t played = 0, nextKill = pBetweenKills / 4, nextWayHome = 3000;
        while (played < pFrames && !HasFailure()) {
            const int64_t begin = Engine::Clock::Frame();
            Act();
            Check();
            played += Engine::Clock::Frame() - begin;
            if (played > nextWayHome) {
                nextWayHome += 5000;
                Note("go home");
                ASSERT_TRUE(FindsHome()) << Told();
                ASSERT_FALSE(IsShowing("Placing")) << Told();  // it would take the land from the hall
                const bool isNew =
                    LuaMgr::LuaDriverEnv.Get<int>("Player.level") == 1;  // its first level starts by itself
                ASSERT_TRUE(isNew || CanLookAround()) << Told();
            }
            if (played > nextKill || Engine::Application::Get().QuitRequested) {
                nextKill = played + Below(pBetweenKills);
                Kill();
            }
        }
        Stop();  // the game must end before its servers do
        Forgive();
    }
    /// The phone ends the game, which may have been about to write something. Afterwards the player has what he had.
    void Kill() {
        Disk disk = SomeMoment();
        Note("killed");
        const auto settings = nlohmann::json::parse(disk.at(Engine::Folders::Get().Persistent / "settings.json"));
        const auto before = nlohmann::json::parse(settings.at("Player").get<std::string>());
        const bool isDamaged = Below(3) == 0;
        if (isDamaged) {
            DamageAFile(disk);
        }
        Stop();
        ServersHere::Forget();
        const int day = std::exchange(mDay, std::max(0, mDay + Below(7) - 2));  // the clock may have been set back
        UnfoldPhone();
        Load(disk, mDay);
        Begin();
        ASSERT_TRUE(Until([] { return !EliminateModule::Instance().Recover->IsRecover(); }, 60)) << Told();
        const auto after = nlohmann::json::parse(Engine::Settings::Get().GetText("Player"));
        SCOPED_TRACE(before.dump() + "\n" + after.dump() + "\n" + Told());
        for (const char* what : {"buildings", "areas", "decorations", "stored"}) {
            EXPECT_EQ(after.at("home").at(what), before.at("home").at(what));
        }
        const bool hasWon = after.at("level") != before.at("level");  // the last move had done it, but nobody was told
        EXPECT_TRUE(!hasWon || settings.value("PauseTimeSaver", "0") != "0");
        const bool hasMore = hasWon || mDay > day || disk.contains(Engine::Folders::Get().Persistent / "Store.json");
        const auto had = Wealth(before), has = Wealth(after);
        for (const auto& [what, count] : had) {
            EXPECT_TRUE(hasMore ? has.at(what) >= count : has.at(what) == count) << what;
        }
        if (isDamaged) {
            mErrors.clear();  // the damage is logged as an error
        }
    }
    /// Changes the shape of the screen, as when a phone is folded, unfolded or replaced.
    void UnfoldPhone() {
        Engine::Device& device = Engine::Device::Get();
        device.ScreenHeight = device.ScreenWidth * std::array{16, 20, 12}[static_cast<size_t>(Below(3))] / 9;
        device.SafeArea = {0, 0, device.ScreenWidth, device.ScreenHeight};
    }
    void DamageAFile(Disk& pDisk) {
        auto file = std::next(pDisk.begin(), Below(static_cast<int>(pDisk.size())));
        std::string& bytes = file->second;
        const std::string name = file->first.filename();
        if (name == "settings.json" || name == "Store.json" || bytes.empty()) {  // the phone keeps these, not the game
            return;
        }
        Note("damaged " + name);
        const auto place = static_cast<size_t>(Below(static_cast<int>(bytes.size())));
        switch (Below(3)) {
            case 0: bytes.resize(place); break;
            case 1: bytes[place] = static_cast<char>(Below(256)); break;
            default: pDisk.erase(file); break;
        }
    }
};

}  // namespace

/// With TIMES=60 it plays an hour of the game's time, and prints what was seen in it. Another random player comes with
/// --gtest_shuffle --gtest_random_seed=…
TEST_F(WanderingPlayer, FindsNothingThatBreaks) {
    const int minutes = Times(1);
    Stop();
    Engine::Settings::Get().DeleteAll();  // a new player, who is taught everything
    Play(3600 * minutes, 6000);
    if (minutes > 1) {
        for (const auto& [what, times] : mSeen) {
            std::cout << times << "\t" << what << "\n";
        }
        for (const auto& [what, milliseconds] : mLongest) {
            std::cout << milliseconds << " ms\t" << what << "\n";
        }
    }
}

/// Somebody for whom everything is open and whose phone ends the game every few seconds.
TEST_F(WanderingPlayer, HasWhatItOwnedAfterAnyMoment) {
    Stop();
    Engine::Settings::Get().SetText("Player",
                                    R"({"level": 40, "levels": 100, "gold": 2000, "cash": 20000, "tokens": 300,
        "introduced": {"pinball": true, "coinpusher": true, "cleanup": true}})");
    Play(1800 * Times(1), 300);
}
