/*
 * Draws two developer windows: one switches types of log messages through Lua, the other changes
 * cards through Lua and tunes the badges of the scene. On each pass the base class derives a scale
 * from the window's present size, opens the window and lets the subclass draw inside it. Buttons
 * act right where they are drawn, so what must last between passes lives in fields, in Lua or in
 * the badges.
 */
#include "devtools/windows/GMWindows.h"

#include "devtools/console/CommandHandlers.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "widgets/effects/Helpers.h"

using Engine::Log;
using Engine::ReadNumber;
using ZelFramework::Format;

namespace Tolvar {

using namespace RunningGMConsoleCommonLogic;

namespace {

constexpr float LabelSize = 14, FontSize = 30;

}  // namespace

void GMWindow::OnGui() {
    // The tighter axis decides, so that the content fits both ways: a base of 600 x 450 opens at
    // 960 x 720 with scale 1.6, and widening it to 1200 alone leaves 1.6. The window is a named
    // local so that it lasts until Draw has returned.
    const float scale = std::min(mPlace.Size.x / mBaseSize.x, mPlace.Size.y / mBaseSize.y);
    const Window window(mTitle, mPlace, {.Scale = scale * LabelSize / FontSize, .LeastSize = mLeastSize});
    Draw(scale);
}

// ---- Messages

/// The window opens in the middle of what no notch covers.
void LogStateGMWindow::OnEnable() {
    GMWindow::OnEnable();
    const auto& area = Engine::Device::Get().SafeArea;
    const glm::vec2 safe(area.Width, area.Height), base(560, 480);
    // Height leads and width follows in the shape 560:480, unless that gets too wide. A safe area
    // 1080 wide and 1920 high gives a height of 1305.6 and a width of 1523.2; the limit is 1015.2,
    // so the width becomes that and the height about 870.
    float height = safe.y * 0.68f < 280 ? 280 : std::min(safe.y * 0.68f, safe.y * 0.82f);
    float width = base.x * height / base.y;
    if (width > safe.x * 0.94f) {
        width = safe.x * 0.94f;
        height = base.y * width / base.x;
    }
    // The area's Y counts from the lower edge of the screen, the window's place from the upper
    // one: with a screen 2400 high, Y 60 and height 2240, top is 100.
    const float top = static_cast<float>(Engine::Device::Get().ScreenHeight - area.Y - area.Height);
    mPlace.Size = {width, height};
    mPlace.Min = glm::vec2(area.X, top) + (safe - mPlace.Size) / 2.0f;
    // Derived from the size just found, so that on small screens the least size stays below it.
    mLeastSize = glm::min(mPlace.Size * 0.72f, glm::vec2(400, 320));
    TryRefreshLogTypeListFromLua();
}

void LogStateGMWindow::TryRefreshLogTypeListFromLua() {
    // Emptied first, so that a failed call or an absent helper leaves no stale entries and Draw
    // shows its notice.
    mLogTypes.clear();
    try {
        if (const Engine::ScriptRef get = GMHelper("GetAllLogTypes")) {
            mLogTypes = get.Call<std::map<std::string, std::string>>();
        }
    } catch (const std::exception& error) {
        Log::Warning(std::string("LogStateGMWindow: GetAllLogTypes failed: ") + error.what());
    }
}

void LogStateGMWindow::Draw(float pScale) {
    if (mLogTypes.empty()) {
        Text("未加载到 ELogType（Lua 未就绪时可点下方刷新）");
    }
    if (Button("刷新列表")) {
        TryRefreshLogTypeListFromLua();
    }
    Text("<color=#FFEB04>各日志类型（Lua 缓存优先，无键则读配置）</color>");
    std::map<std::string, bool> open;
    // Asked anew on each pass, as the window keeps no switch states. After a failure the map is
    // empty and each type falls back to the configuration.
    try {
        if (const Engine::ScriptRef get = GMHelper("GetLogOpenMap")) {
            open = get.Call<std::map<std::string, bool>>();
        }
    } catch (const std::exception& error) {
        Log::Warning(std::string("LogStateGMWindow: GetLogOpenMap failed: ") + error.what());
    }
    {
        const Scroll list("types", -40 * pScale);
        const auto& types = ZelFramework::ZLogTypeConfigSO::Instance();
        for (const auto& [key, value] : mLogTypes) {
            const auto known = open.find(value);
            const bool isOpen = known == open.end() ? types.GetOpenStateByType(value) : known->second;
            // isOpen is the state before the click, which is why an open type gets the closing
            // call.
            if (Switch(types.GetTypeName(value), "[" + key + "] " + value, isOpen)) {
                GMHelper(isOpen ? "CloseTargetLog" : "OpenTargetLog").Call(value);
            }
        }
    }
    if (Button("关闭")) {
        Owner().SetActive(false);
    }
}

// ---- Cards

void VipCardGMWindow::OnUpdate() {
    using Engine::Input, Engine::Key;
    if (Input::KeyHeld(Key::LeftControl) && Input::KeyHeld(Key::LeftShift) && Input::KeyDown(Engine::KeyOf('V'))) {
        Owner().SetActive(false);
    }
}

void VipCardGMWindow::Draw(float pScale) {
    const auto field = [pScale](const char* pLabel, std::string& pText, float pWidth) {
        Text(pLabel);
        SameLine();
        Field(std::string("##") + pLabel, pText, pWidth * pScale);
    };
    Text("<color=#FFEB04>卡牌相关</color>");
    field("卡牌ID", cardIdInput, 100);
    SameLine();
    field("数量", cardCountInput, 60);
    SameLine();
    if (Button("Add")) {
        ChangeCard("AddCard", "增加");
    }
    SameLine();
    if (Button("Reduce")) {
        ChangeCard("ReduceCard", "减少");
    }
    field("卡组ID", cardGroupIdInput, 150);
    SameLine();
    if (Button("一键集齐")) {
        if (cardGroupIdInput.empty()) {
            Log::Warning("卡组ID不能为空");
        } else if (const auto group = ReadNumber<int>(cardGroupIdInput)) {
            ExecuteLuaCode(Format("GMHelper.CollectCardGroup({0})", *group));
        } else {
            Log::Warning("无效的卡组ID: " + cardGroupIdInput);
        }
    }
    SameLine();
    if (Button("集齐所有卡组")) {
        ExecuteLuaCode("GMHelper.CollectAllCardGroups()");
    }
    Text("\n<color=#FFEB04>徽章相关</color>");
    field("滑动速度", scrollVelocityInput, 150);
    field("阻尼系数", dampingInput, 150);
    field("最小速度阈值", minVelocityThresholdInput, 150);
    if (Button("读取场景数据")) {
        ReadBadges();
    }
    SameLine();
    if (Button("更新场景数据")) {
        UpdateBadges();
    }
    if (Button("关闭")) {
        Owner().SetActive(false);
    }
}

void VipCardGMWindow::ChangeCard(const char* pFunction, const char* pWhat) const {
    // Both numbers are parsed before any Lua is built, so typed text never enters the script. Card
    // 12 with count 3 becomes GMHelper.AddCard(12, 3); a count of 0 or less is refused.
    const auto card = ReadNumber<int>(cardIdInput), count = ReadNumber<int>(cardCountInput);
    if (cardIdInput.empty()) {
        Log::Warning("卡牌ID不能为空");
    } else if (!card) {
        Log::Warning("无效的卡牌ID: " + cardIdInput);
    } else if (!count || *count <= 0) {
        Log::Warning("无效的数量: " + cardCountInput);
    } else {
        ExecuteLuaCode(Format("GMHelper.{0}({1}, {2})", pFunction, *card, *count));
        Log::Info(Format("{0}卡牌 - ID: {1}, 数量: {2}", pWhat, *card, *count));
    }
}

void VipCardGMWindow::ReadBadges() {
    const auto badges = Engine::Scene::FindAll<Eliminate::SwipeRotate>();
    if (!badges.empty()) {
        // The first badge stands for all of them, while UpdateBadges writes to each one, so
        // reading and then updating levels out their differences.
        scrollVelocityInput = Format("{0}", badges[0]->horizontalRotateSpeed);
        dampingInput = Format("{0}", badges[0]->inertiaDamping);
        minVelocityThresholdInput = Format("{0}", badges[0]->minVelocityThreshold);
    }
}

/// What is no number stays as it is.
void VipCardGMWindow::UpdateBadges() const {
    for (Eliminate::SwipeRotate* badge : Engine::Scene::FindAll<Eliminate::SwipeRotate>()) {
        const auto set = [](float& pValue, const std::string& pText) {
            pValue = ReadNumber<float>(pText).value_or(pValue);
        };
        set(badge->horizontalRotateSpeed, scrollVelocityInput);
        set(badge->inertiaDamping, dampingInput);
        set(badge->minVelocityThreshold, minVelocityThresholdInput);
    }
}

}  // namespace Tolvar
