/*
 * Finds out how much room objects want, and sizes and places them accordingly. LayoutSize::Of asks
 * an object's components, and a group that controls sizes asks it for its children in turn, so one
 * question can run down through nested groups. Widths are settled before heights, because a height
 * may follow from a width. Enabled controllers are kept in a shared list, and each rebuild takes
 * them through two rounds: FitSize from the deepest upwards, then Arrange from the top downwards.
 */
#include "engine/ui/Layout.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Vectors.h"

#include <glm/common.hpp>

#include <algorithm>
#include <limits>

namespace Engine {

// Asks for a size without a limit on the width. It stays infinite when padding is taken off, so
// code that shares out room has to test for it before using it as a size.
constexpr float Unlimited = std::numeric_limits<float>::infinity();

LayoutSize LayoutSize::Of(const SceneObject& pObject, float pWidth) {
    LayoutSize size;
    // Components do not add up: on each axis the largest wish counts, so a text and a picture on
    // one object get room for the larger of them.
    for (const auto& component : pObject.Components()) {
        if (const auto* sized = component->Enabled() ? dynamic_cast<const LayoutSized*>(component.get()) : nullptr) {
            const LayoutSize own = sized->Measure(pWidth);
            size.Min = glm::max(size.Min, own.Min);
            size.Preferred = glm::max(size.Preferred, own.Preferred);
            size.Flexible = glm::max(size.Flexible, own.Flexible);
        }
    }
    if (const auto* element = pObject.Get<LayoutElement>()) {
        // Each axis is replaced on its own, and 0 counts as a value. If the components prefer 120
        // x 40 and the element says (-1, 60), the result is 120 x 60.
        for (int axis : {0, 1}) {
            size.Min[axis] = element->Min[axis] < 0 ? size.Min[axis] : element->Min[axis];
            size.Preferred[axis] = element->Preferred[axis] < 0 ? size.Preferred[axis] : element->Preferred[axis];
            size.Flexible[axis] = element->Flexible[axis] < 0 ? size.Flexible[axis] : element->Flexible[axis];
        }
    }
    // Share relies on this: with a preferred size below the least one, its slack could become
    // negative.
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
    // Handles, because a controller may vanish while others are at work; each is tested again
    // before its call. The list is fixed here, so one that is enabled during the rounds waits for
    // the next rebuild.
    std::vector<std::pair<int, Handle<LayoutController>>> byDepth;
    for (LayoutController* controller : pControllers) {
        int depth = 0;
        for (const SceneObject* above = controller->Owner().Parent(); above; above = above->Parent()) {
            ++depth;
        }
        byDepth.emplace_back(depth, controller);
    }
    std::stable_sort(byDepth.begin(), byDepth.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    // Inner sizes come first, since an outer fitter measures what they result in. Arranging goes
    // the other way, since a group may resize a child that is itself a group and has to share out
    // that new size.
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

void LayoutController::RebuildAll() {
    Engine::Rebuild(std::vector(sLive));
}

void LayoutController::OnEnable() {
    // Being static, this registers the listener once, with the first controller that is enabled,
    // however many follow.
    [[maybe_unused]] static const int sListener = World::BeforeDraw.Add(RebuildAll);
    sLive.push_back(this);
}

void LayoutController::OnDisable() {
    std::erase(sLive, this);
}

// ---- Groups

std::vector<LayoutGroup::Child> LayoutGroup::Children(float pRoom) const {
    std::vector<Child> children;
    for (SceneObject* child : Owner().Children()) {
        const auto* element = child->Get<LayoutElement>();
        if (child->ActiveSelf() && child->Rect() && !(element && element->Ignore)) {
            // Without ControlSize the present size is both the least and the preferred one, so the
            // group asks for just what its children take up now.
            const glm::vec2 own = Way == Direction::Grid ? CellSize : child->Rect()->Rect().Size;
            children.push_back({child, {own, own, glm::vec2(0)}, own});
        }
    }
    if (ControlSize && Way != Direction::Grid) {
        for (Child& child : children) {
            // Asked twice: first without a limit, to learn the widths, then with the width that
            // Share has given, to learn the height. In a vertical group 200 wide, a wrapping text
            // that prefers 300 gets 200 and is then asked how high it is at 200.
            child.mWanted = LayoutSize::Of(*child.mObject, Unlimited);
        }
        Share(children, 0, pRoom);
        for (Child& child : children) {
            const LayoutSize wanted = LayoutSize::Of(*child.mObject, child.mSize.x);
            child.mWanted = {{child.mWanted.Min.x, wanted.Min.y},
                             {child.mWanted.Preferred.x, wanted.Preferred.y},
                             {child.mWanted.Flexible.x, wanted.Flexible.y}};
            // Provisional where sizes are controlled: Arrange shares out the heights again, as it
            // knows the height of the room.
            child.mSize.y = wanted.Preferred.y;
        }
    }
    return children;
}

void LayoutGroup::Share(std::vector<Child>& pChildren, int pAxis, float pRoom) const {
    // The comparison is true for the axis across the direction. There a child that prefers 300 and
    // needs 80 gets 200 in a room of 200, but 80 in one of 50, and sticks out. A flexible child
    // takes the whole room, unless that is infinite.
    if (pAxis != (Way == Direction::Vertical)) {  // each has all of it
        for (Child& child : pChildren) {
            const auto& [min, preferred, flexible] = child.mWanted;
            child.mSize[pAxis] = flexible[pAxis] > 0 && pRoom < Unlimited
                                     ? pRoom
                                     : std::max(min[pAxis], std::min(preferred[pAxis], pRoom));
        }
        return;
    }
    // The loop takes off a gap for every child, one more than there are between them; the gap
    // added here makes up for it.
    float left = pRoom + Spacing[pAxis];
    float slack = 0;
    float flexible = 0;
    for (const Child& child : pChildren) {
        left -= child.mWanted.Preferred[pAxis] + Spacing[pAxis];
        slack += child.mWanted.Preferred[pAxis] - child.mWanted.Min[pAxis];
        flexible += child.mWanted.Flexible[pAxis];
    }
    // Too little room takes from what is above the least; some left over goes to the flexible.
    const float shrink = left < 0 && slack > 0 ? std::min(1.0f, -left / slack) : 0;
    const float share = left > 0 && left < Unlimited && flexible > 0 ? left / flexible : 0;
    for (Child& child : pChildren) {
        const auto& [min, preferred, own] = child.mWanted;
        // One of share and shrink is 0 at least. Take a gap of 10 and children that prefer 150 and
        // 100, with least sizes of 50 and 100. In a room of 210, 50 are missing and the slack is
        // 100, so shrink is 0.5 and both get 100. In a room of 310, 50 are left over; with
        // flexible values of 1 and 4 they get 160 and 140.
        child.mSize[pAxis] = preferred[pAxis] + share * own[pAxis] - shrink * (preferred[pAxis] - min[pAxis]);
    }
}

int LayoutGroup::ColumnCount(size_t pChildren, float pRoom) const {
    // At least 1, even without children, because callers divide by the result.
    const int all = std::max(1, static_cast<int>(pChildren));
    // A row has one gap less than cells, hence the added spacing; the 0.01 makes up for rounding.
    // A room of 320 with cells of 100 and gaps of 10 gives just over 3, so 3 columns. The
    // comparison below is made before the conversion to int, which an infinite value would not
    // survive.
    const float fitting = (pRoom + Spacing.x + 0.01f) / (CellSize.x + Spacing.x);
    return Columns > 0 ? Columns : fitting < static_cast<float>(all) ? std::max(1, static_cast<int>(fitting)) : all;
}

LayoutSize LayoutGroup::Measure(float pWidth) const {
    const glm::vec2 padding(Padding.x + Padding.z, Padding.y + Padding.w);
    const std::vector<Child> children = Children(pWidth - padding.x);
    LayoutSize size;
    if (Way == Direction::Grid) {
        const int columns = ColumnCount(children.size(), pWidth - padding.x);
        // Rounded up: 7 children in 3 columns take 3 rows. Without children there are 0 rows, and
        // the gaps are kept from becoming negative.
        const int rows = (static_cast<int>(children.size()) + columns - 1) / columns;
        const glm::vec2 count(columns, rows);
        size.Preferred = count * CellSize + glm::max(count - 1.0f, 0.0f) * Spacing;
    } else {
        // Serves as the index of the axis, 1 for vertical, and !along as the other one. Wishes add
        // up along the direction, and the largest counts across it. Flexible stays 0: a group does
        // not pass on that of its children.
        const int along = Way == Direction::Vertical;
        for (const Child& child : children) {
            const auto& [min, preferred, flexible] = child.mWanted;
            const float gap = &child == &children.front() ? 0 : Spacing[along];
            size.Min[along] += min[along] + gap;
            size.Preferred[along] += preferred[along] + gap;
            size.Min[!along] = std::max(size.Min[!along], min[!along]);
            size.Preferred[!along] = std::max(size.Preferred[!along], preferred[!along]);
        }
    }
    size.Min += padding;
    size.Preferred += padding;
    return size;
}

void LayoutGroup::Arrange() {
    if (!Owner().Rect()) {
        return;
    }
    const Rectangle rect = Owner().Rect()->Rect();
    const glm::vec2 room = rect.Size - glm::vec2(Padding.x + Padding.z, Padding.y + Padding.w);
    const glm::vec2 corner(rect.Min.x + Padding.x, rect.Max().y - Padding.w);  // upper left
    const auto place = [](SceneObject& pChild, const glm::vec2& pUpperLeft, const glm::vec2& pSize) {
        RectTransform& own = *pChild.Rect();
        // Small differences are left alone, so a settled layout sets nothing, although this runs
        // before each picture.
        if (glm::any(glm::greaterThan(glm::abs(own.Rect().Size - pSize), glm::vec2(0.01f)))) {
            own.SetSize(pSize);
        }
        const glm::vec2 pivot = own.Pivot();
        // A position is that of the pivot, with y pointing up. For a size of 100 x 40 and a pivot
        // in the middle it lies 50 to the right of the upper left corner and 20 below it.
        const glm::vec3 position(pUpperLeft + glm::vec2(pivot.x, pivot.y - 1) * pSize, pChild.LocalPosition().z);
        if (glm::any(glm::greaterThan(glm::abs(pChild.LocalPosition() - position), glm::vec3(0.01f)))) {
            pChild.SetLocalPosition(position);
        }
    };
    std::vector<Child> children = Children(room.x);

    if (Way == Direction::Grid) {
        const int count = static_cast<int>(children.size());
        const int columns = ColumnCount(children.size(), room.x);
        const glm::vec2 cells(columns, (count + columns - 1) / columns);
        // What the cells leave free is split by Align. In a room 350 wide, 3 columns of 100 with
        // gaps of 10 leave 30, so 0.5 moves them by 15. For y, 1 means no shift from the top.
        const glm::vec2 start =
            corner + (room + Spacing - cells * (CellSize + Spacing)) * glm::vec2(Align.x, Align.y - 1);
        for (int cell = 0; cell < count; ++cell) {
            glm::vec2 step = (CellSize + Spacing) * glm::vec2(cell % columns, -(cell / columns));
            if (CenterRows) {
                // The last row may be shorter: of 7 children in 3 columns it holds 7 - 6 = 1. The
                // step then takes back the shift in start, so Align.x has no effect on centred
                // rows.
                const int row = std::min(columns, count - cell / columns * columns);
                const float width = static_cast<float>(row) * (CellSize.x + Spacing.x) - Spacing.x;
                step.x += corner.x - start.x + (room.x - width) / 2;
            }
            place(*children[static_cast<size_t>(cell)].mObject, start + step, CellSize);
        }
        return;
    }

    if (ControlSize) {
        Share(children, 1, room.y);
    }
    const int along = Way == Direction::Vertical;
    float left = room[along] + Spacing[along];
    for (const Child& child : children) {
        left -= child.mSize[along] + Spacing[along];
    }
    // Children that are too long for the room begin at its start, whatever Align says.
    float at = std::max(left, 0.0f) * (along ? 1 - Align.y : Align.x);
    for (const auto& [object, wanted, size] : children) {
        const float across = (room[!along] - size[!along]) * (along ? Align.x : 1 - Align.y);
        place(*object, corner + (along ? glm::vec2(across, -at) : glm::vec2(at, -across)), size);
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
    // ColumnCount divides by this sum.
    pFields.Check(CellSize.x + Spacing.x > 0, "needs cells with a width");
}

// ---- Fitters

void SizeFitter::FitSize() {
    RectTransform* rect = Owner().Rect();
    if (!rect) {
        return;
    }
    glm::vec2 size = rect->Rect().Size;
    // The width has to come first, as the height is asked for at that width; if the width is not
    // fitted, the present one serves.
    if (Horizontal) {
        size.x = LayoutSize::Of(Owner(), Unlimited).Preferred.x;
    }
    if (Vertical) {
        size.y = LayoutSize::Of(Owner(), size.x).Preferred.y;
    }
    if (glm::any(glm::greaterThan(glm::abs(rect->Rect().Size - size), glm::vec2(0.01f)))) {
        rect->SetSize(size);
    }
}

void SizeFitter::Describe(Fields& pFields) {
    pFields("horizontal", Horizontal);
    pFields("vertical", Vertical);
}

}  // namespace Engine
