#pragma once

#include "engine/async/Task.h"
#include "framework/core/Contracts.h"

#include <functional>
#include <string>

namespace ZelFramework::Core {

/// How a scene comes: at once; at once, but behind a bar that moves; or while the game goes on.
enum class SceneLoading { Immediately, Sync, Async };

/// Changes scenes and tells how far it is, from 0 to 1, by the events Global_SceneLoadProgress and
/// Global_SceneDownloadProgress. The bar moves at its own pace, so that it never jumps, and waits at a mark for what is
/// not done yet.
class SceneMgr : public IManager {
public:
    void Init() override { HasInit = InitDone = true; }
    void Dispose() override { HasInit = InitDone = false; }

    /// Puts the loaded scene in order, before the player sees it.
    using Command = std::function<Engine::Task<>(const std::string& pKey)>;

    /// False when there is no such scene; the command runs all the same, since callers wait for nothing else.
    Engine::Task<bool> LoadScene(std::string pKey, SceneLoading pHow, Command pCommand = {});

    /// What is still to be downloaded for a scene, in bytes.
    static int64_t GetSceneSize(const std::string& pKey);
    /// False when that failed.
    Engine::Task<bool> DownloadScene(std::string pKey);

private:
    void TellProgress() const;
    /// Moves the bar to pMark, and waits there until pDone.
    Engine::Task<> MoveBar(float pMark, std::function<bool()> pDone);

    float mProgress = 0;
};

}  // namespace ZelFramework::Core
