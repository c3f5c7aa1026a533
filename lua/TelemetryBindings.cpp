/*
 * Lets scripts report what happens in the game: SDK events, analytics, the game's own tracker,
 * collected measurements, uploaded files and launch stages. BindTelemetry registers the five
 * groups, whose functions pass their arguments on to the service concerned. Where a text is
 * optional, a missing one mostly becomes "" on the way. Event fields come as three texts for keys,
 * values and types; the SDK calls pass them on as texts, while the tracker gets a map made by
 * SDKMgr::ToMap.
 */
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "lua/Bindings.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "platform/AnalyticsService.h"
#include "platform/SDKMgr.h"
#include "platform/Services.h"
#include "platform/VeyraAnalyseSystem.h"
#include "telemetry/launch/LaunchTrackerMgr.h"
#include "telemetry/logcollect/TqCollecterMgr.h"
#include "telemetry/logcollect/TqFileUpload.h"
#include "telemetry/tracker/WexoJsonParser.h"

using namespace Engine;

namespace Tolvar {
namespace {

/// Of an event's fields; none for an event without.
using FieldText = std::optional<std::string_view>;

void BindSdk(Script& pScript) {
    pScript.Function("SDKMgr.AndroidNotifyHandle", &SDKMgr::AndroidNotifyHandle);
    pScript.Function("SDKMgr.EventRecordWithParams", &SDKMgr::EventRecordWithParams);
    // An event without fields can leave out all three texts, and each then arrives as "".
    pScript.Function("SDKMgr.EventRecordWithParamsAmpAndIAS", [](const std::string& pName, FieldText pKeys,
                                                                 FieldText pValues, FieldText pTypes) {
        SDKMgr::EventRecordWithParamsAmpAndIAS(pName, pKeys.value_or(""), pValues.value_or(""), pTypes.value_or(""));
    });
    pScript.Function("SDKMgr.HotRecordAmpAndIAS", [](std::string_view pKey) { SDKMgr::HotRecord(pKey); });
    pScript.Function("SDKMgr.SetUserPropertiesByParams", &SDKMgr::SetUserPropertiesByParams);
    pScript.Function("SDKMgr.SetUserId", &SDKMgr::SetUserId);
    pScript.Function("SDKMgr.BuildJson", &SDKMgr::BuildJson);
    // Makes four functions that only write to the log. The lambda copies the pointer text, which
    // stays valid after the loop because it points to a string literal.
    // SDKMgr.didReceiveConversionData("x") logs "AppsFlyerTrackerCallbacks:: got conversion data =
    // x".
    for (const auto& [name, text] : std::initializer_list<std::pair<const char*, const char*>>{
             {"didReceiveConversionData", "got conversion data = "},
             {"didReceiveConversionDataWithError", "got conversion data error = "},
             {"onAppOpenAttribution", "got onAppOpenAttribution  = "},
             {"onAppOpenAttributionFailure", "got onAppOpenAttributionFailure error = "}}) {
        pScript.Function(std::string("SDKMgr.") + name, [text](const std::string& pData) {
            Log::Info("AppsFlyerTrackerCallbacks:: " + std::string(text) + pData);
        });
    }
}

/// The analytics service alone.
void BindAnalytics(Script& pScript) {
    pScript.Function("AmplitudeSDKMgr.Init", &SDKMgr::StartAnalytics);
    pScript.Function("AmplitudeSDKMgr.EventRecord", [](const std::string& pName, std::optional<std::string> pJson) {
        AnalyticsService::Get().LogEvent(pName, pJson.value_or(""));
    });
    const auto revenue = [](const std::string& pProductId, int pQuantity, double pPrice, const std::string& pReceipt,
                            const std::string& pSignature, std::optional<std::string> pProperties) {
        // Filled only to test the text: the parsed map is dropped, and LogRevenue gets the
        // properties as JSON.
        KELV_SDK::JsonMap properties;
        if (!KELV_SDK::WexoJsonParser::TryDeserialize(pProperties.value_or(""), properties)) {
            Log::Error("[Amplitude] Revenue properties JSON is invalid: " + *pProperties);
            // Once cleared, the text is sent as "", so the revenue is still logged when its
            // properties do not parse.
            pProperties.reset();
        }
        AnalyticsService::Get().LogRevenue(
            {pProductId, pQuantity, pPrice, pReceipt, pSignature, pProperties.value_or("")});
    };
    pScript.Function("AmplitudeSDKMgr.Revenue", revenue);
    pScript.Function("AmplitudeSDKMgr.RevenueWithProperties", revenue);
    pScript.Function("AmplitudeSDKMgr.SetUserProperties", [](std::optional<std::string> pJson) {
        // A missing argument changes nothing, whereas an empty string is passed on.
        if (pJson) {
            AnalyticsService::Get().SetUserProperties(*pJson);
        }
    });
    pScript.Function("AmplitudeSDKMgr.SetUserId",
                     [](const std::string& pUserId) { AnalyticsService::Get().SetUserId(pUserId); });
    // Names SDKMgr::EventRecord as the function to record with, where SDKMgr.HotRecordAmpAndIAS
    // gives HotRecord the key alone.
    pScript.Function("AmplitudeSDKMgr.HotRecord",
                     [](std::string_view pKey) { SDKMgr::HotRecord(pKey, &SDKMgr::EventRecord); });
    pScript.Function("AmplitudeSDKMgr.StoryRecord", &SDKMgr::StoryRecord);
}

/// The game's own tracker alone.
void BindTracker(Script& pScript) {
    using System = VeyraAnalyseSystem;
    pScript.Function("VeyraAnalyseSystem.GetAppVersion", [] { return Engine::Device::Get().AppVersion; });
    pScript.Function("VeyraAnalyseSystem.Init", &System::Init);
    // Empty, but it has to exist: a script that calls a missing function gets an error.
    pScript.Function("VeyraAnalyseSystem.StopAutoTrigger", [] {});  // nothing is reported by itself
    pScript.Function("VeyraAnalyseSystem.SetCanInit", &System::SetCanInit);
    // The script name asks about an address, but the answer is that of IsInit.
    pScript.Function("VeyraAnalyseSystem.CheckReportUrl", &System::IsInit);
    pScript.Function("VeyraAnalyseSystem.SetAppEventReportUrlDic", &System::SetAppEventReportUrlDic);
    pScript.Function("VeyraAnalyseSystem.SetUserID", &System::SetUserID);
    pScript.Function("VeyraAnalyseSystem.SetUserProperties", &System::SetUserProperties);
    // Events get the tracker's own; scripts may ask for others, which nobody sets.
    pScript.Function("VeyraAnalyseSystem.GetPublicPropertiesString", [] { return std::optional<std::string>(); });
    // ReportEvent has more than one form, and the lambda picks the one that takes JSON alone; a
    // bare &System::ReportEvent would not say which is meant.
    pScript.Function("VeyraAnalyseSystem.ReportEvent", [](const std::string& pJson) { System::ReportEvent(pJson); });
    pScript.Function("VeyraAnalyseSystem.ReportEventByJson",
                     [](std::optional<std::string> pJson, int64_t pTime, const std::string& pName) {
                         System::ReportEventByJson(pJson.value_or(""), pTime, pName);
                     });
    // ToMap joins the three texts into the map that this form of ReportEvent takes. The order
    // changes on the way: scripts give the time before the name, ReportEvent wants the name first
    // and the time last.
    pScript.Function("VeyraAnalyseSystem.ReportEventByParams", [](FieldText pKeys, FieldText pValues, FieldText pTypes,
                                                                  int64_t pTime, const std::string& pName) {
        System::ReportEvent(pName, SDKMgr::ToMap(pKeys.value_or(""), pValues.value_or(""), pTypes.value_or("")), pTime);
    });
}

/// How smoothly the game runs, and the files that players send.
void BindCollection(Script& pScript) {
    using Tq::TqCollecterMgr;
    // A missing id becomes -1 and a missing path "", so a script may call this without arguments.
    pScript.Function("LuaHelper.InitTqCollect", [](std::optional<int> pId, std::optional<std::string> pPath) {
        Services::Get().StartCollecting(pId.value_or(-1), pPath.value_or(""));
    });
    pScript.Function("LuaHelper.ShutDownTqCollect", &TqCollecterMgr::ShutDown);
    // Writes the static member directly, while SetCollectInterval goes through a function of the
    // collector.
    pScript.Function("LuaHelper.SetReportInterval", [](float pSeconds) { TqCollecterMgr::ReportInterval = pSeconds; });
    pScript.Function("LuaHelper.SetCollectInterval", &TqCollecterMgr::SetMemorySampleInterval);
    pScript.Function("LuaHelper.SetSceneID", [](std::string pScene) { TqCollecterMgr::SceneID = std::move(pScene); });
    pScript.Function("LuaHelper.GetUsedMemoryMB", &TqCollecterMgr::GetUsedMemoryMB);
    using Tq::TqFileUploadLogic;
    pScript.Table("TqFileUploadLogic")
        .Function("Init", &TqFileUploadLogic::Init)
        .Function("SetUid", &TqFileUploadLogic::SetUid)
        .Function("SetResVersion", &TqFileUploadLogic::SetResVersion)
        .Function("UploadFile", &TqFileUploadLogic::UploadFile)
        .Function("UploadLogFile", &TqFileUploadLogic::UploadLogFile);
}

void BindLaunch(Script& pScript) {
    BindEnum<LaunchTrackerStage>(pScript, "LaunchTrackerStage");
    BindEnum<LaunchTrackerStageType>(pScript, "LaunchTrackerStageType");
    // Mark is registered twice: the stage may be a LaunchTrackerStage or a text, and the type of
    // the first argument decides which form runs. Both take the stage type second.
    pScript.Function("LaunchTrackerMgr.Mark", [](LaunchTrackerStage pStage, LaunchTrackerStageType pType) {
        LaunchTrackerMgr::Mark(pStage, pType);
    });
    pScript.Function("LaunchTrackerMgr.Mark", [](const std::string& pStage, LaunchTrackerStageType pType) {
        LaunchTrackerMgr::Mark(pStage, pType);
    });
    pScript.Function("LaunchTrackerMgr.MarkStart", &LaunchTrackerMgr::MarkStart);
    pScript.Function("LaunchTrackerMgr.MarkEnd", &LaunchTrackerMgr::MarkEnd);
}

}  // namespace

// Binding starts none of the services. Functions such as AmplitudeSDKMgr.Init and
// LuaHelper.InitTqCollect do so when a script calls them.
void BindTelemetry(Script& pScript) {
    BindSdk(pScript);
    BindAnalytics(pScript);
    BindTracker(pScript);
    BindCollection(pScript);
    BindLaunch(pScript);
}

}  // namespace Tolvar
