/*
 * Drives list and grid widgets from Lua scripts and compares what they show, hold and report with
 * expected texts and numbers. AddList makes a list and hands it to the script as "list"; Run
 * executes a piece of script and returns "told", the text that callbacks have added to so far.
 * Seen reads the names of the visible rows, Items the whole data, so the two differ when a list is
 * longer than its window. Rows are 100 high in a window of 300, hence three at a time unless a
 * test changes that. Tests depend on the number of frames they run between checks.
 */
#include "tests/widgets/lists/ListTest.h"

#include "engine/script/Script.h"
#include "lua/Bindings.h"
#include "widgets/Bindings.h"
#include "widgets/lists/ListExtraEffects.h"
#include "widgets/lists/QsLuaGridScrollView.h"
#include "widgets/lists/QsLuaListScrollSubView.h"

using namespace Engine;
using namespace Orvale::UI;

namespace {

/// A list 100 wide and 300 high, filled by a script: the name of a row is its item, and "told" has what was heard.
struct QsLuaListTest : ListTest {
    Script mScript;
    SceneObject* mRow = nullptr;

    // The bindings and the global "row" have to be there before a script uses them. The row is
    // inactive because it only serves as a pattern. In the script, tell(text) returns a function
    // that adds its text when called, and fill takes the prefix from the table that was given
    // along with the listener.
    QsLuaListTest() {
        Tolvar::RegisterWidgets();
        Tolvar::BindScene(mScript);
        Tolvar::BindLists(mScript);
        mRow = Add(R"({"name": "row", "active": false, "rect": {"size": [80, 100]}, "Picture": {}})");
        mScript.Globals().Set("row", mRow);
        mScript.Run(R"(
            told = ""
            function tell(text) return function() told = told .. text end end
            function fill(self, object, item, index) object.Name = self.prefix .. item end
            function fill_later(self, object, item, done) object.Name = self.prefix .. item done() end
        )",
                    "test");
    }

    // A second call points the script's "list" at the new list, while references to the first one
    // stay usable in the test.
    QsLuaListScrollView& AddList(const std::string& pParams = "{}") {
        SceneObject* object = Add(R"({"name": "list", "rect": {"size": [100, 300]}, "TouchArea": {},
            "QsLuaListScrollView": {"params": )" +
                                  pParams + R"(},
            "children": [{"name": "content", "rect": {}}]})");
        auto& list = *object->Get<QsLuaListScrollView>();
        list.Params.Content = object->Find("content");
        mScript.Globals().Set("list", &list);
        mScript.Run("list:AddItemUIRefreshListener(fill, {prefix = ''})", "test");
        return list;
    }
    // "told" keeps growing until a script empties it; an empty text runs nothing and just reads
    // it.
    std::string Run(const std::string& pText) {
        mScript.Run(pText, "test");
        return mScript.Globals().Get<std::string>("told").value();
    }
    static std::string Seen(const ListAdapter& pList) {
        std::string seen;
        for (const auto& holder : pList.VisibleHolders()) {
            seen += (seen.empty() ? "" : " ") + holder->root->Name;
        }
        return seen;
    }
    static std::string Items(const QsLuaListScrollView& pList) {
        std::string items;
        for (const auto& item : pList.Data->Items()) {
            items += (items.empty() ? "" : " ") + std::to_string(item->ItemData);
        }
        return items;
    }
};

}  // namespace

