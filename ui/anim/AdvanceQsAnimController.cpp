/*
 * Moves several objects through one animation whose configuration controllers may share. Playing
 * or posing by name first copies the configuration and looks up its paths below the owner, because
 * the targets are kept in the copy. Play then stops what ran before, puts each effect at its start
 * and hands the copy to the base class, whose steps come back through Update. Each effect counts
 * time from its own start and is left alone outside its range.
 */
#include "ui/anim/AdvanceQsAnimController.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"

#include <algorithm>

using Engine::SceneObject;

namespace Tolvar {
namespace {

/// Names may contain the slash that separates them.
SceneObject* Resolve(SceneObject& pRoot, std::string_view pPath) {
    if (pPath.empty()) {
        return &pRoot;
    }
    for (SceneObject* child : pRoot.Children()) {
        if (pPath == child->Name) {
            return child;
        }
        // A failed search goes on with the next child: "A/B/C" is tried as "B/C" below A, then as
        // "C" below a child named "A/B".
        if (pPath.starts_with(child->Name + "/")) {
            if (SceneObject* found = Resolve(*child, pPath.substr(child->Name.size() + 1))) {
                return found;
            }
        }
    }
    return nullptr;
}

}  // namespace

void AdvanceAnimConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(animName, animDuration, isLoop, nodes);
    pFields.Check(animDuration >= 0.02f, "needs an animDuration of 0.02 at least");
}

void AdvanceAnimConfig::NodeEffect::Describe(Engine::Fields& pFields) {
    // The effect's own fields lie beside "curves" in the same object, not in a nested one.
    Effect.Describe(pFields);
    LIST_FIELDS(curves);
}

std::pair<float, float> AdvanceAnimConfig::NodeEffect::GetActualTimeRange(float pDuration) const {
    if (curves.empty() || curves.front().curve.Empty()) {
        return {0, pDuration};
    }
    // Keys from 0.25 to 0.75 in an animation of 2 seconds give 0.5 to 1.5. The keys must be in
    // order of time.
    const auto& keys = curves.front().curve.Keys;
    return {keys.front().Time * pDuration, keys.back().Time * pDuration};
}

void AdvanceAnimConfig::NodeEffect::Update(SceneObject& pTarget, float pTime, float pDuration, bool pIsLoop) {
    static const Engine::Curve Rising = Engine::Curve::Linear(0, 0, 1, 1);
    const auto [start, end] = GetActualTimeRange(pDuration);
    if (pTime < start || pTime > end) {
        return;
    }
    // The start state is recorded only at the start time itself, which a step may well miss;
    // SetToStartState passes exactly that time.
    Effect.Update({.curTime = pTime - start,
                   .duration = end - start,
                   .curve = curves.empty() ? &Rising : &curves.front().curve,
                   .selfGo = &pTarget,
                   .needRecordNodeStartState = Approximately(start, pTime),
                   .deltaTime = Engine::Clock::DeltaTime(),
                   .isLoop = pIsLoop});
}

void AdvanceAnimConfig::ResolveNodeTargets(SceneObject& pSelf) {
    const auto place = [&](const std::string& pPath, SceneObject* pGiven) {
        // An empty path would resolve to pSelf, so beside a given object it yields null instead.
        return pPath.empty() && pGiven ? nullptr : Resolve(pSelf, pPath);
    };
    for (AnimNode& node : nodes) {
        node.Target = Resolve(pSelf, node.targetRelativePath);
        for (NodeEffect& effect : node.effects) {
            if (auto* move = effect.Effect.As<GoMoveSingleAnimEffect>()) {
                move->SetResolvedPathTargets(place(move->startNodeRelativePath, move->startNodePosition),
                                             place(move->endNodeRelativePath, move->endNodePosition));
            }
        }
    }
}

void AdvanceAnimConfig::SetTo(float std::pair<float, float>::*pEnd) {
    for (AnimNode& node : nodes) {
        for (NodeEffect& effect : node.effects) {
            if (node.Target) {
                // There is no common time here: in 2 seconds, effects over 0 to 0.5 and 0.5 to 1
                // get their end states at 1 and 2 seconds.
                effect.Update(*node.Target, effect.GetActualTimeRange(animDuration).*pEnd, animDuration, false);
            }
        }
    }
}

void AdvanceAnimConfig::Update(SceneObject*, float pTime, bool pIsLoop) {
    // The last step can overshoot. Unclamped, 2.03 of 2 seconds would lie past the range of an
    // effect that ends at 2, and its final value would be skipped.
    const float time = std::clamp(pTime, 0.0f, animDuration);
    for (AnimNode& node : nodes) {
        for (NodeEffect& effect : node.effects) {
            if (node.Target) {
                effect.Update(*node.Target, time, animDuration, pIsLoop);
            }
        }
    }
}

void AdvanceAnimConfig::Stop(SceneObject*, bool pIsComplete) {
    for (AnimNode& node : nodes) {
        for (NodeEffect& effect : node.effects) {
            effect.Effect.Stop(pIsComplete, node.Target);
        }
    }
}

const AdvanceAnimConfig* AdvanceQsAnimController::GetAnimConfigByName(const std::string& pName) const {
    // An empty name finds nothing, not even a configuration without a name; of equal names the
    // first wins.
    const auto found = std::ranges::find_if(
        animConfigs, [&](const auto& pConfig) { return pConfig && !pName.empty() && pConfig->animName == pName; });
    return found == animConfigs.end() ? nullptr : found->get();
}

std::vector<std::string> AdvanceQsAnimController::GetAnimNames() const {
    std::vector<std::string> names;
    for (const auto& config : animConfigs) {
        if (config) {
            names.push_back(config->animName);
        }
    }
    return names;
}

std::shared_ptr<AdvanceAnimConfig> AdvanceQsAnimController::Create(const std::string& pName) {
    const AdvanceAnimConfig* anim = GetAnimConfigByName(pName);
    if (!anim) {
        return nullptr;
    }
    auto copy = std::make_shared<AdvanceAnimConfig>(*anim);
    copy->ResolveNodeTargets(Owner());
    return copy;
}

void AdvanceQsAnimController::Play(const std::string& pName, Callback pCallback) {
    const std::shared_ptr<AdvanceAnimConfig> anim = Create(pName);
    if (!anim) {
        Engine::Log::Warning("未找到动画配置: " + pName);
        Engine::Call(pCallback, false);
        return;
    }
    // This comes after the lookup, so that a missing name interrupts nothing, and before the start
    // state, which would otherwise be recorded from objects still in the middle of the old
    // animation.
    Stop();
    anim->SetToStartState();
    Begin(anim, std::move(pCallback), true);
}

bool AdvanceQsAnimController::SetNodes2AnimStartState(const std::string& pName) {
    // Poses through a copy that is then discarded, so it is never stepped or stopped.
    const auto anim = Create(pName);
    if (anim) {
        anim->SetToStartState();
    }
    return anim != nullptr;
}

bool AdvanceQsAnimController::SetNodes2AnimEndState(const std::string& pName) {
    const auto anim = Create(pName);
    if (anim) {
        anim->SetToEndState();
    }
    return anim != nullptr;
}

float AdvanceQsAnimController::GetPlayProgress() const {
    // Time can exceed the duration while the final callback runs, so 2.03 of 2 seconds counts as
    // 1.
    return Current() ? std::min(Progress(CurrentTime(), Current()->animDuration), 1.0f) : 0;
}

void AdvanceQsAnimController::Describe(Engine::Fields& pFields) {
    AnimController::Describe(pFields);
    LIST_FIELDS(animConfigs);
}

}  // namespace Tolvar
