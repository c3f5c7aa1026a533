/*
 * Shows a list of templates in a small grid, a limited number at a time, and plays their skeleton
 * clips while they stand there. Operations fill the list and start, pause or cancel a run;
 * OnUpdate then drives it, first removing instances whose time is over, then filling the free
 * slots, and ending the run when nothing is left to show. Each instance has a coroutine of its own
 * for its clips, which shares only the pause flag with the update. A second, simpler tool starts
 * one animator state and several skeleton clips in a single call.
 */
#include "devtools/tools/QsShaderVariantsGetManager.h"

#include "devtools/tools/ToolCommand.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "engine/render/Particles.h"
#include "engine/scene/Templates.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <filesystem>

using Engine::Log;
using ZelFramework::Format;

namespace Tolvar {
namespace {

// Seconds. They bound only a lifetime worked out from particles or clips, not
// defaultInstantiateDelay.
constexpr float MIN_LIFETIME = 0.1f, MAX_LIFETIME = 10;

/// What only stands or goes on for ever is not worth a look.
std::vector<const Engine::Clip*> ClipsOf(const Engine::Skeleton& pSkeleton) {
    // The pointers lead into the skeleton's own clip data, so they must not be used after it is
    // gone. Names are compared in lower case: "Idle_2" and "Attack_End" are left out, while
    // "loop_attack" stays, because "_loop" counts only at the end.
    std::vector<const Engine::Clip*> clips;
    if (!pSkeleton.Clips) {
        return clips;
    }
    for (const Engine::Clip& clip : pSkeleton.Clips->Clips) {
        const std::string name = Engine::Lower(clip.Name);
        if (name.find("idle") == std::string::npos && !name.ends_with("_end") && !name.ends_with("_loop")) {
            clips.push_back(&clip);
        }
    }
    return clips;
}

std::vector<std::string> TemplatesIn(const std::string& pFolder) {
    // Addresses are relative to the data folder, not to pFolder, and sorted, so that the order
    // does not depend on how the file system lists them. A folder that cannot be opened gives an
    // empty list, as the error code keeps the iterator's constructor from throwing.
    const std::filesystem::path data = Engine::Folders::Get().Data;
    std::vector<std::string> found;
    std::error_code error;
    for (const auto& file : std::filesystem::recursive_directory_iterator(
             data / pFolder, std::filesystem::directory_options::follow_directory_symlink, error)) {
        if (file.path().extension() == ".json") {
            found.push_back(file.path().lexically_relative(data).string());
        }
    }
    std::ranges::sort(found);
    return found;
}

}  // namespace

void QsShaderVariantsGetManager::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(templates, defaultInstantiateDelay, useParticleLifetime, useSkeletalAnimationTime, lifetimeMultiplier,
                logLifetime, maxActiveInstances, templateSpacing);
}

std::vector<ZelFramework::DeveloperTool::Operation> QsShaderVariantsGetManager::Operations() {
    return {{"AddTemplate", [this](const std::string& pAddress) { AddTemplate(pAddress); }},
            {"ProcessFolder",
             [this](const std::string& pFolder) {
                 // During a run the added templates simply join it, because OnUpdate compares its
                 // index with the current size of the list; StartProcess then only warns, or
                 // resumes a paused run.
                 std::ranges::for_each(TemplatesIn(pFolder.empty() ? "templates" : pFolder),
                                       [this](const std::string& pAddress) { AddTemplate(pAddress); });
                 StartProcess();
             }},
            {"RemoveTemplate",
             [this](const std::string& pAddress) {
                 // Erasing during a run would shift the entries under currentTemplateIndex, and a
                 // template would be skipped.
                 if (!isProcessing) {
                     std::erase(templates, pAddress);
                 }
             }},
            {"StartProcess", [this] { StartProcess(); }},
            {"PauseProcess", [this] { PauseProcess(); }},
            {"CancelProcess", [this] { CancelProcess(); }},
            {"Status", [this] { Log::Info(StatusDisplay()); }}};
}

const char* QsShaderVariantsGetManager::StatusDisplay() const {
    // The pause is tested first because isProcessing stays true while a run is paused.
    return isPaused ? "已暂停" : isProcessing ? "处理中" : "就绪";
}

void QsShaderVariantsGetManager::AddTemplate(const std::string& pAddress) {
    if (std::ranges::count(templates, pAddress) == 0) {
        templates.push_back(pAddress);
    }
}

