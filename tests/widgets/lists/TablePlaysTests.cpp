/*
 * Plays random steps on a grid, a table, a loop and an infinite list, and checks each against
 * positions and contents that the test works out itself. Every test brings two functions to Play:
 * one does a random step, the other checks the widget after it was switched on and left to rest.
 * Callbacks change the widgets or keep a record of what they were told, and the checks compare
 * that record with the scene. The callbacks refer to variables of the current seed, so each widget
 * is destroyed, with two frames to spare, before these go out of scope.
 */
#include "tests/widgets/lists/ListPlays.h"
#include "widgets/lists/InfiniteList.h"
#include "widgets/lists/QsLuaGridScrollView.h"
#include "widgets/lists/QsScrollTable.h"
#include "widgets/lists/ZLoopScrollView.h"

#include <set>

using namespace Orvale::UI;
using Engine::SceneObject;
using Tolvar::UI::ZLoopScrollView;
using ZelFW::UIComponent::InfiniteList::InfiniteList_Horizontal;
using ZelFW::UIComponent::InfiniteList::InfiniteList_Vertical;
using ZelFW::UIComponent::InfiniteList::InfiniteListBase;
using ZelFW::UIComponent::InfiniteList::ItemModel;
using ZelFW::UIComponent::InfiniteList::StateType;

namespace {

// Members for the end of a list's template, without the enclosing braces. The viewport stretches
// over the whole list, and the item of 90 by 50 gives the sizes that the checks below reckon with.
constexpr const char* Scrolled =
    R"("TouchArea": {}, "children": [{"name": "Viewport", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]},
        "children": [{"name": "Content", "rect": {}}]}, {"name": "item", "active": false, "rect": {"size": [90, 50]}}])";

struct TablePlaysTest : ListPlays {
    /// Steps of pDo with some frames between them, then rest, then pCheck; again and again.
    template <class Do, class Check>
    void Play(SceneObject& pList, int pRounds, Do pDo, Check pCheck) {
        // An assertion in pCheck leaves only pCheck, so the loop itself has to notice the failure
        // and stop.
        for (int round = 0; round < pRounds && !HasFatalFailure(); ++round) {
            SCOPED_TRACE("round " + std::to_string(round));
            for (int step = Below(30); step > 0; --step) {
                pDo();
                Frames(Below(4));
            }
            // A step may have switched the widget off; it has to be on while it comes to rest.
            pList.SetActive(true);
            Frames(180);
            pCheck();
        }
    }
};

}  // namespace

