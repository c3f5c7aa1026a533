#include "devtools/tools/SmallTools.h"

#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/render/Display.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "framework/util/Format.h"
#include "game/CameraMgr.h"
#include "game/Managers.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "widgets/dialogs/TipsUtil.h"
#include "world/characters/EntityView.h"

#include <cmath>
#include <filesystem>
#include <sstream>

namespace fs = std::filesystem;
using Engine::Log;
using ZelFramework::Format;

namespace Tolvar {

using Operations = std::vector<ZelFramework::DeveloperTool::Operation>;

// ---- DynamicResolutionTest

void DynamicResolutionTest::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(minResolutionScale, maxResolutionScale, scaleIncrement);
}

Operations DynamicResolutionTest::Operations() {
    return {{"Close", [this](const std::string&) { Owner().Destroy(); }}};
}

void DynamicResolutionTest::OnGui() {
    const Engine::Device& device = Engine::Device::Get();
    const auto part = [this](int pPixels) { return static_cast<int>(std::ceil(static_cast<float>(pPixels) * mScale)); };
    const int width = part(device.ScreenWidth), height = part(device.ScreenHeight);
    const auto& frame = Engine::Display::LastFrame();
    const glm::vec2 screen = ScreenSize();
    Engine::Rectangle place = {screen * glm::vec2(0.1f, 0.6f), screen * glm::vec2(0.8f, 0.2f)};
    const Window window("动态分辨率", place, {.Scale = screen.x / 1080 * 1.5f});
    Text(Format("Scale: {0:F3}\n动态分辨率: {1}x{2}\nGPU: {3:F3} CPU: {4:F3}", mScale, width, height,
                frame.GpuMilliseconds, frame.CpuMilliseconds));
    const float before = mScale;
    if (Button("--", screen.x * 0.35f)) {
        mScale = std::max(mScale - scaleIncrement, minResolutionScale);
    }
    SameLine();
    if (Button("++", screen.x * 0.35f)) {
        mScale = std::min(mScale + scaleIncrement, maxResolutionScale);
    }
    if (mScale != before) {
        Engine::Display::SetRenderSize(part(device.ScreenWidth), part(device.ScreenHeight));
    }
}

// ---- PCVideo

namespace {

struct Config {
    std::string LevelBgName;
    FIELDS(LevelBgName)
};

fs::path Folder(const char* pName) {
    return Engine::Folders::Get().Data / "../.." / pName;
}

void Refuse(const std::string& pTip, const std::string& pError) {
    TipsUtil::Show(pTip);
    Log::Error("PCVideo " + pError);
}

std::shared_ptr<Engine::Sprite> LoadSprite(const fs::path& pFile) {
    const auto bytes = Engine::ReadFile(pFile);
    return bytes ? Engine::Sprite::Create(Engine::Texture::Read(*bytes, pFile.string())) : nullptr;
}

}  // namespace

Operations PCVideo::Operations() {
    return {{"CreateNewConfigInEditor", [](const std::string&) { CreateNewConfigInEditor(); }},
            {"LoadLevelBg", [](const std::string&) { LoadLevelBg(); }},
            {"ShowSprite", [this](const std::string& pName) {
                 if (auto sprite = GetSprite(pName)) {
                     Owner().GetOrAdd<Engine::SpriteRenderer>().Sprite = std::move(sprite);
                 }
             }}};
}

void PCVideo::CreateNewConfigInEditor() {
    const fs::path file = Folder("PCConfig") / "Config.json";
    if (!Engine::WriteFile(file, Engine::DataFile::Of(Config()).Text())) {
        Log::Error("PCVideo cannot write " + file.string());
    }
}

void PCVideo::LoadLevelBg() {
    const fs::path file = Folder("PCConfig") / "Config.json";
    const auto text = Engine::ReadFile(file);
    if (!text) {
        return Refuse("Config.json File Not Found!", "GetConfig error! Config.json File Not Found! path : " + file.string());
    }
    std::string name;
    try {
        name = Engine::DataFile(*text, file.string()).Root().As<Config>().LevelBgName;
    } catch (const Engine::DataError& error) {
        return Log::Error(Format("PCVideo GetConfig error! path : {0}\nException : {1}", file.string(), error.what()));
    }
    const auto picture = Engine::JoinInside(Folder("PCTexture"), name);
    auto sprite = picture ? LoadSprite(*picture) : nullptr;
    if (!sprite) {
        return Refuse("LoadTexture error, " + name + " Not Found!", "LoadTexture error! " + name + " Not Found!");
    }
    CameraMgr::OnSetBgTexture(std::move(sprite));
}

/// The files of a folder come before those of the folders in it.
static fs::path SearchPngFiles(const fs::path& pFolder, const std::string& pName) {
    std::error_code error;
    for (const bool inFolders : {false, true}) {
        for (const auto& entry : fs::directory_iterator(pFolder, error)) {
            if (!inFolders && entry.path().extension() == ".png" && entry.path().stem() == pName) {
                return entry.path();
            }
            const fs::path below = inFolders && entry.is_directory() ? SearchPngFiles(entry.path(), pName) : fs::path();
            if (!below.empty()) {
                return below;
            }
        }
    }
    return {};
}

std::shared_ptr<Engine::Sprite> PCVideo::GetSprite(const std::string& pName) {
    auto& known = spriteFiles[pName];
    if (!known) {
        known = LoadSprite(SearchPngFiles(Folder("PCSprite"), pName));
    }
    return known;
}

// ---- The home world and the interface

Operations TestVisitorAction::Operations() {
    return {{"PlayerAction", [](const std::string& pName) {
                 for (Visitor::EntityView* visitor : Engine::Scene::FindAll<Visitor::EntityView>()) {
                     visitor->OnPlayer(pName.empty() ? "Greet" : pName, 0);
                 }
             }}};
}

Operations RuntimeHelperInEditor::Operations() {
    return {{"CalculateUIPos", [](const std::string& pPoint) {
                 std::istringstream numbers(pPoint);
                 glm::vec3 world(0);
                 numbers >> world.x >> world.y >> world.z;
                 const Engine::Camera* camera = Engine::Camera::Main();
                 const Engine::Camera* interface = Managers::LuaUI ? Managers::LuaUI->UICamera.Get() : nullptr;
                 if (!camera || !interface) {
                     return;
                 }
                 const auto tell = [](const char* pWhat, const glm::vec3& pPlace) {
                     Log::Info(Format("[CalculateUIPos] {0} : ({1:F2}, {2:F2}, {3:F2})", pWhat, pPlace.x, pPlace.y, pPlace.z));
                 };
                 const glm::vec3 screen = camera->WorldToScreen(world);
                 tell("WorldPos", world);
                 tell("ScreenPos", screen);
                 const Engine::SceneObject* layer = Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test);
                 tell("UiPos", layer->ToLocal(interface->ScreenToWorld(screen)));
             }}};
}

}  // namespace Tolvar
