/*
 * Gives scripts their functions for assets, scene objects and pools, under the names LuaHelper,
 * PreloadPool and SpritePool. BindHelpers registers them in three groups; the work is done later,
 * when a script calls one, and loading then goes through the global resource service. The
 * asynchronous forms start a coroutine that nobody waits for and answer through a callback. Assets
 * are shared pointers, so their release functions do nothing, while scene objects have to be
 * handed back to the service or to a pool.
 */
#include "engine/animation/Clip.h"
#include "engine/animation/Tween.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "framework/async/Routine.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "lua/Bindings.h"
#include "lua/LuaComponents.h"
#include "lua/LuaMgr.h"
#include "resources/IResService.h"
#include "resources/ObjectGoStateRecord.h"
#include "resources/ObjectPool.h"
#include "resources/PoolExtends.h"

using namespace Engine;
using ZelFramework::Core::IResService;
using ZelFramework::Core::SpawnPlace;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

// ---- Assets, by the bare names of their files. Scripts share them; what nobody uses any more goes by itself.

template <class T>
std::shared_ptr<T> LoadSync(std::string_view pKey) {
    // The service is looked up at each call, so it must exist when a script loads something, but
    // not yet when the functions are bound.
    return ZelDriver::GlobalResSvc->LoadAsset<T>(pKey);
}

template <class T>
void LoadAsync(const std::string& pKey, std::function<void(std::shared_ptr<T>)> pCallback) {
    // The lambda captures nothing and takes its arguments by value, because they then live in the
    // coroutine's own frame. Captures would lie in the closure, which is gone when LoadAsync
    // returns, while the load may still be under way.
    const auto load = [](std::string pName, std::function<void(std::shared_ptr<T>)> pDone) -> Task<> {
        std::shared_ptr<T> asset = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<T>(std::move(pName));
        Engine::Call(pDone, std::move(asset));
    };
    // Nobody awaits the task, so the callback is the one way to learn that the asset has come.
    Forget(load(pKey, std::move(pCallback)));
}

// Missing text is told in the log, and the caller still gets the null pointer and has to test for
// it.
std::shared_ptr<RawAsset> LoadTextSync(const std::string& pAddress) {
    auto text = LoadSync<RawAsset>(pAddress);
    if (!text) {
        ZelFramework::HLog::Warning("LoadTextSync error! address : {0}", pAddress);
    }
    return text;
}

// Brings the loaders to one signature with the base class as result, so that a single table of
// function pointers can hold them. Text takes the way through LoadTextSync for the sake of its
// warning.
template <class T>
std::shared_ptr<Asset> LoadAs(const std::string& pKey) {
    if constexpr (std::is_same_v<T, RawAsset>) {
        return LoadTextSync(pKey);
    } else {
        return LoadSync<T>(pKey);
    }
}

/// Loads by the class that scripts want: LuaHelper.LoadAssetSync("icon_coin", Sprite).
std::shared_ptr<Asset> LoadAssetSync(const std::string& pKey, const ScriptRef& pType) {
    // The names are those of the script classes, not of the C++ types: a script that asks for
    // SceneObject gets a Template, which it still has to instantiate, and AnimationClip stands for
    // a ClipSet.
    static const std::pair<const char*, std::shared_ptr<Asset> (*)(const std::string&)> sLoaders[] = {
        {"Sprite", &LoadAs<Sprite>},        {"Material", &LoadAs<Material>},  {"SceneObject", &LoadAs<Template>},
        {"AudioClip", &LoadAs<AudioClip>},  {"TextAsset", &LoadAs<RawAsset>}, {"Texture", &LoadAs<Texture>},
        {"AnimationClip", &LoadAs<ClipSet>}};
    for (const auto& [type, load] : sLoaders) {
        // Compares the class that the script passed with the one found under the name now. A nil
        // type matches no row and ends in the null pointer below.
        if (pType && pType == LuaMgr::Find(type)) {
            return load(pKey);
        }
    }
    return nullptr;
}

