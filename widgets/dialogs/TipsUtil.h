#pragma once

#include "engine/core/NamedEnum.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <deque>

namespace Tolvar {

enum class TipsColor { Red, Orange, Yellow, Cyan, Blue, Green, Magenta, Gray, Black, White };

/// Where a toast appears: where its template has it, at a place in the world or in the interface, or at the pointer.
NAMED_ENUM(TipsType, Top = 1, WorldPos, UIPos, MousePos);

/// Short texts over everything else that go by themselves. They come one after the other, and the more wait, the sooner
/// each goes.
class TipsUtil {
public:
    static inline bool isOpenHint = true;  ///< off: new ones are dropped
    /// The camera through which places in the world are seen; the main one unless somebody knows better.
    static inline std::function<Engine::Camera*()> GetWorldCamera = &Engine::Camera::Main;

    static void Show(const std::string& pText, TipsColor pColor = TipsColor::Red);
    /// Shows a text at once, in place of all others.
    static void ShowImmediate(const std::string& pText, const glm::vec3& pPlace = glm::vec3(0),
                              TipsType pType = TipsType::Top);
    /// A text that does not hold any more goes, or does not come.
    static void TakeBack(const std::string& pText);
    /// Once in every frame.
    static void ProcessTipsQue();
    /// What is shown now, or "".
    static std::string Showing();
    /// Forgets them all.
    static void Clear();

    /// Seconds for a toast with so many others behind it.
    static float GetTipsDuration(size_t pWaiting);

private:
    struct Toast {
        std::string Text;
        TipsColor Color;
        float Duration;
        TipsType Type = TipsType::Top;
        glm::vec3 Place = glm::vec3(0);
    };
    static float Begin(const Toast& pToast, float pDuration);
    static void Hide();

    static inline std::deque<Toast> sWaiting;
    static inline Engine::Handle<Engine::SceneObject> sView;
    static inline std::vector<double> sEnds;  // of toasts from the queue: each hides what is shown then
    static inline double sImmediateEnd = 0;   // 0 for none
};

}  // namespace Tolvar
