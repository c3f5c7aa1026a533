#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

namespace Tolvar {

/// How large a box can be on a part of the screen, in pixels. It was made for a screen of some height; 0 stands for what
/// is not known of it. pAdjust is added to what fits; 1.3 is the most.
float ScaleToFit(const glm::vec2& pContent, float pDesignHeight, glm::vec2 pRoom, bool pCanMagnify, float pAdjust);

/// Scales its node so that a box of known size fits the part of the screen that can be used.
class NodeAutoScale : public Engine::Component {
public:
    float contentWidth = 0;
    float contentHeight = 0;
    float designHeight = 0;  ///< of the screen that the box was made for
    bool isCanMagnify = false;
    float scaleAdjust = 0;  ///< added to what fits; 1.3 is the most
    float runtimeScaleAdjust = 0;

    void AjustScale();
    void SetRuntimeScaleAdjust(float pAdjust, bool pRefresh = true);

    OVERRIDE_FIELDS(contentWidth, contentHeight, designHeight, isCanMagnify, scaleAdjust)
    void OnEnable() override { AjustScale(); }
};

/// Makes its node as wide as very wide screens are.
class NodeAutoWidth : public Engine::Component {
public:
    void OnStart() override;
};

/// Shrinks a node until what is seen of it stays within another rectangle.
class NodeOverflowScaleOffset : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> content;   ///< the own object when null
    Engine::Handle<Engine::SceneObject> viewport;  ///< the content's parent when null
    Engine::Handle<NodeAutoScale> nodeAutoScale;   ///< is told; the one beside it when null
    bool applyOnStart = true;
    bool applyOnEnable = true;
    bool applyEveryFrame = false;
    bool directApplyIfNoNodeAutoScale = true;  ///< else only a NodeAutoScale is told
    bool onlyScaleDown = true;
    bool fillAvailableArea = false;  ///< grows until the first corner touches the edge
    bool includeInactiveChildren = false;
    glm::vec2 padding = glm::vec2(0);
    float extraScaleOffset = 0;

    void RefreshScaleOffset();

    OVERRIDE_FIELDS(content, viewport, nodeAutoScale, applyOnStart, applyOnEnable, applyEveryFrame,
                    directApplyIfNoNodeAutoScale, onlyScaleDown, fillAvailableArea, includeInactiveChildren, padding,
                    extraScaleOffset)
    void OnStart() override;
    void OnEnable() override;
    void OnLateUpdate() override;

private:
    float FitMultiplier(const Engine::SceneObject& pContent, const Engine::SceneObject& pViewport) const;
    Engine::Rectangle ContentBounds(const Engine::SceneObject& pContent, const Engine::SceneObject& pViewport) const;

    std::optional<glm::vec3> mBaseScale;  // of the content, where nothing else scales it
};

}  // namespace Tolvar
