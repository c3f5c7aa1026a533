/*
 * Sets up the developer console and watches the input until somebody has unlocked it. OnStart()
 * applies the limits for this build and device, hides the console and registers the commands.
 * After that, OnFixedUpdate() looks for circles or OnUpdate() for taps on the edges, as unlockType
 * says. Both do so only while isShow is false; it begins as true, so nothing is looked for before
 * OnStart(). Routines started there wait for the scripts or the game before they open log types
 * and run FirstLines.
 */
#include "devtools/console/RunningGMConsole.h"

#include "devtools/board_tools/ResolutionSetup.h"
#include "devtools/console/CommandHandlers.h"
#include "devtools/console/CommandRegistry.h"
#include "devtools/console/LogConsole.h"
#include "devtools/remote/RemoteDeviceClient.h"
#include "devtools/remote/RemoteDeviceProtocol.h"
#include "devtools/tools/ToolCommand.h"
#include "engine/async/Wait.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/input/Input.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "level/GameFacts.h"
#include "lua/LuaMgr.h"
#include "platform/DeveloperSettings.h"

#include <algorithm>

using Engine::Clock;
using Engine::Input;

namespace Tolvar {
namespace {

constexpr std::string_view logTypeWhiteList[] = {"GuideSystem", "Log", "DataMgr", "AccountAbout"};
constexpr double DOUBLE_CLICK_INTERVAL = 0.3;

bool IsRelease() {
    return !GameFacts::Get().IsDevelopment;
}
bool HasTouches() {
    return Engine::Device::Get().Platform == "Android" || Engine::Device::Get().Platform == "iOS";
}
glm::vec2 ScreenSize() {
    return {Engine::Device::Get().ScreenWidth, Engine::Device::Get().ScreenHeight};
}

}  // namespace

void RunningGMConsole::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(debugConsole, debugConsoleMaxLogCount, buttonsPart, vibrationTestWin, canvasGroup, showConsoleTimes,
                unlockType, areaUnlockSteps, stepIntervalTime, topEdgeRatio, bottomEdgeRatio, leftEdgeRatio,
                rightEdgeRatio, resetAreaCenter, resetAreaSize, showDebugAreas);
}

// ---- Passwords

bool RunningGMConsole::NeedInputPassword() {
    return IsRelease() && !DeveloperSettings::isGMDevice;
}

// A developer's device passes with any input. Elsewhere an empty input is refused before it is
// compared, so it does not match an empty WhitePassWord either.
bool RunningGMConsole::CheckPasswordIsOK(const std::string& pPassword) {
    return DeveloperSettings::isGMDevice || (!pPassword.empty() && pPassword == DeveloperSettings::Get().WhitePassWord);
}

// ---- The start

void RunningGMConsole::OnStart() {
    if (!sInstance) {
        sInstance = this;
    }
    const bool isDeveloper = DeveloperSettings::OnRefreshGMDeviceStatus();
    if (IsRelease()) {
        // Replaces what the scene has set, so it must come before ApplyDebugConsoleMaxLogCount()
        // below. Developers' devices need 5 circles and keep 2000 entries, others need 20 and keep
        // 500.
        showConsoleTimes = isDeveloper ? 5 : 20;
        debugConsoleMaxLogCount = isDeveloper ? 2000 : 500;
        if (buttonsPart) {
            buttonsPart->SetActive(false);
        }
    }
    if (debugConsole) {
        isShow = false;
        // Comes before the limit is applied, because it makes the console active and
        // SetMaxLogCount() needs the queue that LogConsole::OnWake() creates.
        OnRefreshDebugConsoleEnable(false);
        ApplyDebugConsoleMaxLogCount();
    }
    Owner().KeepAcrossScenes();
    RegisterCommands(CommandRegistry::Get());
    if (!IsRelease()) {
        RegisterToolCommand(CommandRegistry::Get());
        CommandRegistry::Get().Add({"OpenResolutionSetup", "", "size and background of films", &ResolutionSetup::Open});
    }
    // The list is collected anew for each connection, so commands registered after the start are
    // in it as well.
    mEditorListener = RemoteDeviceClient::ConnectionAuthed.Add([](const RemoteDeviceClient::Sender& pSend) {
        pSend(RemoteDeviceProtocol::BuildCommands(CollectCmds(CommandRegistry::Get())));
    });
    if (isDeveloper) {
        StartRoutine(OpenWhiteListLogsOnStart());
    }
    if (!FirstLines.empty()) {
        StartRoutine(RunFirstLines());
    }
}

void RunningGMConsole::OnDestroy() {
    RemoteDeviceClient::ConnectionAuthed.Remove(mEditorListener);
}

