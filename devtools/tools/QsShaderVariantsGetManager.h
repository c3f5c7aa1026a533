#pragma once

#include "engine/scene/SceneObject.h"
#include "framework/scene/DeveloperTool.h"

namespace Engine {
class Skeleton;
}

namespace Tolvar {

/// Shows templates one after the other, some at a time, with all their clips and particles: who goes through them sees
/// what is broken, and every material has been drawn once.
///
///     Tool QsShaderVariantsGetManager ProcessFolder templates/cells   shows a folder, or without one everything; or
///                                     AddTemplate templates/cells/template_elicell_bomb.json, and then StartProcess
class QsShaderVariantsGetManager : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::vector<std::string> templates;  ///< addresses
    float defaultInstantiateDelay = 0.5f;
    bool useParticleLifetime = true, useSkeletalAnimationTime = true;
    float lifetimeMultiplier = 0.5f;  ///< for templates whose particles last longer than their clips
    bool logLifetime = true;
    int maxActiveInstances = 4;
    float templateSpacing = 2;

    std::vector<Operation> Operations() override;
    void Describe(Engine::Fields& pFields) override;
    void OnUpdate() override;

    /// Adds a template to those that will be shown. Adding it again changes nothing.
    void AddTemplate(const std::string& pAddress);
    void StartProcess();
    void PauseProcess();
    void CancelProcess();
    const char* StatusDisplay() const;

    /// How long a template is shown, in seconds.
    float CalculateTemplateLifetime(const Engine::SceneObject& pTemplate) const;

private:
    struct TemplateInstance {
        std::string Address;
        Engine::Handle<Engine::SceneObject> Instance;
        float Lifetime, ElapsedTime = 0;
        int SlotIndex;
    };
    void ShowNext();
    int FindAvailableSlot() const;
    Engine::Task<> PlaySkeletalAnimationsSequentially(Engine::Handle<Engine::SceneObject> pInstance);

    std::vector<TemplateInstance> mShown;
    size_t currentTemplateIndex = 0;
    bool isProcessing = false, isPaused = false;
};

/// Plays a state of an animator and clips of skeletons at the same moment, to see them together.
class QsAnimAndSkeletalPlayManager : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    Engine::Handle<Engine::SceneObject> mAnimator;
    std::string mAnimName;
    struct SkeletalAnimItem {
        Engine::Handle<Engine::SceneObject> mSkeleton;
        std::string mAnimName;
        void Describe(Engine::Fields& pFields);
    };
    std::vector<SkeletalAnimItem> mSkeletalAnimItems;

    std::vector<Operation> Operations() override;
    void Describe(Engine::Fields& pFields) override;
    void PlayAnim() const;
};

}  // namespace Tolvar
