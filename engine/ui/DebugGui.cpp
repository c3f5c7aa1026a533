/*
 * Runs Dear ImGui windows and drawings for developers on top of the game. Enabled DebugGui objects
 * share one Screen, whose camera calls Draw after its own empty picture; Draw passes in the game's
 * input, calls OnGui of each visible one between NewFrame and Render, and Show turns the result
 * into the engine's triangles. The widgets and drawing functions work on ImGui's current frame, so
 * they have to be called from within OnGui. ImGui counts y from the top and the game from the
 * bottom, so the pointer, clip areas, vertices and the window areas kept for touches are flipped
 * on the way.
 */
#include "engine/ui/DebugGui.h"

#include "engine/assets/Assets.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Display.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Canvas.h"

#include <imgui.h>
#include <imgui_internal.h>
#include <imgui_stdlib.h>

#include <algorithm>

namespace Engine {
namespace {

constexpr float FontSize = 30;

// Each pair links ImGui's key to the engine's. Open enters the engine's value as the index into
// KeysDown, and TakeInput sets the held state at that same index, so a key must be listed here to
// reach the widgets.
constexpr std::pair<ImGuiKey_, Key> Keys[] = {{ImGuiKey_Backspace, Key::Backspace},
                                              {ImGuiKey_Enter, Key::Enter},
                                              {ImGuiKey_Delete, Key::Delete},
                                              {ImGuiKey_LeftArrow, Key::Left},
                                              {ImGuiKey_RightArrow, Key::Right},
                                              {ImGuiKey_UpArrow, Key::Up},
                                              {ImGuiKey_DownArrow, Key::Down},
                                              {ImGuiKey_Home, Key::Home},
                                              {ImGuiKey_End, Key::End},
                                              {ImGuiKey_A, Key::A},
                                              {ImGuiKey_C, KeyOf('C')},
                                              {ImGuiKey_V, KeyOf('V')},
                                              {ImGuiKey_X, KeyOf('X')}};

ImVec2 ToGui(const glm::vec2& pPoint) {
    return {pPoint.x, pPoint.y};
}
// GetColorU32 also multiplies by the style's alpha, so these colours fade with their window,
// unlike the IM_COL32 constants.
ImU32 ToGui(const glm::vec4& pColor) {
    return ImGui::GetColorU32({pColor.r, pColor.g, pColor.b, pColor.a});
}

/// Calls pShow(part, colour) for each part of a text with its own colour.
template <class Show>
void ForEachPart(std::string_view pText, Show pShow) {
    constexpr std::string_view Begin = "<color=", End = "</color>";
    // A stack of nested colours. The bottom one is the style's text colour and stays even when a
    // closing tag has no opening one, so back() always has something to return.
    std::vector<ImU32> colors = {ImGui::GetColorU32(ImGuiCol_Text)};
    while (!pText.empty()) {
        if (pText.starts_with(End)) {
            pText.remove_prefix(End.size());
            colors.resize(std::max<size_t>(colors.size() - 1, 1));
            continue;
        }
        const size_t close = pText.find('>');
        const bool isTag = pText.starts_with(Begin) && close != std::string_view::npos;
        if (const auto color = isTag ? ParseColor(pText.substr(Begin.size(), close - Begin.size())) : std::nullopt) {
            colors.push_back(ToGui(*color));
            pText.remove_prefix(close + 1);
            continue;
        }
        // The search starts at 1 so that a '<' that opens no tag is passed on as text instead of
        // stopping the loop at an empty part: "a<b" gives "a" and "<b".
        const size_t end = std::min(pText.find('<', 1), pText.size());
        pShow(pText.substr(0, end), colors.back());
        pText.remove_prefix(end);
    }
}

// Also visits empty lines: an empty text gives one, and a text that ends in a line break gives an
// empty last one. DrawText relies on this when it counts breaks plus one.
template <class Visit>
void ForEachLine(std::string_view pText, Visit pVisit) {
    for (size_t end = 0; end != std::string_view::npos;) {
        end = pText.find('\n');
        pVisit(pText.substr(0, end));
        pText.remove_prefix(end == std::string_view::npos ? 0 : end + 1);
    }
}

}  // namespace

/// What all of them share: a camera that sees nothing and draws last, and the library's state, which is made when there
/// is something to see.
struct DebugGui::Screen {
    ImGuiContext* Context = nullptr;
    std::shared_ptr<Texture> Font;
    DrawList List;
    Handle<SceneObject> Eye;
    std::vector<Handle<DebugGui>> Shown;
    std::vector<Rectangle> Windows;  // of the last frame, in the game's pixels

