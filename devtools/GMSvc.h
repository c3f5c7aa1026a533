#pragma once

#include "devtools/ErrorView.h"
#include "devtools/GMView.h"

namespace Tolvar {

/// Help for whoever develops the game: keys that change its speed, give and take moves and win levels, a panel with the
/// rest, and a window with whatever goes wrong. Stands beside GameRoot in the first scene, and does nothing for
/// players.
class GMSvc : public Engine::Component {
public:
    enum class User { Player, Persk } GameUser = User::Player;  ///< the latter develops

    void Describe(Engine::Fields& pFields) override;
    void OnUpdate() override;
    void OnQuit() override;

private:
    void Start();

    GMView mView;
    ErrorView mErrorView;
    int mErrorListener = 0;  // 0 until the tools have been started
};

/// Makes the developers' tools known to scenes.
void RegisterDevTools();

}  // namespace Tolvar
