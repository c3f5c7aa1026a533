/*
 * Holds several independent developer tools. Two draw windows, one to change the render size in
 * steps and one to show the device and its tier. PCVideo reads a background, levels and sprites
 * from folders outside the game's data, and turns a missing or broken file into a message and a
 * null result. The remaining ones are single operations that work on what is running: they sample
 * the board, make visitors act, and convert a world position to interface coordinates.
 */
#include "devtools/tools/SmallTools.h"

#include "board/pipeline/LevelFile.h"
#include "devtools/board_tools/GMSvc.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/render/Display.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "framework/util/Format.h"
#include "game/CameraMgr.h"
#include "game/Managers.h"
#include "level/EliminateModule.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "replay/snapshot/LevelStateDataRecorder.h"
#include "telemetry/logcollect/TqDeviceTier.h"
#include "ui/layout/ReferenceScreen.h"
#include "widgets/dialogs/TipsUtil.h"
#include "world/characters/EntityView.h"

#include <cmath>
#include <filesystem>
#include <sstream>

namespace fs = std::filesystem;
using Engine::Log;
using Tq::TqDeviceTier;
using ZelFramework::Format;

namespace Tolvar {

using Operations = std::vector<ZelFramework::DeveloperTool::Operation>;

// ---- DynamicResolutionTest

void DynamicResolutionTest::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(minResolutionWidthScale, minResolutionHeightScale, maxResolutionWidthScale, maxResolutionHeightScale,
                scaleWidthIncrement, scaleHeightIncrement);
}

static glm::vec2 SizeOfScreen() {
    return {Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight};
}

/// One step down (-1) or up (1).
void DynamicResolutionTest::Step(float pWay) {
    const glm::vec2 step(scaleWidthIncrement, scaleHeightIncrement);
    // Each axis is bounded by itself, so one can stand at its limit while the other still moves.
    mScale = glm::clamp(mScale + pWay * step, {minResolutionWidthScale, minResolutionHeightScale},
                        {maxResolutionWidthScale, maxResolutionHeightScale});
    // The size comes from the device's screen and mScale, not from the render size set before, so
    // rounding does not add up over the steps. At a scale of 0.75 a width of 1125 gives 843.75,
    // which becomes 844.
    const glm::ivec2 size = glm::ceil(SizeOfScreen() * mScale);
    Engine::Display::SetRenderSize(size.x, size.y);
}

void DynamicResolutionTest::OnGui() {
    mTimings.DetermineResolution();
    const glm::vec2 screen = ScreenSize(), size = glm::ceil(SizeOfScreen() * mScale);
    // This is measured from what the display reports, whereas size is what mScale asks for; the
    // two can be compared in the window.
    const glm::vec2 factor =
        glm::vec2(Engine::Display::Screen().Width(), Engine::Display::Screen().Height()) / SizeOfScreen();
    Engine::Rectangle place = {screen * glm::vec2(0.1f, 0.6f), screen * glm::vec2(0.8f, 0.2f)};
    const Window window("动态分辨率", place, {.Scale = screen.x / ReferenceScreen.x * 1.5f});
    Text(Format("Scale: {0:F3}x{1:F3}\n动态分辨率: {2}x{3}\n", mScale.x, mScale.y, size.x, size.y) +
         Format("ScaleFactor: {0:F3}x{1:F3}\nGPU: {2:F3} CPU: {3:F3}", factor.x, factor.y, mTimings.Gpu, mTimings.Cpu));
    // The text above is already built when a button is handled, so it shows the new scale at the
    // next call.
    if (Button("--", screen.x * 0.35f)) {
        Step(-1);
    }
    SameLine();
    if (Button("++", screen.x * 0.35f)) {
        Step(1);
    }
}

// ---- TqDeviceTierTest

void TqDeviceTierTest::OnStart() {
    // Comes before the score and the tier are read below.
    TqDeviceTier::Init();
    Log::Info(Format("当前设备分数: {0}", TqDeviceTier::CurrentScore()));
    Log::Info(Format("当前设备分级: {0}", Engine::NameOf(TqDeviceTier::CurrentTier())));
}

void TqDeviceTierTest::OnGui() {
    // Indexed with the number of the tier, so the order must match the enum, and a new tier needs
    // a label here.
    constexpr const char* Labels[] = {"低配设备", "中配设备", "高配设备"};
    const Engine::Device& device = Engine::Device::Get();
    const glm::vec2 screen = ScreenSize();
    Engine::Rectangle place = {screen * 0.05f, screen * glm::vec2(0.9f, 0.5f)};
    const Window window("设备", place, {.Scale = screen.x / ReferenceScreen.x * 1.5f});
    Text(Format("设备型号: {0}\n设备名称: {1}\n操作系统: {2}\n处理器: {3} ({4}核, {5}MHz)\n系统内存: {6}MB\n",
                device.Model, device.Name, device.OperatingSystem, device.ProcessorName, device.ProcessorCount,
                device.ProcessorMhz, device.SystemMemoryMb) +
         Format("GPU: {0}\nGPU内存: {1}MB\nGPU版本: {2}\n支持特性: {3}{4}\n", device.GraphicsName,
                device.GraphicsMemoryMb, device.GraphicsVersion, device.HasCompute ? "计算着色器 " : "",
                device.HasInstancing ? "GPU实例化 " : "") +
         Format("设备分数: {0} ({1})", TqDeviceTier::CurrentScore(),
                Labels[static_cast<size_t>(TqDeviceTier::CurrentTier())]));
}

