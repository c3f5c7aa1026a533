#pragma once

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

#include <optional>

/// Margins and places of rectangles within that of their parent. A margin is the way from the anchor's line to the
/// rectangle's edge. There is none on an axis whose anchors lie together on an edge or in the middle; scripts read -1.
namespace Tolvar::RectTransformExtension {

enum class MarginType { None, SinglePointAnchor, LeftAndRight, BottomAndTop, AllMargin };
enum class RectEdgeType { Top, Bottom, Left, Right };

/// Left and right (axis 0) or bottom and top (axis 1).
std::optional<glm::vec2> GetMargins(const Engine::SceneObject& pObject, int pAxis);
/// False, with the reason in the log, where there are none.
bool SetMargins(Engine::SceneObject& pObject, int pAxis, const glm::vec2& pMargins);

/// How it is anchored. None, and an error in the log, unless all anchors lie on edges or in the middle.
MarginType GetMarginType(const Engine::RectTransform& pRect);

/// Where its centre lies on its parent's origin.
glm::vec2 GetCurrentCenterZeroLocalPosition(const Engine::RectTransform& pRect);
/// Where the centre would lie with other anchors, also in another parent.
glm::vec2 GetCurrentCenterZeroLocalPosition(const Engine::SceneObject& pObject, const glm::vec2& pTargetAnchorMin,
                                            const glm::vec2& pTargetAnchorMax,
                                            const Engine::SceneObject* pTargetParent = nullptr);
/// Beyond an edge of the parent by so many of its own sizes; with 0 just within it.
glm::vec2 GetItemLocalPositionOnParentEdge(const Engine::SceneObject& pObject, RectEdgeType pEdge, int pItemCount = 0);

// The layout of an object as a table in the scripts' language, for those that write it down.
std::string GetRectTransformConfigStr(const Engine::SceneObject& pObject);
std::string GetRectTransformConfigStrWithMargin(const Engine::SceneObject& pObject);
std::string GetGraphicConfigStr(const Engine::SceneObject& pObject, bool pWithSpriteName);

/// Stays where it is.
void SetPivotSafe(Engine::SceneObject& pObject, const glm::vec2& pPivot);

}  // namespace Tolvar::RectTransformExtension

namespace Tolvar::TransformExtension {

/// The names from below an object of this name, or from the top, down to the object itself.
std::string GetPath(const Engine::SceneObject& pObject, std::string_view pBelow = {}, std::string_view pSplitter = "/");
inline std::string GetPathInUIRoot(const Engine::SceneObject& pObject, std::string_view pSplitter = "/") {
    return GetPath(pObject, "[Global_UI_Root]", pSplitter);
}
/// Direct children; inactive ones on request.
int GetChildCount(const Engine::SceneObject& pObject, bool pIncludeInactive = false);
/// The first of several paths that leads to something.
Engine::SceneObject* Find(const Engine::SceneObject& pObject, std::span<const std::string> pPaths);
/// Takes over the target's place in the world but for the scale, or within the parent.
void UpdateAttributeVal(Engine::SceneObject& pObject, const Engine::SceneObject& pTarget);
void UpdateLocalAttributeVal(Engine::SceneObject& pObject, const Engine::SceneObject& pTarget, bool pRound = false);
/// Rounds to three decimals, halves to even.
float RegularFloatVal(float pValue);

}  // namespace Tolvar::TransformExtension

namespace Tolvar {

/// Has other objects follow its own, wherever they are.
class TransformExpend : public Engine::Component {
public:
    std::vector<Engine::Handle<Engine::SceneObject>> SyncAttributeNode;

    void AddSyncItem(Engine::SceneObject* pItem);
    void RemoveSyncItem(Engine::SceneObject* pItem);
    void ClearAllSyncItem() { SyncAttributeNode.clear(); }

    void Describe(Engine::Fields& pFields) override;
    void OnUpdate() override;
};

}  // namespace Tolvar