    // Held weakly, so the DebugGui objects own it: it goes with the last of them, and a later one
    // gets a new Screen.
    static std::shared_ptr<Screen> Get() {
        static std::weak_ptr<Screen> sScreen;
        std::shared_ptr<Screen> screen = sScreen.lock();
        if (!screen) {
            sScreen = screen = std::make_shared<Screen>();
        }
        return screen;
    }

    Screen();
    ~Screen();
    void Open();
    void SetShown(DebugGui& pGui, bool pShown);
    void Draw(const glm::vec2& pSize);
    void TakeInput(const glm::vec2& pSize) const;
    void Show(const glm::vec2& pSize);
};

void DebugGui::Screen::Open() {
    Context = ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;
    for (const auto& [known, key] : Keys) {
        io.KeyMap[known] = static_cast<int>(key);
    }
    const std::string font = Assets::LocalFile("fonts/wqy-microhei.ttc").string();
    if (!font.empty()) {
        ImFontGlyphRangesBuilder letters;
        letters.AddRanges(io.Fonts->GetGlyphRangesChineseSimplifiedCommon());
        letters.AddText("→∞兜匿卓哦坠屏嵌帧徽戳拟拷拽掷栈橙渲焙账轴辑逻钮锚镂阈频骼");  // rarer ones that the game logs
        ImVector<ImWchar> ranges;
        letters.BuildRanges(&ranges);
        io.Fonts->AddFontFromFileTTF(font.c_str(), FontSize, nullptr, ranges.Data);
        // Built here because AddFontFromFileTTF keeps only a pointer to the ranges, which end with
        // this block.
        io.Fonts->Build();
    }
    unsigned char* pixels;
    int width, height;
    io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
    // A copy, as the pixels belong to the atlas. A pixel with alpha 128 becomes 128 in all four
    // channels.
    std::vector<uint8_t> faded(pixels, pixels + 4 * width * height);
    for (size_t i = 0; i < faded.size(); i += 4) {
        std::fill_n(&faded[i], 3, faded[i + 3]);  // white, multiplied by its alpha
    }
    Font = Texture::Create(width, height);
    Font->Write(faded);
}

DebugGui::Screen::Screen() {
    Eye = SceneObject::Create("DebugGui");
    Eye->KeepAcrossScenes();
    auto& camera = Eye->Add<Camera>();
    camera.Depth = 1000;
    camera.CullingMask.Bits = 0;
    camera.Clear = ClearMode::Nothing;
    camera.AfterDraw.Add([this](Camera& pCamera) { Draw(pCamera.PixelSize()); });
    // Two questions for the input: whether a point lies over a window, and whether a text field
    // wants the keys. WantTextInput keeps its last value when no frame runs, hence the check that
    // there are windows at all.
    InputFeed::SetOverlay({[this](glm::vec2 pPosition) {
                               return std::ranges::any_of(
                                   Windows, [&](const Rectangle& pWindow) { return pWindow.Contains(pPosition); });
                           },
                           [this] { return !Windows.empty() && Context && Context->IO.WantTextInput; }});
}

DebugGui::Screen::~Screen() {
    // Comes first, since the two functions hold a pointer to this Screen.
    InputFeed::SetOverlay({});
    if (Eye) {
        Eye->Destroy();
    }
    if (Context) {
        ImGui::DestroyContext(Context);
    }
}

void DebugGui::Screen::SetShown(DebugGui& pGui, bool pShown) {
    // Also drops handles of destroyed objects. Removing pGui before adding it keeps it from being
    // listed twice and puts it last.
    std::erase_if(Shown, [&](const Handle<DebugGui>& pOne) { return !pOne || pOne == &pGui; });
    if (pShown) {
        Shown.push_back(&pGui);
    }
    if (Eye) {
        Eye->SetActive(!Shown.empty());
    }
    // With the camera off Draw no longer empties the list, and the closed windows would go on
    // taking touches.
    if (Shown.empty()) {
        Windows.clear();
    }
}

void DebugGui::Screen::TakeInput(const glm::vec2& pSize) const {
    const InputFeed::AsOverlay reading;
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = ToGui(pSize);
    // ImGui demands a time above zero, even while the clock stands still.
    io.DeltaTime = std::max(Clock::UnscaledDeltaTime(), 0.001f);
    io.MousePos = {Input::Pointer().x, pSize.y - Input::Pointer().y};
    io.MouseDown[0] = Input::ButtonHeld();
    io.MouseWheel = Input::Wheel();
    io.KeyCtrl = Input::KeyHeld(Key::LeftControl);
    io.AddInputCharactersUTF8(Input::Text().c_str());
    for (const auto& [known, key] : Keys) {
        io.KeysDown[static_cast<int>(key)] = Input::KeyHeld(key);
    }
}

void DebugGui::Screen::Draw(const glm::vec2& pSize) {
    Windows.clear();
    // Zero for what is destroyed or not seen. It is asked again before each OnGui, as an earlier
    // window may have closed or destroyed a later one.
    const auto alphaOf = [](const Handle<DebugGui>& pGui) {
        return pGui && pGui->IsSeen() ? UiState::Of(pGui->Owner()).Alpha : 0.0f;
    };
    const std::vector<Handle<DebugGui>> shown = Shown;  // they may open others
    if (std::ranges::none_of(shown, [&](const auto& pGui) { return alphaOf(pGui) > 0; })) {
        return;
    }
    if (!Context) {
        Open();
    }
    ImGui::SetCurrentContext(Context);
    TakeInput(pSize);
    ImGui::NewFrame();
    for (const Handle<DebugGui>& gui : shown) {
        if (alphaOf(gui) <= 0) {
            continue;
        }
        ImGui::PushStyleVar(ImGuiStyleVar_Alpha, alphaOf(gui));
        // One window that throws doesn't cost the others theirs, and Render still follows
        // NewFrame. The destructors of Window, Scroll and Disabled close on the way out what they
        // had begun.
        try {
            gui->OnGui();
        } catch (...) {
            Log::CurrentException("A window for developers");
        }
        ImGui::PopStyleVar();
    }
    ImGui::Render();
    Show(pSize);
}

void DebugGui::Screen::Show(const glm::vec2& pSize) {
    DrawList::View view;
    // Maps pixels to the range from -1 to 1 and drops z: at a width of 1920, x = 960 gives 2 /
    // 1920 * 960 - 1 = 0.
    view.Projection = glm::mat4(0);
    view.Projection[0][0] = 2 / pSize.x;
    view.Projection[1][1] = 2 / pSize.y;
    view.Projection[3] = {-1, -1, 0, 1};
    List.Begin(view);
    const ImDrawData& drawn = *ImGui::GetDrawData();
    for (int i = 0; i < drawn.CmdListsCount; ++i) {
        const ImDrawList& list = *drawn.CmdLists[i];
        for (const ImDrawCmd& command : list.CmdBuffer) {
            const ImVec4& clip = command.ClipRect;
            // ImGui's clip area is left, top, right, bottom. At height 1000, (10, 20, 110, 220)
            // becomes the corner (10, 780) with the size (100, 200).
            const Look look = {.Texture = Font.get(),
                               .Clip = Rectangle{{clip.x, pSize.y - clip.w}, {clip.z - clip.x, clip.w - clip.y}}};
            // The indices count from the start of the whole list's vertices, as Open doesn't
            // announce support for vertex offsets. So every command gets all vertices of its list.
            const std::span<const uint16_t> indices(list.IdxBuffer.Data + command.IdxOffset, command.ElemCount);
            const std::span<Vertex> vertices =
                List.AddTriangles(look, static_cast<size_t>(list.VtxBuffer.Size), indices);
            for (size_t j = 0; j < vertices.size(); ++j) {
                const ImDrawVert& vertex = list.VtxBuffer[static_cast<int>(j)];
                const auto part = [&](int pShift) { return static_cast<uint8_t>(vertex.col >> pShift); };
                vertices[j] = {
                    {vertex.pos.x, pSize.y - vertex.pos.y, 0},
                    {vertex.uv.x, vertex.uv.y},
                    {part(IM_COL32_R_SHIFT), part(IM_COL32_G_SHIFT), part(IM_COL32_B_SHIFT), part(IM_COL32_A_SHIFT)}};
            }
        }
    }
    List.Run(Display::Screen());
}

DebugGui::DebugGui() = default;
DebugGui::~DebugGui() = default;

void DebugGui::OnEnable() {
    if (!mScreen) {
        mScreen = Screen::Get();
    }
    mScreen->SetShown(*this, true);
}
void DebugGui::OnDisable() {
    mScreen->SetShown(*this, false);
}

glm::vec2 DebugGui::ScreenSize() {
    return {ImGui::GetIO().DisplaySize.x, ImGui::GetIO().DisplaySize.y};
}

// ---- Windows

namespace {

void TakeTouches(std::vector<Rectangle>& pWindows, const Rectangle& pPlace) {
    const float height = ImGui::GetIO().DisplaySize.y;
    pWindows.push_back({{pPlace.Min.x, height - pPlace.Max().y}, pPlace.Size});
}

}  // namespace

DebugGui::Window::Window(const std::string& pTitle) {
    const glm::vec2 size = ScreenSize();
    ImGui::GetBackgroundDrawList()->AddRectFilled({0, 0}, ToGui(size), IM_COL32(0, 0, 0, 128));
    // A margin of 0.075 on either side of 0.85 centres the window. The touches are taken for the
    // whole screen, so the dimmed border counts as part of the window too.
    ImGui::SetNextWindowPos(ToGui(size * 0.075f));
    ImGui::SetNextWindowSize(ToGui(size * 0.85f));
    TakeTouches(Screen::Get()->Windows, {glm::vec2(0), size});
    ImGui::Begin(pTitle.c_str(), nullptr,
                 ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoCollapse);
    ImGui::PushItemWidth(size.x * 0.4f);
}

// pPlace goes in and comes back: it sets where the window stands, and after Begin takes what
// dragging, resizing or the size limits made of it. The caller has to keep it between frames, or
// the window springs back.
DebugGui::Window::Window(const std::string& pTitle, Rectangle& pPlace, const Form& pForm) {
    const glm::vec2 screen = ScreenSize();
    const bool isFixed = pForm.LeastSize == glm::vec2(0);
    ImGui::SetNextWindowPos(ToGui(pPlace.Min));
    ImGui::SetNextWindowSize(ToGui(glm::min(pPlace.Size, screen)));
    ImGui::SetNextWindowSizeConstraints(ToGui(pForm.LeastSize), ToGui(screen));
    ImGui::Begin(pTitle.c_str(), nullptr, ImGuiWindowFlags_NoCollapse | (isFixed ? ImGuiWindowFlags_NoResize : 0));
    ImGui::SetWindowFontScale(pForm.Scale);
    const ImVec2 position = ImGui::GetWindowPos(), size = ImGui::GetWindowSize();
    pPlace = {{position.x, position.y}, {size.x, size.y}};
    if (pForm.IsModal) {
        ImGui::SetWindowFocus();
    }
    TakeTouches(Screen::Get()->Windows, pForm.IsModal ? Rectangle{glm::vec2(0), screen} : pPlace);
    ImGui::PushItemWidth(pPlace.Size.x * 0.5f);
}

DebugGui::Window::~Window() {
    // The width goes before End because ImGui keeps it per window.
    ImGui::PopItemWidth();
    ImGui::End();
}

DebugGui::Scroll::Scroll(const char* pId, float pHeight, bool pStayAtEnd) : mStayAtEnd(pStayAtEnd) {
    ImGui::BeginChild(pId, {0, pHeight}, true, ImGuiWindowFlags_HorizontalScrollbar);
}
DebugGui::Scroll::~Scroll() {
    // Follows new lines only while the reader is at the end. The greatest scroll position is still
    // that of the last frame's content, so lines added in this one don't count against it.
    if (mStayAtEnd && ImGui::GetScrollY() >= ImGui::GetScrollMaxY()) {
        ImGui::SetScrollHereY(1);
    }
    ImGui::EndChild();
}

DebugGui::Disabled::Disabled(bool pOff) {
    ImGui::BeginDisabled(pOff);
}
DebugGui::Disabled::~Disabled() {
    ImGui::EndDisabled();
}

// ---- Controls

void DebugGui::Text(std::string_view pText) {
    const float right = ImGui::GetContentRegionMaxAbs().x;
    // isFirst means the next piece starts a line of its own; otherwise SameLine sets it right
    // behind the last. Colours end with their line, since each line starts ForEachPart anew.
    ForEachLine(pText, [&](std::string_view pLine) {
        bool isFirst = true;
        ForEachPart(pLine, [&](std::string_view pPart, ImU32 pColor) {
            ImGui::PushStyleColor(ImGuiCol_Text, pColor);
            while (!pPart.empty()) {
                if (!std::exchange(isFirst, false)) {
                    ImGui::SameLine(0, 0);
                }
                // What is too long for its line goes on in the next one.
                const float left = right - ImGui::GetCursorScreenPos().x;
                const float scale = ImGui::GetFontSize() / ImGui::GetFont()->FontSize;
                const char* end = pPart.data() + pPart.size();
                const char* stop =
                    ImGui::GetFont()->CalcWordWrapPositionA(scale, pPart.data(), end, std::max(left, 1.0f));
                ImGui::TextUnformatted(pPart.data(), stop);
                pPart.remove_prefix(static_cast<size_t>(stop - pPart.data()));
                isFirst = !pPart.empty();
            }
            ImGui::PopStyleColor();
        });
        // Nothing was shown, so an empty line still gets its height.
        if (isFirst) {
            ImGui::NewLine();
        }
    });
}

bool DebugGui::Button(const std::string& pText, float pWidth) {
    return ImGui::Button(pText.c_str(), {pWidth, 0});
}
bool DebugGui::Toggle(const std::string& pLabel, bool& pValue) {
    return ImGui::Checkbox(pLabel.c_str(), &pValue);
}
bool DebugGui::Switch(const std::string& pTitle, const std::string& pSubtitle, bool pIsOn) {
    const float line = ImGui::GetTextLineHeight();
    // Taken before Selectable moves the cursor, as the box and texts are drawn over its row. With
    // a line of 30 the row is 72 high and the box 60, with 6 above and below.
    const ImVec2 place = ImGui::GetCursorScreenPos();
    const bool isTapped = ImGui::Selectable(("##" + pTitle + pSubtitle).c_str(), false, 0, {0, line * 2.4f});
    ImDrawList& list = *ImGui::GetWindowDrawList();
    const ImVec2 begin = {place.x + line * 0.2f, place.y + line * 0.2f}, end = {begin.x + line * 2, begin.y + line * 2};
    list.AddRectFilled(begin, end, pIsOn ? IM_COL32(56, 184, 97, 255) : IM_COL32(102, 102, 112, 255));
    list.AddRect(begin, end, pIsOn ? IM_COL32(31, 128, 71, 255) : IM_COL32(71, 71, 77, 255), 0, 0, 2);
    list.AddText({begin.x + line * 0.5f, begin.y + line * 0.5f}, IM_COL32_WHITE, pIsOn ? "开" : "关");
    list.AddText({end.x + line * 0.4f, begin.y}, IM_COL32_WHITE, pTitle.c_str());
    list.AddText({end.x + line * 0.4f, begin.y + line}, IM_COL32(191, 191, 199, 255), pSubtitle.c_str());
    return isTapped;
}
bool DebugGui::Slider(const std::string& pLabel, float& pValue, float pMin, float pMax, int pDecimals) {
    const std::string format = "%." + std::to_string(pDecimals) + "f";
    return ImGui::SliderFloat(pLabel.c_str(), &pValue, pMin, pMax, format.c_str());
}
bool DebugGui::Slider(const std::string& pLabel, int& pValue, int pMin, int pMax) {
    return ImGui::SliderInt(pLabel.c_str(), &pValue, pMin, pMax);
}
bool DebugGui::Field(const std::string& pLabel, int& pValue, int pMin, int pMax) {
    const bool changed = ImGui::InputInt(pLabel.c_str(), &pValue);
    // Also brings into range a value that wasn't edited. Typing 12 with a limit of 10 returns true
    // and leaves 10.
    pValue = std::clamp(pValue, pMin, pMax);
    return changed;
}
bool DebugGui::Field(const std::string& pLabel, std::string& pValue, float pWidth) {
    ImGui::SetNextItemWidth(pWidth == 0 ? -1 : pWidth);
    return ImGui::InputText(pLabel.c_str(), &pValue);
}

bool DebugGui::CommandLine(const std::string& pLabel, std::string& pValue, float pWidth,
                           const std::function<std::string(int)>& pOther) {
    ImGui::SetNextItemWidth(pWidth);
    // Captures nothing, so it can be passed as a C function; pOther comes in through UserData. Up
    // asks for -1 and Down for 1, and the answer replaces the whole line.
    const auto ask = [](ImGuiInputTextCallbackData* pData) {
        const auto& other = *static_cast<const std::function<std::string(int)>*>(pData->UserData);
        pData->DeleteChars(0, pData->BufTextLen);
        pData->InsertChars(0, other(pData->EventKey == ImGuiKey_UpArrow ? -1 : 1).c_str());
        return 0;
    };
    const bool entered = ImGui::InputText(pLabel.c_str(), &pValue,
                                          ImGuiInputTextFlags_EnterReturnsTrue | ImGuiInputTextFlags_CallbackHistory,
                                          ask, const_cast<std::function<std::string(int)>*>(&pOther));
    if (entered) {
        // Enter ends the editing; -1 gives the focus back to the field just made, for the next
        // command.
        ImGui::SetKeyboardFocusHere(-1);
    }
    return entered;
}

bool DebugGui::Color(const std::string& pLabel, glm::vec4& pValue) {
    return ImGui::ColorEdit3(pLabel.c_str(), &pValue.x);  // alpha stays
}
bool DebugGui::Section(const std::string& pTitle) {
    return ImGui::CollapsingHeader(pTitle.c_str(), ImGuiTreeNodeFlags_DefaultOpen);
}
void DebugGui::SameLine() {
    ImGui::SameLine();
}

// The clipper steps only over the lines in view, so pText isn't called for the rest. It takes all
// of them to be equally high, hence one Selectable and no line breaks per index.
int DebugGui::Lines(int pCount, const std::function<std::string_view(int)>& pText) {
    int tapped = -1;
    ImGuiListClipper clipper;
    clipper.Begin(pCount);
    while (clipper.Step()) {
        for (int i = clipper.DisplayStart; i < clipper.DisplayEnd; ++i) {
            const ImVec2 place = ImGui::GetCursorScreenPos();
            ImGui::PushID(i);
            tapped = ImGui::Selectable("##line") ? i : tapped;
            ImGui::PopID();
            float x = place.x;
            ForEachPart(pText(i), [&](std::string_view pPart, ImU32 pColor) {
                const char* end = pPart.data() + pPart.size();
                ImGui::GetWindowDrawList()->AddText({x, place.y}, pColor, pPart.data(), end);
                x += ImGui::CalcTextSize(pPart.data(), end).x;
            });
        }
    }
    return tapped;
}

// ---- On the screen

void DebugGui::DrawBox(const Rectangle& pPlace, const glm::vec4& pColor, float pRadius) {
    // Background drawings lie behind the windows, with y from the top as in ImGui.
    ImGui::GetBackgroundDrawList()->AddRectFilled(ToGui(pPlace.Min), ToGui(pPlace.Max()), ToGui(pColor), pRadius);
}
void DebugGui::DrawLine(const glm::vec2& pStart, const glm::vec2& pEnd, const glm::vec4& pColor, float pThickness) {
    ImGui::GetBackgroundDrawList()->AddLine(ToGui(pStart), ToGui(pEnd), ToGui(pColor), pThickness);
}

void DebugGui::DrawArea(std::span<const glm::vec2> pCorners, const glm::vec4& pColor) {
    std::vector<ImVec2> corners;
    for (const glm::vec2& corner : pCorners) {
        corners.push_back(ToGui(corner));
    }
    ImGui::GetBackgroundDrawList()->AddConvexPolyFilled(corners.data(), static_cast<int>(corners.size()),
                                                        ToGui(pColor));
}

void DebugGui::DrawText(const Rectangle& pPlace, std::string_view pText, float pSize) {
    ImFont* font = ImGui::GetFont();
    const auto lines = static_cast<float>(std::ranges::count(pText, '\n') + 1);
    // A place without size is a point where the text starts; in others it is centred. Three lines
    // of 20 around y = 100 start at 70.
    const bool isCentred = pPlace.Size != glm::vec2(0);
    float y = pPlace.Center().y - (isCentred ? lines * pSize / 2 : 0);
    ForEachLine(pText, [&](std::string_view pLine) {
        const auto widthOf = [&](std::string_view pPart) {
            return font->CalcTextSizeA(pSize, FLT_MAX, 0, pPart.data(), pPart.data() + pPart.size()).x;
        };
        // Measured in a first pass, since centring needs the full width before the first part is
        // drawn.
        float width = 0;
        ForEachPart(pLine, [&](std::string_view pPart, ImU32) { width += widthOf(pPart); });
        float x = pPlace.Center().x - (isCentred ? width / 2 : 0);
        ForEachPart(pLine, [&](std::string_view pPart, ImU32 pColor) {
            ImGui::GetBackgroundDrawList()->AddText(font, pSize, {x, y}, pColor, pPart.data(),
                                                    pPart.data() + pPart.size());
            x += widthOf(pPart);
        });
        y += pSize;
    });
}

}  // namespace Engine