std::vector<RemoteDeviceCommandInfo> RunningGMConsole::CollectCmds(const CommandRegistry& pCommands) {
    std::vector<RemoteDeviceCommandInfo> known;
    for (const CommandRegistry::Command& command : pCommands.All()) {
        // Of several commands with the same name, the first one registered is listed.
        if (std::ranges::count(known, command.Name, &RemoteDeviceCommandInfo::Name) == 0) {
            known.push_back({command.Name, TrimSignature(command.Signature())});
        }
    }
    return known;
}

/// A signature without the command's name and the marks of bold letters.
std::string RunningGMConsole::TrimSignature(std::string pSignature) {
    for (const std::string_view mark : {"<b>", "</b>"}) {
        for (size_t i = 0; (i = pSignature.find(mark, i)) != std::string::npos;) {
            pSignature.erase(i, mark.size());
        }
    }
    // "<b>AddItem</b> id count" has become "AddItem id count" by now and ends as "id count".
    // Without a blank, npos + 1 wraps round to 0 and the text stays whole.
    return pSignature.erase(0, pSignature.find(' ') + 1);  // nothing where there is no blank
}

Engine::Task<> RunningGMConsole::OpenWhiteListLogsOnStart() {
    co_await Engine::Until([] { return LuaMgr::LuaEnv != nullptr; });
    co_await Engine::NextFrame();
    for (const std::string_view type : logTypeWhiteList) {
        RunningGMConsoleCommonLogic::OpenTargetLog(std::string(type));
    }
}

Engine::Task<> RunningGMConsole::RunFirstLines() {
    co_await Engine::Until([] { return GameFacts::Get().State > GameState::GameInit; });
    // Takes the lines out of FirstLines, so that a console started later does not run them again.
    for (std::string& line : std::exchange(FirstLines, {})) {
        co_await Engine::NextFrame();
        // Looked up again after each wait, since the console may have gone in the meantime.
        if (LogConsole* log = Log()) {
            log->Command = std::move(line);
            // The |= keeps an earlier failure when later lines succeed.
            Engine::Application::Get().HasFailed |= !log->RunCommand();
        }
    }
}

LogConsole* RunningGMConsole::Log() const {
    return debugConsole ? debugConsole->GetInChildren<LogConsole>(true) : nullptr;
}

void RunningGMConsole::ApplyDebugConsoleMaxLogCount() {
    if (LogConsole* log = Log()) {
        log->SetMaxLogCount(debugConsoleMaxLogCount);
    }
}

// Always active: it collects what is logged meanwhile.
void RunningGMConsole::OnRefreshDebugConsoleEnable(bool pActive) {
    if (debugConsole) {
        debugConsole->SetActive(true);
        if (auto* group = debugConsole->Get<Engine::CanvasGroup>()) {
            group->Alpha = pActive ? 1 : 0;
            // Being transparent is not enough: the hidden console must not take the taps meant for
            // the game below it.
            group->Interactable = group->BlocksRaycasts = pActive;
        }
    }
}

void RunningGMConsole::SetCGAlpha(float pAlpha) {
    if (canvasGroup) {
        canvasGroup->Alpha = pAlpha;
    }
}

// ---- How it is found

void RunningGMConsole::OnFixedUpdate() {
    if (!isShow && unlockType == UnlockType::Gesture && isGestureDone()) {
        isShow = true;
        OnRefreshDebugConsoleEnable(true);
    }
}

void RunningGMConsole::OnUpdate() {
    if (!isShow && unlockType == UnlockType::AreaClick && IsAreaUnlockDone()) {
        isShow = true;
        OnRefreshDebugConsoleEnable(true);
    }
}

bool RunningGMConsole::isGestureDone() {
    if (!AddStrokePoint() || !IsCircle()) {
        return false;
    }
    // The next circle starts from an empty stroke, while gestureCount goes on until the finger is
    // lifted or the stroke turns back.
    gestureDetector.clear();
    return ++gestureCount >= showConsoleTimes;
}

/// Gives whether the stroke goes on. The circles are drawn one after another, without lifting the finger.
bool RunningGMConsole::AddStrokePoint() {
    const auto begin = [this] {
        gestureDetector.clear();
        gestureCount = 0;
        return false;
    };
    glm::vec2 point;
    if (HasTouches()) {
        const auto touches = Input::Touches();
        // No finger or a second one ends the whole series, not just the current circle.
        if (touches.size() != 1) {
            return begin();
        }
        const Engine::TouchPhase phase = touches[0].Phase;
        if (phase == Engine::TouchPhase::Ended || phase == Engine::TouchPhase::Canceled) {
            // Only the stroke goes here; the count follows at the next step, when no finger is
            // left.
            gestureDetector.clear();
            return false;
        }
        if (phase != Engine::TouchPhase::Moved) {
            return true;
        }
        point = touches[0].Position;
    } else if (Input::ButtonUp()) {
        return begin();
    } else if (!Input::ButtonHeld()) {
        return true;
    } else {
        point = Input::Pointer();
    }
    // Points within 10 pixels of the last one are left out. Small tremors would otherwise look
    // like turning back to IsCircle().
    if (gestureDetector.empty() || glm::distance(gestureDetector.back(), point) > 10) {
        gestureDetector.push_back(point);
    }
    return true;
}

