#include "engine/animation/Tween.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Settings.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "lua/Bindings.h"
#include "lua/HttpUtil.h"
#include "lua/LuaComponents.h"
#include "lua/LuaMgr.h"
#include "resources/AssetNames.h"
#include "resources/IResService.h"
#include "resources/ObjectGoStateRecord.h"
#include "resources/ObjectPool.h"

using namespace Engine;
using ZelFramework::Core::SpawnPlace;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

// ---- Assets, by the bare names of their files. Scripts share them; what nobody uses any more goes by itself.

template <class T>
std::shared_ptr<T> LoadSync(std::string_view pKey) {
    return ZelDriver::GlobalResSvc->LoadAsset<T>(pKey);
}

template <class T>
void LoadAsync(const std::string& pKey, std::function<void(std::shared_ptr<T>)> pCallback) {
    const auto load = [](std::string pName, std::function<void(std::shared_ptr<T>)> pDone) -> Task<> {
        std::shared_ptr<T> asset = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<T>(std::move(pName));
        if (pDone) {
            pDone(std::move(asset));
        }
    };
    Forget(load(pKey, std::move(pCallback)));
}

std::shared_ptr<RawAsset> LoadTextSync(const std::string& pAddress) {
    auto text = LoadSync<RawAsset>(pAddress);
    if (!text) {
        ZelFramework::HLog::Warning("LoadTextSync error! address : {0}", pAddress);
    }
    return text;
}

void BindAssets(Script& pScript) {
    pScript.Class<Material, Asset>("Material");
    pScript.Class<Template, Asset>("Template");
    pScript.Function("LuaHelper.LoadSyncSprite", &LoadSync<Sprite>);
    pScript.Function("LuaHelper.LoadMaterialSync", &LoadSync<Material>);
    pScript.Function("LuaHelper.LoadSyncTemplate", &LoadSync<Template>);
    pScript.Function("LuaHelper.OnLoadSyncTexture", &LoadSync<Texture>);
    pScript.Function("LuaHelper.LoadTextSync", &LoadTextSync);
    pScript.Function("LuaHelper.LoadAsyncSprite", &LoadAsync<Sprite>);
    pScript.Function("LuaHelper.OnLoadAsyncTexture", &LoadAsync<Texture>);
}

// ---- Objects

SceneObject* InstantiateSync(const std::string& pAddress, SceneObject* pParent, std::optional<bool> pIsInWorldSpace) {
    return ZelDriver::GlobalResSvc->Instantiate(pAddress, {pParent, pIsInWorldSpace.value_or(false)});
}

void InstantiateAsync(const std::string& pAddress, const SpawnPlace& pPlace,
                      std::function<void(SceneObject*)> pCallback) {
    const auto load = [](std::string pName, SpawnPlace pWhere, std::function<void(SceneObject*)> pDone) -> Task<> {
        co_await ZelDriver::GlobalResSvc->InstantiateAsync(std::move(pName), pWhere, std::move(pDone));
    };
    Forget(load(pAddress, pPlace, std::move(pCallback)));
}

/// Characters may have a second template with one mesh, which draws faster.
std::string CharacterAddress(const std::string& pAddress) {
    const std::string combined = pAddress + "_Combined";
    return assetpack::GetAssetPathByName(combined) == combined ? pAddress : combined;
}

SceneObject* CreateCharacter(const std::string& pAddress, SceneObject* pParent, bool pIsInWorldSpace,
                             std::function<void(SceneObject*)> pCallback) {
    const std::string address = CharacterAddress(pAddress);
    if (!pCallback) {
        return InstantiateSync(address, pParent, pIsInWorldSpace);
    }
    InstantiateAsync(address, {pParent, pIsInWorldSpace}, std::move(pCallback));
    return nullptr;
}

SceneObject* CloneSceneObject(SceneObject& pSource, SceneObject* pParent, const std::string& pName) {
    SceneObject* copy = Templates::Copy(pSource, pParent);
    copy->Name = pName;
    copy->SetLocalAngles({0, 0, 0});
    copy->SetPosition(pSource.Position());
    return copy;
}

/// Darkens what lies behind a node's children.
Picture* AddMask(SceneObject* pParent) {
    if (!pParent) {
        Log::Error("AddMask error! parent is null");
        return nullptr;
    }
    if (SceneObject* mask = pParent->Find("__Mask")) {
        return mask->Get<Picture>();
    }
    SceneObject* mask = SceneObject::Create("__Mask", pParent);
    mask->SetAsFirstSibling();
    mask->AddRect().SetAnchors({0, 0}, {1, 1});
    mask->Rect()->SetSizeDelta({300, 300});
    Picture& picture = mask->Add<Picture>();
    picture.Color = glm::vec4(0);
    const Handle<Picture> handle(&picture);
    Tweens::Value<float>(0, 230.0f / 255, 0.2f, [handle](float pAlpha) {
        if (handle) {
            handle->Color.a = pAlpha;
        }
    }).SetTarget(mask);
    return &picture;
}

