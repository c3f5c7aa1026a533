/*
 * Slides the bars, the settings button and the camera of a level into place. The constructor puts
 * each part at its start, Play moves them all at once, and the destructor sets them to their ends,
 * even if Play was cut short or not called. Parts point into the configuration, so it must outlive
 * this object, which in turn must outlive a running Play.
 */
#include "level/LevelEnterAnim.h"

#include "engine/async/Wait.h"
#include "engine/scene/RectTransform.h"
#include "framework/logging/HLog.h"

using Engine::Handle;
using Engine::SceneObject;
using Engine::Task;

namespace Tolvar {

LevelEnterAnim::LevelEnterAnim(const LevelEnterAnimConfig& pConfig, SceneObject* pLevelView, SceneObject* pCamera) {
    if (pLevelView) {
        Add(pConfig.TopUI, pLevelView->FindDeep("Cav_top"));
        Add(pConfig.BottomUI, pLevelView->FindDeep("Tra_Bottom"));
        Add(pConfig.SettingUI, pLevelView->FindDeep("Btn_Setting"));
    } else {
        ZelFramework::HLog::Error("LevelEnterAnim PlayAsync error! levelView is null");
    }
    if (pCamera) {
        // For the camera the positions are offsets in x from where it stood at construction: at x
        // = 3, a BeginPos.x of 10 puts it at 13. The handle is tested on each call because the
        // camera may be gone by then.
        mParts.push_back({&pConfig.Camera, [camera = Handle<SceneObject>(pCamera),
                                            place = pCamera->Position()](const glm::vec2& pOffset) {
                              if (camera) {
                                  camera->SetPosition(place + glm::vec3(pOffset.x, 0, 0));
                              }
                          }});
    }
    for (const Part& part : mParts) {
        part.mSet(part.mMove->BeginPos);
    }
}

LevelEnterAnim::~LevelEnterAnim() {
    for (const Part& part : mParts) {
        part.mSet(part.mMove->EndPos);
    }
}

void LevelEnterAnim::Add(const LevelEnterAnimConfig::Move& pMove, SceneObject* pObject) {
    if (pObject) {
        mParts.push_back({&pMove, [object = Handle<SceneObject>(pObject)](const glm::vec2& pPosition) {
                              if (object) {
                                  object->AddRect().SetAnchoredPosition(pPosition);
                              }
                          }});
    }
}

Task<> LevelEnterAnim::Play() {
    std::vector<Task<>> moves;
    for (const Part& part : mParts) {
        moves.push_back(part.Slide());
    }
    // Done when the slowest part is, its delay included.
    co_await Engine::WhenAll(std::move(moves));
}

Task<> LevelEnterAnim::Part::Slide() const {
    const auto& [begin, end, delay, time, curve] = *mMove;
    const auto step = [&](float pShare) {
        // At the full share the exact end is set, whatever the curve gives there. Before that, a
        // move from 100 to 0 with a curve value of 0.25 stands at 75.
        mSet(pShare < 1 ? begin + (end - begin) * curve.Evaluate(pShare, pShare) : end);
    };
    co_await Engine::Seconds(delay);
    co_await Engine::Over(time, step);
}

}  // namespace Tolvar