/// Settings reach scripts as a table.
ScriptRef LoadSettingsAssetConfig(const std::string& pKey) {
    // The text is JSON and is decoded by the script side's own rapidjson module, so the result is
    // an ordinary table. When there is no such text, the reference is empty and nothing is
    // decoded.
    const auto text = LoadSync<RawAsset>(pKey);
    return text ? LuaMgr::Call<ScriptRef>("require", std::string("rapidjson"))
                      .Find("decode")
                      .Call<ScriptRef>(text->Bytes)
                : ScriptRef();
}

/// The build draws the pictures of a folder onto the pages of an atlas; loaded once, all of them are at hand.
void LoadAtlasAsync(const std::vector<std::string>& pAtlasNames, const std::function<void()>& pCallback) {
    Log::Info("======> subpackage pAtlasNames 数量" + std::to_string(pAtlasNames.size()));
    for (const std::string& name : pAtlasNames) {
        // Pages are numbered from 0 without gaps: for "shop" they are pictures/shop/atlas0.png,
        // pictures/shop/atlas1.png and so on.
        const auto page = [&](int pIndex) { return "pictures/" + name + "/atlas" + std::to_string(pIndex) + ".png"; };
        Log::Info("======> subpackage 分包中图集资源加载 " + name + "开始  time " + std::to_string(Clock::Time()));
        LoadSync<Texture>(page(0));
        // The first page is loaded without asking whether it exists; the others follow up to the
        // first number that has no file. With pages 0, 1 and 3, page 3 would not be reached.
        for (int i = 1; Assets::Exists(page(i)); ++i) {
            LoadSync<Texture>(page(i));
        }
        Log::Info("======> subpackage 分包中图集资源加载  结束 time " + std::to_string(Clock::Time()));
        // Called once per atlas, before the next one is loaded: three names give three calls, an
        // empty list gives none. All of it happens before the function returns.
        Engine::Call(pCallback);
    }
}

void BindAssets(Script& pScript) {
    // LoadAssetSync finds classes by these names, so Material, AudioClip and AnimationClip must be
    // spelled here as they are in its table.
    pScript.Class<Material, Asset>("Material");
    pScript.Class<Template, Asset>("Template");
    pScript.Class<AudioClip, Asset>("AudioClip");
    pScript.Class<ClipSet, Asset>("AnimationClip");
    pScript.Function("LuaHelper.LoadAssetSync", &LoadAssetSync);
    pScript.Function("LuaHelper.LoadSyncSprite", &LoadSync<Sprite>);
    pScript.Function("LuaHelper.LoadMaterialSync", &LoadSync<Material>);
    pScript.Function("LuaHelper.LoadSyncTemplate", &LoadSync<Template>);
    pScript.Function("LuaHelper.LoadSyncAudio", &LoadSync<AudioClip>);
    pScript.Function("LuaHelper.LoadTextSync", &LoadTextSync);
    pScript.Function("LuaHelper.LoadSettingsAssetConfig", &LoadSettingsAssetConfig);
    pScript.Function("LuaHelper.LoadAsyncSprite", &LoadAsync<Sprite>);
    pScript.Function("LuaHelper.LoadAsyncAudio", &LoadAsync<AudioClip>);
    pScript.Function("LuaHelper.LoadAtlasAsync", &LoadAtlasAsync);
    // Paths need no mark: a name that is none is looked up.
    pScript.Function("LuaHelper.OnLoadSyncTexture",
                     [](std::string_view pAddress, std::optional<bool>) { return LoadSync<Texture>(pAddress); });
    pScript.Function("LuaHelper.OnLoadAsyncTexture",
                     [](const std::string& pAddress, bool, std::function<void(std::shared_ptr<Texture>)> pCallback) {
                         LoadAsync<Texture>(pAddress, std::move(pCallback));
                     });
    pScript.Function("LuaHelper.OnInitShader", [] { ZelDriver::GlobalResSvc->InitShader(); });

    // An asset goes when no script and nobody else holds it any more, so there is nothing left to do for a script that
    // says that it has finished with one.
    for (const char* kind : {"Sprite", "Texture", "Audio", "Text", "Material"}) {
        pScript.Function(std::string("LuaHelper.Release") + kind, [](const std::shared_ptr<Asset>&) {});
    }
    pScript.Function("LuaHelper.ReleaseAsset", [](std::optional<std::string>, const std::shared_ptr<Asset>&) {});
}