// ---- PCVideo

namespace {

// CreateNewConfigInEditor writes this type and LoadLevelBg reads it, so a renamed field no longer
// matches config files that exist already.
struct Config {
    std::string LevelBgName;
    FIELDS(LevelBgName)
};

fs::path Folder(const char* pName) {
    // Two levels above the data folder, so these files are not part of the game's own data.
    return Engine::Folders::Get().Data / "../.." / pName;
}

void Refuse(const std::string& pTip, const std::string& pError) {
    // The short tip goes to the screen, the details with the path to the log.
    TipsUtil::Show(pTip);
    Log::Error("PCVideo " + pError);
}

/// Loads a picture from a file. Returns null when the file is missing or is no picture.
std::shared_ptr<Engine::Sprite> LoadSprite(const fs::path& pFile) {
    const auto bytes = Engine::ReadFile(pFile);
    // A file that cannot be decoded ends like a missing one, so callers have only null to test
    // for.
    try {
        return bytes ? Engine::Sprite::Create(Engine::Texture::Read(*bytes, pFile.string())) : nullptr;
    } catch (const std::exception&) {
        return nullptr;
    }
}

}  // namespace

Operations PCVideo::Operations() {
    return {{"CreateNewConfigInEditor", [] { CreateNewConfigInEditor(); }},
            {"LoadLevelBg", [] { LoadLevelBg(); }},
            {"LoadLevelData",
             [](const std::string& pLevel) {
                 // The loaded level is dropped at once: the operation only checks that the file
                 // can be found and read. When it cannot, LoadLevelData has already reported why.
                 if (LoadLevelData(Engine::RequireNumber<int>(pLevel), Eliminate::ELevelMode::Normal)) {
                     Log::Info("Level " + pLevel + " can be played");
                 }
             }},
            {"ShowSprite", [this](const std::string& pName) {
                 auto sprite = GetSprite(pName);
                 if (!sprite) {
                     throw std::invalid_argument("There is no picture " + pName + " in " + Folder("PCSprite").string());
                 }
                 // An existing renderer is used again, so a second call replaces the picture
                 // instead of adding another.
                 auto& renderer = Owner().GetOrAdd<Engine::SpriteRenderer>();
                 renderer.Sprite = std::move(sprite);
                 renderer.Order = 9999;  // above the board
             }}};
}

void PCVideo::CreateNewConfigInEditor() {
    const fs::path file = Folder("PCConfig") / "Config.json";
    // Writes the default values, that is an empty LevelBgName, as a form to be filled in.
    if (!Engine::WriteFile(file, Engine::DataFile::Of(Config()).Text())) {
        Log::Error("PCVideo cannot write " + file.string());
    }
}

void PCVideo::LoadLevelBg() {
    const fs::path file = Folder("PCConfig") / "Config.json";
    const auto text = Engine::ReadFile(file);
    if (!text) {
        return Refuse("Config.json File Not Found!",
                      "GetConfig error! Config.json File Not Found! path : " + file.string());
    }
    std::string name;
    try {
        name = Engine::DataFile(*text, file.string()).Root().As<Config>().LevelBgName;
    } catch (const Engine::DataError& error) {
        // A malformed config is only logged, while a missing file or picture also shows a tip.
        return Log::Error(Format("PCVideo GetConfig error! path : {0}\nException : {1}", file.string(), error.what()));
    }
    // A name that JoinInside gives no path for is refused in the same way as a picture that is
    // missing or cannot be read.
    const auto picture = Engine::JoinInside(Folder("PCTexture"), name);
    auto sprite = picture ? LoadSprite(*picture) : nullptr;
    if (!sprite) {
        return Refuse("LoadTexture error, " + name + " Not Found!", "LoadTexture error! " + name + " Not Found!");
    }
    CameraMgr::OnSetBgTexture_Eliminate(std::move(sprite));
}