TEST_F(QsLuaListTest, ScriptsFillTheRowsAndEditThem) {
    QsLuaListScrollView& list = AddList();
    // While the list is off, initializing and editing it are only noted. Once it is on, "i" is
    // heard and the edits are in effect: 10 to 14 without 10, of which three rows fit.
    list.Owner().SetActive(false);
    Run("list:AddInitializedListener(tell('i')) list:InitScrollView(row, {10, 11, 12})");
    Run("list:AddItemToEnd(13) list:AddItemToEnd(14) list:RemoveItemByDataIndex(10)");
    EXPECT_FALSE(list.IsInitialized());
    list.Owner().SetActive(true);
    EXPECT_EQ(Run(""), "i");
    EXPECT_EQ(Seen(list), "11 12 13");

    // Each edit works on the result of the one before, so the order matters. RemoveItemByDataIndex
    // takes the item itself and removes the first match: of the two 2s the later stays.
    // RemoveItemsFrom with a count of 0 removes everything from that index on. The callback of the
    // last removal already finds two items.
    const struct {
        const char* Edit;
        const char* Items;
    } cases[] = {
        {"list:SetItems({1, 2, 3, 4, 5, 2})", "1 2 3 4 5 2"},
        {"list:RemoveItemByDataIndex(2)", "1 3 4 5 2"},
        {"list:InsertItemsAtStart({8, 9})", "8 9 1 3 4 5 2"},
        {"list:InsertItemsAtEnd({7})", "8 9 1 3 4 5 2 7"},
        {"list:AddItemsAt(1, ItemLuaModel.TransferToLuaModel({6}))", "8 6 9 1 3 4 5 2 7"},
        {"list:RemoveItemsFrom(3, 0)", "8 6 9"},
        {"list:RemoveItemsWithSceneObject(list:GetItemViewsHolderBySceneObject(list.Owner:FindDeep('6')):GetGo(), "
         "false, "
         "false, function(data) assert(data.Count == 2) end)",
         "8 9"},
        {"list:SetItems({})", ""},
    };
    for (const auto& test : cases) {
        Run(test.Edit);
        EXPECT_EQ(Items(list), test.Items) << test.Edit;
    }
    Run("list:InitScrollView(row, {1, 2, 3, 4}) list:ViewDispose()");
    EXPECT_TRUE(list.VisibleHolders().empty());
    Run("told = '' list:InitScrollView(row, {1, 2})");
    // The listener for initializing has outlived the disposal, as "i" is heard again.
    EXPECT_EQ(Run(""), "i");
    EXPECT_EQ(list.VisibleHolders().size(), 2u);
}

TEST_F(QsLuaListTest, ScriptsSayHowLongItemsAre) {
    QsLuaListScrollView& list = AddList();
    Run(R"(list:AddEstimatedItemSizeCollectListener(function(_, object, items, reply)
               assert(object.Name:find('_EstimatedSizeMeasure')) later = reply
               if #items > 2 then reply({50, 0, 1/0, 70}) end
           end)
           list:InitScrollView(row, {1, 2, 3, 4}))");
    // Only usable answers count: 50 and 70 are taken, while 0 and infinity leave the row's own
    // height of 100.
    EXPECT_EQ(list.GetItemSize(0), 50);
    EXPECT_EQ(list.GetItemSize(1), 100);
    EXPECT_EQ(list.GetItemSize(2), 100);
    EXPECT_EQ(list.GetItemSize(3), 70);
    Run("list:SetItems({1, 2}) later({10, 10})");
    // An answer given after the listener has returned comes too late, so the item does not become
    // 10 high.
    EXPECT_EQ(list.GetItemSize(0), 100);

    QsLuaListScrollView& own = AddList(R"({"considerItemDynamicSize": true})");
    // The row is shared, so it gets its fitter only after the first list has been checked.
    mRow->Add<SizeFitter>().Horizontal = false;
    mRow->Add<LayoutElement>().Preferred = {80, 30};
    Run("list:ClearItemUIRefreshListener() list:AddItemUIRefreshListener(fill_later, {prefix = 'r'}) "
        "list:InitScrollView(row, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12})");
    // The rows start out at the pattern's 100, so three fill the window. After a frame the layout
    // has made them 30 high, and 300 / 30 = 10 fit.
    EXPECT_EQ(Seen(own), "r1 r2 r3");
    Frame();
    EXPECT_EQ(Seen(own), "r1 r2 r3 r4 r5 r6 r7 r8 r9 r10");
}

