#pragma once

#include "engine/render/Camera.h"

#include <glm/vec4.hpp>

#include <memory>
#include <string>

namespace Engine {

/// A window for developers, drawn over everything else, whose controls are written down anew in every frame:
///
///     void OnGui() override {
///         if (Button("More coins")) { AddCoins(); }
///         Slider("Speed", mSpeed, 1, 50);
///     }
///
/// It is there while it is enabled, and takes no touches from the game.
class DebugGui : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

protected:
    DebugGui();
    ~DebugGui() override;

    virtual std::string Title() const = 0;
    virtual void OnGui() = 0;

    // Those that change a value are true when they have.
    static void Text(const std::string& pText);
    static bool Button(const std::string& pText);
    static bool Toggle(const std::string& pLabel, bool& pValue);
    static bool Slider(const std::string& pLabel, float& pValue, float pMin, float pMax, int pDecimals = 2);
    static bool Slider(const std::string& pLabel, int& pValue, int pMin, int pMax);
    /// A number to be typed in; what is beyond the limits becomes the nearest one.
    static bool Field(const std::string& pLabel, int& pValue, int pMin, int pMax);
    static bool Color(const std::string& pLabel, glm::vec4& pValue);
    /// A heading that opens and closes what follows; true while it is open, which it is at first.
    static bool Section(const std::string& pTitle);

private:
    struct State;
    void Draw(Camera& pCamera);

    std::unique_ptr<State> mState;
};

}  // namespace Engine
