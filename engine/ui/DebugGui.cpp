#include "engine/ui/DebugGui.h"

#include "engine/assets/Assets.h"
#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/render/Display.h"
#include "engine/scene/SceneObject.h"

#include <imgui.h>

#include <algorithm>

namespace Engine {

struct DebugGui::State {
    ImGuiContext* mContext = ImGui::CreateContext();
    std::shared_ptr<Texture> mFont;
    DrawList mList;
    Handle<SceneObject> mEye;
    int mAfterDraw = 0;

    State() {
        ImGui::SetCurrentContext(mContext);
        ImGuiIO& io = ImGui::GetIO();
        io.IniFilename = nullptr;
        for (const auto& [known, key] : {std::pair(ImGuiKey_Backspace, Key::Backspace),
                                         {ImGuiKey_Enter, Key::Enter},
                                         {ImGuiKey_Delete, Key::Delete},
                                         {ImGuiKey_LeftArrow, Key::Left},
                                         {ImGuiKey_RightArrow, Key::Right}}) {
            io.KeyMap[known] = static_cast<int>(key);
        }
        const std::string font = Assets::LocalFile("fonts/wqy-microhei.ttc").string();
        if (!font.empty()) {
            io.Fonts->AddFontFromFileTTF(font.c_str(), 30, nullptr, io.Fonts->GetGlyphRangesChineseSimplifiedCommon());
        }
        unsigned char* pixels;
        int width, height;
        io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
        std::vector<uint8_t> faded(pixels, pixels + 4 * width * height);
        for (size_t i = 0; i < faded.size(); i += 4) {
            std::fill_n(&faded[i], 3, faded[i + 3]);  // white, multiplied by its alpha
        }
        mFont = Texture::Create(width, height);
        mFont->Write(faded);
    }
    ~State() { ImGui::DestroyContext(mContext); }
};

DebugGui::DebugGui() = default;
DebugGui::~DebugGui() = default;

void DebugGui::OnEnable() {
    if (!mState) {
        mState = std::make_unique<State>();
    }
    // A camera that sees nothing draws last.
    mState->mEye = SceneObject::Create("DebugGui", &Owner());
    auto& camera = mState->mEye->Add<Camera>();
    camera.Depth = 1000;
    camera.CullingMask.Bits = 0;
    camera.Clear = ClearMode::Nothing;
    camera.AfterDraw.Add([this](Camera& pCamera) { Draw(pCamera); });
}

void DebugGui::OnDisable() {
    if (SceneObject* eye = std::exchange(mState->mEye, nullptr)) {
        eye->Destroy();
    }
}

void DebugGui::Draw(Camera& pCamera) {
    ImGui::SetCurrentContext(mState->mContext);
    const glm::vec2 size = pCamera.PixelSize();
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = {size.x, size.y};
    io.DeltaTime = std::max(Clock::UnscaledDeltaTime(), 0.001f);
    io.MousePos = {Input::Pointer().x, size.y - Input::Pointer().y};
    io.MouseDown[0] = Input::ButtonHeld();
    io.MouseWheel = Input::Wheel();
    io.AddInputCharactersUTF8(Input::Text().c_str());
    for (const Key key : {Key::Backspace, Key::Enter, Key::Delete, Key::Left, Key::Right}) {
        io.KeysDown[static_cast<int>(key)] = Input::KeyHeld(key);
    }

    ImGui::NewFrame();
    ImGui::GetBackgroundDrawList()->AddRectFilled({0, 0}, io.DisplaySize, IM_COL32(0, 0, 0, 128));
    ImGui::SetNextWindowPos({size.x * 0.075f, size.y * 0.075f});
    ImGui::SetNextWindowSize({size.x * 0.85f, size.y * 0.85f});
    ImGui::Begin(Title().c_str(), nullptr,
                 ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoResize | ImGuiWindowFlags_NoCollapse);
    ImGui::PushItemWidth(size.x * 0.4f);
    OnGui();
    ImGui::PopItemWidth();
    ImGui::End();
    ImGui::Render();

    DrawList::View view;
    view.Projection = glm::mat4(0);
    view.Projection[0][0] = 2 / size.x;
    view.Projection[1][1] = 2 / size.y;
    view.Projection[3] = {-1, -1, 0, 1};
    mState->mList.Begin(view);
    const ImDrawData& drawn = *ImGui::GetDrawData();
    for (int i = 0; i < drawn.CmdListsCount; ++i) {
        const ImDrawList& list = *drawn.CmdLists[i];
        for (const ImDrawCmd& command : list.CmdBuffer) {
            const ImVec4& clip = command.ClipRect;
            const Look look = {.Texture = mState->mFont.get(),
                               .Clip = Rectangle{{clip.x, size.y - clip.w}, {clip.z - clip.x, clip.w - clip.y}}};
            const std::span<const uint16_t> indices(list.IdxBuffer.Data + command.IdxOffset, command.ElemCount);
            const std::span<Vertex> vertices =
                mState->mList.AddTriangles(look, static_cast<size_t>(list.VtxBuffer.Size), indices);
            for (size_t j = 0; j < vertices.size(); ++j) {
                const ImDrawVert& vertex = list.VtxBuffer[static_cast<int>(j)];
                const auto part = [&](int pShift) { return static_cast<uint8_t>(vertex.col >> pShift); };
                vertices[j] = {
                    {vertex.pos.x, size.y - vertex.pos.y, 0},
                    {vertex.uv.x, vertex.uv.y},
                    {part(IM_COL32_R_SHIFT), part(IM_COL32_G_SHIFT), part(IM_COL32_B_SHIFT), part(IM_COL32_A_SHIFT)}};
            }
        }
    }
    mState->mList.Run(Display::Screen());
}

// ---- Controls

void DebugGui::Text(const std::string& pText) {
    ImGui::TextUnformatted(pText.c_str());
}
bool DebugGui::Button(const std::string& pText) {
    return ImGui::Button(pText.c_str());
}
bool DebugGui::Toggle(const std::string& pLabel, bool& pValue) {
    return ImGui::Checkbox(pLabel.c_str(), &pValue);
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
    pValue = std::clamp(pValue, pMin, pMax);
    return changed;
}
bool DebugGui::Color(const std::string& pLabel, glm::vec4& pValue) {
    return ImGui::ColorEdit3(pLabel.c_str(), &pValue.x);  // alpha stays
}
bool DebugGui::Section(const std::string& pTitle) {
    return ImGui::CollapsingHeader(pTitle.c_str(), ImGuiTreeNodeFlags_DefaultOpen);
}

}  // namespace Engine