void QsShaderVariantsGetManager::StartProcess() {
    // Starting also resumes: a paused run goes on at its old index, so this has to come before the
    // test for a run in progress.
    if (std::exchange(isPaused, false)) {
        return Log::Info("继续处理预制体...");
    }
    if (isProcessing) {
        return Log::Warning("已有处理任务在运行中，请等待完成。");
    }
    if (templates.empty()) {
        return Log::Warning("没有预制体可以处理，请先添加预制体。");
    }
    isProcessing = true;
    currentTemplateIndex = 0;
    // With a limit of 0 OnUpdate would show nothing and report the run as finished at once. The
    // bounded value is written back to the field.
    maxActiveInstances = std::clamp(maxActiveInstances, 1, 64);
    Log::Info(Format("开始处理预制体，共 {0} 个，最大同时活跃数: {1}", templates.size(), maxActiveInstances));
}

void QsShaderVariantsGetManager::PauseProcess() {
    if (isProcessing && !std::exchange(isPaused, true)) {
        Log::Info("暂停处理预制体...");
    }
}

void QsShaderVariantsGetManager::CancelProcess() {
    if (isProcessing) {
        // The coroutines stop before their instances are destroyed. The list of templates is kept,
        // so the next start begins again with its first entry.
        StopRoutines();
        for (const TemplateInstance& shown : std::exchange(mShown, {})) {
            if (shown.Instance) {
                shown.Instance->DestroyNow();
            }
        }
        isProcessing = isPaused = false;
        Log::Info("已取消处理预制体");
    }
}

void QsShaderVariantsGetManager::OnUpdate() {
    if (!isProcessing || isPaused) {
        return;
    }
    // Time is counted only here, after the test for a pause, so a paused instance does not age.
    // The handle is tested because the instance may already have been destroyed elsewhere.
    std::erase_if(mShown, [](TemplateInstance& pShown) {
        pShown.ElapsedTime += Engine::Clock::DeltaTime();
        if (pShown.ElapsedTime < pShown.Lifetime) {
            return false;
        }
        if (pShown.Instance) {
            pShown.Instance->DestroyNow();
        }
        Log::Info(Format("销毁预制体: {0} (实例已存活 {1:F2}秒)", pShown.Address, pShown.ElapsedTime));
        return true;
    });
    // ShowNext moves the index on even when a template cannot be loaded, so this loop always comes
    // to an end and a bad address costs no slot.
    while (static_cast<int>(mShown.size()) < maxActiveInstances && currentTemplateIndex < templates.size()) {
        ShowNext();
    }
    // With a limit of at least 1, an empty list after the filling loop means that every template
    // has been tried.
    if (mShown.empty()) {
        isProcessing = false;
        Log::Info("预制体处理完成");
    }
}

void QsShaderVariantsGetManager::ShowNext() {
    const std::string& address = templates[currentTemplateIndex++];
    const Engine::SceneObject* original = Engine::Templates::Load(address);
    if (!original) {
        return;
    }
    // With a spacing of 2, slot 5 lies at x = 2 * (5 % 3 - 1) = 2 and y = 2 * (5 / 3 - 1) = 0.
    // Slots from 9 on continue in further rows.
    const int slot = FindAvailableSlot();
    Log::Info(Format("生成预制体: {0} ({1}/{2})", address, currentTemplateIndex, templates.size()));
    const float lifetime = CalculateTemplateLifetime(*original);
    Engine::SceneObject* instance = Engine::Templates::Instantiate(address, &Owner());
    LiftAboveBoard(*instance);
    // Three columns, on the board's plane.
    instance->SetLocalPosition(
        {templateSpacing * static_cast<float>(slot % 3 - 1), templateSpacing * static_cast<float>(slot / 3 - 1), 0});
    mShown.push_back({address, instance, lifetime, 0, slot});
    StartRoutine(PlaySkeletalAnimationsSequentially(instance));
}

int QsShaderVariantsGetManager::FindAvailableSlot() const {
    // Takes the lowest free number, so places are used again: with slots 0, 1 and 3 taken the
    // result is 2.
    int slot = 0;
    while (std::ranges::count(mShown, slot, &TemplateInstance::SlotIndex) > 0) {
        ++slot;
    }
    return slot;
}