TEST_F(TablePlaysTest, AGridShowsItsCellsWhateverHappened) {
    SceneObject* cell = Add(R"({"name": "cell", "active": false, "rect": {"size": [30, 40]}, "Picture": {}})");
    for (unsigned seed = 0; seed < 3; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        mRandom.seed(seed);
        SceneObject* object = Add(R"({"name": "grid", "rect": {"size": [100, 300]}, "TouchArea": {},
            "QsLuaGridScrollView": {"params": {"defaultItemSize": 50, "maxCellsPerGroup": )" +
                                  std::to_string(1 + Below(4)) + "}}}");
        auto& grid = *object->Get<QsLuaGridScrollView>();
        const auto fill = [&] {
            grid.OnItemUIRefreshWithCallBack.Add([&](SceneObject* pCell, int pItem, const std::function<void()>&) {
                pCell->Name = std::to_string(pItem);
                // Once in a while the data is replaced while a cell is being filled, so the grid
                // must cope with new items in the middle of its work.
                if (Below(300) == 0) {
                    grid.UpdateData(Some(90), Below(2), Below(2));
                }
            });
        };
        const auto near = [&] {
            const auto& visible = grid.VisibleHolders();
            // Turns the first visible row into a cell index and goes from 8 before it to 11 after
            // it, also past the ends of the data.
            return (visible.empty() ? 0 : visible.front()->ItemIndex * grid.Params.MaxCellsPerGroup) + Below(20) - 8;
        };
        const auto act = [&] {
            switch (Below(14)) {
                case 0:
                case 1: return grid.UpdateData(Some(90), Below(2), Below(2));
                case 2: return grid.SetGridItemSpace(static_cast<float>(Below(10)));
                case 3: return grid.SetIgnoreLayoutForEmptyCells(Below(2));
                case 4: return grid.UpdateDefaultItemSize(static_cast<float>(30 + Below(50)));
                case 5:
                    grid.SmoothOutBackScrollTo(
                        near(), Seconds(), 0.6f, 20, Below(3) / 2.0, Below(3) / 2.0,
                        [&] { grid.SetNormalizedPosition(Below(11) / 10.0); }, Below(2));
                    return;
                case 6: grid.SmoothScrollTo(near(), Seconds()); return;
                case 7: return grid.SetNormalizedPosition(Below(11) / 10.0);
                case 8: return object->SetActive(!object->Active());
                case 9: return object->Rect()->SetSize({100, 200 + Below(3) * 70});
                case 10:
                    if (Below(4) == 0) {
                        grid.ViewDispose();
                        // The listener is added again before the grid is initialized, since every
                        // new cell needs its name.
                        fill();
                        grid.InitScrollView(cell, Some(90));
                    }
                    return;
                default: return DragSomewhere();
            }
        };
        fill();
        grid.InitScrollView(cell, Some(90));
        Play(*object, 6, act, [&] {
            const size_t perRow = static_cast<size_t>(grid.Params.MaxCellsPerGroup);
            // Rounds up: 7 items at 3 a row make (7 + 2) / 3 = 3 rows, and no items make none.
            ASSERT_EQ(static_cast<size_t>(grid.GetItemsCount()), (grid.Data.size() + perRow - 1) / perRow);
            CheckRows(grid, grid.Params);
            for (const auto& holder : grid.VisibleHolders()) {
                const auto& cells = static_cast<QsLuaGridCellGroupViewsHolder&>(*holder).Cells;
                ASSERT_EQ(cells.size(), perRow);
                for (size_t i = 0; i < perRow; ++i) {
                    // With 3 cells a row, the second cell of row 2 is item 2 * 3 + 1 = 7. In the
                    // last row the index can pass the end of the data.
                    const size_t index = static_cast<size_t>(holder->ItemIndex) * perRow + i;
                    const bool isUsed = index < grid.Data.size();
                    // Cells without an item stay in the row and are hidden by a scale of 0, so
                    // their names, which may be old, are not compared.
                    ASSERT_EQ(cells[i]->LocalScale().x, isUsed ? 1 : 0);
                    ASSERT_TRUE(!isUsed || (cells[i]->Active() && cells[i]->Name == std::to_string(grid.Data[index])));
                }
            }
        });
        object->Destroy();
        Frames(2);
    }
}

TEST_F(TablePlaysTest, ATableHasEveryItemInItsPlaceAndTellsEverybody) {
    for (unsigned seed = 0; seed < 6; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        mRandom.seed(seed);
        constexpr const char* Groups[] = {"default", "qsTaskView", "activityItem"};
        // Two of the six seeds use this group, and only they exchange items in one call.
        const bool isTaskView = seed % 3 == 1;
        SceneObject* object = Add(
            R"({"name": "table", "rect": {"size": [300, 300]}, "TouchArea": {}, "QsScrollTable": {"itemRoot": "root",
            "constraintType": "fixedColumnCount", "constraintCount": 3, "itemAnimGroupCfg": {"itemMoveSpeed": 3000}, "itemAnimGroupType": ")" +
            std::string(Groups[seed % 3]) + R"("}, "children": [{"name": "root", "rect": {"size": [300, 300]}}]})");
        auto& table = *object->Get<QsScrollTable>();
        int asked = 0, told = 0;
        // Calling this counts a promise and returns the callback that redeems it, so it must be
        // called only where the callback is handed to the table.
        const auto done = [&] {
            ++asked;
            return [&] { ++told; };
        };
        const auto make = [&](int pCount) {
            QsScrollTable::Items items;
            for (int i = 0; i < pCount; ++i) {
                // The items are children of the content from the start, before the table is told
                // of them by AddItems or Reposition.
                SceneObject* item = SceneObject::Create(std::to_string(mNext++), table.Content.Get());
                item->AddRect().SetSize({90, 90});
                items.push_back(item);
            }
            return items;
        };
        // Picks each child with a chance of one in four, so the result is often empty.
        const auto some = [&] {
            QsScrollTable::Items items;
            for (SceneObject* item : table.RichChildrenTransformList()) {
                if (Below(4) == 0) {
                    items.push_back(item);
                }
            }
            return items;
        };
        make(8);
        table.Reposition();
        const auto act = [&] {
            switch (Below(9)) {
                case 0: return table.Reposition(done(), true);
                case 1: return table.Reposition(done());
                // The index goes up to 11 and may be past the last item; the callback is owed all
                // the same.
                case 2: return table.RepositionItem(Below(12), done(), Below(2));
                case 3:
                case 4: return table.AddItems(make(Below(4)), done());
                case 5: return table.RemoveItems(some(), done());
                case 6:
                    // For the other groups this step does nothing, and no promise is counted
                    // either.
                    if (isTaskView) {
                        table.RefreshItemsWithRemoveAndAdd(some(), make(Below(3)), done());
                    }
                    return;
                case 7: return object->SetActive(!object->Active());
                default:
                    for (SceneObject* item : some()) {  // by somebody who does not know of the table
                        item->Destroy();
                    }
            }
        };
        Play(*object, 6, act, [&] {
            // Callbacks may still be due after the rest. The limit of 600 frames turns a lost one
            // into a failure instead of a test without end.
            for (int i = 0; i < 600 && told < asked; ++i) {
                Frame();
            }
            // Equality also catches a callback that was called twice.
            ASSERT_EQ(told, asked);
            // Puts in order what is left after items were destroyed without the table's knowledge.
            // It passes no callback, so the counts stay as they are.
            table.Reposition({}, true);
            Frames(120);
            const QsScrollTable::Items items = table.RichChildrenTransformList();
            const std::vector<glm::vec3> places = table.GetNewPositionList(items);
            for (size_t i = 0; i < items.size(); ++i) {
                // Compared without tolerance: an animation has to end exactly on its target, not
                // just near it.
                ASSERT_EQ(items[i]->LocalPosition(), places[i]) << i << " of " << items.size();
                ASSERT_EQ(items[i]->LocalScale(), glm::vec3(1));
                const auto* group = items[i]->Get<Engine::CanvasGroup>();
                ASSERT_TRUE(!group || group->Alpha == 1);
            }
        });
        object->Destroy();
        Frames(2);
    }
}

