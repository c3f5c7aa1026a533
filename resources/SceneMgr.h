#pragma once

#include "engine/async/Task.h"
#include "framework/core/Contracts.h"

#include <functional>
#include <set>
#include <string>

namespace ZelFramework::Core {

/// How a scene comes: at once; at once, but behind a bar that moves; or while the game goes on.
enum class SceneLoading { Immediately, Sync, Async };

/// Changes scenes and tells how far it is, from 0 to 1, by the events Global_SceneLoadProgress and
/// Global_SceneDownloadProgress. The bar moves at its own pace, so that it never jumps, and waits at a mark for what is
/// not done yet.
class SceneMgr : public IManager {
public:
    void Init() override;
    void Dispose() override {
        HasInit = InitDone = false;
        mLoaded.clear();
    }

    /// Puts the loaded scene in order, before the player sees it.
    using Command = std::function<Engine::Task<>(const std::string& pKey)>;

    /// False when there is no such scene; the command runs all the same, since callers wait for nothing else.
    Engine::Task<bool> LoadScene(std::string pKey, SceneLoading pHow, Command pCommand = {});

    /// Whether that scene has been loaded. A scene goes when the next one comes; there is nothing else to do.
    bool UnloadScene(std::string_view pKey) const { return mLoaded.contains(pKey); }

    /// What is still to be downloaded for a scene, in bytes.
    static int64_t GetSceneSize(const std::string& pKey);
    /// False when that failed.
    Engine::Task<bool> DownloadScene(std::string pKey);

private:
    void TellProgress() const;
    /// Moves the bar past pMark, but not past pMost, and on until pDone.
    Engine::Task<> MoveBar(float pMark, float pMost, std::function<bool()> pDone);

    float mProgress = 0;
    std::set<std::string, std::less<>> mLoaded;
};

}  // namespace ZelFramework::Core
