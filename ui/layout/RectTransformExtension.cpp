/*
 * Reads and changes how rectangles sit in their parents, writes their layout as text, and copies
 * transforms between objects. GetMargins and SetMargins take one axis at a time, 0 across and 1
 * upwards, with the low end in x and the high end in y. The text functions build on them and on
 * GetMarginType. Functions that measure against the parent check for missing rectangles, while the
 * text functions and SetPivotSafe need an object that has one. TransformExpend repeats
 * UpdateAttributeVal on its list at each update.
 */
#include "ui/layout/RectTransformExtension.h"

#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Graphics.h"
#include "ui/Numbers.h"

#include <glm/common.hpp>

#include <algorithm>
#include <array>
#include <charconv>

using Engine::RectTransform;
using Engine::SceneObject;

namespace Tolvar::RectTransformExtension {
namespace {

const RectTransform* ParentRect(const SceneObject& pObject) {
    return pObject.Parent() ? pObject.Parent()->Rect() : nullptr;
}

/// "[1,2.5]"
std::string Listed(std::initializer_list<float> pNumbers, const char* pBetween = ",") {
    std::string text;
    for (float number : pNumbers) {
        // The shortest text that reads back as the same float, independent of the locale; 32
        // characters are enough for it.
        std::array<char, 32> digits;
        const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), number).ptr;
        // The first number brings the bracket, later ones the separator: 1 and 2.5 become "[1" and
        // then "[1,2.5".
        text += (text.empty() ? "[" : pBetween) + std::string(digits.data(), end);
    }
    return text + "]";
}
std::string Listed(const glm::vec2& pValue, const char* pBetween = ",") {
    return Listed({pValue.x, pValue.y}, pBetween);
}
std::string Listed(const glm::vec3& pValue, const char* pBetween = ",") {
    return Listed({pValue.x, pValue.y, pValue.z}, pBetween);
}

// Both anchors must coincide on exactly 0, 0.5 or 1. Coinciding anchors elsewhere, such as 0.3, do
// not count, so margins can be read and set for them.
bool IsPoint(const RectTransform& pRect, int pAxis) {
    const float anchor = pRect.AnchorMin()[pAxis];
    return anchor == pRect.AnchorMax()[pAxis] && (anchor == 0 || anchor == 0.5f || anchor == 1);
}

}  // namespace

std::optional<glm::vec2> GetMargins(const SceneObject& pObject, int pAxis) {
    const RectTransform* rect = pObject.Rect();
    const RectTransform* parent = ParentRect(pObject);
    if (!rect || !parent || IsPoint(*rect, pAxis)) {
        return std::nullopt;
    }
    // Corners 0 and 2 serve as the low and the high end, brought into the parent's coordinates to
    // be comparable with its rectangle.
    const auto corners = rect->WorldCorners();
    const float low = pObject.Parent()->ToLocal(corners[0])[pAxis];
    const float high = pObject.Parent()->ToLocal(corners[2])[pAxis];
    const float begin = parent->Rect().Min[pAxis];
    const float size = parent->Rect().Size[pAxis];
    // Measured inwards from the anchors, negative where the object sticks out. In a parent from
    // -500 to 500 with anchors 0 and 1, an object from -450 to 470 has margins 50 and 30.
    glm::vec2 margins = {low - begin - rect->AnchorMin()[pAxis] * size, begin + rect->AnchorMax()[pAxis] * size - high};
    for (int i = 0; i < 2; ++i) {
        // Removes the rounding noise of the way through world coordinates.
        margins[i] = std::abs(margins[i]) < 0.0001f ? 0 : margins[i];
    }
    return margins;
}

