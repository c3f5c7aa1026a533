/*
 * Sets the picture's size and a colour for filming from a panel. The two go different ways:
 * sliders store their part of the colour in the settings at once, where Color reads it for the
 * panel and for the film commands in GMKeys.cpp, while size and full screen wait for Apply, which
 * closes the panel when both numbers are accepted. Open adds the component, and OnStart fills and
 * binds the controls.
 */
#include "devtools/board_tools/ResolutionSetup.h"

#include "devtools/windows/DeveloperLayer.h"
#include "engine/core/Device.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Settings.h"
#include "engine/render/Display.h"
#include "engine/ui/Controls.h"

using Engine::Device;

namespace Tolvar {
namespace {

// The order is that of a vec4's parts and of Green; the letters also end the names of sliders and
// settings, as in Sli_r and SaveColorKey_r.
constexpr const char* Parts[] = {"r", "g", "b", "a"};
constexpr float Green[] = {0, 1, 0, 1};

template <class T>
T& Find(const Engine::SceneObject& pPanel, const std::string& pName) {
    return *pPanel.FindDeep(pName)->Get<T>();
}

std::string KeyOf(size_t pPart) {
    return std::string("SaveColorKey_") + Parts[pPart];
}

}  // namespace

void ResolutionSetup::Open() {
    OpenInDeveloperLayer("template_ui_resolutionsetupview")->Add<ResolutionSetup>();
}

glm::vec4 ResolutionSetup::Color() {
    glm::vec4 color;
    for (size_t i = 0; i < std::size(Parts); ++i) {
        // Each part falls back on its own, so storing just a red of 1 gives 1, 1, 0, 1.
        color[static_cast<glm::length_t>(i)] = Engine::Settings::Get().GetFloat(KeyOf(i), Green[i]);
    }
    return color;
}

void ResolutionSetup::OnStart() {
    for (size_t i = 0; i < std::size(Parts); ++i) {
        auto& slider = Find<Engine::Slider>(Owner(), std::string("Sli_") + Parts[i]);
        slider.Set(Color()[static_cast<glm::length_t>(i)], false);
        slider.Changed.Add([this, i](float pValue) {
            Engine::Settings::Get().SetFloat(KeyOf(i), std::clamp(pValue, 0.0f, 1.0f));
            ShowColor();
        });
    }
    ShowColor();
    Find<Engine::InputField>(Owner(), "Ipt_Width").Set(std::to_string(Device::Get().ScreenWidth));
    Find<Engine::InputField>(Owner(), "Ipt_Height").Set(std::to_string(Device::Get().ScreenHeight));
    Find<Engine::Toggle>(Owner(), "Tog_Full").Set(Engine::Display::IsFullScreen(), false);
    Find<Engine::Button>(Owner(), "Btn_Apply").Clicked.Add([this] { Apply(); });
    Find<Engine::Button>(Owner(), "Btn_Quit").Clicked.Add([this] { Owner().Destroy(); });
}

void ResolutionSetup::ShowColor() const {
    Find<Engine::Graphic>(Owner(), "Img_Col").Color = Color();
}

/// Nothing happens while a field holds something else than a size.
void ResolutionSetup::Apply() {
    const auto read = [this](const char* pName, int& pNumber) {
        // Empty or unreadable text becomes 0 and is refused; 8192 passes and 8193 does not.
        pNumber = Engine::ReadNumber<int>(Find<Engine::InputField>(Owner(), pName).Value()).value_or(0);
        return pNumber > 0 && pNumber <= 8192;
    };
    int width = 0, height = 0;
    if (read("Ipt_Width", width) && read("Ipt_Height", height)) {
        Engine::Display::SetScreen(width, height, Find<Engine::Toggle>(Owner(), "Tog_Full").IsOn());
        Owner().Destroy();
    }
}

}  // namespace Tolvar
