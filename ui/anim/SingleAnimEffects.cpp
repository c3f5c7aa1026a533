/*
 * Turns the progress of an animation into changes of an object's position, alpha, scale, size,
 * rotation, text, colour or activity. SingleAnimEffect holds one kind of effect in a variant and
 * visits it: GetNode() finds the target, RecordNodeAnimStartData() keeps its present value when
 * asked to, and Update() sets the new one. Stop() takes the same way to Reset2AnimStart(), if the
 * reset type fits. Recording must come before the updates, as several modes start from the
 * recorded value.
 */
#include "ui/anim/SingleAnimEffects.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <cmath>

using Engine::SceneObject;

namespace Tolvar {
namespace {

/// Each axis by its own way; axes that do not change stay at the start.
template <class Vector, size_t Count>
Vector Between(const Vector& pFrom, const Vector& pTo, const std::array<AnimAxis, Count>& pAxes, float pProgress) {
    // From 2 to 10 at linear progress 0.25 gives 4. An axis that does not change is still written,
    // with its start value.
    Vector now;
    for (int i = 0; i < static_cast<int>(Count); ++i) {
        now[i] = pAxes[static_cast<size_t>(i)].At(pFrom[i], pTo[i], pProgress);
    }
    return now;
}

/// The recorded values of the axes that change, the present ones of the others.
glm::vec3 Restored(const glm::vec3& pRecorded, const glm::vec3& pNow, const std::array<AnimAxis, 3>& pAxes) {
    return {pAxes[0].Change ? pRecorded.x : pNow.x, pAxes[1].Change ? pRecorded.y : pNow.y,
            pAxes[2].Change ? pRecorded.z : pNow.z};
}

/// Makes it hold a new value of the kind with this index.
template <class Variant, size_t... Index>
void Emplace(Variant& pVariant, size_t pIndex, std::index_sequence<Index...>) {
    ((pIndex == Index ? void(pVariant.template emplace<Index>()) : void()), ...);
}

}  // namespace

void ReadValue(const Engine::DataNode& pNode, AnimAxis& pAxis) {
    // A curve in the file is enough to switch the axis on; a plain true or false leaves Way as it
    // was.
    if (pNode.IsList()) {
        pAxis.Change = true;
        ReadValue(pNode, pAxis.Way);
    } else {
        ReadValue(pNode, pAxis.Change);
    }
}

float QsBaseUpdateData::GetCurCurveValue() const {
    // curve must not be null; the effects that call this test it first. A curve that overshoots to
    // 1.2 counts as 1.
    return std::clamp(curve->Evaluate(ProgressValue()), 0.0f, 1.0f);
}

template <class Kind>
Kind* BaseSingleAnimEffect<Kind>::GetNode(SceneObject* pSelf) const {
    SceneObject* node = isSelf ? pSelf : otherNode.Get();
    // Only the animated object itself may have a component added; another node is left as it is.
    [[maybe_unused]] const bool add = isSelf && autoAddCompOnNotExist;
    if constexpr (std::is_same_v<Kind, SceneObject>) {
        return node;
    } else if (!node) {
        return nullptr;
    } else if constexpr (std::is_same_v<Kind, Engine::RectTransform>) {
        return add ? &node->AddRect() : node->Rect();
    } else if constexpr (std::is_base_of_v<Engine::Component, Kind>) {
        return add ? &node->GetOrAdd<Kind>() : node->Get<Kind>();
    } else {
        return node->Get<Kind>();
    }
}

void GoMoveSingleAnimEffect::Update(SceneObject& pNode, const QsBaseUpdateData& pNow) {
    // A path, when set, puts the resolved node first and the given one second; without a path the
    // order is reversed.
    const auto place = [](const std::string& pPath, SceneObject* pGiven, SceneObject* pFound) {
        SceneObject* first = pPath.empty() ? pGiven : pFound;
        return first ? first : pPath.empty() ? pFound : pGiven;
    };
    const SceneObject* start = place(startNodeRelativePath, startNodePosition, mResolvedStartNode);
    const SceneObject* end = place(endNodeRelativePath, endNodePosition, mResolvedEndNode);
    // With only an end node, the move starts from the recorded position; with only a start node,
    // it ends moveDistance away from it.
    const bool needsStart = moveCtrlType != MoveCtrlType::TargetEndPositionNode;
    const bool needsEnd = moveCtrlType != MoveCtrlType::TargetStartPositionNode;
    if ((needsStart && !start) || (needsEnd && !end)) {
        Engine::Log::Warning("动画播放失败，相关节点未配置");
        return;
    }
    // Positions are read anew in each update, so the move follows nodes that move. A start at x
    // 100 and a distance of 50 give 125 at linear progress 0.5.
    const glm::vec3 from = needsStart ? start->Position() : mAnimStartPosition;
    const glm::vec3 to = needsEnd ? end->Position() : from + moveDistance;
    pNode.SetPosition(Between(from, to, Axes, pNow.ProgressValue()));
}

void GoMoveSingleAnimEffect::Reset2AnimStart(SceneObject& pNode) {
    pNode.SetPosition(Restored(mAnimStartPosition, pNode.Position(), Axes));
}

void GoMoveSingleAnimEffect::Describe(Engine::Fields& pFields) {
    BaseSingleAnimEffect::Describe(pFields);
    LIST_FIELDS(moveCtrlType, startNodeRelativePath, endNodeRelativePath, startNodePosition, endNodePosition,
                moveDistance);
    pFields("x", Axes[0]);
    pFields("y", Axes[1]);
    pFields("z", Axes[2]);
}

void CanvasGroupSingleAnimEffect::Update(Engine::CanvasGroup& pNode, const QsBaseUpdateData& pNow) {
    if (pNow.curve) {
        pNode.Alpha = pNow.GetCurCurveValue();
    }
}

void ScaleSingleAnimEffect::Update(SceneObject& pNode, const QsBaseUpdateData& pNow) {
    const float progress = pNow.ProgressValue();
    // The two ends come from fields, the way between from the curves alone, which are scales and
    // not shares: a curve value of 0.8 sets 0.8, whatever startScale and endScale are.
    if (Approximately(progress, 0)) {
        pNode.SetLocalScale(scaleCtrlType == ScaleCtrlType::TargetStartAndEndScale ? startScale : mStartScale);
    } else if (Approximately(progress, 1)) {
        pNode.SetLocalScale(endScale);
    } else {
        pNode.SetLocalScale(
            {xScaleCurve.Evaluate(progress), yScaleCurve.Evaluate(progress), zScaleCurve.Evaluate(progress)});
    }
}

void ScaleSingleAnimEffect::Describe(Engine::Fields& pFields) {
    BaseSingleAnimEffect::Describe(pFields);
    LIST_FIELDS(scaleCtrlType, startScale, endScale, xScaleCurve, yScaleCurve, zScaleCurve);
}

void RectSizeSingleAnimEffect::Update(Engine::RectTransform& pNode, const QsBaseUpdateData& pNow) {
    const glm::vec2 from = rectSizeCtrlType == RectSizeCtrlType::TargetStartAndEndSize ? startSize : mStartSize;
    const float progress = pNow.ProgressValue();
    // Shares of the way, not clamped: 100 to 200 at 0.5 gives 150, and at 1.2 gives 220. The
    // default curves are constantly 1, which gives endSize from the first update on.
    const glm::vec2 way(widthSizeCurve.Evaluate(progress), heightSizeCurve.Evaluate(progress));
    pNode.SetSizeDelta(from + (endSize - from) * way);
}

void RectSizeSingleAnimEffect::Describe(Engine::Fields& pFields) {
    BaseSingleAnimEffect::Describe(pFields);
    LIST_FIELDS(rectSizeCtrlType, startSize, endSize, widthSizeCurve, heightSizeCurve);
}

void RotationSingleAnimEffect::Update(SceneObject& pNode, const QsBaseUpdateData& pNow) {
    const glm::vec3 from =
        rotationCtrlType == RotationCtrlType::TargetStartAndEndRotation ? startRotation : mAnimStartRotation;
    // A shake swings around from: with 30 and a shakeRotation of 10, curve values of 1 and -1 give
    // 40 and 20.
    const glm::vec3 to = rotationCtrlType == RotationCtrlType::Shake ? from + shakeRotation : endRotation;
    pNode.SetAngles(Between(from, to, Axes, pNow.ProgressValue()));
}

void RotationSingleAnimEffect::Reset2AnimStart(SceneObject& pNode) {
    pNode.SetLocalAngles(Restored(mAnimStartRotation, pNode.LocalAngles(), Axes));
}

void RotationSingleAnimEffect::Describe(Engine::Fields& pFields) {
    BaseSingleAnimEffect::Describe(pFields);
    LIST_FIELDS(rotationCtrlType, startRotation, endRotation, shakeRotation);
    pFields("x", Axes[0]);
    pFields("y", Axes[1]);
    pFields("z", Axes[2]);
}

void TextTextAnimEffect::Update(Engine::Label& pNode, const QsBaseUpdateData& pNow) {
    const auto& texts = animMode == ETextAnimMode::Curve ? curveTextSetting.texts : fixedTextSetting.texts;
    if (texts.empty()) {
        return;
    }
    const size_t last = texts.size() - 1;
    if (animMode == ETextAnimMode::Fixed) {
        mTimer += pNow.deltaTime;
        if (mTimer >= fixedTextSetting.interval) {
            mTimer = 0;
            // After the last text a loop goes back to the first, else the last one stays. With an
            // interval of 0.5 and frames of 0.2 s, the text changes at the third frame, and the
            // 0.1 s left over is dropped.
            mCurrentTextIndex = mCurrentTextIndex < last ? mCurrentTextIndex + 1 : pNow.isLoop ? 0 : last;
            pNode.SetText(texts[mCurrentTextIndex]);
        }
        return;
    }
    float time = pNow.ProgressValue();
    if (pNow.isLoop && curveTextSetting.totalDuration > 0) {
        // At progress 1 the remainder is 0, so a loop is back at the curve's start; smaller values
        // come out as they were.
        time = std::fmod(time * curveTextSetting.totalDuration, curveTextSetting.totalDuration) /
               curveTextSetting.totalDuration;
    }
    // Four texts make last 3, so a curve value of 0.5 gives 1.5 and thus the second text; the last
    // one needs the full 1.
    const float place = std::floor(curveTextSetting.curve.Evaluate(time) * static_cast<float>(last));
    const auto index = static_cast<size_t>(std::clamp(place, 0.0f, static_cast<float>(last)));
    if (index != mCurrentTextIndex) {
        mCurrentTextIndex = index;
        pNode.SetText(texts[index]);
    }
}

void TextTextAnimEffect::Reset2AnimStart(Engine::Label& pNode) {
    // Nothing was recorded for the label, so a reset shows the first text and starts the counting
    // anew.
    mCurrentTextIndex = 0;
    mTimer = 0;
    const auto& texts = animMode == ETextAnimMode::Curve ? curveTextSetting.texts : fixedTextSetting.texts;
    if (!texts.empty()) {
        pNode.SetText(texts.front());
    }
}

void TextTextAnimEffect::Describe(Engine::Fields& pFields) {
    BaseSingleAnimEffect::Describe(pFields);
    LIST_FIELDS(animMode, curveTextSetting, fixedTextSetting);
}

void ColorSingleAnimEffect::Update(Engine::Colored& pNode, const QsBaseUpdateData& pNow) {
    const glm::vec4 from = colorCtrlType == ColorCtrlType::TargetStartAndEndColor ? startColor : mAnimStartColor;
    // A fade keeps the recorded red, green and blue and moves alpha alone: from 1 to a targetAlpha
    // of 0, linear progress 0.25 gives 0.75.
    const glm::vec4 to = colorCtrlType == ColorCtrlType::Fade ? glm::vec4(glm::vec3(from), targetAlpha) : endColor;
    pNode.Color = Between(from, to, Channels, pNow.ProgressValue());
}

void ColorSingleAnimEffect::Describe(Engine::Fields& pFields) {
    BaseSingleAnimEffect::Describe(pFields);
    LIST_FIELDS(colorCtrlType, startColor, endColor, targetAlpha);
    pFields("r", Channels[0]);
    pFields("g", Channels[1]);
    pFields("b", Channels[2]);
    pFields("a", Channels[3]);
}

void GoActiveSingleAnimEffect::Update(SceneObject& pNode, const QsBaseUpdateData& pNow) {
    if (pNow.curve) {
        // Strictly above: with a threshold of 0, a curve value of 0 switches the object off.
        pNode.SetActive(pNow.GetCurCurveValue() > activeThreshold);
    }
}

void GoActiveSingleAnimEffect::Describe(Engine::Fields& pFields) {
    BaseSingleAnimEffect::Describe(pFields);
    LIST_FIELDS(activeThreshold);
}

void SingleAnimEffect::Update(const QsBaseUpdateData& pNow) {
    std::visit(
        [&](auto& pEffect) {
            if (auto* node = pEffect.GetNode(pNow.selfGo)) {
                // Recorded before the update, which may start from the recorded value in this very
                // call. An effect without a node is skipped.
                if (pNow.needRecordNodeStartState) {
                    pEffect.RecordNodeAnimStartData(*node);
                }
                pEffect.Update(*node, pNow);
            }
        },
        mEffect);
}

void SingleAnimEffect::Stop(bool pIsComplete, SceneObject* pSelf) {
    const EResetType only = pIsComplete ? EResetType::ResetOnComplete : EResetType::ResetOnStop;
    // None never gets past this; ResetOnCompleteOrStop does at both kinds of end.
    if (ResetType != only && ResetType != EResetType::ResetOnCompleteOrStop) {
        return;
    }
    std::visit(
        [&](auto& pEffect) {
            if (auto* node = pEffect.GetNode(pSelf)) {
                pEffect.Reset2AnimStart(*node);
            }
        },
        mEffect);
}

void SingleAnimEffect::Describe(Engine::Fields& pFields) {
    pFields("type", mType);
    // The kind is swapped before its fields are described, since those are the new kind's own. A
    // changed type starts from defaults and loses the former settings and recorded start.
    if (mType != Type()) {
        Emplace(mEffect, static_cast<size_t>(mType),
                std::make_index_sequence<std::variant_size_v<decltype(mEffect)>>());
    }
    pFields("resetType", ResetType);
    std::visit([&](auto& pEffect) { pEffect.Describe(pFields); }, mEffect);
}

}  // namespace Tolvar