bool SetMargins(SceneObject& pObject, int pAxis, const glm::vec2& pMargins) {
    RectTransform* rect = pObject.Rect();
    if (!rect) {
        Engine::Log::Error("RectTransform为空");
        return false;
    }
    if (IsPoint(*rect, pAxis)) {
        Engine::Log::Warning(pAxis == 0 ? "当前锚点配置不支持右边距设置" : "当前锚点配置不支持上下边距设置");
        return false;
    }
    if (!ParentRect(pObject)) {
        Engine::Log::Error(pObject.Parent() ? "父节点没有RectTransform组件" : "没有父物体，无法设置边距");
        return false;
    }
    // The checks above cover each case in which GetMargins returns nothing, so the value is there.
    // Keep them in step with it.
    const glm::vec2 change = pMargins - *GetMargins(pObject, pAxis);
    if (change != glm::vec2(0)) {
        glm::vec2 size = rect->SizeDelta();
        // Larger margins make the object smaller. From 50 and 30 to 70 and 40 the change is 20 and
        // 10: the size loses 30, and with a pivot of 0.5 the position moves by 20 - 15 = 5. The
        // low edge thus moves in by 20 and the high one by 10.
        size[pAxis] -= change.x + change.y;
        rect->SetSizeDelta(size);
        glm::vec2 position = rect->AnchoredPosition();
        // The anchored position starts from the pivot's place between the anchors, which does not move.
        position[pAxis] += change.x - rect->Pivot()[pAxis] * (change.x + change.y);
        rect->SetAnchoredPosition(position);
    }
    return true;
}

MarginType GetMarginType(const RectTransform& pRect) {
    const glm::vec2& low = pRect.AnchorMin();
    const glm::vec2& high = pRect.AnchorMax();
    for (float anchor : {low.x, high.x, low.y, high.y}) {
        // One anchor off these places, such as 0.25, is logged and gives None.
        if (!Approximately(anchor, 0) && !Approximately(anchor, 0.5f) && !Approximately(anchor, 1)) {
            Engine::Log::Error("锚点有非法值: anchorMin=(" + std::to_string(low.x) + "," + std::to_string(low.y) +
                               "), anchorMax=(" + std::to_string(high.x) + "," + std::to_string(high.y) +
                               ")，仅允许0, 0.5, 1");
            return MarginType::None;
        }
    }
    const bool across = low.x == 0 && high.x == 1;
    const bool along = low.y == 0 && high.y == 1;
    // What does not span from 0 to 1 on either axis ends as SinglePointAnchor, even a stretch from
    // 0 to 0.5.
    return across && along ? MarginType::AllMargin
           : across        ? MarginType::LeftAndRight
           : along         ? MarginType::BottomAndTop
                           : MarginType::SinglePointAnchor;
}

glm::vec2 GetCurrentCenterZeroLocalPosition(const RectTransform& pRect) {
    // The pivot's distance from the rectangle's middle, so an object placed there has its middle
    // on the parent's origin. Size 200 by 100 with pivot (0, 0) gives (-100, -50). The object's
    // scale is not counted.
    return (pRect.Pivot() - 0.5f) * pRect.Rect().Size;
}

glm::vec2 GetCurrentCenterZeroLocalPosition(const SceneObject& pObject, const glm::vec2& pTargetAnchorMin,
                                            const glm::vec2& pTargetAnchorMax, const SceneObject* pTargetParent) {
    const RectTransform* rect = pObject.Rect();
    const RectTransform* parent = ParentRect(pObject);
    if (!rect || !parent) {
        return glm::vec2(0);
    }
    // Null stands for the present parent. Another parent must have a rectangle, as it is used
    // without a check.
    const bool same = !pTargetParent || pTargetParent == pObject.Parent();
    const RectTransform& target = same ? *parent : *pTargetParent->Rect();
    const glm::vec2 size = target.Rect().Size;
    const glm::vec2 middle = (pTargetAnchorMin + pTargetAnchorMax) * 0.5f;
    // Zero when the target anchors coincide or the pivot is in the middle. With a width of 1000,
    // anchors 0 and 1 and pivot 0 it is -500.
    const glm::vec2 grown = (pTargetAnchorMax - pTargetAnchorMin) * size * (rect->Pivot() - 0.5f);
    if (same) {
        return size * (middle - (rect->AnchorMin() + rect->AnchorMax()) * 0.5f) + grown;
    }
    return glm::vec2(pTargetParent->ToLocal(pObject.Position())) - size * (middle - target.Pivot()) + grown;
}

