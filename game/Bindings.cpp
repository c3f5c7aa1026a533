/*
 * Registers with a script environment the functions, constants and classes that reach scenes, the
 * background, particles, package versions and the device. BindGame runs the binders in turn on one
 * Script; each ties a script name to a function pointer or a small lambda, which mostly forwards
 * to a manager or reads GameFacts when called. Work that takes time goes through Routine::Wait and
 * answers by a script callback. What outlives a single call here is sPackage, which scripts may
 * replace and which binding resets.
 */
#include "game/Bindings.h"

#include "board/view/BoardView.h"
#include "board/view/ParticleComps.h"
#include "config/SchemeMgr.h"
#include "engine/assets/Packages.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Settings.h"
#include "engine/render/DrawList.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Canvas.h"
#include "framework/async/Routine.h"
#include "framework/util/Format.h"
#include "game/CameraMgr.h"
#include "game/Managers.h"
#include "level/EliminateModule.h"
#include "level/GameFacts.h"
#include "level/PlayerIdentity.h"
#include "lua/LuaComponents.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "platform/PhoneMgr.h"
#include "platform/PlayerData.h"
#include "resources/SceneMgr.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"
#include "resources/hotupdate/ReGengXinSystem.h"

using Engine::SceneObject;
using Engine::Script;
using Engine::ScriptRef;
using ZelFramework::Routine;
using ZelFramework::Core::SceneLoading;
using ZelFramework::Core::SceneMgr;