TEST_F(TablePlaysTest, ALoopCoversItsWindowWithTheRightItems) {
    for (unsigned seed = 0; seed < 6; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        mRandom.seed(seed);
        SceneObject* object =
            Add(R"({"name": "loop", "rect": {"size": [100, 300]}, "ZLoopScrollView": {"content": "Viewport/Content",
            "template": "item", "space": [0, 7], "margin": {"top": 20, "bottom": 10}, "autoAttach": )" +
                std::string(Below(2) ? "true" : "false") + "}, " + Scrolled + "}");
        auto& list = *object->Get<ZLoopScrollView>();
        // The index last rendered into each object, to be compared with the one the list claims
        // for it.
        std::map<SceneObject*, int> filled;
        list.onItemRender = [&](const std::string&, int pIndex, SceneObject* pItem) {
            filled[pItem] = pIndex;
            // Changes the number of items while the list is rendering one.
            if (Below(300) == 0) {
                list.SetNumItems(static_cast<unsigned>(Below(40)));
            }
        };
        // Comes after the render callback is set, so that the first items are recorded too.
        list.SetNumItems(20);
        Frames(3);
        const auto act = [&] {
            switch (Below(13)) {
                case 0:
                case 1: return list.SetNumItems(static_cast<unsigned>(Below(40)));
                case 2: return list.SetLoop(Below(2));
                // Goes from -3 to 41, while there are at most 39 items, so both ends are
                // overstepped.
                case 3: return list.ScrollTo(Below(45) - 3, Seconds());
                case 4: return list.ScrollTo(ZLoopScrollView::NoIndex, Seconds());
                case 5: return list.BackTop();
                case 6: return list.RefreshList();
                case 7: return list.ResetList();
                // The new number of items a line is followed by a reset, as is the new window size
                // below. 0 is drawn as well and counts as one a line in the check.
                case 8: list.fixedCount = static_cast<unsigned>(Below(4)); return list.ResetList();
                case 9: return object->SetActive(!object->Active());
                case 10: object->Rect()->SetSize({100, 200 + Below(3) * 70}); return list.ResetList();
                default: return DragSomewhere();
            }
        };
        Play(*object, 6, act, [&] {
            const int count = static_cast<int>(list.NumItems());
            const int perLine = std::max(1, static_cast<int>(list.fixedCount));
            const Engine::Rectangle& window = object->Rect()->Rect();
            const float scrolled = list.Content->Rect()->AnchoredPosition().y;
            // The margin at the top applies only while the list does not loop.
            const float margin = list.IsLoop() ? 0 : 20;
            std::set<int> shown;
            for (const auto& item : list.VirtualItems()) {
                ASSERT_EQ(item->transform->ActiveSelf(), item->active);
                if (!item->active) {
                    continue;
                }
                const int index = item->virtualIndex;
                SCOPED_TRACE("item " + std::to_string(index) + " of " + std::to_string(count));
                // An index may be shown by one object only. In a loop the same item can appear
                // twice, but under different virtual indexes.
                ASSERT_TRUE(shown.insert(index).second);
                // The remainder of a negative number is negative in C++, hence the second step: -1
                // of 20 gives (-1 + 20) % 20 = 19.
                ASSERT_EQ(item->actualIndex, (index % count + count) % count);
                ASSERT_EQ(filled[item->transform.Get()], item->actualIndex);
                // Rounds down also below zero: at 3 a line, index -1 belongs to line -1, where a
                // division of integers would give 0.
                const float line = std::floor(static_cast<float>(index) / static_cast<float>(perLine));
                ASSERT_NEAR(item->transform->Rect()->AnchoredPosition().y, -(line * 57 + 25 + margin), 0.01);
            }
            // Every line that can be seen is there.
            const int first = static_cast<int>(std::floor((scrolled - margin) / 57));
            const int last = static_cast<int>(std::floor((scrolled - margin + window.Size.y - 1) / 57));
            for (int index = first * perLine; index < (last + 1) * perLine && count > 0; ++index) {
                // Without a loop there is nothing before the first item or after the last, so such
                // indexes may be missing.
                ASSERT_TRUE(shown.contains(index) || (!list.IsLoop() && (index < 0 || index >= count)))
                    << "no item " << index << " of " << count << ", scrolled by " << scrolled;
            }
            // One that rests at the start of a line may have some room left at its end.
            const float most = std::max(0.0f, list.Content->Rect()->Rect().Size.y - window.Size.y);
            // For a content of 593 in a window of 300, most is 293. The list has to rest below
            // 294, or below 293 + 20 + 57 = 370 when it attaches to lines.
            ASSERT_TRUE(list.IsLoop() || (scrolled > -1 && scrolled < most + (list.autoAttach ? margin + 57 : 1)))
                << scrolled << " of " << most;
        });
        object->Destroy();
        Frames(2);
    }
}

