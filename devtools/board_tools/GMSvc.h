#pragma once

#include "devtools/board_tools/ErrorView.h"
#include "devtools/board_tools/GMView.h"
#include "level/EliminateModule.h"
#include "level/GameFacts.h"

namespace Tolvar {

namespace Eliminate {
class EcsEnv;
}

/// Help for whoever develops the game: a panel with buttons, a window with whatever goes wrong, and keys that change
/// the game's speed, put pieces on the board, tell what lies there and hide what a film should not show. Stands beside
/// GameRoot in the first scene, and does nothing for players.
class GMSvc : public Engine::Component {
public:
    enum class User { Player, Persk } GameUser = User::Player;  ///< keys are for the latter only

    /// Null outside the game.
    static GMSvc* Instance() { return sInstance; }
    /// Shows or hides all of it, the console too.
    static void SetGMState(bool pIsEnable);

    bool Enable = false;
    GMView View;

    /// The levels that come now are rounds of the top levels, or the usual ones.
    static void SetTopLevelMode(bool pIsTopLevel, int pRound = -1);
    static EliminateModule& Levels() { return EliminateModule::Instance(); }
    /// Null outside a level.
    static Eliminate::EcsEnv* Board();
    /// What special pieces do is as strong as can be, or as usual; nothing outside a level, where a tip may say so.
    static void ToggleSuperRainbowMode(const char* pOutside = nullptr);
    /// The game runs at so many percent of its speed.
    template <int Percent>
    static void Speed() {
        EliminateModule::Instance().SetGameRatio(static_cast<float>(Percent) / 100);
    }
    /// All pieces that may move change places, also to where there is no move.
    static void ShuffleBoard();

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override { sInstance = this; }
    void OnUpdate() override;
    void OnQuit() override;

private:
    void Start();
    static Engine::Task<> ProbeMemory();

    static inline Engine::Handle<GMSvc> sInstance;

    GameState mState = GameState::Default;
    ErrorView mErrorView;
    int mErrorListener = 0;  // 0 until the tools have been started
};

}  // namespace Tolvar
