#pragma once

#include "board/model/components/Managers.h"
#include "board/rules/HintApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "devtools/Bindings.h"
#include "engine/async/Task.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "engine/core/Settings.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "game/GameRoot.h"
#include "game/Managers.h"
#include "guide/GuideApi.h"
#include "level/EliminateModule.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"
#include "tests/LogLines.h"

#include <filesystem>
#include <set>
#include <stdexcept>
#include <string_view>

namespace Tolvar {

/// The whole game as it ships, played by touches on a small screen, without a window and without saves of before.
class RunningGame {
protected:
    RunningGame() {
        Engine::Device& device = Engine::Device::Get();
        device.Network = Engine::Reachability::None;
        device.FreeStorageKb = nullptr;
        device.ScreenWidth = std::getenv("PICTURES") ? 540 : 270;
        device.ScreenHeight = std::getenv("PICTURES") ? 960 : 480;
        device.SafeArea = {0, 0, device.ScreenWidth, device.ScreenHeight};
        Engine::Folders::Get().Persistent = mSaves;
        Engine::Settings::Get().DeleteAll();
        Guide::GuideApi::SetAllFinished();
        Engine::Random::Seed(1);
        Start(0);
    }
    ~RunningGame() {
        Stop();
        Engine::Settings::Get().Flush();  // nothing writes into the folder any more
        std::filesystem::remove_all(mSaves);
    }

    /// As many days after the first time.
    static void Start(int pDay) {
        Engine::Clock::StartFixed(1'767'225'600'000 + 86'400'000 * int64_t{pDay});
        if (!Engine::Display::Open(false)) {
            throw std::runtime_error("the game cannot draw");
        }
        ZelFW::PackageVersionInfoStorage::IsForDevelopers = true;
        RegisterGame();
        RegisterDevTools();
        Engine::Scene::Load("scenes/start.json");
    }
    static void Stop() {
        Engine::World::Quit();
        Engine::StopForgotten();
        Engine::InputFeed::Reset();
    }

    // ---- Time

    /// Every tenth is drawn: the picture takes much longer than the game.
    static void Frames(int pCount) {
        for (int i = 0; i < pCount; ++i) {
            Engine::Display::RunFrame(Engine::Clock::Frame() % 10 == 0);
        }
    }
    /// False when it has not happened after a while.
    static bool Until(const std::function<bool()>& pHappens, int pSeconds = 20) {
        for (int i = 0; i < pSeconds * 60 && !pHappens(); ++i) {
            Frames(1);
        }
        return pHappens();
    }
    static bool IsIn(GameState pState) { return GameRoot::Instance().GetGameState() == pState; }
    static bool IsShowing(const char* pWindow) { return Managers::LuaUI && Managers::LuaUI->IsShowing(pWindow); }
    static bool CanPlay() {
        return IsIn(GameState::LevelGoing) && Env().InputApi->AllowInputFrameLoop() &&
               Env().LogicApi->CheckBoardIsStable();
    }

    // ---- Ways; false when the game has not got there after a while

    static bool InHall() {
        return Until([] { return IsIn(GameState::Hall) && IsShowing("GameHall"); });
    }
    /// Enters the next level from the hall, and waits until its first move can be made.
    static bool EnterLevel() {
        Tap("GameHall", "Btn_Play");
        return Until(CanPlay);
    }
    static bool ToHall() {
        EliminateModule::Instance().BackToGameHall();
        return InHall();
    }

    static Eliminate::EcsEnv& Env() { return *Eliminate::EcsController::MainEnv(); }

    // ---- Fingers

    static void Tap(const char* pWindow, const char* pPath) {
        const Engine::SceneObject* window = Managers::LuaUI->GetWindow(pWindow);
        const Engine::SceneObject* button = window ? window->Find(pPath) : nullptr;
        if (!button) {
            throw std::runtime_error(std::string(pWindow) + " has no " + pPath);
        }
        if (const std::set<std::string_view> costly = {"Building", "LevelFail", "Message"}; costly.contains(pWindow)) {
            Frames(40);  // before, taps are taken as meant for what it covers
        }
        Tap(*button);
    }
    static void Tap(const Engine::SceneObject& pButton) {
        // A window that opens by itself takes no touches yet.
        Until([&] { return Engine::UiState::Of(pButton).Interactable; }, 10);
        Frames(1);  // lays out what has just been opened
        if (glm::distance(PlaceOf(pButton), Engine::Input::Pointer()) < 3 * Engine::Input::TapReach()) {
            Frames(80);  // else this could be a second tap on the same place
        }
        Engine::InputFeed::Press(PlaceOf(pButton));
        Frames(2);
        Engine::InputFeed::Release();
        Frames(2);
    }
    static glm::vec3 Middle(const Engine::SceneObject& pButton) {
        return pButton.ToWorld(glm::vec3(pButton.Rect()->Rect().Center(), 0));
    }
    static glm::vec2 PlaceOf(const Engine::SceneObject& pButton) {
        return glm::vec2(Managers::LuaUI->UICamera->WorldToScreen(Middle(pButton)));
    }
    static glm::vec2 PlaceOf(Eliminate::GridPosition pGrid) {
        const glm::vec3 world = Env().LogicApi->TransformGPos2HVec3(pGrid).ConvertViewVector3();
        return glm::vec2(Engine::Camera::Main()->WorldToScreen(world));
    }
    /// One of the moves that the board offers; a special piece may go off where it is.
    static void Swap() {
        const auto moves = Env().HintApi->TryFindHints({});
        Make(moves.at(moves.size() / 2));
    }
    static void Make(const Eliminate::HintData& pMove) {
        if (pMove.Dir == Eliminate::GridPosition()) {
            for (int i = 0; i < 2; ++i) {
                Engine::InputFeed::Press(PlaceOf(pMove.CurPos));
                Frames(2);
                Engine::InputFeed::Release();
                Frames(2);
            }
            return Frames(30);
        }
        Engine::InputFeed::Press(PlaceOf(pMove.CurPos));
        Frames(2);
        Engine::InputFeed::Move(PlaceOf({pMove.CurPos.Row + pMove.Dir.Row, pMove.CurPos.Column + pMove.Dir.Column}));
        Frames(2);
        Engine::InputFeed::Release();
        Frames(30);
    }

    Engine::LogLines mErrors{Engine::LogLevel::Error};

private:
    const std::filesystem::path mSaves = std::filesystem::temp_directory_path() / "saves";
};

}  // namespace Tolvar
