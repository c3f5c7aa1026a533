#pragma once

#include "board/pipeline/EcsController.h"
#include "framework/device/PerformanceScaler.h"
#include "framework/scene/ComponentSingleton.h"
#include "game/ErrorView.h"
#include "game/GMSvc.h"
#include "game/GameState.h"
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
/// driver and the state machine, and gives each frame its order. Its fields are the game's switches, set in that scene.
class GameRoot : public ZelFramework::Utility::ComponentSingleton<GameRoot> {
public:
    GameRoot();
    ~GameRoot() override;

    // ---- Switches

    Eliminate::EliminateMode EliminateMode = Eliminate::EliminateMode::Logic30_ViewAppFrame;
    enum class User { Player, Persk } GameUser = User::Player;  ///< the latter has the keys of GMSvc
    int AppFrame = 60;                                          ///< frames a second
    int MaxLevel = 1;
    bool IsEnableDDA = false;        ///< levels may adjust themselves to the player
    bool IsSingleClickMode = false;  ///< one tap sets off special pieces
    bool EnableView = true;          ///< while developing, the board may be played unseen
    bool EnableRecordDataStates = false;  ///< see DataStateRecorderMgr
    ZelFramework::PerformanceScaler Quality;

    /// Of the package, not of what was downloaded.
    static bool IsDevelopment();

    // ---- What there is while the game runs

    GameState GetGameState() const;
    GameDriver& Driver() const { return *mDriver; }
    ZelFW::PackageVersionInfoStorage& Versions() const { return *mVersions; }
    std::map<std::string, std::shared_ptr<Engine::Sprite>> Backgrounds;  ///< see CameraMgr

    /// The settings that follow the content; the driver asks for it before the managers start.
    void LoadConfig();
    /// From here on the board's time runs.
    void AfterFrameworkInitDone();

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnPause(bool pPaused) override;
    void OnQuit() override;

private:
    std::unique_ptr<ZelFW::PackageVersionInfoStorage> mVersions;
    std::unique_ptr<GameDriver> mDriver;
    std::unique_ptr<ZeduvuRadur::PoolService> mPools;
    std::unique_ptr<GameStateController> mGameStateCtrl;
    GMSvc mDebugKeys;
    ErrorView mErrorView;
    int mErrorListener = 0;
    bool mFrameworkInitDone = false;
    int mLowMemoryListener = 0;
};

/// Makes everything known that scenes and templates name.
void RegisterGame();

}  // namespace Tolvar