// ---- Objects

SceneObject* InstantiateSync(const std::string& pAddress, SceneObject* pParent, std::optional<bool> pIsInWorldSpace) {
    // Without the third argument the object does not keep its pose in the world.
    return ZelDriver::GlobalResSvc->Instantiate(pAddress, {pParent, pIsInWorldSpace.value_or(false)});
}

/// Also by one of the parent's components, and with a name.
SceneObject* InstantiateSync2(const std::string& pResName, ObjectOf pParent, const std::string& pName) {
    // A missing parent is an error here, whereas InstantiateSync passes it on to the service.
    if (!pParent.Object) {
        Log::Error("======> InstantiateSync2 error! pRes : " + pResName + ", root is null");
        return nullptr;
    }
    SceneObject* object = InstantiateSync(pResName, pParent.Object, false);
    // An empty name leaves the object with the one that it came with.
    if (object && !pName.empty()) {
        object->Name = pName;
    }
    return object;
}

void InstantiateAsync(const std::string& pAddress, const SpawnPlace& pPlace,
                      std::function<void(SceneObject*)> pCallback) {
    // As in LoadAsync, the arguments are copied into the coroutine, so the caller's place and
    // strings may go at once. The callback is handed to the service here, which calls it with the
    // object.
    const auto load = [](std::string pName, SpawnPlace pWhere, std::function<void(SceneObject*)> pDone) -> Task<> {
        co_await ZelDriver::GlobalResSvc->InstantiateAsync(std::move(pName), pWhere, std::move(pDone));
    };
    Forget(load(pAddress, pPlace, std::move(pCallback)));
}

/// Characters may have a second template with one mesh, which draws faster.
std::string CharacterAddress(const std::string& pAddress) {
    // For "hero" this looks for "hero_Combined" and falls back to "hero" when there is none, so a
    // character without the second template needs no entry anywhere.
    const std::string combined = pAddress + "_Combined";
    return IResService::Has(combined) ? combined : pAddress;
}

// Works in two ways. Without a callback the object is made at once and returned; with one the
// result is null in any case, and the object comes through the callback. A script must not take
// that null for a failure.
SceneObject* CreateCharacter(const std::string& pAddress, SceneObject* pParent, bool pIsInWorldSpace,
                             std::function<void(SceneObject*)> pCallback) {
    const std::string address = CharacterAddress(pAddress);
    if (!pCallback) {
        return InstantiateSync(address, pParent, pIsInWorldSpace);
    }
    InstantiateAsync(address, {pParent, pIsInWorldSpace}, std::move(pCallback));
    return nullptr;
}

/// Darkens what lies behind a node's children.
Picture* AddMask(SceneObject* pParent) {
    if (!pParent) {
        Log::Error("AddMask error! parent is null");
        return nullptr;
    }
    // A second call for the same parent returns the mask that is already there, so masks do not
    // pile up and the fade does not start again.
    if (SceneObject* mask = pParent->Find("__Mask")) {
        return mask->Get<Picture>();
    }
    SceneObject* mask = SceneObject::Create("__Mask", pParent);
    // The first sibling is drawn before the others, which keeps the parent's other children above
    // the mask.
    mask->SetAsFirstSibling();
    mask->AddRect().SetAnchors({0, 0}, {1, 1});
    mask->Rect()->SetSizeDelta({300, 300});
    Picture& picture = mask->Add<Picture>();
    // Black and fully transparent, so the fade below has to change nothing but the alpha.
    picture.Color = glm::vec4(0);
    const Handle<Picture> handle(&picture);
    // Fades to an alpha of 230/255, about 0.9, within 0.2 s. The picture may be destroyed before
    // that, so the tween holds a handle and tests it at each step in place of keeping a bare
    // reference.
    Tweens::Value<float>(0, 230.0f / 255, 0.2f, [handle](float pAlpha) {
        if (handle) {
            handle->Color.a = pAlpha;
        }
    }).SetTarget(mask);
    return &picture;
}

