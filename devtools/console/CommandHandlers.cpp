#include "devtools/console/CommandHandlers.h"

#include "audio/haptics/HapticController.h"
#include "audio/haptics/VibrationController.h"
#include "audio/haptics/VibrationsManager.h"
#include "devtools/board_tools/GMSvc.h"
#include "devtools/console/AccountSwitch.h"
#include "devtools/console/CommandRegistry.h"
#include "devtools/console/RunningGMConsole.h"
#include "devtools/remote/RemoteDeviceClient.h"
#include "devtools/windows/GMWindows.h"
#include "engine/core/Application.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Settings.h"
#include "engine/core/Strings.h"
#include "engine/net/Http.h"
#include "framework/device/DeviceInfoUtil.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "level/PlayerIdentity.h"
#include "platform/DeveloperSettings.h"
#include "platform/NativeNotificationsManager.h"
#include "platform/PhoneMgr.h"
#include "platform/ReviewService.h"

#include <algorithm>

using Engine::Settings;
using ZelFramework::Format;
using ZelFramework::ZLogTypeConfigSO;
using ZelFramework::DeviceInfoUtil::GetDeviceAllInfo;
using ZelFramework::DeviceInfoUtil::GetDeviceScore;

namespace Tolvar {

namespace RunningGMConsoleCommonLogic {

std::string FormatGMLogElapsedTime(double pSeconds) {
    const auto all = static_cast<int64_t>(pSeconds);
    const std::string time = Format("{0:00}:{1:00}:{2:00}", all / 3600 % 24, all / 60 % 60, all % 60);
    return all < 86400 ? time : Format("{0}d {1}", all / 86400, time);
}

void Log(const std::string& pLogType, const std::string& pContent) {
    const ZLogTypeConfigSO& types = ZLogTypeConfigSO::Instance();
    if (types.GetOpenStateByType(pLogType)) {
        Engine::Log::Info(
            Format("<color=#2BFF00>Dv </color><color=#00FFD5>{0}</color> <color=#FFD700>[RunTime {1}]</color> \n {2}",
                   types.GetTypeName(pLogType), FormatGMLogElapsedTime(Engine::Clock::RealTime()),
                   ZelFramework::QsDebug::GenerateDvContentConsiderSwitchLine(pContent, "178E00")));
    }
}

Engine::ScriptRef GMHelper(std::string_view pFunction) {
    return LuaMgr::LuaEnv ? LuaMgr::LuaEnv->Globals().Find("GMHelper").Find(pFunction) : Engine::ScriptRef();
}

void ExecuteLuaCode(const std::string& pCode) {
    if (!LuaMgr::LuaEnv) {
        throw std::logic_error("the scripts do not run yet");
    }
    LuaMgr::LuaEnv->Run(pCode, "chunk");
}

void OpenTargetLog(const std::string& pLogType) {
    if (const Engine::ScriptRef open = GMHelper("OpenTargetLog")) {
        open.Call(pLogType);
        Log("GameTool", "已打开日志类型：" + pLogType);
    }
}

namespace {

void ExecuteLuaFileFromLocal(const std::string& pPath) {
    try {
        const std::optional<std::string> text = Engine::ReadFile(pPath);
        if (!text) {
            if (!Engine::WriteFile(pPath, "")) {
                throw std::runtime_error("无法创建文件");
            }
            Log("GameTool", "文件不存在，已创建空文件：" + pPath + "\n请编辑文件后重新执行");
        } else if (text->empty()) {
            Log("GameTool", "文件内容为空：" + pPath);
        } else {
            ExecuteLuaCode(*text);
            Log("GameTool", "成功执行Lua文件：" + pPath);
        }
    } catch (const std::exception& error) {
        throw std::runtime_error("执行Lua文件失败：" + pPath + "\n错误：" + error.what());
    }
}

/// Whoever answers may do anything in the game, so it must be somebody known.
Engine::Task<> ExecuteLuaFileFromUrl(std::string pUrl) {
    const std::vector<std::string>& trusted = DeveloperSettings::Get().luaUrlTrustedHosts;
    if (std::ranges::count(trusted, Engine::Http::HostOf(pUrl)) == 0) {
        throw std::runtime_error("不受信任的主机，拒绝执行：" + pUrl);
    }
    Log("GameTool", "正在从网络获取Lua文件：" + pUrl);
    const Engine::HttpRequest request{.Url = pUrl, .Timeout = 10, .OnlyHosts = trusted};
    const Engine::HttpResponse answer = co_await Engine::Http::Send(request);
    if (!answer.Succeeded()) {
        const bool isOffline = answer.Outcome == Engine::HttpOutcome::ConnectionError;
        throw std::runtime_error("从网络获取Lua文件失败：" + pUrl + "\n错误：" + answer.Error +
                                 (isOffline ? "\n提示：可能是当前手机连接的是外网环境，无法访问内网URL" : ""));
    }
    if (answer.Body.empty()) {
        Log("GameTool", "从网络获取的Lua文件内容为空：" + pUrl);
    } else {
        ExecuteLuaCode(answer.Body);
        Log("GameTool", "成功从网络获取并执行Lua文件：" + pUrl);
    }
}

}  // namespace

void ExecuteLuaFile(const std::string& pFilePathOrUrl) {
    if (pFilePathOrUrl.starts_with("http://") || pFilePathOrUrl.starts_with("https://")) {
        RunningGMConsole::Instance()->StartRoutine(ExecuteLuaFileFromUrl(pFilePathOrUrl));
    } else {
        ExecuteLuaFileFromLocal(pFilePathOrUrl.empty()
                                    ? (Engine::Folders::Get().Persistent / "GMDebug/DebugLua.lua").string()
                                    : pFilePathOrUrl);
    }
}

}  // namespace RunningGMConsoleCommonLogic

using namespace RunningGMConsoleCommonLogic;

namespace {

void Tell(const std::string& pContent) {
    Log("GameTool", pContent);
}

void OpenKnownLog(const std::string& pLogType) {
    std::string known;
    for (const ZLogTypeConfigSO::Item& item : ZLogTypeConfigSO::Instance().Items) {
        if (item.Type == pLogType) {
            return OpenTargetLog(pLogType);
        }
        known += " " + item.Type;
    }
    throw std::invalid_argument("No messages are of the type " + pLogType + ", but:" + known);
}

// ---- Tutorials

void GetTargetStateTaskIDList(int pState) {
    if (const Engine::ScriptRef list = GMHelper("GetTargetStateTaskList")) {
        std::string text = "目标状态的任务数组为：\n";
        for (const int task : list.Call<std::vector<int>>(pState)) {
            text += std::to_string(task) + "\n";
        }
        Tell(text);
    }
}

void GetTargetTaskInfo(int pTaskId) {
    const Engine::ScriptRef info = GMHelper("GetTargetTaskInfo");
    const auto text = info ? info.Call<std::optional<std::string>>(pTaskId) : std::nullopt;
    if (!text) {
        throw std::invalid_argument("There is no task " + std::to_string(pTaskId));
    }
    Tell(*text);
}

/// Counts from the next start on.
template <int IsOn>
void SetGuideSystem() {
    Settings::Get().SetInt("QsEditorTool_EditorUseGuideSystem", IsOn);
    Engine::Application::Get().QuitRequested = true;
}

// ---- The phone

constexpr std::string_view NotificationPermission = "POST_NOTIFICATIONS";

void QuestPermission(const char* pHeading, std::string_view pPermission) {
    const std::string name = "android.permission." + std::string(pPermission);
    Tell(Format("{0} 请求结果\n{1}  {2}", pHeading, name, PhoneMgr::RequestPermission(name) ? "Granted" : "Denied"));
}

void SendTestNotification(float pDelayMinutes, float pIntervalMinutes) {
    using Veyra::NativeNotifications::NativeNotificationsManager;
    constexpr const char* Id = "GM Test Notification";
    constexpr int Android13 = 33;  // older ones have a page for it
    if (PhoneMgr::OnSDKVersion() >= Android13) {
        PhoneMgr::RequestPermission("android.permission." + std::string(NotificationPermission));
    } else {
        NativeNotificationsManager::OpenAppSettingsView();
    }
    Engine::Log::Info(Format("APILevel:{0}", PhoneMgr::OnSDKVersion()));
    NativeNotificationsManager& manager = NativeNotificationsManager::Instance();
    manager.CancelNotification(Id);
    manager.SendNotification(Id, pDelayMinutes, {"TestNotification", "消息推送测试"}, pIntervalMinutes);
}

void ToggleVibrationRemoteDebugIp(const std::string& pIp, int pPort) {
    if (Haptics::HapticController::RemoteDebugEnabled()) {
        VibrationFallbackUtil::CloseRemoteDebug();
        Tell("震动远程调试已关闭");
    } else {
        VibrationFallbackUtil::OpenRemoteDebug(pIp, pPort, false);
        Tell(Format("震动远程调试已开启（{0}:{1}），请在面板点击「连接」", pIp, pPort));
    }
}

/// Takes clips that are being tried from their server.
void RefreshVibrationConfig() {
    QsVibratorManager::FileNames clips, fallbacks;
    Engine::VisitEnumerators<Eliminate::EVibrationType>([&](std::string_view pName, auto pType) {
        clips[pType] = std::string(pName) + ".haptic";
        fallbacks[pType] = std::string(pName) + "_Fallback.asset";
    });
    QsVibratorManager::Instance().LoadVibrateConfigFromHFS(
        clips, fallbacks, [](const auto& pClips, const auto& pOthers) {
            if (pClips.empty() && pOthers.empty()) {
                Engine::Log::Warning("没有从HFS加载到震动文件");
            }
            VibrationItemConfigs& configs = VibrationController::Instance().VibrationItemConfigs;
            for (const auto& [type, clip] : pClips) {
                configs.Configs[type] = clip;
                Engine::Log::Info("震动文件HFS刷新 " + Engine::NameOf(type));
            }
            for (const auto& [type, clip] : pOthers) {
                configs.FallbackConfigs[type] = clip;
                Engine::Log::Info("震动降级文件HFS刷新 " + Engine::NameOf(type));
            }
        });
}

// ---- Windows

template <class T>
void OpenWindow() {
    GMWindow::Open<T>(RunningGMConsole::Instance()->Owner());
}

void OpenVibrationTestWin() {
    RunningGMConsole& console = *RunningGMConsole::Instance();
    if (console.vibrationTestWin) {
        console.OnRefreshDebugConsoleEnable(false);
        console.vibrationTestWin->SetActive(true);
    }
}

// ---- The table

enum class Release { No, Yes, WithPassword };

struct Row {
    const char* Name;
    const char* Parameters;
    const char* Description;
    Release In;
    CommandHandler Handler;
    const char* DescriptionWithPassword = nullptr;  // when it is another one
};

template <class... Args>
auto Helper(const char* pFunction) {
    return [pFunction](Args... pArgs) {
        if (const Engine::ScriptRef function = GMHelper(pFunction)) {
            function.Call(pArgs...);
        }
    };
}

const std::vector<Row>& CommandRows() {
    using enum Release;
    static const std::vector<Row> sRows = {
        {"DeviceInfo", "", "获取设备信息", Yes, [] { Tell(GetDeviceAllInfo()); }},
        {"DeviceScore", "", "获取设备评分", Yes, [] { Tell(Format("{0}", GetDeviceScore())); }},
        {"ExecuteLuaCode", "code", "执行Lua代码", WithPassword, &ExecuteLuaCode, "执行Lua代码, 密码"},
        {"ReloadPinBallCurrentLevelJson", "", "重新读取弹珠当前关卡JSON并重建关卡", No,
         [] { throw std::logic_error("[PinBall] 重新加载关卡 JSON 仅支持 Engine Editor"); }},
        {"AddItem", "id count", "增加道具数量 id, 数量", WithPassword,
         [](int pId, int pCount) { ExecuteLuaCode(Format("GMHelper.AddItemCount({0},{1})", pId, pCount)); },
         "增加道具数量 id, 数量, 密码"},
        {"ReduceItem", "id count", "减少道具数量 id, 数量", WithPassword,
         [](int pId, int pCount) { ExecuteLuaCode(Format("GMHelper.ReduceItemCount({0},{1})", pId, pCount)); },
         "减少道具数量 id, 数量, 密码"},
        {"CurNetType", "", "获取当前网络类型", No,
         [] {
             if (const Engine::ScriptRef get = GMHelper("GetNetType")) {
                 Tell(std::string("当前类型：") + (get.Call<bool>() ? "内网" : "外网"));
             }
         }},
        {"GetTargetStateTaskIDList", "state", "获取目标状态任务ID数组 1:等待 2：运行中 3：待完成 4：完成 5：失败", No,
         &GetTargetStateTaskIDList},
        {"TargetTaskInfo", "taskId", "获取目标任务信息", No, &GetTargetTaskInfo},
        {"GuideSystemOpen", "", "开启新手引导", No, &SetGuideSystem<1>},
        {"GuideSystemClose", "", "关闭新手引导", No, &SetGuideSystem<0>},
        {"GetFullVersionInfo", "", "获取包体版本信息", Yes,
         [] {
             Log("Log",
                 "包体版本信息：\n" + Settings::Get().GetText("player_full_version", PlayerIdentity::GetVersion()));
         }},
        {"VibratorOneShot", "duration strength", "震动一次(时长，强度", Yes,
         [](int64_t pDuration, int) { Haptics::VibrationsManager::PlayEmphasis(static_cast<float>(pDuration), 1); }},
        {"QuestNotificationPolicy", "", "请求通知Policy权限", Yes,
         [] { QuestPermission("NotificationPolicy", "ACCESS_NOTIFICATION_POLICY"); }},
        {"QuestBindNotificationListenerService", "", "请求通知Policy权限", Yes,
         [] { QuestPermission("NotificationService", "BIND_NOTIFICATION_LISTENER_SERVICE"); }},
        {"QuestNotification", "", "请求通知权限", Yes, [] { QuestPermission("Notification", NotificationPermission); }},
        {"JumpLevel", "lv", "跳转指定关卡", WithPassword, Helper<int>("JumpLevel")},
        {"GetDeviceId", "", "获取设备ID", WithPassword, [] { Tell("设备码：" + PhoneMgr::OnGetOnlyID()); }},
        {"OpenLevelManager", "", "开启关卡管理器", WithPassword, [] { GMSvc::SetGMState(true); }},
        {"OpenAllLog", "", "开启所有Log", WithPassword,
         [] {
             ZLogTypeConfigSO::Instance().OpenAllLogOnRunning();
             ExecuteLuaCode("GMHelper.OpenAllLog()");
         }},
        {"TestNotification", "delayMin intervalMin", "测试推送", Yes, &SendTestNotification},
        {"CheckNotificationPermission", "", "检测推送权限", Yes,
         [] { Veyra::NativeNotifications::NativeNotificationsManager::CheckNotificationPermission(); }},
        {"OpenVibrationTestWin", "", "打开震动测试弹窗", Yes, &OpenVibrationTestWin},
        {"ToggleVibrationRemoteDebug", "", "开关震动远程调试", Yes,
         [] { ToggleVibrationRemoteDebugIp(Settings::Get().GetText("HapticServer"), 50000); }},
        {"ToggleVibrationRemoteDebugIp", "ip port", "开关震动远程调试(指定IP和端口)", Yes,
         &ToggleVibrationRemoteDebugIp},
        {"LoginUid", "uid", "获取登录账号", WithPassword,
         [](const std::string& pUid) { AccountSwitch::Get().LoginUid(pUid, false); }},
        {"OpenReview", "", "打开评分", Yes, &VeyraReviewManager::OpenReview},
        {"OpenReviewUI", "", "打开评分UI界面", Yes,
         [] { ExecuteLuaCode("WinUtils.OpenView(EUiView.FiveStarRateView)"); }},
        {"RefreshVibrationConfig", "", "刷新震动配置", Yes, &RefreshVibrationConfig},
        {"RealTimeUseLocalTime", "", "使用本地时间", No, [] { Settings::Get().SetInt("RealTimeUseLocalTime", 1); }},
        {"GetUserInfo", "", "获取用户信息", Yes, [] { AccountSwitch::Get().GetUserInfo(); }},
        {"OpenEliminateGMView", "", "打开三消GM", WithPassword, [] { GMSvc::SetGMState(true); }},
        {"OpenTargetLog", "logType", "打开指定日志类型", Yes, &OpenKnownLog},
        {"ExecuteLuaFile", "filePathOrUrl", "执行Lua文件(文件路径或URL, 留空使用默认路径)", WithPassword,
         &ExecuteLuaFile, "执行Lua文件(文件路径或URL, 密码)"},
        {"OpenVipCardGMView", "", "打开VIP卡组GM窗口", WithPassword, &OpenWindow<VipCardGMWindow>},
        {"OpenLogStateGMView", "", "打开日志开关GM窗口", WithPassword, &OpenWindow<LogStateGMWindow>},
        {"SendEvent", "eventID eventParamJson", "发送事件，参数1：事件ID，参数2：事件参数（json字符串）", WithPassword,
         [](int pEventId, const std::string& pJson) {
             if (const Engine::ScriptRef send = GMHelper("SendEvent")) {
                 send.Call(pEventId, pJson);
                 Tell(Format("已发送事件，事件ID：{0}，事件参数：{1}", pEventId, pJson));
             }
         }},
        {"TestVideo", "", "播放视频", No, [] { ExecuteLuaCode("GMHelper.TestVideo()"); }},
        {"ConnectRemoteConsole", "", "开启远程控制台（无参=自动暴露，供 Vantor 发现并连接）", Yes,
         [] { RemoteDeviceClient::EnsureInstance().StartExpose(); }},
        {"ConnectRemoteConsole", "ip port", "开启远程控制台并手动连接指定 Vantor (ip, port)", Yes,
         [](const std::string& pIp, int pPort) { RemoteDeviceClient::EnsureInstance().ConnectToServer(pIp, pPort); }},
        {"DisconnectRemoteConsole", "", "关闭远程控制台", Yes,
         [] { RemoteDeviceClient::EnsureInstance().StopExpose(); }},
    };
    return sRows;
}

}  // namespace

void RegisterCommands(CommandRegistry& pCommands) {
    const bool isRelease = !GameFacts::Get().IsDevelopment;
    const bool needsPassword = RunningGMConsole::NeedInputPassword();
    for (const Row& row : CommandRows()) {
        if (isRelease && row.In == Release::No) {
            continue;
        }
        if (needsPassword && row.In == Release::WithPassword) {
            pCommands.Add({row.Name, std::string(row.Parameters) + (*row.Parameters ? " pwd" : "pwd"),
                           row.DescriptionWithPassword ? row.DescriptionWithPassword : row.Description,
                           row.Handler.Guarded(&RunningGMConsole::CheckPasswordIsOK), true});
        } else {
            pCommands.Add({row.Name, row.Parameters, row.Description, row.Handler});
        }
    }
}

std::string GMHostExecuteUtil::ExecuteGMCode(const std::vector<std::string>& pCodes) {
    const auto is = [&](size_t pIndex, std::string_view pWord) {
        return pIndex < pCodes.size() && Engine::EqualIgnoringCase(pCodes[pIndex], pWord);
    };
    return !is(1, "print")        ? "GM码未正确执行"
           : is(2, "deviceinfo")  ? GetDeviceAllInfo()
           : is(2, "devicescore") ? Format("{0}", GetDeviceScore())
                                  : "GM码未正确执行";
}

}  // namespace Tolvar
