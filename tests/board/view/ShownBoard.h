#pragma once

#include "board/pipeline/Boards.h"
#include "board/pipeline/ColorMap.h"
#include "board/pipeline/LevelDataLoader.h"
#include "board/pipeline/LevelText.h"
#include "board/pipeline/LogicDataCreator.h"
#include "board/rules/LogicApi.h"
#include "board/view/BoardView.h"
#include "board/view/ParticleComps.h"
#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "tests/board/ShippedTables.h"

#include <gtest/gtest.h>

namespace Tolvar::Eliminate {

/// A shipped level on a phone's screen, with the game's own settings and art. When the environment variable PICTURES
/// names a folder, what it draws can be looked at there.
class ShownBoard : public testing::Test {
protected:
    ShownBoard() {
        const int small = std::getenv("PICTURES") ? 1 : 6;  // nobody looks
        Engine::Device::Get().ScreenWidth = 1080 / small;
        Engine::Device::Get().ScreenHeight = 1920 / small;
        Engine::Clock::StartFixed();
        Engine::Random::Seed(1);
        EXPECT_TRUE(Engine::Display::Open(false));
        Engine::RegisterAnimation();
        Engine::RegisterUi();
        RegisterParticleComps();
        Engine::SceneObject* eye = Engine::SceneObject::Create("camera");
        mCamera = &eye->Add<Engine::Camera>();
        mCamera->Background = {0.36f, 0.5f, 0.62f, 1};

        mView.emplace(*mEnv, ViewSettings::Read(ReadSource("assets/GameData/Config/BoardView.json"), "BoardView"));
        mView->SetCamera(mCamera);
    }
    ~ShownBoard() override {
        mView.reset();
        Engine::World::Quit();
    }

    void OpenLevel(const std::string& pName) { Open(ReadSource("assets/GameData/LevelMaps/" + pName + ".json")); }
    /// A level in the words of its file.
    void Open(const std::string& pText) {
        static const auto sTables = SchemeTables().Load();
        const auto level = ParseLevelText(
            pText, "level",
            *sTables->GetScheme<ZelFramework::Scheme::CellScheme>(ZelFramework::HEnum::SchemeType::Cell));
        const std::string bytes = ZelFramework::Utility::RuntimeUtil::SerializePB(level, true);
        LevelDataLoader loader({[&](const std::string&) { return bytes; }, [](const std::string&) { return true; },
                                [](int pLevel) { return pLevel; }},
                               *ShippedConfigs());
        InitLogicData(*mEnv, *loader.GetLevelDataFromCache(1, ELevelMode::Normal));
        mEnv->ExecuteTick();
        mView->InitCombineViews();
        mView->SetCameraPos(mEnv->LogicApi->CalculateCameraPos(HMath::HVector3(
            glm::vec3(mEnv->MinValidRow + mEnv->MaxValidRow + 1, mEnv->MinValidCol + mEnv->MaxValidCol + 1, 0) /
            2.0f)));
    }
    void CloseLevel() {
        LogicDataCreator::Release(*mEnv);
        mView->Reset();
    }

    /// Shows so many frames of a sixtieth of a second; the board goes on if it is not told to stand.
    void Run(int pFrames, bool pWithLogic = true) {
        for (int i = 0; i < pFrames; ++i) {
            if (pWithLogic) {
                if (mEnv->IsTickDue()) {
                    mEnv->ExecuteTick();
                }
                mEnv->ExecuteFallingStep();
            }
            mView->OnEngineUpdate(1.0f / 60);
            Engine::Display::RunFrame();
        }
    }
    void Picture(const std::string& pName) {
        if (const char* folder = std::getenv("PICTURES")) {
            Engine::WriteFile(std::filesystem::path(folder) / (pName + ".png"), Engine::Display::Screen().ToPng());
        }
    }
    Entity& CellAt(GridPosition pPosition) { return *mEnv->LogicApi->GetGrid(pPosition)->CellIn<Mid>(); }
    IEliminateView* ViewAt(GridPosition pPosition) { return CellAt(pPosition).Get<LogicView>().CellView; }

    LiveGame mGame;
    std::unique_ptr<EcsEnv> mEnv = MakeBoard(ShippedSettings(), ShippedConfigs(), &mGame);
    std::optional<BoardView> mView;
    Engine::Camera* mCamera;
};

}  // namespace Tolvar::Eliminate
