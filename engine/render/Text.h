#pragma once

#include "engine/core/Signal.h"
#include "engine/render/DrawList.h"
#include "engine/render/Font.h"
#include "engine/scene/Poolable.h"

#include <limits>
#include <string>
#include <vector>

namespace Engine {

/// Justified leaves the last line of a paragraph as it is, Flush does not. Geometry puts into the middle what is drawn,
/// whatever room the characters take around it; Baseline the first line's foot, Capline the capitals.
enum class HorizontalAlign { Left, Center, Right, Justified, Flush, Geometry };
enum class VerticalAlign { Top, Middle, Bottom, Baseline, Geometry, Capline };

/// How a text is set. Sizes are in the units of the object that shows it.
struct TextStyle {
    std::shared_ptr<Engine::Font> Font;
    float Size = 36;
    /// Takes the largest size from MinSize to Size with which the text fits its rectangle.
    bool AutoSize = false;
    float MinSize = 10;
    glm::vec4 Color = glm::vec4(1);
    HorizontalAlign Horizontal = HorizontalAlign::Center;
    VerticalAlign Vertical = VerticalAlign::Middle;
    bool Wrap = true;
    /// Lets <color=#ff0000>, <size=50>, <size=150%> and <link=name> act, each up to its </...>.
    bool Tags = true;
    /// Added between characters and words, and between lines and paragraphs, in parts of the size.
    float CharacterSpacing = 0, WordSpacing = 0;
    float LineSpacing = 0, ParagraphSpacing = 0;
    /// The place of the outline and the shadow beside a character, and how much farther they reach on each side.
    glm::vec4 EffectDistance = glm::vec4(0);

    void Describe(Fields& pFields);
};

/// A text with its characters in their places. Those who animate characters change the vertices that Draw() takes; a
/// new layout puts everything back.
class TextLayout {
public:
    struct Character {
        char32_t Code = 0;
        int Line = 0;
        bool Visible = false;  ///< has vertices
        /// Which of the meshes draws it, and the first of its four vertices there; -1 for none.
        int Mesh = 0;
        int FirstVertex = -1;
        float Origin = 0;  ///< x where it begins
        float Advance = 0;
        float Baseline = 0;
        int Link = -1;  ///< into Links
    };
    struct Line {
        int First = 0;
        int Count = 0;
        float Width = 0;
        float Baseline = 0;
        float Ascent = 0;
        float Descent = 0;
    };
    struct Mesh {
        const Texture* Glyphs = nullptr;
        std::vector<Vertex> Vertices;
    };

    /// Sets the text into a rectangle; one without width never wraps.
    void Build(const std::string& pText, const TextStyle& pStyle, const Rectangle& pPlace);

    std::vector<Character> Characters;
    std::vector<Line> Lines;
    std::vector<Mesh> Meshes;
    std::vector<std::string> Links;
    /// What the text takes up, and the size it was set with.
    Rectangle Extent;
    float Size = 0;
    glm::vec4 EffectDistance = glm::vec4(0);  ///< as in the style

    /// Name of the link under a point, or "".
    std::string LinkAt(const glm::vec2& pPoint) const;

    static constexpr int AllCharacters = std::numeric_limits<int>::max();
    /// The first pMaxVisible characters.
    void Draw(DrawList& pList, Look pLook, const glm::mat4& pWorld, const glm::vec4& pTint = glm::vec4(1),
              int pMaxVisible = AllCharacters) const;
};

/// What texts in the world and in the interface have in common.
class TextElement {
public:
    const std::string& Text() const { return mText; }
    void SetText(std::string pText);
    /// Call Changed() after changing it.
    TextStyle Style;
    int MaxVisible = TextLayout::AllCharacters;
    /// What all texts go through before they are set.
    static inline std::string (*Convert)(const std::string& pText) = nullptr;
    bool IsConverted = true;  ///< off: this one does not

    /// Has the text set anew when it is next needed.
    void Changed() { mChanged = true; }
    /// The text in its places, set now if something has changed.
    TextLayout& Layout();
    /// Told whenever it has been set anew.
    Signal<> LaidOut;

protected:
    ~TextElement() = default;
    virtual Rectangle Place() const = 0;
    /// The text as it is set.
    std::string Converted() const { return Convert && IsConverted ? Convert(mText) : mText; }
    void DescribeText(Fields& pFields);

private:
    std::string mText;
    TextLayout mLayout;
    bool mChanged = true;
};

/// A text in the world.
class TextRenderer : public Renderer, public TextElement, public Colored {
public:
    /// Around the object's origin. Without width, lines end only where the text says so.
    glm::vec2 Area = glm::vec2(0);

    Bounds WorldBounds() const override;
    void Draw(DrawList& pList) override;
    void Describe(Fields& pFields) override;
    void ResetState() override {
        Colored::ResetState();
        SetText("");  // each user has his own
    }

private:
    Rectangle Place() const override { return {Area * -0.5f, Area}; }
};

}  // namespace Engine
