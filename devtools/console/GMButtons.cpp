/*
 * Hooks up the developer panel below the log console and a second window for trying out
 * vibrations. Both are built from templates the first time they are needed and afterwards only
 * shown or hidden. Buttons are found by their object names, so PanelButtons and Lines have to
 * agree with the template, and vibration buttons also take the clip to load from their names.
 */
#include "devtools/console/GMButtons.h"

#include "audio/haptics/HapticController.h"
#include "audio/haptics/QsVibratorManager.h"
#include "audio/haptics/VibrationsManager.h"
#include "devtools/board_tools/GMSvc.h"
#include "devtools/console/CommandRegistry.h"
#include "devtools/console/LogConsole.h"
#include "devtools/console/RunningGMConsole.h"
#include "devtools/windows/DeveloperLayer.h"
#include "engine/core/Device.h"
#include "engine/render/Display.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/QsDebug.h"
#include "game/CameraMgr.h"
#include "level/GameFacts.h"
#include "lua/GCMgr.h"
#include "platform/CloudService.h"
#include "resources/IResService.h"
#include "telemetry/logcollect/StorageSpaceManager.h"
#include "telemetry/logcollect/TqFileUpload.h"

#include <cstring>

using Engine::Log;
using Haptics::HapticController;

namespace Tolvar {

using GameHall::GCMgr;

namespace {

// Neither the instance nor its log is tested for null, so this needs a running RunningGMConsole
// with a LogConsole in it.
LogConsole& Console() {
    return *RunningGMConsole::Instance()->Log();
}

/// The picture gets more pixels, or fewer.
void Scale(float pFactor) {
    // Worked out once, at the first tap; later taps multiply the stored value and do not read the
    // display again. With equal widths it starts at 1, 1.111 takes it to 1.111, and 0.9 then
    // brings it back to 0.9999.
    static float mScaleFactor =
        static_cast<float>(Engine::Display::Screen().Width()) / static_cast<float>(Engine::Device::Get().ScreenWidth);
    mScaleFactor *= pFactor;  // may leave the range that is applied
    CameraMgr::SetScaleFactor(mScaleFactor);
}

void SwtichEnabledGC() {
    GCMgr& garbage = GCMgr::Instance();
    // Switched first and asked afterwards, so that the label and the log tell the state that holds
    // now.
    garbage.OnSwtichEnabled();
    const std::string text = garbage.OnIsGCEnabled() ? "GC 已启用" : "GC 已禁用";
    DeveloperLayer()->FindDeep("SwtichEnabledGC")->Find<Engine::Label>("Txt_Text")->SetText(text);
    Log::Info(text);
}

void SetHapticLevel() {
    constexpr const char* Told[] = {"震动插件 安卓 降级2 (保留时长)", "震动插件 安卓 降级1 (保留时长和强度)",
                                    "震动插件 安卓 恢复默认震动序列播放"};
    int& level = HapticController::hapticLevel;
    // Goes round from 2 to 1 to 0 and back to 2. Any other value becomes 2 as well, so level is
    // always a valid index into Told.
    level = level == 2 ? 1 : level == 1 ? 0 : 2;
    Log::Info(Told[level]);
}

// The names are those of objects in the panel's template, where Make() looks them up. The lambdas
// capture nothing, which lets them become plain function pointers in a constexpr table.
constexpr std::pair<const char*, void (*)()> PanelButtons[] = {
    {"ExecuteCommand", [] { Console().RunCommand(); }},
    {"ClickLastCommandBtn", [] { Console().Recall(-1); }},
    {"ClickNextCommandBtn", [] { Console().Recall(1); }},
    {"ClickButtonVibrateConfig", [] { Tq::StorageSpaceManager::GMForceDeleteAllPlaceholders(); }},
    {"VibrationDebug", [] { CommandRegistry::Get().Run("ToggleVibrationRemoteDebug"); }},
    {"ClickScaleFactor1", [] { Scale(1.111f); }},
    {"ClickScaleFactor2", [] { Scale(0.9f); }},
    {"GetFirebaseMessageTag", &FirebaseMgr::OnGetFirebaseMessageTag},
    {"AddFirebaseMessageTag", &FirebaseMgr::OnAddFirebaseMessageTagByGM},
    {"UpdateFirebaseMessageTag", &FirebaseMgr::OnUpdateFirebaseMessageTagByGM},
    {"DeleteFirebaseMessageTag", &FirebaseMgr::OnDeleteFirebaseMessageTagByGM},
    {"UploadLogFile", [] { Tq::TqFileUploadLogic::Instance().UploadLogFile(0); }},
    {"UploadFile", [] { Tq::TqFileUploadLogic::Instance().UploadFile(0); }},
    {"ManualGC", [] { GCMgr::Instance().OnForceGC(); }},
    {"ForceHardGC", [] { GCMgr::Instance().OnForceHardGC(); }},
    {"SwtichEnabledGC", &SwtichEnabledGC},
    {"SpeedDown", &GMSvc::Speed<20>},
    {"SpeedRestore", &GMSvc::Speed<100>},
    {"SpeedUp4", &GMSvc::Speed<400>},
    {"SpeedUp16", &GMSvc::Speed<1600>},
    {"SetHapticLevel", &SetHapticLevel},
};

std::shared_ptr<Haptics::HapticClip> LoadClip(const std::string& pName) {
    const std::string path = QsVibratorManager::GetdirPath() + pName + ".haptic";
    auto clip = ZelFramework::Core::ZelDriver::GlobalResSvc->LoadAsset<Haptics::HapticClip>(path);
    // Throws where the asset is missing, so callers can hand the clip on without testing it.
    return clip ? clip : throw std::runtime_error("There is no vibration " + path);
}

}  // namespace

void GMButtons::OnUpdate() {
    const bool isSeen = Engine::UiState::Of(Owner()).Alpha > 0 && !Console().IsSmall();
    // Tried again at each update until the panel exists, because the console can be seen before
    // the game has reached GameInit.
    if (!mPanel && isSeen && GameFacts::Get().State >= GameState::GameInit) {
        Make();
    }
    if (mPanel) {
        mPanel->SetActive(isSeen);
    }
}

void GMButtons::Make() {
    mPanel = OpenInDeveloperLayer("template_ui_gmbuttonsview");
    for (const auto& [name, action] : PanelButtons) {
        mPanel->FindDeep(name)->Get<Engine::Button>()->Clicked.Add(action);
    }
    for (const auto& [name, line] : Lines) {
        // Only fills the command line; the developer can still change the text and has to run it.
        // OnClickGoldBtn leaves "AddItem 5 1000" there.
        mPanel->FindDeep(name)->Get<Engine::Button>()->Clicked.Add([line] { Console().Command = line; });
    }
    for (Engine::Button* button : mPanel->GetAllInChildren<Engine::Button>(true)) {
        const std::string& name = button->Owner().Name;
        if (name.starts_with("ClickVibrate")) {
            // A button called ClickVibrateA plays the clip VibrateA. The file is loaded at the tap
            // and not here, so a missing one does not keep the panel from being made.
            button->Clicked.Add([clip = name.substr(strlen("Click"))] { HapticController::Play(LoadClip(clip)); });
        }
    }
}

void GMVibrationTestWin::OnEnable() {
    if (mWindow) {
        return mWindow->SetActive(true);
    }
    mWindow = OpenInDeveloperLayer("template_ui_vibrationtestview");
    for (Engine::Button* button : mWindow->GetAllInChildren<Engine::Button>(true)) {
        const std::string& name = button->Owner().Name;
        if (name == "Btn_Close") {
            // Switches off the owner and not just the window, so that switching the owner on again
            // leads through OnEnable() and shows the window.
            button->Clicked.Add([this] { Owner().SetActive(false); });
        } else {
            button->Clicked.Add([name] { Haptics::VibrationsManager::PlayVibration(LoadClip(name)); });
        }
    }
}

void GMVibrationTestWin::OnDisable() {
    if (mWindow) {
        mWindow->SetActive(false);
    }
}

}  // namespace Tolvar
