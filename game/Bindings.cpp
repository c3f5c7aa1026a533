#include "game/Bindings.h"

#include "board/view/ParticleComps.h"
#include "config/SchemeMgr.h"
#include "engine/render/Sprite.h"
#include "framework/async/Routine.h"
#include "framework/util/Format.h"
#include "game/CameraMgr.h"
#include "game/Managers.h"
#include "lua/LuaComponents.h"
#include "lua/LuaValues.h"
#include "resources/SceneMgr.h"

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
    const auto load = [&](const char* pName, SceneLoading pHow) {
        // The script's command puts the scene in order and calls back.
        pScript.Function(pName, [pHow](const std::string& pAddress, ScriptRef pCommand, std::function<void()> pDone) {
            const SceneMgr::Command command = [pCommand](const std::string&) { return LuaSceneCommand(pCommand); };
            Routine::Wait<bool>(Managers::Scene->LoadScene(pAddress, pHow, command), [pDone](bool) {
                if (pDone) {
                    pDone();
                }
            });
        });
    };
    load("LuaHelper.ImmediatelyLoadScene", SceneLoading::Immediately);
    load("LuaHelper.SyncLoadScene", SceneLoading::Sync);
    load("LuaHelper.AsyncLoadScene", SceneLoading::Async);
    pScript.Function("LuaHelper.UnloadScene", [](std::string_view pAddress, std::function<void(bool)> pDone) {
        if (pDone) {
            pDone(Managers::Scene->UnloadScene(pAddress));
        }
    });
    pScript.Function("LuaHelper.GetSceneSize", &SceneMgr::GetSceneSize);
    pScript.Function("LuaHelper.DownloadScene", [](std::string pAddress, std::function<void()> pDone) {
        Routine::Wait<bool>(Managers::Scene->DownloadScene(std::move(pAddress)), [pDone](bool) {
            if (pDone) {
                pDone();
            }
        });
    });
}

/// All rows of any table, by its name; none for one that does not ship.
std::vector<Engine::SchemeRow> GetScheme(std::string_view pName) {
    std::vector<Engine::SchemeRow> rows;
    const ZelFramework::Scheme::Table* table = Managers::Scheme->FindScheme(pName);
    for (size_t i = 0; table && i < table->List().size(); ++i) {
        rows.push_back({table->Type(), table->List().Row(i)});
    }
    return rows;
}

void BindBackground(Script& pScript) {
    pScript.Function("LuaHelper.GetScheme", &GetScheme);
    pScript.Function("LuaHelper.GetInitProgressLabel", [](const std::string& pLabel, float pProgress) {
        return ZelFramework::Format("{0} ({1}%)", pLabel, pProgress * 100);
    });
    pScript.Function("LuaHelper.SetLogoState", &CameraMgr::OnSetLogoState);
    pScript.Function("CameraMgr.OnSetLogoState", &CameraMgr::OnSetLogoState);
    pScript.Function("CameraMgr.OnSetBgState", &CameraMgr::OnSetBgState);
    pScript.Function("CameraMgr.OnPlayBgAction", &CameraMgr::OnPlayBgAction);
    pScript.Function("CameraMgr.OnPlayBgBackAction", &CameraMgr::OnPlayBgBackAction);
    pScript.Function("CameraMgr.OnSetBgTexture", &CameraMgr::OnSetBgTexture);
    pScript.Function("CameraMgr.OnSetBgTexture_Eliminate", &CameraMgr::OnSetBgTexture_Eliminate);
    pScript.Function("CameraMgr.ReleaseEliminateBg", &CameraMgr::ReleaseEliminateBg);
    pScript.Function("CameraMgr.BgScaleRatio", &CameraMgr::BgScaleRatio);
    pScript.Function("CameraMgr.SetScaleFactor", &CameraMgr::SetScaleFactor);
    pScript.Function("CameraMgr.DebugInfo", &CameraMgr::DebugInfo);
    pScript.Function("LuaHelper.SetSceneBG", &CameraMgr::OnSetBgTexture);
    pScript.Function("LuaHelper.SetSceneBG", [](std::shared_ptr<Engine::Texture> pTexture) {
        CameraMgr::OnSetBgTexture(Engine::Sprite::Create(std::move(pTexture)));
    });
}

/// The groups that nodes carry. Without one nothing happens.
void BindParticles(Script& pScript) {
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
        if (group && !group->IsPlaying()) {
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

}  // namespace

void BindGame(Script& pScript) {
    BindScenes(pScript);
    BindBackground(pScript);
    BindParticles(pScript);
}

}  // namespace Tolvar