TEST_F(QsLuaListTest, NewRowsOpenAndOldOnesClose) {
    QsLuaListScrollView& list = AddList();
    Run("list:InitScrollView(row, {1, 2, 3})");
    Run("list:AnimatedAddItem(4, 9, 0, tell('never')) list:AnimatedAddItem(4, 1, 0.5, tell('a'))");
    // Index 9 is past the end of three items, so that call does nothing and its callback stays
    // silent. The other item begins almost without height and grows.
    EXPECT_NEAR(list.GetItemSize(1), 0.1, 0.001);
    Frames(17);
    EXPECT_NEAR(list.GetItemSize(1), 50, 5);
    EXPECT_NEAR(list.VisibleHolders()[1]->root->LocalScale().x, 0.5, 0.05);
    Run("list:AnimatedAddItem(5, 0, 0.5, tell('b'))");  // the one before it is there at once
    // The new item at 0 has pushed the growing one from 1 to 2, where it is full size without
    // another frame.
    EXPECT_EQ(list.GetItemSize(2), 100);
    Frames(40);
    EXPECT_EQ(Run(""), "ab");
    EXPECT_EQ(Items(list), "5 1 4 2 3");

    // Exactly the item that was meant, wherever it is by then.
    Run("told = '' list:SetItems({5, 7, 5}) list:AnimatedRemoveItem(2, 0.1, tell('r')) list:InsertItemsAtStart({9})");
    Frames(15);
    EXPECT_EQ(Run(""), "r");
    // Index 2 meant the second 5, which the inserted 9 moved to 3. Keeping the index would have
    // removed 7, and going by the value would have removed the first 5.
    EXPECT_EQ(Items(list), "9 5 7");
    // New items have nothing to do with it; a list that is switched off does it at once.
    Run("told = '' list:AnimatedRemoveItem(0, 0.2, tell('x')) list:SetItems({1, 2, 3})");
    Frames(20);
    // The removal that was under way when the items were replaced neither takes an item nor calls
    // back, so "x" is missing.
    EXPECT_EQ(Run("list:AnimatedRemoveItem(0, 0.2, tell('y'))"), "");
    Frames(5);
    // Five frames are too few for 0.2 seconds; switching off completes the removal, callback
    // included.
    list.Owner().SetActive(false);
    EXPECT_EQ(Run(""), "y");
    EXPECT_EQ(Items(list), "2 3");
    list.Owner().SetActive(true);
    // A row that was used for the closing item must not stay shrunk when it shows another.
    for (const auto& holder : list.VisibleHolders()) {
        EXPECT_EQ(holder->root->LocalScale().x, 1);
    }

    Run("told = '' list:AddItemAnimType(4, 2, QsListInsertAnimType.FromLeft, 0.2, tell('s'))");
    Frames(8);
    // The new row is still on its way in from the left, and 20 frames later it stands in its
    // column.
    EXPECT_LT(list.VisibleHolders()[2]->root->LocalPosition().x, -10);
    Frames(20);
    EXPECT_EQ(Run(""), "s");
    EXPECT_EQ(list.VisibleHolders()[2]->root->LocalPosition().x, 0);
}

TEST_F(QsLuaListTest, RowsComeInOneAfterTheOther) {
    QsLuaListScrollView& list = AddList(R"({"autoPlayEnterAnimOnStart": true})");
    Run("list:AddItemEnterAnimStartListener(function(_, _, item) told = told .. item end) "
        "list:InitScrollView(row, {1, 2, 3})");
    // The template has no group on its content, so the list has put it there.
    auto& group = *list.Params.Content->Get<CanvasGroup>();  // unseen until they stand where they come from
    EXPECT_EQ(group.Alpha, 0);
    Frames(5);
    EXPECT_EQ(group.Alpha, 1);
    // After five frames two rows have set out and the third still waits at the side.
    EXPECT_EQ(Run(""), "12");
    EXPECT_GT(list.VisibleHolders()[2]->root->LocalPosition().x, 80);
    list.Owner().SetActive(false);
    // Switching off puts the rows in their places at once, without a frame.
    EXPECT_EQ(list.VisibleHolders()[2]->root->LocalPosition().x, 0);
    list.Owner().SetActive(true);
    list.PlayEnterAnim();
    list.Owner().SetActive(false);
    // Here the list goes off before the first frame of the animation, when the content may still
    // be hidden; it has to be visible again.
    EXPECT_EQ(group.Alpha, 1);
    list.Owner().SetActive(true);
    list.PlayEnterAnim();
    Frames(60);
    // "12" comes from the first play and "123" from the last; the one that was cut off before a
    // frame ran adds nothing.
    EXPECT_EQ(Run(""), "12123");
    EXPECT_EQ(list.VisibleHolders()[2]->root->LocalPosition().x, 0);
}

TEST_F(QsLuaListTest, AnItemStaysPinnedToTheEdge) {
    QsLuaListScrollView& list = AddList(R"({"outHangEffectType": "bothEdge", "autoAddScrollEvent": true,
        "endClipDeltaOnHangEffect": 40, "startCheckOutHangVisibleModifyValue": -50})");
    auto& mask = list.Params.Content->Add<RectMask>();
    Run("list:AddOutHangItemRefreshListener(function(_, object, item) object.Name = 'pinned' .. item end) "
        "list:SetOutHangItemDataIndex(8) list:InitScrollView(row, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12})");
    const SceneObject* pinned = list.Owner().Find("pinned8");
    ASSERT_TRUE(pinned);
    EXPECT_TRUE(pinned->Active());
    // A row of 100 at the lower edge of a window of 300 has its centre at -150 + 50 = -100. Item 8
    // lies further on, so it is pinned at the end, and the mask is cut by the 40 from the
    // parameters.
    EXPECT_EQ(pinned->LocalPosition().y, -100);
    EXPECT_EQ(mask.Padding.y, 40);
    // Rows 7 to 9 are in the window, so item 8 is seen itself and its pinned copy and the cut go
    // away.
    list.ScrollTo(7);
    EXPECT_FALSE(pinned->Active());
    EXPECT_EQ(mask.Padding.y, 0);
    list.ScrollTo(10);
    EXPECT_TRUE(pinned->Active());
    // Item 8 now lies before the window, so the copy changes to the upper edge.
    EXPECT_EQ(pinned->LocalPosition().y, 100);
    // The window covers 50 to 350 on the screen, so 330 falls on the copy pinned at the top.
    Drag({200, 330}, {200, 330}, 1);  // a tap leads to its row
    Frames(50);
    EXPECT_EQ(Seen(list), "7 8 9");
    EXPECT_FALSE(pinned->Active());
    Run("list:SetOutHangItemDataIndex(2)");
    // The same object is filled again for the new item, which is why the old pointer still serves.
    EXPECT_EQ(pinned->Name, "pinned2");
}

