#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

#include <glm/vec4.hpp>

#include <functional>
#include <memory>
#include <span>
#include <string>

namespace Engine {

/// Something for developers, drawn over everything else, whose content is written down anew in every frame:
///
///     void OnGui() override {
///         const Window window("Coins", mPlace);
///         if (Button("More")) { AddCoins(); }
///         Slider("Speed", mSpeed, 1, 50);
///     }
///
/// It is there while it is enabled and fades with the canvas groups above it. Touches on its windows, and keys while
/// one of its fields takes them, do not reach the game. Places are pixels from the upper left of the screen. Texts may
/// have parts like "<color=#FF0000>this</color>".
class DebugGui : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

protected:
    DebugGui();
    ~DebugGui() override;

    virtual void OnGui() = 0;
    /// Whether it has anything to show now.
    virtual bool IsSeen() const { return true; }
    static glm::vec2 ScreenSize();

    struct Form {
        float Scale = 1;
        glm::vec2 LeastSize = glm::vec2(0);  ///< makes it one whose corner changes its size
        bool IsModal = false;                ///< keeps touches from all others
    };
    /// Takes what follows, until its end. The first has a fixed place on the darkened screen, the second is moved by
    /// its title and never larger than the screen.
    class [[nodiscard]] Window {
    public:
        explicit Window(const std::string& pTitle);
        Window(const std::string& pTitle, Rectangle& pPlace, const Form& pForm);
        ~Window();
        Window(const Window&) = delete;
    };
    /// A part of a window that scrolls when its content is longer, and stays at its end where that is wanted. A height
    /// of 0 takes what is left; a negative one leaves that much.
    class [[nodiscard]] Scroll {
    public:
        Scroll(const char* pId, float pHeight, bool pStayAtEnd = false);
        ~Scroll();
        Scroll(const Scroll&) = delete;

    private:
        bool mStayAtEnd;
    };
    /// Controls that are seen but cannot be used, if pOff.
    class [[nodiscard]] Disabled {
    public:
        explicit Disabled(bool pOff);
        ~Disabled();
        Disabled(const Disabled&) = delete;
    };

    // Widgets that change a value are true when they have.
    static void Text(std::string_view pText);
    /// A width of 0 fits the text.
    static bool Button(const std::string& pText, float pWidth = 0);
    static bool Toggle(const std::string& pLabel, bool& pValue);
    /// A line with a large switch and two texts; true when it is tapped.
    static bool Switch(const std::string& pTitle, const std::string& pSubtitle, bool pIsOn);
    static bool Slider(const std::string& pLabel, float& pValue, float pMin, float pMax, int pDecimals = 2);
    static bool Slider(const std::string& pLabel, int& pValue, int pMin, int pMax);
    /// A number to be typed in; what is beyond the limits becomes the nearest one.
    static bool Field(const std::string& pLabel, int& pValue, int pMin, int pMax);
    /// A width of 0 takes what is left; a negative one leaves that much.
    static bool Field(const std::string& pLabel, std::string& pValue, float pWidth = 0);
    /// A command line: true with Enter, after which it goes on taking keys. The arrow keys up and down ask for another
    /// text, with -1 and 1.
    static bool CommandLine(const std::string& pLabel, std::string& pValue, float pWidth,
                            const std::function<std::string(int)>& pOther);
    static bool Color(const std::string& pLabel, glm::vec4& pValue);
    /// A heading that opens and closes what follows; true while it is open, which it is at first.
    static bool Section(const std::string& pTitle);
    /// The next control stands beside the last one.
    static void SameLine();
    /// One line each, of which only those in sight are asked for. Gives the one that was tapped, or -1.
    static int Lines(int pCount, const std::function<std::string_view(int)>& pText);

    // ---- On the screen itself, below all windows

    static void DrawBox(const Rectangle& pPlace, const glm::vec4& pColor, float pRadius = 0);
    static void DrawLine(const glm::vec2& pStart, const glm::vec2& pEnd, const glm::vec4& pColor, float pThickness);
    /// Filled; its corners go around it.
    static void DrawArea(std::span<const glm::vec2> pCorners, const glm::vec4& pColor);
    /// Centres each line in the place. In a place without a size, lines begin at its corner.
    static void DrawText(const Rectangle& pPlace, std::string_view pText, float pSize);

private:
    struct Screen;
    std::shared_ptr<Screen> mScreen;  // shared by all
};

}  // namespace Engine