void BindInstances(Script& pScript) {
    pScript.Function("LuaHelper.GetSceneObject", [](ObjectOf pOwner) { return pOwner.Object; });
    pScript.Function("LuaHelper.InstantiateSync", &InstantiateSync);
    pScript.Function("LuaHelper.InstantiateSync2", &InstantiateSync2);
    pScript.Function("LuaHelper.InstantiateAsync1",
                     [](const std::string& pAddress, SceneObject* pParent, bool pIsInWorldSpace,
                        std::function<void(SceneObject*)> pCallback, std::optional<int> pPriority) {
                         InstantiateAsync(pAddress,
                                          {.Parent = pParent,
                                           .KeepWorldPose = pIsInWorldSpace,
                                           .Priority = pPriority.value_or(Assets::HighestPriority)},
                                          std::move(pCallback));
                     });
    pScript.Function("LuaHelper.InstantiateAsync2",
                     [](const std::string& pAddress, float pX, float pY, float pZ, float pRotationX, float pRotationY,
                        float pRotationZ, float pRotationW, SceneObject* pParent,
                        std::function<void(SceneObject*)> pCallback, std::optional<int> pPriority) {
                         // Scripts pass x, y, z, w, but this constructor of glm takes w first. No
                         // rotation comes in as 0, 0, 0, 1 and becomes quat(1, 0, 0, 0).
                         const glm::quat rotation(pRotationW, pRotationX, pRotationY, pRotationZ);
                         InstantiateAsync(pAddress,
                                          {.Parent = pParent,
                                           .Position = glm::vec3(pX, pY, pZ),
                                           .Rotation = rotation,
                                           .Priority = pPriority.value_or(Assets::HighestPriority)},
                                          std::move(pCallback));
                     });
    // Both names do the same, since ObjectOf takes the object itself or one of its components.
    for (const char* name : {"LuaHelper.ReleaseInstance", "LuaHelper.ReleaseInstance2"}) {
        pScript.Function(name, [](ObjectOf pOwner) { ZelDriver::GlobalResSvc->ReleaseInstance(pOwner.Object); });
    }
    for (const char* name :
         {"LuaHelper.DelayReleaseInstance2ObjectPool", "LuaHelper.DelayReleaseInstance2ObjectPool2"}) {
        // The string is accepted and ignored; the pool gets just the object and the delay.
        pScript.Function(name, [](ObjectOf pOwner, std::optional<std::string>, float pDelay) {
            Orvale::ObjectPool::Put(pOwner.Object, pDelay);
        });
    }
    pScript.Function("LuaHelper.CreateCharacter", &CreateCharacter);
    pScript.Function("LuaHelper.AddMask", &AddMask);
    pScript.Function("LuaHelper.DoSliderValue", [](Slider& pSlider, float pEnd, float pSeconds, bool pSnapping) {
        // The tween starts at the slider's present value and may outlive the slider, hence the
        // handle. With snapping the value is rounded at each step: on the way from 0 to 3, 1.4 is
        // shown as 1 and 1.5 as 2.
        const Handle<Slider> slider(&pSlider);
        return Tweens::Value<float>(pSlider.Value(), pEnd, pSeconds, [slider, pSnapping](float pValue) {
            if (slider) {
                slider->Set(pSnapping ? std::round(pValue) : pValue);
            }
        });
    });

    using ZeduvuRadur::ObjectGoStateRecord;
    // Some script names differ from the methods behind them: RefreshBtn captures the present state
    // anew, and ResetOnEnterObjectPool does the same as ResetState.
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
    pScript.Class<LuaComponent, Component>("LuaComponent")
        .Method("SetLuaTable", &LuaComponent::SetLuaTable)
        .Method("OnDestory", &LuaComponent::OnDestory);
}

