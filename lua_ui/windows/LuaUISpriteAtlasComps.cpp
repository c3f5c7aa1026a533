/*
 * Puts sprites into pictures of a window, from the pairs of path and address that were gathered
 * before Init(). Init() either loads them in turn and calls back before it returns, or starts a
 * coroutine that waits for all the loads together. Both ways end in Show() for each picture and
 * set mLoadDone, which Dispose() checks.
 */
#include "lua_ui/windows/LuaUISpriteAtlasComps.h"

#include "engine/core/Call.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"

#include <algorithm>

using Engine::SceneObject;
using Engine::Sprite;

namespace ZelFramework::Core {

static void Show(const SceneObject* pWindow, const std::string& pPath, std::shared_ptr<Sprite> pSprite) {
    // A null window is passed over without a word, as it may have gone while the sprite was
    // loading; a missing picture below a living one is logged.
    if (auto* picture = pWindow ? pWindow->Find<Engine::Picture>(pPath) : nullptr) {
        picture->Sprite = std::move(pSprite);
    } else if (pWindow) {
        HLog::Error("error! {0}\nexception{1}", pPath, "there is no picture");
    }
}

void LuaUISpriteAtlasComps::AddDataItem(const std::string& pPath, const std::string& pSpriteAddress) {
    if (std::ranges::find(mItems, pPath, &Item::Path) == mItems.end()) {
        mItems.push_back({pPath, pSpriteAddress});
    }
}

void LuaUISpriteAtlasComps::Init(SceneObject& pWindow, std::function<void()> pCompleted, HEnum::ResLoadMode pMode) {
    using enum HEnum::ResLoadMode;
    mLoadDone = false;
    // Default defers to the static LoadMode: with that at Sync the loop below runs, with anything
    // else the coroutine does.
    if (pMode != Sync && (pMode != Default || LoadMode != Sync)) {
        mLoading.Start(LoadAll(pWindow, std::move(pCompleted)));
        return;
    }
    for (const Item& item : mItems) {
        Show(&pWindow, item.Path, ZelDriver::GlobalResSvc->LoadAsset<Sprite>(item.Address));
    }
    mLoadDone = true;
    Engine::Call(pCompleted);
}

Engine::Task<> LuaUISpriteAtlasComps::LoadAll(SceneObject& pWindow, std::function<void()> pCompleted) {
    std::vector<Engine::Task<>> loads;
    for (const Item& item : mItems) {
        loads.push_back(Load(&pWindow, item));
    }
    auto all = Engine::WhenAll(std::move(loads));
    co_await all;
    mLoadDone = true;
    Engine::Call(pCompleted);
}

// Both parameters are held by value, so the wait depends neither on mItems staying as it is nor on
// the window living on.
Engine::Task<> LuaUISpriteAtlasComps::Load(Engine::Handle<SceneObject> pWindow, Item pItem) {
    const std::shared_ptr<Sprite> sprite = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<Sprite>(pItem.Address);
    Show(pWindow.Get(), pItem.Path, sprite);
}

void LuaUISpriteAtlasComps::Dispose() {
    if (!mLoadDone) {
        HLog::Error("卸载UI图集资源失败! 尚未加载完成图集资源");
    }
    mLoadDone = false;
}

}  // namespace ZelFramework::Core