void BindInstances(Script& pScript) {
    pScript.Function("LuaHelper.InstantiateSync", &InstantiateSync);
    pScript.Function("LuaHelper.InstantiateAsync1",
                     [](const std::string& pAddress, SceneObject* pParent, bool pIsInWorldSpace,
                        std::function<void(SceneObject*)> pCallback) {
                         InstantiateAsync(pAddress, {pParent, pIsInWorldSpace}, std::move(pCallback));
                     });
    pScript.Function("LuaHelper.InstantiateAsync2",
                     [](const std::string& pAddress, const glm::vec3& pPosition, SceneObject* pParent,
                        std::function<void(SceneObject*)> pCallback) {
                         InstantiateAsync(pAddress, {.Parent = pParent, .Position = pPosition}, std::move(pCallback));
                     });
    pScript.Function("LuaHelper.ReleaseInstance",
                     [](SceneObject* pObject) { ZelDriver::GlobalResSvc->ReleaseInstance(pObject); });
    pScript.Function(
        "LuaHelper.DelayReleaseInstance2ObjectPool",
        [](SceneObject* pObject, std::string_view, float pDelay) { Orvale::ObjectPool::Put(pObject, pDelay); });
    pScript.Function("LuaHelper.CreateCharacter", &CreateCharacter);
    pScript.Function("LuaHelper.CloneSceneObject", &CloneSceneObject);
    pScript.Function("LuaHelper.AddMask", &AddMask);
    pScript.Function("LuaHelper.DoSliderValue", [](Slider* pSlider, float pEnd, float pSeconds, bool pSnapping) {
        const Handle<Slider> slider(pSlider);
        return Tweens::Value<float>(pSlider->Value(), pEnd, pSeconds, [slider, pSnapping](float pValue) {
            if (slider) {
                slider->Set(pSnapping ? std::round(pValue) : pValue);
            }
        });
    });

    using ZeduvuRadur::ObjectGoStateRecord;
    pScript.Class<ObjectGoStateRecord, Component>("ObjectGoStateRecord")
        .Method("RefreshBtn", &ObjectGoStateRecord::CaptureState)
        .Method("ResetState", &ObjectGoStateRecord::ResetState)
        .Method("ResetOnEnterObjectPool", &ObjectGoStateRecord::ResetState)
        .Method("ResetRendersStartDepth", &ObjectGoStateRecord::ResetRendersStartDepth)
        .Method("GetNodeStartDepth", &ObjectGoStateRecord::GetNodeStartDepth)
        .Method("GetNodeStartMaterials", &ObjectGoStateRecord::GetNodeStartMaterial);
    RegisterComponent<DigItemLuaRoutineRunner>("DigItemLuaRoutineRunner");
    RegisterComponent<LuaComponent>("LuaComponent");
    pScript.Class<DigItemLuaRoutineRunner, Component>("DigItemLuaRoutineRunner")
        .Method("StartLuaRoutine", &DigItemLuaRoutineRunner::StartLuaRoutine);
    pScript.Class<LuaComponent, Component>("LuaComponent").Method("SetLuaTable", &LuaComponent::SetLuaTable);
}

// ---- The device and the game's server

void BindServer(Script& pScript) {
    using Callback = HttpUtil::Callback;
    const auto tokenOr = [](const std::optional<std::string>& pToken) {
        return pToken && !pToken->empty() ? *pToken : HttpUtil::Token;
    };
    constexpr int Timeout = 4;
    pScript.Function("LuaHelper.GetDeviceUniqueIdentifier", [] { return Device::Get().UniqueId; });
    pScript.Function("LuaHelper.IsNetworkAvailable", &HttpUtil::IsNetworkAvailable);
    pScript.Function("LuaHelper.SetSeverToken", [](const std::string& pToken) { HttpUtil::Token = pToken; });
    pScript.Function("LuaHelper.UploadSeverData",
                     [](const std::string& pUrl, const std::string& pJson, Callback pDone) {
                         HttpUtil::Post(pUrl, HttpUtil::Token, pJson, Timeout, pDone);
                     });
    pScript.Function("LuaHelper.DownloadSeverData", [](const std::string& pUrl, Callback pDone) {
        HttpUtil::Get(pUrl, HttpUtil::Token, Timeout, pDone);
    });
    pScript.Function("LuaHelper.DownLoadServerDataWithToken",
                     [](const std::string& pUrl, const std::string& pToken, Callback pDone) {
                         HttpUtil::Get(pUrl, pToken, Timeout, pDone);
                     });
    pScript.Function("LuaHelper.PostSeverData", [](const std::string& pUrl, Callback pDone) {
        HttpUtil::Post(pUrl, HttpUtil::Token, "", Timeout, pDone);
    });
    pScript.Function("LuaHelper.PostServerDataWithToken",
                     [](const std::string& pUrl, const std::string& pToken, Callback pDone) {
                         HttpUtil::Post(pUrl, pToken, "", Timeout, pDone);
                     });
    pScript.Function("LuaHelper.SendGetQuest",
                     [=](const std::string& pUrl, int pTimeout, Callback pDone, std::optional<std::string> pToken) {
                         HttpUtil::Get(pUrl, tokenOr(pToken), pTimeout, pDone);
                     });
    pScript.Function("LuaHelper.SendPostQuest", [](const std::string& pUrl, std::optional<std::string> pJson,
                                                   int pTimeout, Callback pDone, std::optional<bool> pZip) {
        HttpUtil::Post(pUrl, HttpUtil::Token, pJson.value_or(""), pTimeout, pDone, pZip.value_or(false));
    });
    // The guide's own numbers.
    pScript.Function("LuaHelper.SaveDataStr", [](int pKeyId, int pValue) {
        Settings::Get().SetInt("GuideModule_" + std::to_string(pKeyId), pValue);
    });
    pScript.Function("LuaHelper.GetDataInt", [](int pKeyId, int pDefault) {
        return Settings::Get().GetInt("GuideModule_" + std::to_string(pKeyId), pDefault);
    });
}

}  // namespace

void BindHelpers(Script& pScript) {
    BindAssets(pScript);
    BindInstances(pScript);
    BindServer(pScript);
}

}  // namespace Tolvar
