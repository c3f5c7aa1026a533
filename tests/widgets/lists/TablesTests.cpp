/*
 * Builds tables, looping lists and infinite lists from JSON scene descriptions, lets frames pass
 * and checks where the items end up and which callbacks were called. The fixture binds the widgets
 * to one Lua script, which reaches the widget under test by the globals `tab` or `list`. Callbacks
 * from Lua append to the global string `told`, so its text shows both what was called and in which
 * order. Places in tables are local to the content, with the origin in its middle and y pointing
 * up: the first item of 100 by 100 in a room of 300 by 300 stands at -100, 100.
 */
#include "tests/widgets/lists/ListTest.h"

#include "engine/script/Script.h"
#include "lua/Bindings.h"
#include "ui/Bindings.h"
#include "ui/events/UIEventOwner.h"
#include "widgets/Bindings.h"
#include "widgets/lists/CustomScrollViewItem.h"
#include "widgets/lists/InfiniteList.h"
#include "widgets/lists/QsScrollTable.h"
#include "widgets/lists/ZLoopScrollView.h"

using namespace Engine;
using namespace Orvale::UI;
using Tolvar::Eliminate::CustomScrollViewItem;
using Tolvar::Eliminate::CustomScrollViewItemModel;
using Tolvar::UI::ZLoopScrollView;
using ZelFW::UIComponent::InfiniteList::InfiniteList_Horizontal;
using ZelFW::UIComponent::InfiniteList::InfiniteList_Vertical;
using ZelFW::UIComponent::InfiniteList::StateType;

namespace {

struct TablesTest : ListTest {
    Script mScript;

    TablesTest() {
        Tolvar::BindUi();
        Tolvar::RegisterWidgets();
        Tolvar::BindScene(mScript);
        Tolvar::BindTables(mScript);
        // `tell('a')` returns a function that appends 'a', so "ab" proves that two callbacks came
        // once each and in this order. The text keeps growing until a test sets it to '' again.
        mScript.Run("told = '' function tell(text) return function() told = told .. text end end", "test");
    }
    // Returns the text as it is after the script has run. An empty script therefore just reads
    // what callbacks have added during the frames before.
    std::string Run(const std::string& pText) {
        mScript.Run(pText, "test");
        return mScript.Globals().Get<std::string>("told").value();
    }

    // `pFields` is pasted in front of "itemRoot", so it has to end with a comma. The table itself
    // stays 300 by 300; `pRoom` sizes its content, the area in which items are laid out. Items are
    // named by their numbers, from "0" on, so scripts can find them.
    QsScrollTable& AddTable(int pItems, const std::string& pFields, glm::vec2 pRoom = {300, 300}) {
        SceneObject* object = Add(R"({"name": "table", "rect": {"size": [300, 300]}, "TouchArea": {},
            "QsScrollTable": {)" + pFields +
                                  R"("itemRoot": "root"}, "children": [{"name": "root", "rect": {}}]})");
        auto& table = *object->Get<QsScrollTable>();
        table.Content->Rect()->SetSize(pRoom);
        for (int i = 0; i < pItems; ++i) {
            SceneObject::Create(std::to_string(i), table.Content.Get())->AddRect();
        }
        // Each call points `tab` at the newest table, so scripts can't reach an older one by this
        // name.
        mScript.Globals().Set("tab", &table);
        return table;
    }
    // Counts by the order of the children, not by their names: once an item is removed, the ones
    // behind it move up by one.
    static glm::vec2 PlaceOf(const QsScrollTable& pTable, size_t pItem) {
        return glm::vec2(pTable.Content->Children()[pItem]->LocalPosition());
    }
};

}  // namespace