// ---- Pools, for scripts that fill them before they need them

/// Each key up to its count, so many objects of it a frame.
void PreloadFrameSplitAll(const std::vector<std::string>& pKeys, const std::vector<int>& pCounts, int pPerFrame,
                          std::function<void()> pOnComplete) {
    auto* pools = ZeduvuRadur::PoolService::Instance();
    // Without pools, or with lists that are empty or differ in length, nothing is loaded and
    // pOnComplete is not called. A script that waits for it must pass one count for each key.
    if (!pools || pKeys.empty() || pKeys.size() != pCounts.size()) {
        return;
    }
    std::map<std::string, int> counts;
    for (size_t i = 0; i < pKeys.size(); ++i) {
        // A key that stands twice keeps its last count: "a" with 5 and then "a" with 8 gives 8,
        // not 13.
        counts[pKeys[i]] = pCounts[i];
    }
    ZelFramework::Routine::Wait(pools->PreloadEach(counts, pPerFrame), std::move(pOnComplete));
}

void ForcePreloadAll(const std::function<void()>& pOnAllCompleted) {
    // Unlike PreloadFrameSplitAll, this calls back even when there are no pools, so a script that
    // waits for it goes on.
    if (auto* pools = ZeduvuRadur::PoolService::Instance()) {
        pools->ForcePreloadAll();
    }
    Engine::Call(pOnAllCompleted);
}

void ClearPool(std::string_view pKey) {
    auto* pools = ZeduvuRadur::PoolService::Instance();
    // Missing pools and an unknown key are both passed over in silence.
    if (auto* pool = pools ? pools->FindPool(pKey) : nullptr) {
        pool->Clear();
    }
}

void BindPools(Script& pScript) {
    pScript.Function("PreloadPool.PreloadFrameSplit",
                     [](const std::string& pKey, int pCount, int pPerFrame, std::function<void()> pOnComplete) {
                         // One key is a list of one, so the checks and the callback are those of
                         // PreloadFrameSplitAll.
                         PreloadFrameSplitAll({pKey}, {pCount}, pPerFrame, std::move(pOnComplete));
                     });
    pScript.Function("PreloadPool.PreloadFrameSplitAll", &PreloadFrameSplitAll);
    pScript.Function("PreloadPool.ForcePreloadAll", &ForcePreloadAll);
    pScript.Function("PreloadPool.Clear", &ClearPool);
    pScript.Function("PreloadPool.Get", [](const std::string& pKey, SceneObject* pParent) {
        return PoolExtends::Spawn(pKey, {.Parent = pParent});
    });
    // An object from PreloadPool.Get goes back through here. The string that may follow it is not
    // used.
    pScript.Function("PreloadPool.Release",
                     [](SceneObject* pObject, std::optional<std::string>) { PoolExtends::Recycle(pObject); });
    // No pool stands behind these names: sprites are shared assets, so getting one is an ordinary
    // load, and the release functions below have nothing to do.
    for (const char* name : {"SpritePool.GetSprite", "SpritePool.Get"}) {
        pScript.Function(name, &LoadSync<Sprite>);
    }
    for (const char* name : {"SpritePool.ReleaseSprite", "SpritePool.Release"}) {
        pScript.Function(name, [](const std::shared_ptr<Sprite>&, std::optional<std::string>) {});
    }
}

}  // namespace

// The one function here that other code can call; the rest lies in the unnamed namespace and is
// reached through the names that it registers.
void BindHelpers(Script& pScript) {
    BindAssets(pScript);
    BindInstances(pScript);
    BindPools(pScript);
}

}  // namespace Tolvar
