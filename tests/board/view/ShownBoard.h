#pragma once

#include "board/pipeline/Boards.h"
#include "board/pipeline/LogicDataCreator.h"
#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "board/view/ParticleComps.h"
#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "engine/input/Input.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "framework/core/ZelDriver.h"
#include "ids/GlobalEvent.h"
#include "resources/ResService.h"
#include "tools/ShippedLevels.h"

#include <nlohmann/json.hpp>

namespace Tolvar::Eliminate {

/// A level on a phone's screen, with the game's own settings and art. When the environment variable PICTURES names a
/// folder, what it draws can be looked at there; otherwise nobody looks, and the screen is small.
class ShownBoard {
public:
    /// The changes are merged into the settings, each under the name of its file.
    explicit ShownBoard(bool pIsDrawn = true, const nlohmann::json& pChanges = nlohmann::json::object()) {
        const int part = std::getenv("PICTURES") ? 1 : 6;
        Engine::Device::Get().ScreenWidth = 1080 / part;
        Engine::Device::Get().ScreenHeight = 1920 / part;
        Engine::Clock::StartFixed();
        Engine::Random::Seed(1);
        if (pIsDrawn && !Engine::Display::Open(false)) {
            throw std::runtime_error("nothing can be drawn");
        }
        ZelFramework::Core::ZelDriver::GlobalResSvc = std::make_shared<ZelFramework::Core::ResService>();
        Engine::RegisterRenderers();
        Engine::RegisterAnimation();
        Engine::RegisterUi();
        RegisterParticleComps();
        Camera = &Engine::SceneObject::Create("camera")->Add<Engine::Camera>();
        Camera->Owner().Tag = "MainCamera";
        Camera->Background = {0.36f, 0.5f, 0.62f, 1};
        View.emplace(*Env, ViewSettings::Read([&](const std::string& pFile) {
            auto settings = Engine::ReadJson(ReadSource("assets/GameData/Config/" + pFile));
            settings.merge_patch(pChanges.value(pFile, nlohmann::json::object()));
            return settings.dump();
        }));
        View->SetCamera(Camera);
    }
    ~ShownBoard() {
        View.reset();
        Engine::World::Quit();
    }
    ShownBoard(const ShownBoard&) = delete;

    void Open(const LevelData& pLevel) {
        InitLogicData(*Env, pLevel);
        Env->ExecuteTick();
        View->InitCombineViews();
        const glm::vec3 middle(Env->MinValidRow + Env->MaxValidRow + 1, Env->MinValidCol + Env->MaxValidCol + 1, 0);
        View->SetCameraPos(Env->LogicApi->CalculateCameraPos(HMath::HVector3(middle / 2.0f)));
    }
    /// In the words of a level file.
    void Open(const std::string& pText) { Open(LevelOf(pText, "level")); }
    void Close() {
        LogicDataCreator::Release(*Env);
        View->Reset();
    }

    /// Runs frames of a sixtieth of a second; the board may stand still meanwhile.
    void Play(int pFrames, bool pWithLogic = true) {
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick();
            Engine::InputFeed::Update();
            RunGame(pWithLogic);
            if (DrawsFrames) {
                Engine::Display::Draw();
            }
            Engine::World::EndFrame();
        }
    }
    /// Unseen, in frames that are longer: a restored level catches up, or the phone has other things to do.
    void PlayInLongFrames(int pFrames, int pLength) {
        Engine::Clock::SetTimeScale(static_cast<float>(pLength));
        for (int i = 0; i < pFrames; ++i) {
            Engine::Clock::Tick();
            RunGame(true, pLength);
            Engine::World::EndFrame();
        }
        Engine::Clock::SetTimeScale(1);
    }
    /// What the game does in a frame before it is drawn.
    void RunGame(bool pWithLogic, int pLength = 1) {
        for (int i = 0; pWithLogic && i < pLength; ++i) {
            if (Env->IsTickDue()) {
                Env->ExecuteTick();
            }
            Env->ExecuteFallingStep();
        }
        View->OnEngineUpdate(Engine::Clock::DeltaTime());
        Engine::World::Update();
    }
    void Picture(const std::string& pName) {
        if (const char* folder = std::getenv("PICTURES")) {
            Engine::WriteFile(std::filesystem::path(folder) / (pName + ".png"), Engine::Display::Screen().ToPng());
        }
    }

    Entity& GridAt(GridPosition pPosition) { return *Env->LogicApi->GetGrid(pPosition); }
    Entity& CellAt(GridPosition pPosition) { return *GridAt(pPosition).CellIn<Mid>(); }
    IEliminateView* ViewAt(GridPosition pPosition) { return CellAt(pPosition).Get<LogicView>().CellView; }

    /// Counts goals as the level's window does.
    struct : LiveGame {
        std::map<int, int> Goals;
        void OnPublish(int pEventId, const ZelFramework::Value& pParam1, const ZelFramework::Value& pParam2, bool,
                       bool) override {
            if (pEventId == ZelFramework::GlobalEvent::Global_UICollectGoalEnd) {
                Goals[pParam1.As<int>()] += pParam2.As<int>();
            }
        }
    } Game;
    std::unique_ptr<EcsEnv> Env = MakeBoard(ShippedSettings(), ShippedConfigs(), &Game);
    std::optional<BoardView> View;
    Engine::Camera* Camera;
    bool DrawsFrames = true;  ///< else only what asks for it
};

}  // namespace Tolvar::Eliminate