TEST_F(TablesTest, TablesFillFromEveryCorner) {
    // Without a constraint, as many columns are used as fit, spacing included: with a gap of 10,
    // three need 320 and fit into 350, while 275 has room for two, which need 210. The first of
    // them then stands at -137.5 + 50 = -87.5. A fixed count of rows gives the columns by rounding
    // up: three items in two rows make two columns.
    const struct {
        const char* Fields;
        int Items;
        float Width;
        // The start corner also sets the direction of filling: from "rightBottom" the items run to
        // the left and then upwards. Centered layouts center an unfinished line by itself, which
        // is why the fourth item of three columns stands at x = 0.
        std::vector<glm::vec2> Places;
    } cases[] = {
        {R"("constraintType": "fixedColumnCount", "constraintCount": 3,)",
         9,
         300,
         {{-100, 100}, {0, 100}, {100, 100}, {-100, 0}, {0, 0}, {100, 0}, {-100, -100}, {0, -100}, {100, -100}}},
        {R"("constraintType": "fixedColumnCount", "constraintCount": 3, "itemLayoutStartPos": "center",)",
         4,
         300,
         {{-100, 50}, {0, 50}, {100, 50}, {0, -50}}},
        {R"("constraintType": "fixedColumnCount", "constraintCount": 2, "itemLayoutStartPos": "rightBottom",)",
         3,
         300,
         {{100, -100}, {0, -100}, {100, 0}}},
        {R"("constraintType": "fixedRowCount", "constraintCount": 2,)", 3, 300, {{-100, 100}, {0, 100}, {-100, 0}}},
        {R"("constraintType": "fixedRowCount", "constraintCount": 0,)", 2, 300, {{-100, 100}, {0, 100}}},
        {R"("itemSpacing": [10, 0],)", 4, 350, {{-125, 100}, {-15, 100}, {95, 100}, {-125, 0}}},
        {R"("itemSpacing": [10, 0],)", 3, 275, {{-87.5f, 100}, {22.5f, 100}, {-87.5f, 0}}},
        {R"("itemSizeConsiderType": "boundsSize", "itemSpacing": [0, 10],)",
         4,
         300,
         {{-100, 100}, {0, 100}, {100, 100}, {-100, -10}}},
        {R"("itemSizeConsiderType": "boundsSize", "itemLayoutStartPos": "rightCenter",)",
         4,
         250,
         {{75, 50}, {-25, 50}, {75, -50}, {-25, -50}}},
    };
    for (const auto& test : cases) {
        QsScrollTable& table = AddTable(test.Items, test.Fields, {test.Width, 300});
        table.Reposition();
        for (size_t i = 0; i < test.Places.size(); ++i) {
            EXPECT_EQ(PlaceOf(table, i), test.Places[i]) << test.Fields << " item " << i;
        }
        // Removed at once, not at the end of a frame, so the next case begins without the old
        // table.
        table.Owner().DestroyNow();
    }
}

