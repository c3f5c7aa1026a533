/*
 * Queues short texts and shows them one at a time in a single view. Show() appends to the queue;
 * ProcessTipsQue() hides what has expired and begins the next toast when no view is left.
 * ShowImmediate() empties the queue and begins its text directly. Both ways go through Begin(),
 * which fills a fresh view and returns the seconds from which the caller works out the end time.
 */
#include "widgets/dialogs/TipsUtil.h"

#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "framework/scene/ViewUtil.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "resources/IResService.h"

using Engine::Clock;
using Engine::SceneObject;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

constexpr const char* TemplateName = "template_ui_tipsview";
constexpr float LongestDuration = 1.7f;

// Indexed by the value of TipsColor, so the order must match the enum: Cyan is 3 and takes the
// fourth entry.
constexpr glm::vec4 Colors[] = {{1, 0.35f, 0.3f, 1},   {1, 0.6f, 0.25f, 1}, {1, 0.92f, 0.3f, 1}, {0.4f, 1, 1, 1},
                                {0.5f, 0.7f, 1, 1},    {0.5f, 1, 0.5f, 1},  {1, 0.5f, 1, 1},     {0.7f, 0.7f, 0.7f, 1},
                                {0.1f, 0.1f, 0.1f, 1}, {1, 1, 1, 1}};

/// A place of the screen in the toast's own space.
glm::vec3 OnScreen(const glm::vec2& pPixel, const SceneObject& pView) {
    const Engine::Camera* camera = LuaUIMgr::Instance()->UICamera.Get();
    return camera ? glm::vec3(glm::vec2(pView.ToLocal(camera->ScreenToWorld(glm::vec3(pPixel, 0)))), 0) : glm::vec3(0);
}

}  // namespace

// Counts past the table use its last entry: 2 waiting give 1.3 seconds, 9 or more give 0.2.
float TipsUtil::GetTipsDuration(size_t pWaiting) {
    constexpr float Durations[] = {LongestDuration, LongestDuration, 1.3f, 0.9f, 0.9f, 0.6f, 0.6f, 0.4f, 0.4f, 0.2f};
    return Durations[std::min(pWaiting, std::size(Durations) - 1)];
}

void TipsUtil::Show(const std::string& pText, TipsColor pColor) {
    if (!isOpenHint) {
        return;
    }
    // The count is taken before the push: a third toast sees 2 waiting and gets 1.3 seconds, and
    // the loop cuts the two before it from 1.7 to 1.3.
    const float duration = GetTipsDuration(sWaiting.size());
    for (Toast& toast : sWaiting) {
        toast.Duration = std::min(toast.Duration, duration);
    }
    sWaiting.push_back({pText, pColor, duration});
}

void TipsUtil::ShowImmediate(const std::string& pText, const glm::vec3& pPlace, TipsType pType) {
    if (isOpenHint) {
        sWaiting.clear();
        const Toast toast{pText, TipsColor::White, LongestDuration, pType, pPlace};
        sImmediateEnd = Clock::Time() + Begin(toast, LongestDuration);
    }
}

void TipsUtil::TakeBack(const std::string& pText) {
    std::erase_if(sWaiting, [&](const Toast& pToast) { return pToast.Text == pText; });
    if (Showing() == pText) {
        Hide();
        sEnds.clear();
        sImmediateEnd = 0;
    }
}

void TipsUtil::ProcessTipsQue() {
    const double now = Clock::Time();
    // Expiry comes before the start below, so the next toast can begin in the same frame.
    if (std::erase_if(sEnds, [&](double pEnd) { return pEnd <= now; }) > 0) {
        Hide();
    }
    if (sImmediateEnd != 0 && sImmediateEnd <= now) {
        sImmediateEnd = 0;
        Hide();
    }
    if (!sView && !sWaiting.empty()) {
        const Toast toast = std::move(sWaiting.front());
        sWaiting.pop_front();
        // The size after the pop counts those behind it. Begin() takes the smaller of this and the
        // toast's own limit, so a toast cut to 1.3 stays at 1.3 even if the queue has emptied
        // since.
        sEnds.push_back(now + Begin(toast, GetTipsDuration(sWaiting.size())));
    }
}

/// Returns how long it stays.
float TipsUtil::Begin(const Toast& pToast, float pDuration) {
    Hide();
    const float duration = std::min(pToast.Duration, pDuration);
    const LuaUIMgr* windows = LuaUIMgr::Instance();
    SceneObject* layer = windows ? windows->GetLayerTrans(ZelFramework::HEnum::UILayer::Notice) : nullptr;
    sView = layer ? ZelDriver::GlobalResSvc->Instantiate(TemplateName, {.Parent = layer}) : nullptr;
    if (!sView) {
        return duration;
    }
    ZelFramework::Utility::ViewUtil::SetSortingOrder(*sView, ZelFramework::HEnum::UILayer::Notice, 1);
    for (const char* path : {"TipsRoot1/Txt_tip", "TipsRoot2/Txt_tip2"}) {
        auto* label = sView->Find<Engine::Label>(path);
        label->SetText(pToast.Text);
        label->Color = Colors[static_cast<size_t>(pToast.Color)];
    }
    SceneObject& moving = *sView->Find("TipsRoot2");
    switch (pToast.Type) {
        case TipsType::Top: break;
        case TipsType::WorldPos:
            // Two cameras take part: the world camera gives the pixel, and OnScreen() turns it
            // into the view's local space through the interface camera.
            moving.SetLocalPosition(OnScreen(glm::vec2(GetWorldCamera()->WorldToScreen(pToast.Place)), *sView));
            break;
        case TipsType::UIPos: moving.SetLocalPosition(pToast.Place); break;
        case TipsType::MousePos: moving.SetLocalPosition(OnScreen(Engine::Input::Pointer(), *sView)); break;
    }
    auto& animator = *sView->Get<Engine::Animator>();
    // A shorter stay plays faster: 0.4 seconds gives a speed of 2.5.
    animator.Speed = 1 / duration;
    animator.Play(pToast.Type == TipsType::Top ? "anim_ui_tipstype1show" : "anim_ui_tipstype2show");
    return duration;
}

void TipsUtil::Hide() {
    if (sView) {
        ZelDriver::GlobalResSvc->ReleaseInstance(sView.Get());
        sView = nullptr;
    }
}

std::string TipsUtil::Showing() {
    return sView ? sView->Find<Engine::Label>("TipsRoot1/Txt_tip")->Text() : "";
}

void TipsUtil::Clear() {
    sWaiting.clear();
    sEnds.clear();
    sImmediateEnd = 0;
    sView = nullptr;
}

}  // namespace Tolvar
