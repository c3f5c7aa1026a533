#include "lua_ui/windows/SafeAreaAdapter.h"

#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

namespace ZelFramework::Core {

namespace {

/// Where it begins and how large it is, as parts of the screen.
glm::vec4 SafeParts() {
    const auto& area = Engine::Device::Get().SafeArea;
    return glm::vec4(area.X, area.Y, area.Width, area.Height) /
           glm::vec4(SafeAreaAdapter::ScreenSize(), SafeAreaAdapter::ScreenSize());
}

}  // namespace

void SafeAreaAdapter::OnUpdate() {
    if (CalUpdate && mAdaptedTo != SafeParts()) {
        Adapt();
    }
}

void SafeAreaAdapter::Adapt() {
    mAdaptedTo = SafeParts();
    const glm::vec2 from(mAdaptedTo);
    Engine::RectTransform& rect = Owner().AddRect();
    rect.SetAnchors(from, from + glm::vec2(mAdaptedTo.z, mAdaptedTo.w));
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