TEST_F(TablesTest, CommandsOfATableRunOneAfterTheOther) {
    QsScrollTable& table =
        AddTable(4, R"("itemAnimGroupType": "qsTaskView", "itemAnimGroupCfg": {"itemMoveSpeed": 1000},
                       "constraintType": "fixedColumnCount",)");
    // The second refresh is asked for while the first one is still moving items, so it has to wait
    // for its turn.
    Run("tab:RefreshItemPosition(tell('a'), true) tab:RefreshItemPosition(tell('b'), true)");
    // With this kind of animation the callbacks come when the movement is over, so nothing is told
    // before a frame has passed.
    EXPECT_EQ(Run(""), "");
    Frames(20);
    EXPECT_EQ(Run(""), "ab");
    // A single column of four needs 400, more than the room has. The rows stand at 100, 0, -100
    // and -200; the last one is placed below the edge and not squeezed in.
    EXPECT_EQ(PlaceOf(table, 3), glm::vec2(-100, -200));

    // Removing and adding are queued like refreshes: 'r' is told before 'n'. `told` was not
    // cleared, so both follow "ab".
    Run("tab:RemoveItem(tab.itemRoot:Find('1'), tell('r')) "
        "local new = SceneObject.Create('new', tab.itemRoot) new.SizeDelta = Vector2(100, 100) tab:AddItem(new, "
        "tell('n'))");
    Frames(90);
    EXPECT_EQ(Run(""), "abrn");
    std::string names;
    for (const SceneObject* item : table.Content->Children()) {
        names += item->Name + " ";
    }
    EXPECT_EQ(names, "0 2 3 new ");
    EXPECT_EQ(PlaceOf(table, 3), glm::vec2(-100, -200));
    // Switched off in the middle of it, everything is as it shall be, and nobody waits.
    Run("tab:RemoveItem(tab.itemRoot:Find('0'), tell('x')) tab:RefreshItemPosition(tell('y'), true)");
    Frames(3);
    table.Owner().SetActive(false);
    // "abrn" plus one letter from each of the two open commands. Their order is not checked here,
    // just that both have been told without another frame.
    EXPECT_EQ(Run("").size(), 6u);
    EXPECT_EQ(PlaceOf(table, 0), glm::vec2(-100, 100));

    AddTable(3, R"("itemAnimGroupType": "activityItem", "constraintType": "fixedColumnCount",)");
    // This kind of animation finishes within the call, so 'z' can be read without any frame in
    // between. A refresh may also come without a callback.
    Run("told = '' tab:RefreshItemPosition() tab:RemoveItem(tab.itemRoot:Find('0'), tell('z'))");
    EXPECT_EQ(Run(""), "z");
    Run("assert(#tab.Children == 2 and tab.Children[1].Name == '1')");
}

TEST_F(TablesTest, TablesScrollAsFarAsTheirItemsReach) {
    // The way to scroll must not depend on the pivot of the content. With the pivot at the upper
    // edge, the anchored position of 150 puts the content at the same place as pivot 0.5 and
    // position 0.
    for (const float pivot : {0.5f, 1.0f}) {
        QsScrollTable& table = AddTable(10, R"("constraintType": "fixedColumnCount", "autoRefreshLayout": true,
            "enableScrollView": true, "isVertical": true, "curMovementType": "elastic", "useInertia": true,)");
        table.Content->Rect()->SetPivot({0.5f, pivot});
        table.Content->Rect()->SetAnchoredPosition({0, (pivot - 0.5f) * 300});
        Frames(3);
        const SceneObject& first = *table.Content->Children().front();
        const SceneObject& last = *table.Content->Children().back();
        // Measured in the table's own coordinates, so the number shows where an item is seen,
        // however far the content has been scrolled.
        const auto edge = [&](const SceneObject& pItem) { return table.Owner().ToLocal(pItem.Position()).y; };
        EXPECT_NEAR(edge(first), 100, 0.5);
        // On the vertical axis 1 is the upper end and 0 the lower one. Ten rows of 100 in a window
        // of 300 leave 700 to scroll.
        EXPECT_NEAR(table.NormalizedPosition(1), 1, 0.01);
        table.SetNormalizedPosition(1, 0);
        Frames(30);
        EXPECT_NEAR(edge(last), -100, 0.5);
        // Pulls the content on, although its end is already reached. An elastic table gives way,
        // so the last item leaves -100 for a while and springs back once the finger is gone.
        Drag({200, 100}, {200, 300}, 5);
        EXPECT_GT(edge(last), -60);
        Frames(90);
        EXPECT_NEAR(edge(last), -100, 1);
        table.Owner().DestroyNow();
    }
}

