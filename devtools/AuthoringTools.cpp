/*
 * Sets up a backdrop for trying effects, renews board pools during a level and repeats functions
 * at a given rate.
 */
#include "devtools/AuthoringTools.h"

#include "board/view/BoardView.h"
#include "engine/async/Wait.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphics.h"
#include "level/EliminateModule.h"
#include "level/GameFacts.h"

#include <algorithm>

namespace ParticleShadow2D::Core {

// An empty UIRoot leaves root null, and both steps below are then skipped.
void BackgroundCreator::InitBg() const {
    const Engine::SceneObject* root = UIRoot.empty() ? nullptr : Engine::Templates::Instantiate(UIRoot);
    const Engine::SceneObject* canvas = root ? root->Find("GlobalCanvas") : nullptr;
    const Engine::SceneObject* camera = Engine::Scene::Find("MainCamera");
    if (canvas && camera) {
        canvas->Get<Engine::Canvas>()->Camera = camera->Get<Engine::Camera>();
    }
    if (auto* picture = root ? root->GetInChildren<Engine::Picture>() : nullptr) {
        picture->Sprite = Bg;
    }
}

void ResRefresh::Refresh() const {
    // The board's view is used only while a level is going.
    if (Tolvar::GameFacts::Get().State == Tolvar::GameState::LevelGoing) {
        for (const int pool : PoolTypes) {
            Tolvar::EliminateModule::Instance().View->GetPool().RefreshPool(pool);
        }
    }
}

int UpdateInEditorUtil::StartUpdate(std::function<void()> pUpdate, float pFrame) {
    // Captures nothing on purpose: the lambda is gone once StartUpdate returns, while its
    // parameters live on in the coroutine.
    const auto repeat = [](std::function<void()> pCall, double pSeconds) -> Engine::Task<> {
        for (;;) {
            co_await Engine::UnscaledSeconds(pSeconds);
            pCall();
        }
    };
    // A rate of 20 waits 0.05 seconds before each call, the first included. Zero or less becomes
    // 0.0001, a call every 10,000 seconds, which avoids dividing by zero.
    return mRunning.Start(repeat(std::move(pUpdate), 1 / static_cast<double>(std::max(pFrame, 0.0001f))));
}

}  // namespace ParticleShadow2D::Core