float QsShaderVariantsGetManager::CalculateTemplateLifetime(const Engine::SceneObject& pTemplate) const {
    // Particle systems run side by side, so the longest counts; clips are played one after
    // another, so their lengths are added up.
    float particles = 0, clips = 0;
    if (useParticleLifetime) {
        for (const auto* system : pTemplate.GetAllInChildren<Engine::ParticleSystem>(true)) {
            particles = std::max(particles, system->Duration + system->Lifetime.Max);
        }
    }
    if (useSkeletalAnimationTime) {
        for (const auto* skeleton : pTemplate.GetAllInChildren<Engine::Skeleton>(true)) {
            for (const Engine::Clip* clip : ClipsOf(*skeleton)) {
                clips += clip->Length;
            }
        }
    }
    // The multiplier applies only when the particles last longer. At 0.5, particles of 6 seconds
    // and clips of 2 give 3 seconds; particles of 30 give 15, which is then cut to 10.
    const float longest = particles > clips ? particles * lifetimeMultiplier : clips;
    if (longest <= 0) {
        return defaultInstantiateDelay;
    }
    const float lifetime = std::clamp(longest, MIN_LIFETIME, MAX_LIFETIME);
    if (logLifetime) {
        Log::Info(Format("预制体 {0} 计算生命周期: {1:F2}秒 (粒子: {2:F2}秒, Skeletal: {3:F2}秒)", pTemplate.Name,
                         lifetime, particles, clips));
    }
    return lifetime;
}

Engine::Task<> QsShaderVariantsGetManager::PlaySkeletalAnimationsSequentially(
    Engine::Handle<Engine::SceneObject> pInstance) {
    // The plain pointers are turned into handles before the first wait, because the instance can
    // be destroyed while this coroutine is suspended.
    const std::vector<Engine::Skeleton*> all = pInstance->GetAllInChildren<Engine::Skeleton>(true);
    const std::vector<Engine::Handle<Engine::Skeleton>> skeletons(all.begin(), all.end());
    std::string played;
    for (const auto& skeleton : skeletons) {
        const auto clips = skeleton ? ClipsOf(*skeleton) : std::vector<const Engine::Clip*>();
        for (const Engine::Clip* clip : clips) {
            co_await Engine::Seconds(0.1);
            // The skeleton may have gone during the wait or during the clip before, so it is
            // tested before the clip pointer is used again.
            if (!skeleton) {
                co_return;
            }
            skeleton->ClearTracks();
            skeleton->Play(clip->Name);
            Log::Info(Format("播放Skeletal动画: {0} -> {1} (时长: {2:F2}秒)", skeleton->Owner().Name, clip->Name,
                             clip->Length));
            played += (played.empty() ? "" : " -> ") + skeleton->Owner().Name + ":" + clip->Name;
            // During a pause nothing is subtracted, so the clip keeps its remaining time, in step
            // with the lifetime that OnUpdate holds still.
            for (float left = clip->Length; left > 0; left -= isPaused ? 0 : Engine::Clock::DeltaTime()) {
                co_await Engine::NextFrame();
            }
        }
    }
    if (!played.empty()) {
        Log::Info("Skeletal动画序列播放完成: " + played);
    }
}

// ---- Several together

void QsAnimAndSkeletalPlayManager::SkeletalAnimItem::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(mSkeleton, mAnimName);
}

void QsAnimAndSkeletalPlayManager::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(mAnimator, mAnimName, mSkeletalAnimItems);
    pFields.MayBeEmpty(mAnimator);
}

std::vector<ZelFramework::DeveloperTool::Operation> QsAnimAndSkeletalPlayManager::Operations() {
    return {{"PlayAnim", [this] { PlayAnim(); }},
            {"GetAnimNames", [this] {
                 // Unlike ClipsOf this leaves no clip out, so idle and loop clips are listed too.
                 for (const SkeletalAnimItem& item : mSkeletalAnimItems) {
                     const auto* skeleton = item.mSkeleton ? item.mSkeleton->Get<Engine::Skeleton>() : nullptr;
                     if (skeleton && skeleton->Clips) {
                         for (const Engine::Clip& clip : skeleton->Clips->Clips) {
                             Log::Info(clip.Name);
                         }
                     }
                 }
             }}};
}

// Entries without an object or without the needed component are passed over, and the others still
// play.
void QsAnimAndSkeletalPlayManager::PlayAnim() const {
    if (auto* animator = mAnimator ? mAnimator->Get<Engine::Animator>() : nullptr) {
        animator->Play(mAnimName);
    }
    for (const SkeletalAnimItem& item : mSkeletalAnimItems) {
        if (auto* skeleton = item.mSkeleton ? item.mSkeleton->Get<Engine::Skeleton>() : nullptr) {
            skeleton->Play(item.mAnimName);
        }
    }
}

}  // namespace Tolvar