TEST_F(TablesTest, ALoopShowsTheFirstItemAfterTheLast) {
    SceneObject* object = Add(R"({"name": "loop", "rect": {"size": [100, 300]}, "TouchArea": {},
        "ZLoopScrollView": {"content": "Viewport/Content", "template": "item", "loop": true, "numItems": 5},
        "children": [{"name": "Viewport", "rect": {"size": [100, 300]}, "children": [{"name": "Content", "rect": {}}]},
                     {"name": "item", "active": false, "rect": {"size": [100, 100]}}]})");
    auto& list = *object->Get<ZLoopScrollView>();
    mScript.Globals().Set("list", &list);
    // The callback is set before the first frames run, so it hears of the first filling, too.
    Run("list.onItemRender = function(name, index) assert(name:find('loop')) told = told .. index end");
    Frames(3);
    // Four items are rendered for a window of three, one more than fits exactly, so a partly
    // scrolled window has no gap.
    EXPECT_EQ(Run("told = told .. ' '"), "0123 ");
    // Reads the active items from top to bottom and from left to right. The list reuses its items,
    // so their order in `VirtualItems()` says nothing about their places; the map sorts them by -y
    // and then by x.
    const auto seen = [&] {
        std::map<std::pair<float, float>, std::string> rows;
        for (const auto& item : list.VirtualItems()) {
            if (item->active) {
                const glm::vec2 place = item->transform->Rect()->AnchoredPosition();
                rows[{-place.y, place.x}] = std::to_string(item->actualIndex);
            }
        }
        std::string text;
        for (const auto& [place, index] : rows) {
            text += index;
        }
        return text;
    };
    const auto scroll = [&](float pPlace) {
        list.Content->Rect()->SetAnchoredPosition({0, pPlace});
        Frame();
        return seen();
    };
    // The window reaches from 450 to 750. It cuts the rows that begin at 400, 500, 600 and 700,
    // which are the items 4, 5, 6 and 7, and counted in a circle of five these are 4, 0, 1 and 2.
    // Negative places wrap in the same way: -150 begins within row -2, which is item 3.
    EXPECT_EQ(scroll(450), "4012");
    EXPECT_EQ(scroll(-150), "3401");
    list.ScrollTo(3, 0.2f);  // two back is nearer than three on
    Frames(30);
    // Item 3 begins at 300 and, one round of 500 earlier, at -200. Starting from -150, the latter
    // is just 50 away.
    EXPECT_EQ(list.Content->Rect()->AnchoredPosition().y, -200);
    Run("list.numItems = 3");
    // With fewer items than rows in the window, one item is shown twice. The setter refreshes the
    // rows at once, without a frame.
    EXPECT_EQ(seen(), "1201");
    Run("told = '' list.numItems = 0");
    EXPECT_EQ(Run(""), "");
    EXPECT_EQ(seen(), "");

    Run("list.loop = false list.fixedCount = 2 list.numItems = 10 list:ResetList()");
    Frames(3);
    EXPECT_EQ(scroll(200), "456789");  // lines of two
    list.ScrollTo(9, 0);
    Frames(40);
    // Ten items in lines of two are 500 high, so a window of 300 can't go beyond 200, though the
    // line of item 9 begins at 400.
    EXPECT_NEAR(list.Content->Rect()->AnchoredPosition().y, 200, 1);  // as far as it goes
}

