#include "engine/ui/Layout.h"

#include "engine/scene/Scene.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Vectors.h"

#include <glm/common.hpp>

#include <algorithm>
#include <cmath>

namespace Engine {

LayoutSize LayoutSize::Of(const SceneObject& pObject) {
    LayoutSize size;
    for (const auto& component : pObject.Components()) {
        if (const auto* sized = component->Enabled() ? dynamic_cast<const LayoutSized*>(component.get()) : nullptr) {
            const LayoutSize own = sized->Measure();
            size.Min = glm::max(size.Min, own.Min);
            size.Preferred = glm::max(size.Preferred, own.Preferred);
            size.Flexible = glm::max(size.Flexible, own.Flexible);
        }
    }
    if (const auto* element = pObject.Get<LayoutElement>()) {
        for (int axis : {0, 1}) {
            size.Min[axis] = element->Min[axis] < 0 ? size.Min[axis] : element->Min[axis];
            size.Preferred[axis] = element->Preferred[axis] < 0 ? size.Preferred[axis] : element->Preferred[axis];
            size.Flexible[axis] = element->Flexible[axis] < 0 ? size.Flexible[axis] : element->Flexible[axis];
        }
    }
    size.Preferred = glm::max(size.Preferred, size.Min);
    return size;
}

void LayoutElement::Describe(Fields& pFields) {
    pFields("ignore", Ignore);
    pFields("min", Min);
    pFields("preferred", Preferred);
    pFields("flexible", Flexible);
}

// ---- The two rounds

static std::vector<LayoutController*> sLive;

static void Rebuild(const std::vector<LayoutController*>& pControllers) {
    std::vector<std::pair<int, Handle<LayoutController>>> byDepth;
    for (LayoutController* controller : pControllers) {
        int depth = 0;
        for (const SceneObject* above = controller->Owner().Parent(); above; above = above->Parent()) {
            ++depth;
        }
        byDepth.emplace_back(depth, controller);
    }
    std::stable_sort(byDepth.begin(), byDepth.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (auto inner = byDepth.rbegin(); inner != byDepth.rend(); ++inner) {
        if (LayoutController* controller = inner->second) {
            controller->FitSize();
        }
    }
    for (const auto& [depth, outer] : byDepth) {
        if (LayoutController* controller = outer) {
            controller->Arrange();
        }
    }
}

void LayoutController::Rebuild(SceneObject& pObject) {
    std::vector<LayoutController*> below = pObject.GetAllInChildren<LayoutController>();
    std::erase_if(below, [](const LayoutController* pController) { return !pController->Live(); });
    Engine::Rebuild(below);
}

void LayoutController::RebuildAll() { Engine::Rebuild(std::vector(sLive)); }

void LayoutController::OnEnable() {
    [[maybe_unused]] static const int sListener = World::BeforeDraw.Add(RebuildAll);
    sLive.push_back(this);
}

void LayoutController::OnDisable() { std::erase(sLive, this); }

// ---- Groups

std::vector<SceneObject*> LayoutGroup::Placed() const {
    std::vector<SceneObject*> placed;
    for (SceneObject* child : Owner().Children()) {
        const auto* element = child->Get<LayoutElement>();
        if (child->ActiveSelf() && child->Rect() && !(element && element->Ignore)) {
            placed.push_back(child);
        }
    }
    return placed;
}

LayoutSize LayoutGroup::SizeOf(const SceneObject& pChild) const {
    if (ControlSize) {
        LayoutSize own = LayoutSize::Of(pChild);
        if (Way == Direction::Vertical) {  // the height of a text follows from the width that it will have
            const float room = Owner().Rect()->Rect().Size.x - Padding.x - Padding.z;
            const float width = own.Flexible.x > 0 ? room : std::max(own.Min.x, std::min(own.Preferred.x, room));
            RectTransform& rect = *pChild.Rect();
            if (std::abs(rect.Rect().Size.x - width) > 0.01f) {
                rect.SetSize({width, rect.Rect().Size.y});
                own.Preferred.y = LayoutSize::Of(pChild).Preferred.y;
            }
        }
        return own;
    }
    const glm::vec2 own = pChild.Rect()->Rect().Size;
    return {own, own, glm::vec2(0)};
}

int LayoutGroup::ColumnCount(size_t pChildren) const {
    if (Columns > 0) {
        return Columns;
    }
    const float room = Owner().Rect()->Rect().Size.x - Padding.x - Padding.z + Spacing.x;
    return std::clamp(static_cast<int>((room + 0.01f) / (CellSize.x + Spacing.x)), 1,
                      std::max(1, static_cast<int>(pChildren)));
}

LayoutSize LayoutGroup::Measure() const {
    LayoutSize size;
    const std::vector<SceneObject*> children = Placed();
    if (Way == Direction::Grid) {
        const int columns = ColumnCount(children.size());
        const int rows = (static_cast<int>(children.size()) + columns - 1) / columns;
        const glm::vec2 count(columns, rows);
        size.Preferred = count * CellSize + glm::max(count - 1.0f, 0.0f) * Spacing;
    } else {
        const int along = Way == Direction::Vertical;
        for (const SceneObject* child : children) {
            const LayoutSize own = SizeOf(*child);
            const float gap = child == children.front() ? 0 : Spacing[along];
            size.Min[along] += own.Min[along] + gap;
            size.Preferred[along] += own.Preferred[along] + gap;
            size.Min[!along] = std::max(size.Min[!along], own.Min[!along]);
            size.Preferred[!along] = std::max(size.Preferred[!along], own.Preferred[!along]);
        }
    }
    const glm::vec2 padding(Padding.x + Padding.z, Padding.y + Padding.w);
    size.Min += padding;
    size.Preferred += padding;
    return size;
}

void LayoutGroup::Arrange() {
    const std::vector<SceneObject*> children = Placed();
    if (children.empty() || !Owner().Rect()) {
        return;
    }
    const Rectangle rect = Owner().Rect()->Rect();
    const glm::vec2 room = rect.Size - glm::vec2(Padding.x + Padding.z, Padding.y + Padding.w);
    const glm::vec2 corner(rect.Min.x + Padding.x, rect.Max().y - Padding.w);  // upper left
    const auto place = [](SceneObject& pChild, const glm::vec2& pUpperLeft, const glm::vec2& pSize) {
        RectTransform& own = *pChild.Rect();
        if (glm::any(glm::greaterThan(glm::abs(own.Rect().Size - pSize), glm::vec2(0.01f)))) {
            own.SetSize(pSize);
        }
        const glm::vec2 pivot = own.Pivot();
        const glm::vec3 position(pUpperLeft + glm::vec2(pivot.x, pivot.y - 1) * pSize, pChild.LocalPosition().z);
        if (glm::any(glm::greaterThan(glm::abs(pChild.LocalPosition() - position), glm::vec3(0.01f)))) {
            pChild.SetLocalPosition(position);
        }
    };
    const LayoutSize wanted = Measure();
    const glm::vec2 used = wanted.Preferred - glm::vec2(Padding.x + Padding.z, Padding.y + Padding.w);

    if (Way == Direction::Grid) {
        const int columns = ColumnCount(children.size());
        const glm::vec2 start = corner + (room - used) * glm::vec2(Align.x, Align.y - 1);
        for (size_t i = 0; i < children.size(); ++i) {
            const auto cell = static_cast<int>(i);
            glm::vec2 step = (CellSize + Spacing) * glm::vec2(cell % columns, -(cell / columns));
            if (CenterRows) {
                const int row = std::min(columns, static_cast<int>(children.size()) - cell / columns * columns);
                const float width = static_cast<float>(row) * (CellSize.x + Spacing.x) - Spacing.x;
                step.x += corner.x - start.x + (room.x - width) / 2;
            }
            place(*children[i], start + step, CellSize);
        }
        return;
    }

    const int along = Way == Direction::Vertical;
    float flexible = 0;
    for (const SceneObject* child : children) {
        flexible += SizeOf(*child).Flexible[along];
    }
    const float left = room[along] - used[along];
    // Too little room takes from what is above the least; some left over goes to the flexible.
    const float slack = used[along] - (wanted.Min[along] - (along ? Padding.y + Padding.w : Padding.x + Padding.z));
    const float shrink = left < 0 && slack > 0 ? std::min(1.0f, -left / slack) : 0;
    const float share = left > 0 && flexible > 0 ? left / flexible : 0;
    float at = flexible > 0 || left < 0 ? 0 : left * (along ? 1 - Align.y : Align.x);
    for (SceneObject* child : children) {
        const LayoutSize own = SizeOf(*child);
        glm::vec2 size = own.Preferred;
        size[along] += share * own.Flexible[along] - shrink * (own.Preferred[along] - own.Min[along]);
        if (ControlSize) {
            size[!along] = own.Flexible[!along] > 0 ? room[!along]
                                                    : std::max(own.Min[!along], std::min(size[!along], room[!along]));
        }
        const float across = (room[!along] - size[!along]) * (along ? Align.x : 1 - Align.y);
        place(*child, corner + (along ? glm::vec2(across, -at) : glm::vec2(at, -across)), size);
        at += size[along] + Spacing[along];
    }
}

void LayoutGroup::Describe(Fields& pFields) {
    pFields("direction", Way);
    pFields("padding", Padding);
    pFields("spacing", Spacing);
    pFields("align", Align);
    pFields("controlSize", ControlSize);
    pFields("cellSize", CellSize);
    pFields("columns", Columns);
    pFields("centerRows", CenterRows);
    pFields.Check(CellSize.x + Spacing.x > 0, "needs cells with a width");
}

// ---- Fitters

void SizeFitter::FitSize() {
    RectTransform* rect = Owner().Rect();
    if (!rect) {
        return;
    }
    const glm::vec2 wanted = LayoutSize::Of(Owner()).Preferred;
    const glm::vec2 size(Horizontal ? wanted.x : rect->Rect().Size.x, Vertical ? wanted.y : rect->Rect().Size.y);
    if (glm::any(glm::greaterThan(glm::abs(rect->Rect().Size - size), glm::vec2(0.01f)))) {
        rect->SetSize(size);
    }
}

void SizeFitter::Describe(Fields& pFields) {
    pFields("horizontal", Horizontal);
    pFields("vertical", Vertical);
}

}  // namespace Engine