glm::vec2 GetItemLocalPositionOnParentEdge(const SceneObject& pObject, RectEdgeType pEdge, int pItemCount) {
    const RectTransform* rect = pObject.Rect();
    const RectTransform* parent = ParentRect(pObject);
    if (!rect || !parent) {
        return glm::vec2(0);
    }
    // Which part of the parent it is centred on, and which way leads out.
    constexpr glm::vec2 Edges[] = {{0.5f, 1}, {0.5f, 0}, {0, 0.5f}, {1, 0.5f}};
    // The enum's value is the index, so the table must keep the order of RectEdgeType.
    const glm::vec2 edge = Edges[static_cast<size_t>(pEdge)];
    const glm::vec2 out = (edge - 0.5f) * 2.0f;
    // The middle of the edge, then the item's pivot offset, then whole items outwards. With a
    // parent 1000 high and an item 100 high, both with pivot 0.5, the upper edge gives 550 for a
    // count of 1, just outside, and 450 for 0, just inside.
    return parent->Rect().Size * (edge - parent->Pivot()) + GetCurrentCenterZeroLocalPosition(*rect) +
           out * rect->Rect().Size * (static_cast<float>(pItemCount) - 0.5f);
}

std::string GetRectTransformConfigStr(const SceneObject& pObject) {
    const RectTransform& rect = *pObject.Rect();
    return "{'sizeDelta': " + Listed(rect.SizeDelta(), ", ") +
           ", 'localPosition': " + Listed(pObject.LocalPosition(), ", ") +
           ", 'anchorMin': " + Listed(rect.AnchorMin(), ", ") + ", 'anchorMax': " + Listed(rect.AnchorMax(), ", ") +
           ", 'pivot': " + Listed(rect.Pivot(), ", ") + ", 'rotation': " + Listed(pObject.LocalAngles(), ", ") +
           ", 'scale': " + Listed(pObject.LocalScale(), ", ") + ", }";
}

std::string GetRectTransformConfigStrWithMargin(const SceneObject& pObject) {
    const RectTransform& rect = *pObject.Rect();
    // A pair of -1 stands for an axis without margins, such as one with a point anchor.
    const glm::vec2 sides = GetMargins(pObject, 0).value_or(glm::vec2(-1));
    const glm::vec2 ends = GetMargins(pObject, 1).value_or(glm::vec2(-1));
    // The size is the rectangle's real one here, whereas the other texts write the SizeDelta. The
    // margins come in the order left, right, top, bottom, which is why the ends are swapped.
    return "{'marginType':" + std::to_string(static_cast<int>(GetMarginType(rect))) +
           ",'localPos':" + Listed(pObject.LocalPosition()) + ",'size':" + Listed(rect.Rect().Size) +
           ",'anchorMin':" + Listed(rect.AnchorMin()) + ",'anchorMax':" + Listed(rect.AnchorMax()) +
           ",'rotation':" + Listed(pObject.LocalAngles()) + ",'scale':" + Listed(pObject.LocalScale()) +
           ",'pivot':" + Listed(rect.Pivot()) + ",'margin':" + Listed({sides.x, sides.y, ends.y, ends.x}) + "}";
}

std::string GetGraphicConfigStr(const SceneObject& pObject, bool pWithSpriteName) {
    const auto* picture = pObject.Get<Engine::Picture>();
    // The name stays empty if it isn't wanted or there is no picture or sprite.
    const std::string sprite = pWithSpriteName && picture && picture->Sprite ? picture->Sprite->Name() : "";
    return "{'activeState':" + std::string(pObject.ActiveSelf() ? "1" : "0") + ",'spName':'" + sprite +
           "','size':" + Listed(pObject.Rect()->SizeDelta()) + ",'localPos':" + Listed(pObject.LocalPosition()) + "}";
}