TEST_F(TablesTest, AListMakesRoomForItsScrollbar) {
    SceneObject* object = Add(R"({"name": "list", "rect": {"size": [120, 300]},
        "ZLoopScrollView": {"content": "Viewport/Content", "template": "item", "numItems": 12, "movementType": "clamped",
            "verticalScrollbar": {"scrollbar": "bar", "visibility": "autoHideAndExpandViewport", "spacing": 5}},
        "children": [{"name": "Viewport", "rect": {}, "TouchArea": {}, "children": [{"name": "Content", "rect": {}}]},
                     {"name": "item", "active": false, "rect": {"size": [100, 100]}},
                     {"name": "bar", "rect": {"anchorMin": [1, 0], "anchorMax": [1, 1], "pivot": [1, 0.5], "size": [15, 0]},
                      "TouchArea": {}, "Scrollbar": {"knob": "bar/knob"}, "UIEventScrollbarOwner": {},
                      "children": [{"name": "knob", "rect": {"size": [15, 0]}}]}]})");
    auto& list = *object->Get<ZLoopScrollView>();
    const auto& bar = *object->Find("bar")->Get<Scrollbar>();
    // Outside of the range from 0 to 1, so a callback that never came can't pass for a value.
    float told = -1;
    object->Find("bar")->Get<Tolvar::UIEventScrollbarOwner>()->OnValueChanged = [&](SceneObject&, float pValue) {
        told = pValue;
    };
    Frames(5);
    // The bar takes 15 and the spacing 5 from the width of 120.
    EXPECT_EQ(list.Viewport->Rect()->Rect().Size, glm::vec2(100, 300));
    EXPECT_EQ(bar.Knob->Rect()->Rect().Size.y, 75);  // three items of twelve are seen
    EXPECT_EQ(bar.Value(), 1);
    // The knob of 75 has 300 - 75 = 225 to go, exactly the length of this drag, and that moves the
    // content by 1200 - 300 = 900.
    Drag({250, 310}, {250, 85}, 5);  // the knob, from the upper end to the lower one
    EXPECT_NEAR(list.Content->Rect()->AnchoredPosition().y, 900, 1);
    EXPECT_NEAR(told, 0, 0.01);
    Drag({250, 340}, {250, 340}, 1);  // beside it
    EXPECT_NEAR(list.Content->Rect()->AnchoredPosition().y, 0, 1);
    // About 150 of 900 are scrolled, which brings the bar from 1 down to some 0.83.
    Drag({190, 100}, {190, 250}, 5);  // the items
    EXPECT_LT(bar.Value(), 0.9f);

    // Two items of 100 fit into 300. The bar hides itself, and the viewport gets its 20 back.
    list.SetNumItems(2);
    Frames(3);
    EXPECT_FALSE(bar.Owner().ActiveSelf());
    EXPECT_EQ(list.Viewport->Rect()->Rect().Size, glm::vec2(120, 300));
}

TEST_F(TablesTest, AnItemMovesWithinAnInfiniteList) {
    const std::string fields =
        R"("name": "list", "TouchArea": {}, "ScrollArea": {"content": "Viewport/Content", "vertical": true, "movement": "clamped"},
        "children": [{"name": "Viewport", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]},
                      "children": [{"name": "Content", "rect": {}}]},
                     {"name": "item", "active": false, "rect": {"size": [100, 50]}}])";
    SceneObject* object =
        Add(R"({"rect": {"size": [100, 300]}, "InfiniteList_Vertical": {"ItemTemplate": "item"}, )" + fields + "}");
    auto& list = *object->Get<InfiniteList_Vertical>();
    std::vector<int> items;
    for (int i = 0; i < 20; ++i) {
        items.push_back(i);
    }
    std::string told;
    list.mModelCount = 20;
    // Views are named after the item they show, not after their row, so a moved item can be found
    // by its name afterwards.
    list.mOnChange = [&](int pIndex, SceneObject* pView) {
        pView->Name = std::to_string(items[static_cast<size_t>(pIndex)]);
    };
    // The list knows just the number of these items, so their owner has to reorder them when a
    // swap ends: the item at 10 goes to 3, and those from 3 to 9 move down by one.
    list.mOnSwapEndEvent = [&] {
        told += "e";
        std::rotate(items.begin() + 3, items.begin() + 10, items.begin() + 11);
    };
    list.Init();
    list.ResetSelf();
    Frame();
    const SceneObject& content = *object->Find("Viewport/Content");
    // Six rows of 50 fill the window of 300, and one more covers a partly scrolled row. The
    // content still has the height of all twenty.
    EXPECT_EQ(content.Children().size(), 7u);
    EXPECT_EQ(content.Rect()->Rect().Size.y, 1000);
    list.MoveTo(5, [&](auto&) { told += "m"; });
    // A second move is refused while the first one runs: the list stops at 5 * 50 = 250, and this
    // callback is dropped.
    list.MoveTo(9, [&](auto&) { told += "never"; });
    Frames(40);
    EXPECT_EQ(content.Rect()->AnchoredPosition().y, 250);
    // Moving an item to its own place starts nothing, so the state does not change.
    list.SwapTo(4, 4, {});
    EXPECT_EQ(list.State(), StateType::None);
    // The callback comes while the state is still `Swapping`, and before `mOnSwapEndEvent`, hence
    // "s" before "e".
    list.SwapTo(10, 3, [&](auto& pList) { told += pList.State() == StateType::Swapping ? "s" : "?"; });
    Frames(120);
    EXPECT_EQ(told, "mse");
    EXPECT_EQ(list.State(), StateType::None);
    EXPECT_TRUE(content.Find("10"));
    // Row 3 begins at -150, and its middle is 25 further down.
    EXPECT_EQ(content.Find("10")->Rect()->AnchoredPosition().y, -175);
    list.SwapTo(10, 3, [&](auto&) { told += "never"; });
    Frames(20);
    // A reset in the middle of a swap cancels it. Neither its callback nor the end event comes
    // later, so the items are not reordered a second time.
    list.ResetSelf();
    Frames(90);
    EXPECT_EQ(told, "mse");

    SceneObject* row =
        Add(R"({"rect": {"size": [300, 100]}, "InfiniteList_Horizontal": {"ItemTemplate": "item"}, )" + fields + "}");
    auto& models = *row->Get<InfiniteList_Horizontal>();
    // With models the list keeps the items itself and drops the second one with Id 1. Moving the
    // first of 1, 2, 3 to the end then gives 2, 3, 1.
    models.SetModels({{1}, {2}, {1}, {3}});
    Frame();
    models.ResetSelf();
    models.SwapTo(0, 2, {});
    Frames(120);
    ASSERT_EQ(models.GetModels().size(), 3u);
    EXPECT_EQ(models.GetModels()[2].Id, 1);
    EXPECT_EQ(models.GetModels()[0].Id, 2);
}

