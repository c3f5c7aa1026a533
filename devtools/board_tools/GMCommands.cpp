/*
 * Carries out the text commands that developers type into the panel. RunGMCommand() wraps the text
 * in a Line, picks the first table entry whose word occurs in it, and hands the Line to that
 * function. Many commands report a value when the line lacks "set" and change it otherwise. Each
 * function returns an Answer: a text to show, an empty text for silent success, or no value, which
 * becomes a general failure message. Changes go straight to the running modules, and some are also
 * stored in the settings.
 */
#include "devtools/board_tools/GMCommands.h"

#include "audio/EliminateFMODAudioController.h"
#include "audio/haptics/VibrationController.h"
#include "autotest/replay/ReshowLevelView.h"
#include "board/pipeline/InputSystem.h"
#include "devtools/board_tools/FpsComponent.h"
#include "devtools/board_tools/GMSvc.h"
#include "engine/async/Wait.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Settings.h"
#include "engine/core/Strings.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/scene/Scene.h"
#include "framework/events/EventService.h"
#include "framework/timers/TimerService.h"
#include "framework/util/Format.h"
#include "ids/GlobalEvent.h"
#include "level/ABTestMgr.h"
#include "level/DDAModule.h"
#include "level/EliminateModule.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"
#include "world/camera/RenderScale.h"
#include "world/characters/EntityView.h"
#include "world/sea/FocusFieldController.h"

using Engine::ReadNumber;
using Engine::Settings;
using ZelFramework::Format;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

using namespace Eliminate;

namespace {

/// What the panel shows, an empty text for nothing; or that the command could not be carried out.
using Answer = std::optional<std::string>;

/// What somebody has typed.
struct Line {
    // Lower serves for finding words. Parts are cut from Text, so they keep the letters' case.
    std::string Text, Lower;
    std::vector<std::string> Parts;  ///< between "_"

