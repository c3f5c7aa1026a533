/*
 * Turns the safe area's corners into the anchors of the object's rectangle. Adapt() remembers the
 * corners it used, and OnUpdate() compares them with the present ones, so that the layout is set
 * again only after a change.
 */
#include "lua_ui/windows/SafeAreaAdapter.h"

#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

using Tolvar::SafeAreaRect;

namespace ZelFramework::Core {

void SafeAreaAdapter::OnUpdate() {
    if (CalUpdate && mAdaptedTo != SafeAreaRect::Now()) {
        Adapt();
    }
}

void SafeAreaAdapter::Adapt() {
    mAdaptedTo = SafeAreaRect::Now();
    Engine::RectTransform& rect = Owner().AddRect();
    rect.SetAnchors(mAdaptedTo.first, mAdaptedTo.second);
    // The factor drops both offsets on a screen without a notch: (0, 20) stays (0, 20) with 1 and
    // becomes (0, 0) with 0.
    const float notched = IsNotched() ? 1.0f : 0.0f;
    rect.SetOffsets(OffsetMin * notched, OffsetMax * notched);
}

void SafeAreaAdapter::Describe(Engine::Fields& pFields) {
    pFields("offsetMin", OffsetMin);
    pFields("offsetMax", OffsetMax);
    pFields("calUpdate", CalUpdate);
}

bool SafeAreaAdapter::IsNotched() {
    return SafeSize() != ScreenSize();
}

glm::vec2 SafeAreaAdapter::ScreenSize() {
    return {Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight};
}

glm::vec2 SafeAreaAdapter::SafeSize() {
    return {Engine::Device::Get().SafeArea.Width, Engine::Device::Get().SafeArea.Height};
}

}  // namespace ZelFramework::Core