namespace Tolvar {

using namespace Eliminate;

namespace {

void BindScenes(Script& pScript) {
    // The registered function outlives this helper, so pHow is captured by value. The three names
    // differ in nothing but that mode.
    const auto load = [&](const char* pName, SceneLoading pHow) {
        // The script's command puts the scene in order and calls back.
        pScript.Function(pName, [pHow](const std::string& pAddress, ScriptRef pCommand, std::function<void()> pDone) {
            // The text that the scene manager passes to its command is ignored; the script's own
            // command is started through LuaSceneCommand whenever the manager asks for it.
            const SceneMgr::Command command = [pCommand](const std::string&) { return LuaSceneCommand(pCommand); };
            // The bool that the routine ends with is dropped: pDone takes no argument, so a script
            // cannot tell from it how the loading went.
            Routine::Wait<bool>(Managers::Scene->LoadScene(pAddress, pHow, command),
                                [pDone](bool) { Engine::Call(pDone); });
        });
    };
    load("LuaHelper.ImmediatelyLoadScene", SceneLoading::Immediately);
    load("LuaHelper.SyncLoadScene", SceneLoading::Sync);
    load("LuaHelper.AsyncLoadScene", SceneLoading::Async);
    pScript.Function("LuaHelper.UnloadScene", [](std::string_view pAddress, std::function<void(bool)> pDone) {
        // Unlike loading, this answers before it returns: pDone gets the manager's result within
        // the same call, so a script must be ready for its callback to run at once.
        const bool wasLoaded = Managers::Scene->UnloadScene(pAddress);
        Engine::Call(pDone, wasLoaded);
    });
    pScript.Function("LuaHelper.GetSceneSize", &SceneMgr::GetSceneSize);
    pScript.Function("LuaHelper.DownloadScene", [](std::string pAddress, std::function<void()> pDone) {
        Routine::Wait<bool>(Managers::Scene->DownloadScene(std::move(pAddress)),
                            [pDone](bool) { Engine::Call(pDone); });
    });
}

/// All rows of any table, by its name; none for one that does not ship.
std::vector<Engine::SchemeRow> GetScheme(std::string_view pName) {
    std::vector<Engine::SchemeRow> rows;
    const ZelFramework::Scheme::Table* table = Managers::Scheme->FindScheme(pName);
    // The null test is part of the loop's condition, so an unknown table skips the loop and yields
    // an empty list instead of an error.
    for (size_t i = 0; table && i < table->List().size(); ++i) {
        // Each row travels with the type of its table, since the result is one common row type for
        // whatever table was asked for.
        rows.push_back({table->Type(), table->List().Row(i)});
    }
    return rows;
}

void BindBackground(Script& pScript) {
    pScript.Function("LuaHelper.GetScheme", &GetScheme);
    pScript.Function("LuaHelper.GetInitProgressLabel", [](const std::string& pLabel, float pProgress) {
        // Progress is a fraction here: 0.25 is shown as 25 percent. A caller that already counts
        // to 100 would show a hundred times too much.
        return ZelFramework::Format("{0} ({1}%)", pLabel, pProgress * 100);
    });
    // The same function is registered under two names, so a change to OnSetLogoState affects
    // callers of both.
    pScript.Function("LuaHelper.SetLogoState", &CameraMgr::OnSetLogoState);
    pScript.Function("CameraMgr.OnSetLogoState", &CameraMgr::OnSetLogoState);
    pScript.Function("CameraMgr.OnSetBgState", &CameraMgr::OnSetBgState);
    pScript.Function("CameraMgr.OnPlayBgAction", &CameraMgr::OnPlayBgAction);
    pScript.Function("CameraMgr.OnPlayBgBackAction", &CameraMgr::OnPlayBgBackAction);
    // A picture knows its size and is freed with its last owner, so scripts need not say either.
    const auto background = [&](const char* pName, void (*pShow)(std::shared_ptr<Engine::Sprite>)) {
        using Texture = std::shared_ptr<Engine::Texture>;
        pScript.Function(pName, pShow);
        // The second form under the same name takes a bare texture and wraps it in a new sprite.
        // The two optional arguments are accepted so that calls which pass them still match, and
        // are then ignored. A null texture is passed on as a null sprite, which hides the
        // background.
        pScript.Function(pName, [pShow](Texture pTexture, std::optional<glm::vec2>, std::optional<bool>) {
            pShow(pTexture ? Engine::Sprite::Create(std::move(pTexture)) : nullptr);
        });
    };
    background("CameraMgr.OnSetBgTexture", &CameraMgr::OnSetBgTexture);
    background("CameraMgr.OnSetBgTexture_Eliminate", &CameraMgr::OnSetBgTexture_Eliminate);
    background("LuaHelper.SetSceneBG", &CameraMgr::OnSetBgTexture);
    pScript.Function("CameraMgr.Init", [] {});  // cameras are looked up whenever they are asked for
    pScript.Function("CameraMgr.OnGameInit", &CameraMgr::OnGameInit);
    pScript.Function("CameraMgr.OnGameInitComplete", &CameraMgr::OnGameInitComplete);
    pScript.Function("CameraMgr.ReleaseEliminateBg", &CameraMgr::ReleaseEliminateBg);
    pScript.Function("CameraMgr.BgScaleRatio", &CameraMgr::BgScaleRatio);
    pScript.Function("CameraMgr.Camera", &CameraMgr::Camera);
    pScript.Function("CameraMgr.Canvas", &CameraMgr::Canvas);
    pScript.Function("CameraMgr.SceneBgRect", &CameraMgr::SceneBg);  // nodes have their rectangles in scripts
    pScript.Class<Engine::Opening>("Opening")
        .ReadOnly("Min", &Engine::Opening::Min)
        .ReadOnly("Size", &Engine::Opening::Size)
        .ReadOnly("Fade", &Engine::Opening::Fade);
    pScript.Function("CameraMgr.BoardMask", [] {  // as it is now; nil without a board
        // The view is looked up on each call, not while binding, because a board comes and goes
        // with levels.
        const auto& view = EliminateModule::Instance().View;
        return view ? std::optional(view->GetCameraController().BoardMask) : std::nullopt;
    });
    pScript.Function("CameraMgr.SetScaleFactor", &CameraMgr::SetScaleFactor);
    pScript.Function("CameraMgr.DebugInfo", &CameraMgr::DebugInfo);
}

/// The groups that nodes carry. Without one nothing happens.
void BindParticles(Script& pScript) {
    // Finds a node's group and initialises it on every lookup, so it does not matter which of the
    // functions below a script calls first. A null node and a node without a group both give null,
    // which the callers test for.
    const auto groupOf = [](SceneObject* pNode) {
        auto* group = pNode ? pNode->Get<ParticleComp>() : nullptr;
        if (group) {
            group->Init();
        }
        return group;
    };
    pScript.Function("LuaHelper.InitParticleComps", [=](SceneObject* pNode) { groupOf(pNode); });
    pScript.Function("LuaHelper.PlayParticleComps", [=](SceneObject* pNode, int pAddOrder) {
        ParticleComp* group = groupOf(pNode);
        // A group that is already playing is left alone: a second call with another pAddOrder
        // changes neither its order nor its progress.
        if (group && !group->IsPlaying()) {
            // Resetting comes before adding, so that the offsets of repeated plays do not pile up:
            // two plays with 5 are meant to end 5 above the start, not 10.
            group->ResetSortingOrder();
            group->AddSortingOrder(pAddOrder);
            group->Play();
        }
    });
    pScript.Function("LuaHelper.StopParticleComps", [=](SceneObject* pNode) {
        if (ParticleComp* group = groupOf(pNode)) {
            group->Stop();
        }
    });
    pScript.Function("LuaHelper.EnableParticleShadow",
                     [](bool pEnable) { ParticleConfig::Get().IsEnableShadow_GM = pEnable; });
}

using ZelFW::PackageVersionInfo;
// Ownership is shared with the script that handed it over, so what the script changes in that
// object later also shows in the version that OnGetVersion reports.
std::shared_ptr<PackageVersionInfo> sPackage;  // as scripts have given it; null for a copy of the game's own

/// The servers of the version service, and where each is; nil for an unknown type.
void BindNetTypes(Script& pScript) {
    using ZelFW::HotUpdateSettings;
    using ZelFW::BuildPackage::NetTypeInfo;
    const auto function = [&](const char* pName, auto pFunction) {
        pScript.Function(std::string("PackageVersionInfo.") + pName, pFunction);
    };
    function("IsNetTypeValid", &ZelFW::BuildPackage::IsNetTypeValid);
    // Each type becomes a constant under its own name, next to the functions; a new entry in
    // NetTypes reaches scripts without a change here.
    for (const NetTypeInfo& type : ZelFW::BuildPackage::NetTypes) {
        pScript.Constant(std::string("PackageVersionInfo.") + type.Name, type.Value);
    }
    const auto address = [&](const char* pName, std::string (HotUpdateSettings::*pGet)(int) const) {
        // The settings are loaded on each call, and pGet selects which address is asked for. An
        // empty text becomes nil, so scripts need one test for an unknown type.
        function(pName, [pGet](int pNetType) {
            const std::string text = (HotUpdateSettings::Load().*pGet)(pNetType);
            return text.empty() ? std::nullopt : std::optional(text);
        });
    };
    address("GetNetServerUrl", &HotUpdateSettings::GetNetServerUrl);
    address("GetNetServicePrefix", &HotUpdateSettings::GetNetServicePrefix);
    address("GetNetServiceBaseUrl", &HotUpdateSettings::GetNetServiceBaseUrl);
    // Two passes build two pairs of lists: the first takes every type, the second just those
    // marked IsRelease. With one release type and one other, GetNetTypeValues has two entries and
    // GetReleaseNetTypeValues one.
    for (const bool isRelease : {false, true}) {
        std::vector<int> values;
        std::vector<std::string> labels;
        for (const NetTypeInfo& type : ZelFW::BuildPackage::NetTypes) {
            if (type.IsRelease || !isRelease) {
                // Values and labels are filled together, so the same index in both lists means the
                // same type; scripts can pair them by position.
                values.push_back(type.Value);
                labels.emplace_back(type.Label);
            }
        }
        // The lists end with this pass of the loop, so the lambda keeps its own copy. They are
        // therefore fixed from the time of binding.
        function(isRelease ? "GetReleaseNetTypeValues" : "GetNetTypeValues", [values] { return values; });
        function(isRelease ? "GetReleaseNetTypeLabels" : "GetNetTypeLabels", [labels] { return labels; });
    }
}

void BindPackage(Script& pScript) {
    // Binding again starts without the package that an earlier script environment may have set, so
    // the getters below fall back to the game's own.
    sPackage = nullptr;
    BindEnum<ZelFW::BuildPackage::UpdateMsgType>(pScript, "UpdateMsgType");
    using Package = PackageVersionInfo;
    using ConstPackage = const Package&;
    // Fields are bound directly to the members and can be read and written by scripts, while
    // methods go to the member function where its signature fits and to a lambda where it does
    // not. New and CloneSelf both give a separate object; changing a clone leaves its source as it
    // was.
    pScript.Class<Package>("PackageVersionInfo")
        .Function("New", [] { return std::make_shared<Package>(); })
        .Field("Branch", &Package::Branch)
        .Field("Version", &Package::Version)
        .Field("NewVersion", &Package::NewVersion)
        .Field("UpdateType", &Package::UpdateType)
        .Field("ReGengXinVersion", &Package::ReGengXinVersion)
        .Field("IsCompletePackage", &Package::IsCompletePackage)
        .Field("CanSdkInit", &Package::CanSdkInit)
        .Field("IsTestMode", &Package::IsTestMode)
        .Field("RemoteAssetsHost", &Package::RemoteAssetsHost)
        .Field("RemoteReGengXinRootPath", &Package::RemoteReGengXinRootPath)
        .Field("IsReleaseServer", &Package::IsReleaseServer)
        .Field("NetType", &Package::NetType)
        .Field("GameMode", &Package::GameMode)
        .Field("IsCompressJsonAndLua", &Package::IsCompressJsonAndLua)
        .Method("CloneSelf", [](ConstPackage pSelf) { return std::make_shared<Package>(pSelf); })
        .Method("InitCDNConfig",
                [](Package& pSelf, std::string pHost, std::string pRoot) {
                    pSelf.RemoteAssetsHost = std::move(pHost);
                    pSelf.RemoteReGengXinRootPath = std::move(pRoot);
                })
        .Method("UseReleaseBranchName", [](Package& pSelf) { pSelf.Branch = "BrenmoorMainAndroid"; })
        .Method("CheckValid", &Package::CheckValid)
        .Method("ToString", &Package::ToString)
        .Method("GetFullVersionString", &Package::GetFullVersionString)
        .Method("GetRemoteAssetsRootPath",
                [](ConstPackage pSelf) { return pSelf.GetRemoteAssetsRootPath(Engine::Device::Get().Platform); })
        .Method("CheckNeedUpdate", &Package::CheckNeedUpdate)
        .Method("CheckNeedReGengXin", &Package::CheckNeedReGengXin)
        .Method("CheckVersionCover", &Package::CheckVersionCover)
        .Method("CheckUseUrl", &Package::CheckUseUrl)
        .Method("IsTestModeVersion", [](ConstPackage pSelf) { return pSelf.IsTestMode; })
        .Method("IsDownload",
                [](ConstPackage, const std::string& pFile, int64_t pBytes) {
                    // The package object itself plays no part in this answer. JoinInside may give
                    // no path for pFile, and then the answer is false without a look at the disk.
                    const auto file = Engine::JoinInside(Engine::Packages::Folder(), pFile);
                    std::error_code error;
                    // The overload with an error code does not throw; for a missing file it
                    // returns the largest uintmax_t. A pBytes of -1 converts to that same number,
                    // so without the test of error a missing file would count as downloaded. The
                    // test has to stand after file_size, which fills it in.
                    return file && std::filesystem::file_size(*file, error) == static_cast<uintmax_t>(pBytes) && !error;
                })
        .Method("IsSameBranchPackage",
                [](ConstPackage pSelf, ConstPackage pOther) { return pSelf.Branch == pOther.Branch; })
        .Method("IsSameVersionPackage",
                [](ConstPackage pSelf, ConstPackage pOther) { return pSelf.Version == pOther.Version; })
        .Method("IsSameReGengXinVersionPackage", [](ConstPackage pSelf, ConstPackage pOther) {
            return pSelf.ReGengXinVersion == pOther.ReGengXinVersion;
        });
    // A constant, so it is worked out once, while binding. GameFacts must know its Versions by
    // then; without them it stays false for this environment.
    pScript.Constant("GlobalConst.IsTestMode", GameFacts::Get().Versions && GameFacts::Get().Versions->IsTestMode);
    BindNetTypes(pScript);
    pScript.Function("LuaHelper.OnSetPackageVersionInfo",
                     [](std::shared_ptr<PackageVersionInfo> pPackage) { sPackage = std::move(pPackage); });
    // What a script has set comes first. Otherwise this makes a fresh copy of the current version,
    // so a script that edits it does not change the game's own. With neither, sPackage is returned
    // as it is, which is null.
    const auto package = [] {
        const auto* versions = GameFacts::Get().Versions;
        return sPackage || !versions ? sPackage : std::make_shared<Package>(versions->Current());
    };
    pScript.Function("LuaHelper.OnGetPackageVersionInfo", package);
    pScript.Function("LuaHelper.OnGetVersion", [package] {
        const auto known = package();
        // Callers get a text of the usual four-part shape even when no version is known.
        return known ? known->GetFullVersionString() : std::string("0.0.0.0");
    });
    pScript.Function("LuaHelper.GetVersionUrlNeedTimeAndKey", [] {
        // The key is computed from exactly this text, so both are returned together, time first.
        // Reading the clock again for the address could give another second, and a key that does
        // not belong to it.
        const std::string time = std::to_string(Engine::Clock::UtcSeconds());
        return std::vector{time, ZelFW::HotUpdateSettings::Load().GetVersionKey(time)};
    });
}

void BindDevice(Script& pScript) {
    constexpr int Android = 1;
    pScript.Function("LuaHelper.OnIsEditor", [] { return false; });
    pScript.Function("LuaHelper.OnPlatform", [] { return Android; });
    pScript.Function("LuaHelper.GameGmMode", [] { return GameFacts::Get().IsDevelopment; });
    pScript.Function("LuaHelper.GetDeviceLv", [] { return GameFacts::Get().Quality.currentQuality; });
    pScript.Function("LuaHelper.GetVisitorAdapter", [] { return GameFacts::Get().Quality.GetVisitorAdapter(); });
    pScript.Function("LuaHelper.OnKillProcess", &PhoneMgr::KillProcess);

    pScript.Function("LuaHelper.OnGetTempUID", &PlayerIdentity::GetPhoneIdCRC);
    // Both branches change the setting first and then end the process, so a script must not count
    // on anything after this call. The stored value is the same one that OnGetTempUID returns.
    pScript.Function("LuaHelper.OnSetTempUID", [](bool pUse) {
        constexpr const char* Key = "QsEditorTool_CustomCoverUID";
        if (pUse) {
            Engine::Settings::Get().SetText(Key, PlayerIdentity::GetPhoneIdCRC());
        } else {
            Engine::Settings::Get().Delete(Key);
        }
        PhoneMgr::KillProcess();
    });

    // The slash at the end lets scripts append a file name directly.
    pScript.Function("LuaHelper.GetSaveDataFolderPath", [] { return PlayerData::SaveData().string() + "/"; });
    pScript.Function("LuaHelper.ClearSaveDataFiles", [] {
        PlayerData::Forget();
        // Makes the folder again if Forget has removed it, so that later writes find one; an
        // existing folder is left as it is.
        std::filesystem::create_directories(PlayerData::SaveData());
    });
}

}  // namespace

// RegisterGame offers this to LuaMgr instead of calling it. It has to run after GameRoot::OnWake,
// which sets the Versions that BindPackage reads.
void BindGame(Script& pScript) {
    BindScenes(pScript);
    BindBackground(pScript);
    BindParticles(pScript);
    BindPackage(pScript);
    BindDevice(pScript);
}

}  // namespace Tolvar
