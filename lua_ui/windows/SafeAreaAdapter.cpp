#include "lua_ui/windows/SafeAreaAdapter.h"

#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

namespace ZelFramework::Core {

void SafeAreaAdapter::Adapt() {
    const auto& area = Engine::Device::Get().SafeArea;
    const glm::vec2 from = glm::vec2(area.X, area.Y) / ScreenSize();
    Engine::RectTransform& rect = Owner().AddRect();
    rect.SetAnchors(from, from + SafeSize() / ScreenSize());
    const float notched = IsNotched() ? 1.0f : 0.0f;
    rect.SetOffsets(OffsetMin * notched, OffsetMax * notched);
}

void SafeAreaAdapter::Describe(Engine::Fields& pFields) {
    pFields("offsetMin", OffsetMin);
    pFields("offsetMax", OffsetMax);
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