/// Long enough, back near its start, and never turning back on the way.
bool RunningGMConsole::IsCircle() {
    if (gestureDetector.size() < 10) {
        return false;
    }
    glm::vec2 sum(0), before(0);
    float length = 0;
    for (size_t i = 0; i + 2 < gestureDetector.size(); ++i) {
        const glm::vec2 part = gestureDetector[i + 1] - gestureDetector[i];
        sum += part;
        length += glm::length(part);
        // The product is negative when the direction changes by more than 90 degrees between two
        // parts; then all circles so far are lost. The first part is compared with zero and always
        // passes.
        if (glm::dot(part, std::exchange(before, part)) < 0) {
            gestureDetector.clear();
            gestureCount = 0;
            return false;
        }
    }
    const int around = Engine::Device::Get().ScreenWidth + Engine::Device::Get().ScreenHeight;
    // The sum of the parts tells how far the stroke has got from its start. On a screen of 1080 by
    // 2400, it must be longer than 870 pixels and end less than 435 from where it began.
    return length > static_cast<float>(around / 4) && glm::length(sum) < static_cast<float>(around / 8);
}

bool RunningGMConsole::IsAreaUnlockDone() {
    if (areaUnlockSteps.empty()) {
        return false;
    }
    // Applies from the first right tap on, so there is no limit on the wait before the series
    // begins.
    if (_currentStepIndex > 0 && Clock::Time() - _lastStepTime > static_cast<double>(stepIntervalTime)) {
        ResetAreaUnlockProgress();
        return false;
    }
    const auto touches = Input::Touches();
    const bool isTap =
        HasTouches() ? !touches.empty() && touches[0].Phase == Engine::TouchPhase::Began : Input::ButtonDown();
    if (!isTap) {
        return false;
    }
    const glm::vec2 point = HasTouches() ? touches[0].Position : Input::Pointer();
    // Asked before the edges, so a tap here is never a step, even where the areas overlap. A
    // single one leaves the progress as it is.
    if (IsInResetArea(point)) {
        // Stores the time of this tap while comparing it with the one before. Taps at 10.0 and
        // 10.25 seconds are 0.25 apart and begin the series anew.
        if (Clock::Time() - std::exchange(_lastResetClickTime, Clock::Time()) <= DOUBLE_CLICK_INTERVAL) {
            ResetAreaUnlockProgress();
        }
        return false;
    }
    const std::optional<AreaDirection> area = CheckAreaClick(point);
    // Taps outside the edges are passed over and do not spoil the series.
    if (!area) {
        return false;
    }
    // A wrong tap does not count as a new first step. In the default order, a third tap on the top
    // resets the series, and both taps on the top are needed again.
    if (*area != areaUnlockSteps[_currentStepIndex]) {
        ResetAreaUnlockProgress();
        return false;
    }
    _lastStepTime = Clock::Time();
    if (++_currentStepIndex < areaUnlockSteps.size()) {
        return false;
    }
    // Sets the index back into range, as it now equals the number of steps.
    ResetAreaUnlockProgress();
    return true;
}

void RunningGMConsole::ResetAreaUnlockProgress() {
    _currentStepIndex = 0;
    _lastStepTime = 0;
}

// Corners belong to the top or the bottom.
std::optional<RunningGMConsole::AreaDirection> RunningGMConsole::CheckAreaClick(const glm::vec2& pPoint) const {
    // Here y grows upwards. On 1080 by 2400 with ratios of 0.3, the top begins at 2040, the bottom
    // ends at 360, the left at 162, and the right begins at 918. The comparisons with half keep an
    // edge from reaching past the middle when its ratio is above 1.
    const glm::vec2 size = ScreenSize(), half = size / 2.0f;
    if (pPoint.y > half.y && pPoint.y >= size.y - half.y * topEdgeRatio) {
        return AreaDirection::Top;
    }
    if (pPoint.y <= half.y && pPoint.y <= half.y * bottomEdgeRatio) {
        return AreaDirection::Bottom;
    }
    if (pPoint.x <= half.x && pPoint.x <= half.x * leftEdgeRatio) {
        return AreaDirection::Left;
    }
    if (pPoint.x > half.x && pPoint.x >= size.x - half.x * rightEdgeRatio) {
        return AreaDirection::Right;
    }
    return std::nullopt;
}

bool RunningGMConsole::IsInResetArea(const glm::vec2& pPoint) const {
    // Centre and size are parts of the whole screen, unlike the edge ratios. The defaults on 1080
    // by 2400 give an area from 432 to 648 across and from 960 to 1440 upwards.
    const glm::vec2 size = resetAreaSize * ScreenSize();
    return Engine::Rectangle{resetAreaCenter * ScreenSize() - size / 2.0f, size}.Contains(pPoint);
}

}  // namespace Tolvar