TEST_F(QsLuaListTest, AnItemMovesToItsNewPlaceInSight) {
    QsLuaListScrollView& list = AddList(R"({"enablePosChangeAnimEffect": true})");
    // Can be run again and again: it disposes of the earlier view and adds the listener anew. The
    // row is handed over by the first call, as the last one gets no row object. That one starts
    // around index 7 and leads to index 2.
    const char* begin =
        "list:InitScrollView(row, {}) list:ViewDispose() "
        "list:AddItemUIRefreshListener(fill, {prefix = ''}) "
        "list:InitScrollView('', {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 7, 2, false)";
    Run(begin);
    EXPECT_EQ(Seen(list), "6 7 8");
    // Touches find nothing while the item travels, and work again once it has arrived.
    EXPECT_FALSE(EventSystem::IsOverUi({200, 200}));
    Frames(20);
    // The travelling item is a copy placed last under the list itself, not one of the rows; it is
    // enlarged on the way.
    const SceneObject* copy = list.Owner().Children().back();
    EXPECT_EQ(copy->Name, "2");
    EXPECT_GT(copy->LocalScale().x, 1.05f);
    Frames(120);
    EXPECT_EQ(Seen(list), "1 2 3");
    EXPECT_TRUE(list.IsTargetPosChangeAnimItem(PosChangeEffectStateType::None));
    EXPECT_TRUE(EventSystem::IsOverUi({200, 200}));
    EXPECT_EQ(list.VisibleHolders()[1]->root->LocalScale().x, 1);

    Run(begin);
    Frames(10);
    // Switched off in the middle of the journey, the list must not stay in a state that waits for
    // its end.
    list.Owner().SetActive(false);
    EXPECT_TRUE(list.IsTargetPosChangeAnimItem(PosChangeEffectStateType::None));
}

TEST_F(QsLuaListTest, AStripOfDecorationsFollows) {
    QsLuaListScrollView& list = AddList();
    SceneObject* strip = Add(R"({"name": "strip", "rect": {"size": [50, 100]}, "children": [
        {"name": "a", "rect": {"size": [50, 60], "position": [0, 30]}}, {"name": "b", "rect": {"size": [50, 60], "position": [0, -30]}}]})");
    auto& follower = strip->Add<QsLuaListScrollSubView>();
    follower.mainView = &list;
    follower.contentNode = strip;
    follower.useCirculate = true;
    follower.unitLength = -200;
    // The fields were set after the component was added, so it is enabled by hand to start with
    // them.
    follower.OnEnable();
    Run("list:InitScrollView(row, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10})");
    Frame();
    list.SetNormalizedPosition(0.9);
    // Going from 1 to 0.9 is a tenth of the way, and a tenth of 200 moves "a" from 30 up to 50.
    EXPECT_EQ(strip->Find("a")->LocalPosition().y, 50);
    list.SetNormalizedPosition(0.7);  // "a" has left at the top
    // Three tenths would bring "a" to 90, its lower edge at 60 and so above the strip's edge at
    // 50. It goes down by the 120 that both pieces take up: 90 - 120 = -30.
    EXPECT_EQ(strip->Find("a")->LocalPosition().y, -30);
    EXPECT_EQ(strip->Children().front()->Name, "b");
}

