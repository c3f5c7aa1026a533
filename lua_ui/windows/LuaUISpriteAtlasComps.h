#pragma once

#include "engine/async/Task.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/HEnum.h"

#include <functional>
#include <vector>

namespace ZelFramework::Core {

/// Fills pictures of a window whose template leaves them empty.
///
///     LuaUISpriteAtlasComps pictures;
///     pictures.AddDataItem("Tra_Top/Img_Gold", "icon_gold");
///     pictures.Init(window, [] { … });
class LuaUISpriteAtlasComps {
public:
    /// The picture at a path below the window; one that has an address already keeps it.
    void AddDataItem(const std::string& pPath, const std::string& pSpriteAddress);
    /// Calls back when all of them are there, or cannot be had.
    void Init(Engine::SceneObject& pWindow, std::function<void()> pCompleted,
              HEnum::ResLoadMode pMode = HEnum::ResLoadMode::Default);
    /// Lets go of the atlases; allowed once all have come. The window keeps what it shows.
    void Dispose();

    /// What Default means, for all windows: at once with Sync, else over some frames.
    static inline HEnum::ResLoadMode LoadMode = HEnum::ResLoadMode::Default;

private:
    struct Item {
        std::string Path, Address;
    };
    static Engine::Task<> Load(Engine::Handle<Engine::SceneObject> pWindow, Item pItem);
    Engine::Task<> LoadAll(Engine::SceneObject& pWindow, std::function<void()> pCompleted);

    std::vector<Item> mItems;
    bool mLoadDone = false;
    Engine::Routines mLoading;
};

}  // namespace ZelFramework::Core