TEST_F(TablePlaysTest, AnInfiniteListKeepsItsItemsInOrder) {
    for (unsigned seed = 0; seed < 6; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        mRandom.seed(seed);
        const bool isVertical = seed % 2;
        SceneObject* object = Add(
            std::string(
                R"({"name": "list", "rect": {"size": [300, 300]}, "ScrollArea": {"content": "Viewport/Content", )") +
            (isVertical ? R"("vertical": true)" : R"("horizontal": true)") + R"(}, "InfiniteList_)" +
            (isVertical ? "Vertical" : "Horizontal") +
            R"(": {"ItemTemplate": "item", "Config": {"Spacing": 7, "Top": 20, "Left": 20}}, )" + Scrolled + "}");
        // Only one of the two is there, depending on the seed; the other pointer is null and must
        // not be followed.
        auto* vertical = object->Get<InfiniteList_Vertical>();
        auto* horizontal = object->Get<InfiniteList_Horizontal>();
        InfiniteListBase& list = isVertical ? static_cast<InfiniteListBase&>(*vertical) : *horizontal;
        // The test's own idea of the order. Views are named from it, and it has to change at the
        // very moment the list finishes a swap.
        std::vector<int> items;
        std::pair<int, int> move;  // the one under way
        int moved = 0;
        const auto reorder = [&] {
            const auto at = [&](int pIndex) { return items.begin() + pIndex; };
            const auto [from, to] = move;
            // A swap takes one item out and puts it in elsewhere, and those between move up by
            // one: a b c d from 0 to 2 becomes b c a d, from 2 to 0 it becomes c a b d.
            from < to ? std::rotate(at(from), at(from + 1), at(to + 1)) : std::rotate(at(to), at(from), at(from + 1));
            ++moved;
        };
        const auto set = [&] {
            // Replaced before the list is reset, because the vertical list knows only the count
            // and asks for names through mOnChange.
            items = Some(30);
            if (isVertical) {
                vertical->mModelCount = static_cast<int>(items.size());
            } else {
                std::vector<ItemModel> models;
                for (const int item : items) {
                    models.push_back({item, "", ""});
                }
                horizontal->SetModels(models);
            }
            Below(2) ? list.ResetSelf() : list.ResetSelfPart();
        };
        list.Init();
        if (isVertical) {
            vertical->mOnChange = [&](int pIndex, SceneObject* pView) {
                // Throws on an index that does not belong to the current items, so a stale one
                // cannot pass unnoticed.
                pView->Name = std::to_string(items.at(static_cast<size_t>(pIndex)));
            };
            vertical->mOnSwapEndEvent = reorder;
        }
        set();
        const auto act = [&] {
            switch (Below(9)) {
                case 0: return set();
                // From -2 to 31 with at most 30 items, so some targets do not exist.
                case 1: return list.MoveTo(Below(34) - 2, {});
                case 2:
                case 3:
                case 4: {
                    const std::pair wanted(Below(34) - 2, Below(34) - 2);
                    const bool isFree = list.State() == StateType::None;
                    list.SwapTo(wanted.first, wanted.second, {});
                    // Remembered only if the list was free and has now begun to swap. A refused
                    // request must not overwrite the move under way, which reorder reads when it
                    // ends.
                    move = isFree && list.State() == StateType::Swapping ? wanted : move;
                    return;
                }
                case 5: return Below(2) ? list.ResetSelf() : list.ResetSelfPart();
                case 6: return object->SetActive(!object->Active());
                default: return DragSomewhere();
            }
        };
        Play(*object, 8, act, [&] {
            ASSERT_EQ(list.State(), StateType::None);
            const SceneObject& content = *object->Find("Viewport/Content");
            // Picks the coordinate of a position: 0 is x, 1 is y.
            const int axis = isVertical;
            // An item and the spacing: 50 + 7 going down, 90 + 7 going across.
            const float place = isVertical ? 57 : 97;
            // Content moves in opposite directions on the two axes, so only the distance is used.
            const float scrolled = std::abs(content.Rect()->AnchoredPosition()[axis]);
            std::map<int, const SceneObject*> shown;
            for (const SceneObject* view : content.Children()) {
                // Without the 20 at the top or left. A view at 159 going down gives 139, so index
                // 139 / 57 = 2, and 2 * 57 + 25 is 139 again.
                const float along = std::abs(view->Rect()->AnchoredPosition()[axis]) - 20;
                const int index = static_cast<int>(std::floor(along / place));
                ASSERT_NEAR(along, static_cast<float>(index) * place + (place - 7) / 2, 0.01);
                // Two views must not stand in the same place. All children of the content are
                // looked at, so one left behind fails here or just below.
                ASSERT_TRUE(shown.emplace(index, view).second);
                // A negative index becomes a huge number through the cast and fails as well.
                ASSERT_LT(static_cast<size_t>(index), items.size());
                ASSERT_EQ(view->LocalScale(), glm::vec3(1));
                if (isVertical) {
                    ASSERT_EQ(view->Name, std::to_string(items[static_cast<size_t>(index)])) << index;
                }
            }
            // The last item that reaches into the window: unscrolled and going down it is 279 / 57
            // = 4, unless the items end earlier. With no items this is -1 and the loop does not
            // run.
            const int last =
                std::min(static_cast<int>((scrolled + 299 - 20) / place), static_cast<int>(items.size()) - 1);
            for (int index = std::max(static_cast<int>((scrolled - 20) / place), 0); index <= last; ++index) {
                ASSERT_TRUE(shown.contains(index)) << index << " of " << items.size() << ", scrolled by " << scrolled;
            }
            // The horizontal list moves its models itself, so the test has no order to compare
            // with; it makes sure that none was lost or doubled.
            if (horizontal) {
                std::multiset<int> left;
                for (const ItemModel& model : horizontal->GetModels()) {
                    left.insert(model.Id);
                }
                ASSERT_EQ(left, std::multiset<int>(items.begin(), items.end()));
            }
        });
        object->Destroy();
        Frames(2);
    }
}