TEST_F(QsLuaListTest, ButtonsLeadToTheEdges) {
    QsLuaListScrollView& list = AddList();
    auto& buttons = list.Owner().Add<ScrollEdgeButtonEffectComponent>();
    buttons.edgeStartButtonGo = Add(R"({"name": "up", "rect": {}, "Button": {}})");
    buttons.edgeEndButtonGo = Add(R"({"name": "down", "rect": {}, "Button": {}})");
    buttons.enableAutoHide = true;
    // Switching the component off and on lets it take up the buttons that were set after it was
    // added.
    buttons.SetEnabled(false);
    buttons.SetEnabled(true);
    const auto shown = [&] {
        return std::string(buttons.edgeStartButtonGo->Active() ? "up" : "") +
               (buttons.edgeEndButtonGo->Active() ? "down" : "");
    };
    EXPECT_EQ(shown(), "");
    Run("list:AddScrollEndListener(tell('.')) list:InitScrollView(row, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10})");
    Frame();
    // At the start of the list there is nowhere to go but down; halfway both buttons show, at the
    // end only "up".
    EXPECT_EQ(shown(), "down");
    buttons.edgeEndButtonGo->Get<Button>()->Clicked();
    Frames(5);
    EXPECT_EQ(shown(), "updown");
    Frames(30);
    EXPECT_EQ(shown(), "up");
    EXPECT_EQ(list.LastScrollNormPos(), 0);
    // Without further scrolling the remaining button hides too.
    Frames(200);
    EXPECT_EQ(shown(), "");
    EXPECT_EQ(Run(""), ".");
    Run("told = '' list:ScrollToTop(0.3, tell('a')) list:ScrollToBottom(0.3, tell('b')) list:ScrollToTop(0, "
        "tell('c'))");
    // No frame runs in between: each new scroll ends the one before and calls its callback, and
    // the last has no duration, so it is done at once.
    EXPECT_EQ(Run(""), "abc");
}

TEST_F(QsLuaListTest, AGridHasRowsOfCells) {
    SceneObject* object = Add(R"({"name": "grid", "rect": {"size": [300, 300]}, "TouchArea": {},
        "QsLuaGridScrollView": {"params": {"maxCellsPerGroup": 3, "spacingInGroup": 10, "alignInGroup": 0.5}}})");
    auto& grid = *object->Get<QsLuaGridScrollView>();
    mScript.Globals().Set("grid", &grid);
    const auto cell = [&](const char* pName) { return object->FindDeep(pName); };
    const auto place = [&](const char* pName) {
        return glm::vec2(cell(pName)->Parent()->LocalPosition() + cell(pName)->LocalPosition());
    };
    Run("grid:AddItemUIRefreshListener(fill, {prefix = 'c'}) grid:InitScrollView(row, {0, 1, 2, 3, 4, 5, 6, 7})");
    // Three cells of 80 with gaps of 10 take 260, so the first centre is at -130 + 40 = -90.
    EXPECT_EQ(place("c0"), glm::vec2(-90, 100));
    EXPECT_EQ(place("c5"), glm::vec2(90, 0));
    // The last row has only two cells, 170 wide and centred by themselves: -85 + 40 = -45.
    EXPECT_EQ(place("c6"), glm::vec2(-45, -100));
    Run("grid:SetIgnoreLayoutForEmptyCells(false) grid:SetGridItemSpace(0)");
    // Empty cells now keep their room and the gaps are gone, so the row is 240 wide and starts at
    // -120 + 40 = -80.
    EXPECT_EQ(place("c6"), glm::vec2(-80, -100));
    Run("local many = {} for i = 1, 300 do many[i] = i end grid:UpdateData(many) "
        "assert(grid:SmoothOutBackScrollTo(150, 0.5, 0.6, 20, 0, 0, tell('d'), false)) "
        "assert(not grid:SmoothOutBackScrollTo(1, 0.5, 0.6, 20, 0, 0, tell('e'), false)) "
        "assert(grid:GetSmoothScrollAnimationType() == 0)");
    Frames(22);
    // Cell 150 is in row 150 / 3 = 50, at 5000. The scroll first runs more than 500 past it and
    // then comes back.
    EXPECT_LT(grid.ContentVirtualInset(), -5'500);
    Frames(20);
    // The second scroll was refused while the first was running, so its "e" is not heard.
    EXPECT_EQ(Run(""), "d");
    EXPECT_EQ(grid.ContentVirtualInset(), -5'000);
    // The data starts with 1, so the cell at index 150 shows 151.
    EXPECT_TRUE(cell("c151")->Active());
    Run("told = '' grid:AddItemBeforeDestroyListener(tell('x')) grid:ViewDispose() grid:InitScrollView(row, {1})");
    EXPECT_EQ(Run(""), "");
    EXPECT_TRUE(cell("c1") == nullptr || cell("c1")->Active());
}
