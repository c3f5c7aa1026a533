#include "engine/core/Application.h"
#include "engine/ui/Controls.h"
#include "lua/LuaMgr.h"
#include "tests/game/SavedGame.h"
#include "world/camera/BuildCameraView.h"
#include "world/map/BuildMapMgr.h"

#include <deque>

using namespace Tolvar;

namespace {

/// What must hold of the player's things whenever a frame is over. Returns what does not.
constexpr const char* Checks = R"(
    local function Same(one, other)
        if type(one) ~= "table" or type(other) ~= "table" then
            return one == other
        end
        for key, value in pairs(one) do
            if type(value) ~= "function" and not Same(value, other[key] == nil and other[tostring(key)] or other[key]) then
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
        Check(Same(Player, require("rapidjson").decode(Settings.GetText("Player"))), "what the player has is not saved")
        return table.concat(wrong, ", ")
    end)";

/// Somebody who presses and drags whatever there is, plays levels badly, and whose phone ends the game when it likes.
struct WanderingPlayer : SavedGame {
    ZelFramework::Utility::HRandom mChance;
    std::deque<std::string> mDone;  // last, to tell how it has come to something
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
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Clock::Frame() % 60 == 0 ? Engine::Display::RunFrame() : FrameUnseen();
        }
    }

    // ---- What the player does

    void Touch(glm::vec2 pPlace, int pFrames) {
        Engine::InputFeed::Press(pPlace);
        Frames(pFrames);
        Engine::InputFeed::Release();
        Frames(2);
    }
    void PressSomething() {
        std::vector<Engine::Selectable*> controls = Managers::LuaUI->UIRoot->GetAllInChildren<Engine::Selectable>();
        std::erase_if(controls, [](const Engine::Selectable* pControl) { return !IsInReach(*pControl); });
        if (controls.empty()) {
            return Frames(10);
        }
        const Engine::SceneObject& control =
            controls[static_cast<size_t>(Below(static_cast<int>(controls.size())))]->Owner();
        Note("press " + control.Name);
        Touch(MiddleOf(control), 2 + Below(4));
    }
    static glm::vec2 MiddleOf(const Engine::SceneObject& pControl) {
        const glm::vec3 middle = pControl.ToWorld(glm::vec3(pControl.Rect()->Rect().Center(), 0));
        return glm::vec2(Managers::LuaUI->UICamera->WorldToScreen(middle));
    }
    static bool IsInReach(const Engine::Selectable& pControl) {
        const auto hits = Engine::EventSystem::Raycast(MiddleOf(pControl.Owner()));
        return !hits.empty() && hits.front().Graphic->Owner().GetInParents<Engine::Selectable>() == &pControl;
    }
    void Drag(int pFingers) {
        const glm::vec2 from[] = {Anywhere(), Anywhere()}, to[] = {Anywhere(), Anywhere()};
        Note("drag with " + std::to_string(pFingers));
        const int steps = 3 + Below(20);
        for (int step = 0; step <= steps; ++step) {
            for (int finger = 0; finger < pFingers; ++finger) {
                const glm::vec2 place =
                    glm::mix(from[finger], to[finger], static_cast<float>(step) / static_cast<float>(steps));
                step == 0 ? Engine::InputFeed::Press(place, finger) : Engine::InputFeed::Move(place, finger);
            }
            Frames(1);
        }
        for (int finger = 0; finger < pFingers; ++finger) {
            Engine::InputFeed::Release(finger);
        }
        Frames(2);
    }
    void Move() {
        const auto moves = Env().HintApi->TryFindHints({.SingleProps = true, .TwoProps = true});
        if (moves.empty()) {
            return;
        }
        const auto& move = moves[static_cast<size_t>(Below(static_cast<int>(moves.size())))];
        Note("move " + move.CurPos.ToString() + " by " + move.Dir.ToString());
        Make(move);
    }
    void LeaveTheGameForAWhile() {
        Note("another program is in front");
        Engine::World::Focus(false);
        Engine::World::Pause(true);
        Frames(Below(5));
        Engine::World::Pause(false);
        Engine::World::Focus(true);
    }
    /// So that an hour shows more than its levels could pay for.
    void Find() {
        Note("a gift");
        LuaMgr::LuaEnv->Run(
            "Player.Change(function() Player.cash = Player.cash + 150 Player.gold = Player.gold + 100 "
            "Player.tokens = Player.tokens + 10 end)",
            "test");
        if (CanPlay()) {
            for (auto& [goal, count] : Env().Context.Get<Eliminate::GoalMgr>().Data) {
                count = std::min(count, 3);
            }
        }
    }
    void Act() {
        const int what = Below(100);
        if (CanPlay() && what < 60) {
            Move();
        } else if (what < 62) {
            PressSomething();
        } else if (what < 75) {
            const glm::vec2 place = Anywhere();
            Note("touch " + std::to_string(place.x) + " " + std::to_string(place.y));
            Touch(place, Below(10) == 0 ? 60 : 2);
        } else if (what < 87) {
            Drag(1 + Below(4) / 3);
        } else if (what < 91) {
            Note("back");
            Managers::LuaUI->GoBack();
            Frames(2);
        } else if (what < 93) {
            LeaveTheGameForAWhile();
        } else if (what < 95) {
            Find();
        } else {
            Note("wait");
            Frames(Below(120));
        }
    }

    // ---- What must hold

    /// In the hall with nothing in front of the way into a level.
    static bool IsHome() {
        return IsIn(GameState::Hall) && IsShowing("GameHall") &&
               IsInReach(*Managers::LuaUI->GetWindow("GameHall")->Find("Btn_Play")->Get<Engine::Button>());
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
                PressSomething();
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
        for (const glm::vec2 way : {glm::vec2(40, 40), glm::vec2(-40, -40)}) {  // it may be at an edge
            Engine::InputFeed::Press(Middle());
            Frames(3);
            Engine::InputFeed::Move(Middle() + way);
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
    void Check() {
        const auto wrong = LuaMgr::Call<std::string>("WrongWithPlayer");
        ASSERT_EQ(wrong, "") << Told();
        // Who sends logs is told that there is no network.
        std::erase_if(mErrors, [](const std::string& pError) { return pError.starts_with("TqFileUpload"); });
        ASSERT_TRUE(mErrors.empty()) << Told();
        ASSERT_TRUE(Engine::Clock::TimeScale() == 1 || EliminateModule::Instance().Recover->IsRecover()) << Told();
    }
    void Begin() {
        Engine::Application::Get().QuitRequested = false;
        ASSERT_TRUE(Until([] { return IsIn(GameState::LevelGoing) || IsIn(GameState::Hall); })) << Told();
        LuaMgr::LuaEnv->Run(Checks, "test");
        Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test)
            ->SetActive(false);  // what players don't have
    }
    /// The phone ends the game, which may have been about to write something.
    void Kill() {
        Disk disk = ReadDisk();
        Note("killed");
        const auto owned = [] { return nlohmann::json::parse(Engine::Settings::Get().GetText("Player")); };
        const nlohmann::json before = owned();
        const bool isDamaged = Below(3) == 0;
        if (isDamaged) {
            DamageAFile(disk);
        }
        Load(disk, ++mDay);
        Begin();
        const nlohmann::json after = owned();
        for (const char* what : {"buildings", "areas", "decorations"}) {
            EXPECT_EQ(after.at("home").at(what), before.at("home").at(what)) << Told();
        }
        for (const char* what : {"level", "gold", "cash", "tokens"}) {
            EXPECT_GE(after.at(what), before.at(what)) << what << Told();
        }
        if (isDamaged) {
            mErrors.clear();  // it is told of
        }
    }
    void DamageAFile(Disk& pDisk) {
        auto file = std::next(pDisk.begin(), Below(static_cast<int>(pDisk.size())));
        std::string& bytes = file->second;
        if (file->first.filename() == "settings.json" || bytes.empty()) {
            return;
        }
        Note("damaged " + file->first.filename().string());
        const auto place = static_cast<size_t>(Below(static_cast<int>(bytes.size())));
        switch (Below(3)) {
            case 0:
                bytes.resize(place);
                break;
            case 1:
                bytes[place] = static_cast<char>(Below(256));
                break;
            default:
                pDisk.erase(file);
                break;
        }
    }
};

}  // namespace

/// MINUTES=60 goes on for an hour of the game's time; other players: --gtest_shuffle --gtest_random_seed=…
TEST_F(WanderingPlayer, FindsNothingThatBreaks) {
    const char* minutes = std::getenv("MINUTES");
    const int64_t frames = 3600 * (minutes ? std::atoi(minutes) : 1);
    Stop();
    Engine::Settings::Get().DeleteAll();  // a new player, who is taught everything
    Start(0);
    Begin();
    int64_t played = 0, nextKill = 1500, nextWayHome = 3000;
    while (played < frames && !HasFailure()) {
        const int64_t begin = Engine::Clock::Frame();
        Act();
        Check();
        played += Engine::Clock::Frame() - begin;
        if (played > nextWayHome) {
            nextWayHome += 5000;
            Note("go home");
            ASSERT_TRUE(FindsHome()) << Told();
            ASSERT_TRUE(CanLookAround()) << Told();
        }
        if (played > nextKill || Engine::Application::Get().QuitRequested) {
            nextKill = played + Below(6000);
            Kill();
        }
    }
}