TEST_F(TablesTest, RowsOfRewardsComeBackAtTheOtherEnd) {
    SceneObject* content = Add(R"({"rect": {"size": [100, 1000]}})");
    std::vector<CustomScrollViewItem*> rows;
    for (int i = 0; i < 6; ++i) {
        auto& row = SceneObject::Create("row", content)->Add<CustomScrollViewItem>();
        row.Owner().AddRect().SetSize({100, 40});
        row.AddGetModelListener(
            [](int pIndex) {
                // Seven models, 0 to 6, for six rows. An empty model tells a row that there is
                // nothing at this index.
                return pIndex < 0 || pIndex > 6 ? CustomScrollViewItemModel()
                                                : CustomScrollViewItemModel{.Describe = std::to_string(pIndex)};
            },
            {});
        row.Init(i, 6, 10);
        rows.push_back(&row);
    }
    content->Rect()->SetAnchoredPosition({0, 110});
    for (CustomScrollViewItem* row : rows) {
        row->OnValueChanged();
    }
    EXPECT_EQ(rows[0]->Index(), 6);
    // Rows are 40 high with a gap of 10, so index 6 begins 300 below index 0, and its middle moves
    // from -20 to -320. At 110 the second row, which ends at 90, is out of sight as well, but
    // index 7 has no model, so it stays.
    EXPECT_EQ(rows[0]->Owner().Rect()->AnchoredPosition().y, -320);
    EXPECT_EQ(rows[1]->Index(), 1);  // there is no seventh

    // Two units at most are written, the larger first: 3725 seconds lose their last 5. A smaller
    // unit of zero is left out, but the space before it stays.
    for (const auto& [seconds, text] :
         std::map<double, std::string>{{59, "59s"}, {120, "2m "}, {125, "2m 5s"}, {3600, "1h "}, {3725, "1h 2m"}}) {
        EXPECT_EQ(CustomScrollViewItem::CountText({.Count = seconds, .Id = 10001}), text);
    }
    EXPECT_EQ(CustomScrollViewItem::CountText({.Count = 5, .Id = 10000}), "X5");
}