void SetPivotSafe(SceneObject& pObject, const glm::vec2& pPivot) {
    RectTransform& rect = *pObject.Rect();
    // Must be worked out before SetPivot, as it needs the old pivot. Moving the pivot from 0 to 1
    // on a width of 200 at scale 0.5 shifts it by 100, and adding that to the position keeps an
    // unrotated object where it was.
    const glm::vec2 moved = (pPivot - rect.Pivot()) * rect.Rect().Size * glm::vec2(pObject.LocalScale());
    rect.SetPivot(pPivot);
    rect.SetAnchoredPosition(rect.AnchoredPosition() + moved);
}

}  // namespace Tolvar::RectTransformExtension

namespace Tolvar::TransformExtension {

std::string GetPath(const SceneObject& pObject, std::string_view pBelow, std::string_view pSplitter) {
    std::string path = pObject.Name;
    // Climbs until an ancestor is called pBelow, which is left out: C in A/B/C below A gives
    // "B/C". If none has that name, or it is empty, the path begins at the root.
    for (const SceneObject* above = pObject.Parent(); above && (pBelow.empty() || above->Name != pBelow);
         above = above->Parent()) {
        path = above->Name + std::string(pSplitter) + path;
    }
    return path;
}

int GetChildCount(const SceneObject& pObject, bool pIncludeInactive) {
    // Asks for the child's own switch only, so an inactive parent does not lower the count.
    return static_cast<int>(std::ranges::count_if(
        pObject.Children(), [&](const SceneObject* pChild) { return pIncludeInactive || pChild->ActiveSelf(); }));
}

SceneObject* Find(const SceneObject& pObject, std::span<const std::string> pPaths) {
    // The order is the priority: the first path that leads to an object wins, and null means that
    // none did.
    for (const std::string& path : pPaths) {
        if (SceneObject* found = pObject.Find(path)) {
            return found;
        }
    }
    return nullptr;
}

void UpdateAttributeVal(SceneObject& pObject, const SceneObject& pTarget) {
    pObject.SetPosition(pTarget.Position());
    pObject.SetRotation(pTarget.Rotation());
    // Position and rotation are taken in the world but the scale is local, so parents of different
    // scale make the sizes differ.
    pObject.SetLocalScale(pTarget.LocalScale());
}

void UpdateLocalAttributeVal(SceneObject& pObject, const SceneObject& pTarget, bool pRound) {
    // Rounding covers all three vectors or none.
    const auto regular = [pRound](const glm::vec3& pValue) {
        return pRound ? glm::vec3(RegularFloatVal(pValue.x), RegularFloatVal(pValue.y), RegularFloatVal(pValue.z))
                      : pValue;
    };
    pObject.SetLocalPosition(regular(pTarget.LocalPosition()));
    pObject.SetLocalAngles(regular(pTarget.LocalAngles()));
    pObject.SetLocalScale(regular(pTarget.LocalScale()));
}

float RegularFloatVal(float pValue) {
    // Three decimals: 1.23456 becomes 1.235. The first case turns a tiny negative such as -0.00005
    // into 0, where rounding would leave -0.
    return std::abs(pValue) < 0.0001f ? 0 : std::nearbyint(pValue * 1000) / 1000;
}

}  // namespace Tolvar::TransformExtension

namespace Tolvar {

void TransformExpend::AddSyncItem(SceneObject* pItem) {
    // An object is listed once, however often it is added.
    if (std::ranges::none_of(SyncAttributeNode, [&](SceneObject* pOne) { return pOne == pItem; })) {
        SyncAttributeNode.emplace_back(pItem);
    }
}

void TransformExpend::RemoveSyncItem(SceneObject* pItem) {
    // Passing null removes the entries that are empty.
    std::erase_if(SyncAttributeNode, [&](SceneObject* pOne) { return pOne == pItem; });
}

void TransformExpend::OnUpdate() {
    for (SceneObject* object : SyncAttributeNode) {
        // Entries may be empty and are skipped but stay in the list.
        if (object) {
            TransformExtension::UpdateAttributeVal(*object, Owner());
        }
    }
}

void TransformExpend::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(SyncAttributeNode);
}

}  // namespace Tolvar