    explicit Line(const std::string& pText)
        : Text(pText), Lower(Engine::Lower(pText)), Parts(Engine::Split(pText, '_')) {}
    bool Has(std::string_view pWord) const { return Lower.find(pWord) != std::string::npos; }
    // Looks for the word anywhere in the line, so "setframe_30" and "frame_set" both count as
    // setting.
    bool Sets() const { return Has("set"); }
    /// Its last letter.
    std::optional<int> Digit() const { return ReadNumber<int>(std::string_view(Text).substr(Text.size() - 1)); }
    std::optional<int> Number(size_t pPart) const {
        // A missing part gives no value rather than an error, so callers can ask for parts before
        // they check how many there are.
        return pPart < Parts.size() ? ReadNumber<int>(Parts[pPart]) : std::nullopt;
    }
    /// The only value of a line such as "setframe_30".
    std::optional<int> Value() const { return Parts.size() == 2 ? Number(1) : std::nullopt; }
};

Answer Unknown(const Line& pLine) {
    return "尚不支持该命令：" + pLine.Text;
}

// ---- Levels

Answer ABTest(const Line& pLine) {
    if (!pLine.Sets()) {
        return Format("ABTest Id：{0}", ABTestMgr::Instance()->Copy());
    }
    // Only the last letter is read: "setabtest3" gives 3, and "setabtest12" gives 2.
    const auto id = pLine.Digit();
    if (!id) {
        return std::nullopt;
    }
    // The new id is announced at once, while quitting is left to a frame timer, so listeners get
    // the event before the program ends.
    ZelDriver::GlobalEventSvc->PublishImmediately(ZelFramework::GlobalEvent::Global_SetABTestId, *id);
    ZelDriver::GlobalTimerSvc->AddFrame(
        10, [](int) { Engine::Application::Get().QuitRequested = true; }, {}, 1);
    return Format("Set ABTest Id：{0}", *id);
}

Answer TestId(const Line& pLine) {
    if (!pLine.Sets()) {
        return Format("Test Id：{0}", DDAModule::GetTestId());
    }
    const auto id = pLine.Digit();
    if (!id) {
        return std::nullopt;
    }
    DDAModule::Instance()->SetTestId(*id);
    return Format("Set Test Id：{0}", *id);
}

Answer LevelIdMode(const Line& pLine) {
    // A reference to the loader's own flag, so the assignment below takes effect at once; the
    // stored setting is written beside it.
    bool& isLibrary = GMSvc::Levels().Loader->IsLevelIdMode;
    constexpr const char* Meaning = "\n0：读取关卡表Id，1：读取关卡库Id";
    if (!pLine.Sets()) {
        return Format("level id mode：{0}{1}", static_cast<int>(isLibrary), Meaning);
    }
    const auto mode = pLine.Digit();
    // A single letter cannot hold a negative number, so only the upper end needs a test.
    if (!mode || *mode > 1) {
        return std::nullopt;
    }
    isLibrary = *mode == 1;
    Settings::Get().SetInt("gmlevelidmode", *mode);
    return Format("Set level id mode：{0}{1}", *mode, Meaning);
}

Answer LevelMax(const Line& pLine) {
    bool& isUnlimited = GMSvc::Levels().Levels->IsUnlimitedMaxLevel;
    // Read in both cases but needed only for setting, so a plain query without a digit still gets
    // its answer.
    const auto limit = pLine.Digit();
    if (pLine.Sets()) {
        if (!limit) {
            return std::nullopt;
        }
        // Zero lifts the limit and any other digit restores it. As isUnlimited refers to the live
        // flag, the text below tells the new state.
        isUnlimited = *limit == 0;
        Settings::Get().SetInt("gmisunlimitedmaxlevel", isUnlimited);
    }
    return Format("{0}最大关卡：{1}", pLine.Sets() ? "Set " : "", isUnlimited ? "无限制" : "有限制");
}

Answer LevelRecover(const Line& pLine) {
    // Takes the value from the second part, as in "levelrecover_1". Anything but 0 or 1 leaves
    // both the setting and the running module as they were.
    if (const auto isOn = pLine.Number(1); isOn && (*isOn == 0 || *isOn == 1)) {
        Settings::Get().SetInt("LevelRecoverEnableSaver", *isOn);
        GMSvc::Levels().Recover->IsEnable = *isOn == 1;
        return "";
    }
    return std::nullopt;
}

/// How far, and how exactly, a piece must be drawn to be swapped.
Answer SpecialSwap(const Line& pLine) {
    if (!GMSvc::Levels().Input) {
        return std::nullopt;
    }
    // Works on a copy, which is put back only after the whole line has been checked, so a bad line
    // changes nothing.
    SwapTouchCfg settings = GMSvc::Levels().Input->Cfg;
    const bool changes = pLine.Parts.size() > 1;
    if (changes) {
        // Points into the copy, in the order of the line: parts 2, 3 and 4 fill these three
        // numbers.
        float* const numbers[] = {&settings.SwapCheckDistanceInEdge,
                                  &settings.SwapCalculateBeginGPosToleranceHorizontal,
                                  &settings.SwapCalculateBeginGPosToleranceVertical};
        const auto isOn = pLine.Number(1), isForAll = pLine.Number(5);
        // An empty optional equals neither number, so a missing or unreadable part fails here
        // without being dereferenced.
        const auto isSwitch = [](const std::optional<int>& pValue) { return pValue == 0 || pValue == 1; };
        // Six parts are needed, as in "specialswap_1_0.3_0.1_0.2_0": the switch, three numbers and
        // the switch for the whole board. The first part keeps its case, so capitals are refused.
        bool isGood =
            pLine.Parts.size() == 6 && pLine.Parts[0] == "specialswap" && isSwitch(isOn) && isSwitch(isForAll);
        // Stops at the first unreadable number. The 0 then written lands only in the copy, which
        // is thrown away.
        for (size_t i = 0; isGood && i < std::size(numbers); ++i) {
            const auto number = ReadNumber<float>(pLine.Parts[i + 2]);
            isGood = number.has_value();
            *numbers[i] = number.value_or(0);
        }
        if (!isGood) {
            return "参数错误：" + pLine.Text +
                   ", \n正确格式: "
                   "\nspecialswap_是否启用特殊交换机制(0/1)_检测交换的最小拖拽距离_计算交换起点坐标的宽容值（"
                   "水平方向）_计算交换起点坐标的宽容值（竖直方向）_是否整个棋盘都使用计算交换起点坐标的宽容值(0/1)";
        }
        settings.IsEnableSpecialSwapStrategy = *isOn == 1;
        settings.IsSwapCalculateBeginGPosToleranceForWholeBoard = *isForAll == 1;
        GMSvc::Levels().Input->Cfg = settings;
    }
    return Format(
        "{0}是否启用特殊交换机制:{1}, \n检测交换的最小拖拽距离:{2}, \n计算交换起点坐标的宽容值（水平方向）:{3}, "
        "\n计算交换起点坐标的宽容值（竖直方向）:{4}, \n是否整个棋盘都使用计算交换起点坐标的宽容值:{5}",
        changes ? "成功设置!\n" : "", settings.IsEnableSpecialSwapStrategy ? "启用(1)" : "未启用(0)",
        settings.SwapCheckDistanceInEdge, settings.SwapCalculateBeginGPosToleranceHorizontal,
        settings.SwapCalculateBeginGPosToleranceVertical,
        settings.IsSwapCalculateBeginGPosToleranceForWholeBoard ? "是(1)" : "只有边缘棋盘格使用(0)");
}

// ---- The screen

Answer ScreenSize(const Line&) {
    const Engine::Device& device = Engine::Device::Get();
    return Format("Screen size: width {0}, height {1}", device.ScreenWidth, device.ScreenHeight);
}

Answer Screen(const Line& pLine) {
    // Each of the three texts has the same two placeholders, so one Format() call at the end
    // serves a query, a success and a mistake.
    const char* told = "screen width: {0} height: {1}";
    if (pLine.Sets()) {
        const auto width = pLine.Number(1), height = pLine.Number(2);
        // Both numbers must be there before they are dereferenced for the minimum, and the smaller
        // must be at least 1: "setscreen_1080_0" is refused.
        const bool isGood = pLine.Parts.size() == 3 && width && height && std::min(*width, *height) >= 1;
        told =
            isGood ? "set screen width: {0} height: {1}" : "valid code is setscreen_xxx_xxx \nwidth: {0} height: {1}";
        if (isGood) {
            Engine::Display::SetScreen(*width, *height, true);
        }
    }
    return Format(told, Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight);
}

/// How many pixels the home world is drawn with.
Answer HallScreen(const Line& pLine) {
    Engine::SceneObject* object = Engine::Scene::Find("3DCamera");
    if (!object) {
        return std::nullopt;
    }
    // Looks for the converter anew on each call, because a successful command may add one between
    // the start and the report. Without a converter, the size of the device's screen is told.
    const auto tell = [object](const char* pText) {
        const Engine::Device& device = Engine::Device::Get();
        const auto* converter = object->Get<ResolutionConverter>();
        const glm::ivec2 size =
            converter ? converter->GetRenderSize() : glm::ivec2(device.ScreenWidth, device.ScreenHeight);
        return Format(pText, size.x, size.y);
    };
    if (!pLine.Sets()) {
        return tell("hallscreen width: {0} height: {1}");
    }
    const auto level = pLine.Value();
    // The level is cast to an enum below, so it is limited to 0 to 4 first. A refusal still tells
    // the present size.
    if (!level || *level < 0 || *level > 4) {
        return tell("valid code is sethallscreen_xxx \nwidth: {0} height: {1}");
    }
    // The converter is added with the first successful command and used again by later ones.
    object->GetOrAdd<ResolutionConverter>().Apply(static_cast<ResolutionConverter::Resolution>(*level));
    return tell("set hallscreen width: {0} height: {1}");
}

Answer FrameRate(const Line& pLine) {
    if (!pLine.Sets()) {
        return Format("targetFrameRate: {0}", Engine::Clock::TargetFrameRate());
    }
    const auto rate = pLine.Value();
    if (!rate || *rate <= 0) {
        return Format("valid code is setframe_xxxx \ntargetFrameRate: {0}", Engine::Clock::TargetFrameRate());
    }
    Engine::Clock::SetTargetFrameRate(*rate);
    return Format("set targetFrameRate : {0}", *rate);
}

Answer MainCamera(const Line& pLine) {
    if (!pLine.Sets()) {
        return std::nullopt;
    }
    const auto isOn = pLine.Value();
    // An empty value differs from both 0 and 1, so it is refused here too, and isOn holds a number
    // from here on.
    if (isOn != 0 && isOn != 1) {
        return "valid code is setmaincam_xxx";
    }
    const Engine::SceneObject* object = Engine::Scene::FindByTag("MainCamera");
    auto* camera = object ? object->Get<Engine::Camera>() : nullptr;
    if (!camera) {
        return std::nullopt;
    }
    camera->SetEnabled(*isOn == 1);
    return *isOn ? "set main camera enable" : "set main camera disable";
}

// ---- The home world

/// "water1", or a kind of sea with a digit for each thing that it may show: "water3101".
Answer Water(const Line& pLine) {
    using Field = FocusFieldController;
    using Feature = void (Field::*)(bool);
    // One row for each kind of sea, from 1 to 4, and within a row the order of the digits that
    // follow the kind. Reordering a row changes what typed commands mean. For "water3101" the
    // third row applies: foam on, caustics off, sparkles on.
    static constexpr std::initializer_list<Feature> Features[] = {
        {},
        {&Field::EnableCausticsEffect, &Field::EnableCubeMapReflection},
        {&Field::EnableEnableFoamEffect, &Field::EnableCausticsEffect, &Field::EnableEnableSparklesEffect},
        {&Field::EnableEnableFoamEffect, &Field::EnableCausticsEffect},
    };
    // Searches the text as typed, so "Water1" gets the answer for unknown commands although the
    // table matched it without regard to case.
    if (pLine.Text.find("water") == std::string::npos) {
        return Unknown(pLine);
    }
    const std::string digits = pLine.Lower.starts_with("water") ? pLine.Lower.substr(5) : "";
    // A letter below '0' turns into a huge number in the unsigned type, which the upper limit then
    // refuses. A line with nothing after the word gives 0 and is refused as well.
    const size_t kind = digits.empty() ? 0 : static_cast<size_t>(digits[0] - '0');
    // The range of the kind is tested first, since it is the index into Features. After that there
    // must be exactly one digit for each feature, each 0 or 1: "water21" is too short, "water210"
    // fits.
    if (kind < 1 || kind > 4 || digits.size() != 1 + Features[kind - 1].size() ||
        digits.find_first_not_of("01", 1) != std::string::npos) {
        return std::nullopt;
    }
    Field::Instance().SetWater(static_cast<int>(kind));
    // Starts at 1 to step over the kind, so the digit at i belongs to the feature at i - 1.
    for (size_t i = 1; i < digits.size(); ++i) {
        (Field::Instance().*Features[kind - 1].begin()[i - 1])(digits[i] == '1');
    }
    return "";
}

Answer Bloom(const Line& pLine) {
    const int level = pLine.Digit().value_or(-1);
    // The whole line must be the word and one digit from 0 to 3. The length test keeps out
    // "bloom12", whose last letter alone would pass.
    if (level >= 0 && level <= 3 && pLine.Lower.size() == strlen("bloom0") && pLine.Lower.starts_with("bloom")) {
        // Level 0 switches the effect off, and 1 to 3 switch it on at that level.
        FocusFieldController::Instance().EnableBloomEffect(level > 0, level);
        return "";
    }
    return std::nullopt;
}

/// The sea around the land is covered by it.
void AddWaterMask(Engine::SceneObject& pBackground) {
    constexpr const char* Name = "template_watermask_quarn03";
    // Keeps repeated commands from adding a second mask.
    if (!pBackground.Find(Name)) {
        if (Engine::SceneObject* mask = ZelDriver::GlobalResSvc->Instantiate(Name, {&pBackground, false})) {
            // The name is what both the test above and the path in ActiveRoot() find the mask by.
            mask->Name = Name;
            mask->SetActive(false);  // which is switched now
        }
    }
}

Answer ActiveRoot(const Line& pLine) {
    constexpr struct {
        const char* Command;
        const char* Path;
        const char* Text;
    } Nodes[] = {
        {"activerootbuild", "BuildingRoot", "切换建筑根节点："},
        {"activerootterrain", "TerrainRoot", "切换地表根节点："},
        {"activerootbg", "BgRoot", "切换背景根节点："},
        {"activerootbg1", "BgRoot/BgTransform", "切换主要背景节点："},
        {"activerootbg2", "BgRoot/BgBottom", "切换低分辨率背景节点："},
        {"activerootbg3", "BgRoot/BgEffect", "切换水面背景节点："},
        {"activerootbg4", "BgRoot/template_watermask_quarn03", "切换水面遮罩背景节点："},
        {"activerootplayer", "PlayerRoot", "切换角色根节点："},
    };
    // Compares the whole line, because "activerootbg" is also the start of the commands for its
    // children.
    const auto* row = std::ranges::find_if(Nodes, [&](const auto& pRow) { return pLine.Lower == pRow.Command; });
    const Engine::SceneObject* root = Engine::Scene::Find("[BuildSceneRoot]");
    if (!root || row == std::end(Nodes)) {
        return std::nullopt;
    }
    // The mask has to be made before the path is looked up. If it could not be made, the lookup
    // below finds nothing and the command reports failure.
    if (pLine.Lower == "activerootbg4") {
        AddWaterMask(*root->Find("BgRoot"));
    }
    Engine::SceneObject* node = root->Find(row->Path);
    if (!node) {
        return std::nullopt;
    }
    node->SetActive(!node->ActiveSelf());
    // ActiveSelf() is asked again after the switch, so the text tells the new state.
    return Format("{0}{1}", row->Text, node->ActiveSelf() ? "显示" : "隐藏");
}

/// Visitors that are not baked are drawn with light, or plainly.
Answer FigureShader(const Line& pLine) {
    // Only this exact line chooses the lit shader; any other line that reaches this function
    // chooses the plain one.
    const bool isLit = pLine.Lower == "shader0";
    const std::string name = isLit ? "Custom/TextureFade" : "Custom/TextureFade1";
    const Engine::SceneObject* root = Engine::Scene::Find("[BuildSceneRoot]");
    const Engine::SceneObject* visitors = root ? root->Find("PlayerRoot") : nullptr;
    std::vector<Visitor::EntityView*> views;
    if (visitors) {
        views = visitors->GetAllInChildren<Visitor::EntityView>(true);
    }
    int count = 0;
    for (const Visitor::EntityView* view : views) {
        for (const auto& renderer : view->mRendererList) {
            Engine::Material* material = renderer ? renderer->Material.get() : nullptr;
            // The searched text is the beginning of both shader names, so figures can be switched
            // back and forth. Materials with other shaders are left alone.
            if (material && material->Shader->Address().find("Custom/TextureFade") != std::string::npos) {
                material->Shader = Engine::Shader::Find(name);
                // Counts renderers, so a material used by two of them counts twice.
                ++count;
            }
        }
    }
    if (!views.empty()) {
        Engine::Log::Info(Format("共修改 {0} 个Renderer的shader为 {1}", count, name));
    }
    return Format(isLit ? "开启未优化的人物shader, 修改{0}个Shader" : "开启优化后的人物shader, 修改{0}个Shader", count);
}

/// Adds two visitors in each frame, and shows how many have been added.
Engine::Task<> CreateVisitors(Engine::ScriptRef pCreate, int pCount) {
    const auto tell = [](int pAdded) { GMSvc::Instance()->View.Tell(Format("添加{0}个游客", pAdded)); };
    for (int added = 0; added < pCount;) {
        pCreate.Send(2);
        // The step must match the number sent in the line above, or the text shown while adding
        // goes wrong.
        tell(added += 2);
        // Waiting for a frame after each pair spreads the cost of making visitors, and lets the
        // panel show the progress.
        co_await Engine::NextFrame();
    }
    tell(pCount);
}

Answer AddVisitors(const Line& pLine) {
    std::string number = pLine.Lower;
    // Removes the word wherever it stands and leaves the number: "addnpc20" becomes "20". The loop
    // ends when no more is found.
    for (size_t i = 0; (i = number.find("addnpc")) != std::string::npos;) {
        number.erase(i, 6);
    }
    const auto count = ReadNumber<int>(number);
    const Engine::ScriptRef create = LuaMgr::Find("LevelView.CreateVisitorForTest");
    if (count && create) {
        // The routine goes on after this function has returned, so the script reference and the
        // count are handed over by value.
        GMSvc::Instance()->StartRoutine(CreateVisitors(create, *count));
        return "";
    }
    return std::nullopt;
}

Answer SetFigures(const Line& pLine) {
    // Only "man0" asks for the old figures; any other line that gets here sends 1.
    const bool isOld = pLine.Lower == "man0";
    LuaMgr::Call("LevelView.SetNpcMan", isOld ? 0 : 1);
    return isOld ? "开启未优化的老头Skeletal" : "开启优化后的老头Skeletal";
}

Answer GpuAnimation(const Line& pLine) {
    constexpr const char* Key = "EnableGPUAnimation";
    // Only the two exact commands change the setting. Any other line with the word is a query and
    // gets the present state.
    if (pLine.Lower == "gpuanim0" || pLine.Lower == "gpuanim1") {
        const bool isOn = pLine.Lower.back() == '1';
        Settings::Get().SetInt(Key, isOn);
        return isOn ? "开启GPU骨骼动画（重启生效）" : "关闭GPU骨骼动画（重启生效）";
    }
    // A setting that has not been stored yet counts as on.
    return Format("GPU骨骼动画{0}", Settings::Get().GetInt(Key, 1) != 0 ? "已开启" : "已关闭");
}

// ---- The rest

Answer Folders(const Line&) {
    const Engine::Folders& folders = Engine::Folders::Get();
    return "本地文件存储路径：" + folders.Persistent.string() + "\n" + folders.Data.string();
}

Answer OpenReshowLevelView(const Line&) {
    using AutoTestNew::ReshowLevel::ReshowLevelView;
    // The scene is loaded only when it has brought no view yet, so repeating the command does not
    // load it twice.
    if (Engine::Scene::FindAll<ReshowLevelView>().empty()) {
        Engine::Scene::Load("scenes/tools.json", true);
    }
    // Searches again instead of keeping the first result, which was empty if the scene had to be
    // loaded.
    for (ReshowLevelView* view : Engine::Scene::FindAll<ReshowLevelView>()) {
        view->Open();
    }
    return "";
}

template <bool IsShown>
Answer ShowPools(const Line&) {
    EliResDisplay::Enable = IsShown;
    // The counts are taken at this moment, so the command has to be given again for newer ones.
    // Hiding leaves the old counts in place.
    if (IsShown) {
        EliResDisplay::Refresh();
    }
    return "";
}

Answer Vibrate(const Line& pLine) {
    const auto type = pLine.Number(1), count = pLine.Number(2);
    // The type is cast to an enum, hence the range from 1 to 6. "vibration_3_2" plays type 3
    // twice, and a count of 0 plays nothing but still succeeds.
    if (!type || !count || *type < 1 || *type > 6) {
        return std::nullopt;
    }
    for (int i = 0; i < *count; ++i) {
        VibrationController::Instance().Play(static_cast<EVibrationType>(*type));
    }
    return "";
}

Answer DebugSounds(const Line& pLine) {
    // The table entry asks only for "fmod", so the line is narrowed down here before its exact
    // form is checked.
    if (!pLine.Has("eli")) {
        return Unknown(pLine);
    }
    const bool isOn = pLine.Lower == "eliminatefmoddebug1";
    if (!isOn && pLine.Lower != "eliminatefmoddebug0") {
        return "参数错误：" + pLine.Text + ", \n正确格式: \neliminatefmoddebug0/1";
    }
    EliminateFMODAudioController::Instance().EnableDebug = isOn;
    return isOn ? "开启三消 FMOD Debug" : "关闭三消 FMOD Debug";
}

Answer AlwaysAdjust(const Line& pLine) {
    // The table matches the word inside longer lines too; those are turned away before anything is
    // changed.
    if (pLine.Lower != "setwl") {
        return Unknown(pLine);
    }
    const auto uid = DDAModule::Instance()->AlwaysAdjust();
    // Without an id there is no value, and the panel shows the general failure message.
    return uid ? Answer("开启三消DDA白名单, UID: " + *uid) : std::nullopt;
}

/// The first whose word is in the line counts.
constexpr std::pair<const char*, Answer (*)(const Line&)> Commands[] = {
    {"分辨率", &ScreenSize},
    {"路径", &Folders},
    {"openreshowlevelview", &OpenReshowLevelView},
    {"显示消除资源信息", &ShowPools<true>},
    {"隐藏消除资源信息", &ShowPools<false>},
    {"abtest", &ABTest},
    {"testid", &TestId},
    {"levelidmode", &LevelIdMode},
    {"levelmax", &LevelMax},
    {"water", &Water},
    {"bloom", &Bloom},
    {"hallscreen", &HallScreen},
    {"screen", &Screen},
    {"maincam", &MainCamera},
    {"frame", &FrameRate},
    {"man", &SetFigures},
    {"shader", &FigureShader},
    {"gpuanim", &GpuAnimation},
    {"activeroot", &ActiveRoot},
    {"addnpc", &AddVisitors},
    {"vibration", &Vibrate},
    {"levelrecover", &LevelRecover},
    {"specialswap", &SpecialSwap},
    {"fmod", &DebugSounds},
    {"setwl", &AlwaysAdjust},
};

}  // namespace

std::string RunGMCommand(const std::string& pText) {
    // Line::Digit() starts reading at the size less one, so an empty text must not reach the
    // commands.
    if (pText.empty()) {
        return "";
    }
    const Line line(pText);
    // The order of the table decides when several words fit. "sethallscreen_2" contains both
    // "hallscreen" and "screen", so the longer word has to stand first. A new word that is part of
    // another belongs after it.
    const auto* found = std::ranges::find_if(Commands, [&](const auto& pCommand) { return line.Has(pCommand.first); });
    const Answer answer = found == std::end(Commands) ? Unknown(line) : found->second(line);
    // An empty text passes through as it is; only a missing value is replaced by the message with
    // the typed line.
    return answer.value_or("未执行，请检查参数和当前场景：" + pText);
}

}  // namespace Tolvar
