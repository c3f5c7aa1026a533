#pragma once

#include "engine/core/Signal.h"
#include "framework/scene/ComponentSingleton.h"
#include "level/GameFacts.h"
#include "resources/hotupdate/ReGengXinSystem.h"

namespace Engine {
class Sprite;
}

namespace ZeduvuRadur {
class PoolService;
}

namespace Tolvar {

class GameDriver;
class GameStateController;

/// The component through which the engine runs the game. It stands in the first scene, outlives all others, makes the
/// driver and the state machine, and gives each frame its order. The game's switches stand in that scene, too: see
/// GameFacts.
class GameRoot : public ZelFramework::Utility::ComponentSingleton<GameRoot> {
public:
    GameRoot();
    ~GameRoot() override;

    GameState GetGameState() const { return GameFacts::Get().State; }
    GameDriver& Driver() const { return *mDriver; }
    ZelFW::PackageVersionInfoStorage& Versions() const { return *mVersions; }
    std::map<std::string, std::shared_ptr<Engine::Sprite>> Backgrounds;  ///< see CameraMgr

    /// Told of each step of a frame and the milliseconds that it took, while somebody listens.
    static inline Engine::Signal<const char*, double> OnStep;

    /// The settings that follow the content; the driver asks for it before the managers start.
    void LoadConfig();
    /// The framework has started: from here on the board's time runs.
    void AfterFrameworkInitDone();

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnPause(bool pPaused) override;
    void OnQuit() override;

private:
    void TellIfSavingFails();

    GameFacts mFacts;  // as they are in the beginning
    std::unique_ptr<ZelFW::PackageVersionInfoStorage> mVersions;
    std::unique_ptr<GameDriver> mDriver;
    std::unique_ptr<ZeduvuRadur::PoolService> mPools;
    std::unique_ptr<GameStateController> mGameStateCtrl;
    bool mFrameworkInitDone = false;
    bool mKnowsThatSavingFails = false;  // the player
    double mNextBack = 0;                // when the phone's back key counts again
    int mLowMemoryListener = 0;
};

/// Makes everything known that scenes and templates name.
void RegisterGame();

}  // namespace Tolvar