std::shared_ptr<const Eliminate::LevelData> PCVideo::LoadLevelData(int pLevel, Eliminate::ELevelMode pMode) {
    const EliminateModule& levels = EliminateModule::Instance();
    const fs::path folder = Folder(pMode == Eliminate::ELevelMode::TopLevels ? "PCLevel/TopLevels" : "PCLevel");
    const fs::path file = folder / levels.Loader->GetLevelName(pLevel, pMode);
    // Returns null itself, so that a failing branch can report and leave in one statement.
    const auto refuse = [&](const char* pWhy) {
        const std::string what = Format("Level {0} {1}", pLevel, pWhy);
        Refuse(what, "LoadLevelData error! " + what + " path : " + file.string());
        return nullptr;
    };
    const auto bytes = Engine::ReadFile(file);
    if (!bytes) {
        return refuse("File Not Found!");
    }
    try {
        return std::make_shared<Eliminate::LevelData>(Eliminate::ReadLevel(*bytes, *levels.Config));
    } catch (const std::exception&) {
        // Whatever ReadLevel throws about the content becomes a null result here, so callers need
        // not catch it.
        return refuse("DeserializePBFromLocal error!");
    }
}

/// The files of a folder come before those of the folders in it.
static fs::path SearchPngFiles(const fs::path& pFolder, const std::string& pName) {
    std::error_code error;
    // The folder is gone through twice, first for files and then for folders. For the name "a",
    // "a.png" in this folder therefore wins over "x/a.png", in whatever order the entries are
    // listed. The extension must be exactly ".png".
    for (const bool inFolders : {false, true}) {
        for (const auto& entry : fs::directory_iterator(pFolder, error)) {
            if (!inFolders && entry.path().extension() == ".png" && entry.path().stem() == pName) {
                return entry.path();
            }
            const fs::path below =
                inFolders && entry.is_directory(error) ? SearchPngFiles(entry.path(), pName) : fs::path();
            if (!below.empty()) {
                return below;
            }
        }
    }
    // A folder that cannot be opened makes both loops empty, so it ends here with a log line and
    // an empty path, as if nothing had been found.
    if (error) {
        Log::Info(Format("访问文件夹 {0} 时出错: {1}", pFolder.string(), error.message()));
    }
    return {};
}

std::shared_ptr<Engine::Sprite> PCVideo::GetSprite(const std::string& pName) {
    // A reference into the cache, so the assignment below stores the sprite too. Found sprites are
    // not read from disk again. After a failure the entry stays null, and the next call searches
    // anew, so a picture added meanwhile is found.
    auto& known = spriteFiles[pName];
    const fs::path file = known ? fs::path() : SearchPngFiles(Folder("PCSprite"), pName);
    if (!file.empty() && !(known = LoadSprite(file))) {
        Log::Error("无法加载图片数据: " + file.string());
    }
    return known;
}

// ---- The board

Operations FeatureDataHelper::Operations() {
    return {{"CreateLevelStateData", [](const std::string&) {
                 Eliminate::EcsEnv* env = GMSvc::Board();
                 // The test of env comes first, because the call dereferences it; without a board
                 // the answer is simply that there is no sample.
                 const bool isGood = env && AutoTestNew::ReshowLevel::CreateLevelStateData({}, *env).isvalid();
                 Log::Info(isGood ? "[LevelStateData] The board is a sample." : "[LevelStateData] There is no sample.");
             }}};
}

// ---- The home world and the interface

Operations TestVisitorAction::Operations() {
    return {{"PlayerAction", [](const std::string& pName) {
                 // Addresses every visitor in the scene, and without a name the action is "Greet".
                 for (Visitor::EntityView* visitor : Engine::Scene::FindAll<Visitor::EntityView>()) {
                     visitor->OnPlayer(pName.empty() ? "Greet" : pName, 0);
                 }
             }}};
}

Operations RuntimeHelperInEditor::Operations() {
    return {{"CalculateUIPos", [](const std::string& pPoint) {
                 std::istringstream numbers(pPoint);
                 glm::vec3 world(0);
                 if (!(numbers >> world.x >> world.y >> world.z)) {
                     throw std::invalid_argument("a place is needed, as in \"1 0 -2.5\"");
                 }
                 const Engine::Camera* camera = Engine::Camera::Main();
                 const Engine::Camera* interface = Managers::LuaUI ? Managers::LuaUI->UICamera.Get() : nullptr;
                 // An interface camera also proves that Managers::LuaUI is set, which the call of
                 // GetLayerTrans below relies on.
                 if (!camera || !interface) {
                     return;
                 }
                 const auto tell = [](const char* pWhat, const glm::vec3& pPlace) {
                     Log::Info(Format("[CalculateUIPos] {0} : ({1:F2}, {2:F2}, {3:F2})", pWhat, pPlace.x, pPlace.y,
                                      pPlace.z));
                 };
                 // The main camera takes the world position to the screen, the interface camera
                 // takes that point back into its own world, and the Test layer makes it local.
                 // The three log lines follow these steps, so a wrong result can be traced to one
                 // of them.
                 const glm::vec3 screen = camera->WorldToScreen(world);
                 tell("WorldPos", world);
                 tell("ScreenPos", screen);
                 const Engine::SceneObject* layer = Managers::LuaUI->GetLayerTrans(ZelFramework::HEnum::UILayer::Test);
                 tell("UiPos", layer->ToLocal(interface->ScreenToWorld(screen)));
             }}};
}

}  // namespace Tolvar
