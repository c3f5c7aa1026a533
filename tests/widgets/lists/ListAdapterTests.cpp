/*
 * Tests a list that makes views for the rows in sight and uses them again while it scrolls. A
 * small list class keeps its rows in a vector, changes that vector first and then tells the
 * adapter, which asks back for sizes, for views and for their filling. The tests read the result
 * as text, such as "7@-20", or walk through the visible rows and compare them with the vector.
 * Rows are named by their number and not by their place, so a view filled for the wrong row shows
 * up.
 */
#include "engine/core/Call.h"
#include "tests/widgets/lists/ListTest.h"

#include "widgets/lists/ListAdapter.h"

#include <random>

using namespace Orvale::UI;

namespace {

/// Rows of any height, each known by a number that its view shows.
class TestList : public ListAdapter {
public:
    struct Row {
        int Id;
        float Height;
    };
    ListParams Params;
    std::vector<Row> Rows;
    // Counts the views created; a low number after long scrolling proves that they are used again.
    int Made = 0;
    int Filled = 0;
    std::vector<double> Positions;
    // Lets a test step in while a view is being filled; may stay empty.
    std::function<void(ItemViewsHolder&)> OnFill;

    // The base is built before Params, so its constructor may keep the reference but not read
    // through it.
    TestList() : ListAdapter(Params) {}
    void Describe(Engine::Fields& pFields) override { Params.Describe(pFields); }

    // The vector has to be complete before the adapter hears of the change, because the adapter
    // takes sizes and contents from it. The same holds for the methods below. pFreezeEnd chooses
    // the edge that stays in place.
    void Set(std::vector<Row> pRows, bool pFreezeEnd = false) {
        Rows = std::move(pRows);
        ChangeItemsCount(CountChange::Reset, static_cast<int>(Rows.size()), 0, pFreezeEnd);
    }
    void Insert(int pIndex, Row pRow, bool pFreezeEnd = false) {
        Rows.insert(Rows.begin() + pIndex, pRow);
        ChangeItemsCount(CountChange::Insert, 1, pIndex, pFreezeEnd, true);
    }
    void Remove(int pIndex, bool pFreezeEnd = false) {
        Rows.erase(Rows.begin() + pIndex);
        ChangeItemsCount(CountChange::Remove, 1, pIndex, pFreezeEnd, true);
    }
    void Resize(int pIndex, float pHeight, bool pFreezeEnd = false) {
        Rows[static_cast<size_t>(pIndex)].Height = pHeight;
        RequestChangeItemSizeAndUpdateLayout(pIndex, pHeight, pFreezeEnd, true);
    }
    /// What is seen: "7@-20" for row 7, whose start sticks out by 20.
    std::string Seen() const {
        std::string seen;
        for (const HolderPtr& holder : VisibleHolders()) {
            seen += (seen.empty() ? "" : " ") + holder->root->Name + "@" +
                    std::to_string(std::lround(TopOf(*holder->root)));
        }
        return seen;
    }
    // Distance from the upper edge of the content down to that of the row. Heights grow upwards,
    // so it is the content's top minus the row's: with tops at 150 and 50 the result is 100. A
    // negative result means that the row sticks out above.
    float TopOf(const Engine::SceneObject& pRow) const {
        return Params.Content->Rect()->Rect().Max().y - pRow.LocalPosition().y - pRow.Rect()->Rect().Max().y;
    }

protected:
    void CollectItemsSizes(CountChange, int pCount, int pIndex, RowPlaces& pPlaces) override {
        // Bounded twice: by the range asked for and by the number of places there are.
        for (int i = pIndex; i < pPlaces.Count() && i < pIndex + pCount; ++i) {
            pPlaces.SetSize(i, Rows[static_cast<size_t>(i)].Height);
        }
    }
    HolderPtr CreateViewsHolder(int) override {
        ++Made;
        auto holder = std::make_shared<ItemViewsHolder>();
        holder->root = Engine::SceneObject::Create("row", Params.Content.Get());
        return holder;
    }
    void UpdateViewsHolder(ItemViewsHolder& pHolder) override {
        ++Filled;
        // Takes the number of the row, which stays with it when rows before it come or go. at()
        // throws if the adapter asks for a row that doesn't exist.
        pHolder.root->Name = std::to_string(Rows.at(static_cast<size_t>(pHolder.ItemIndex)).Id);
        Engine::Call(OnFill, pHolder);
    }
    void OnScrollPositionChanged(double pPosition) override { Positions.push_back(pPosition); }
};

/// A list 100 wide and 300 high in the middle of a screen of 400 by 400.
struct ListAdapterTest : ListTest {
    TestList& mList;

    ListAdapterTest()
        : mList(Add(R"({"name": "list", "rect": {"size": [100, 300]}, "TouchArea": {}})")->Add<TestList>()) {
        // The adapter is initialised once here, before a test hands it rows.
        mList.Init();
    }
    static std::vector<TestList::Row> Rows(int pCount, float pHeight = 100) {
        std::vector<TestList::Row> rows;
        for (int i = 0; i < pCount; ++i) {
            rows.push_back({i, pHeight});
        }
        return rows;
    }
};

}  // namespace

TEST_F(ListAdapterTest, OnlyWhatIsInSightHasViewsAndTheyGoRound) {
    mList.Set(Rows(10'000));
    EXPECT_EQ(mList.Seen(), "0@0 1@100 2@200");
    mList.ScrollTo(9'999);
    // The last row can't move to the top, as that would leave a gap below it; the list stops with
    // its end at the window's end.
    EXPECT_EQ(mList.Seen(), "9997@0 9998@100 9999@200");
    // Puts the middle of the row on the middle of the window: 150 - 50 = 100.
    mList.ScrollTo(5'000, 0.5, 0.5);
    EXPECT_EQ(mList.Seen(), "4999@0 5000@100 5001@200");
    // 1 is the start of the list, 0 its end.
    mList.SetNormalizedPosition(1);
    EXPECT_EQ(mList.Seen(), "0@0 1@100 2@200");
    EXPECT_EQ(mList.Made, 3);
    EXPECT_EQ(mList.GetItemViewsHolderIfVisible(3), nullptr);
    EXPECT_EQ(mList.GetInsetFromViewportEnd(*mList.GetItemViewsHolderIfVisible(1)), 100);
}

TEST_F(ListAdapterTest, TheFrozenEdgeStaysWhereItIs) {
    mList.Set(Rows(10));
    mList.ScrollTo(4);
    // With the start frozen, 30 more above push the visible rows down by 30. With the end frozen,
    // as in the next insertion, the addition goes unseen.
    mList.Insert(0, {50, 30});
    EXPECT_EQ(mList.Seen(), "3@-70 4@30 5@130 6@230");
    mList.Insert(0, {51, 30}, true);
    EXPECT_EQ(mList.Seen(), "3@-70 4@30 5@130 6@230");
    mList.Remove(4);  // row 2, out of sight
    EXPECT_EQ(mList.Seen(), "4@-70 5@30 6@130 7@230");
    mList.Resize(0, 60);  // out of sight: nothing that is seen moves
    EXPECT_EQ(mList.Seen(), "4@-70 5@30 6@130 7@230");
    // Place 6 now holds row 5. It loses 50 at its lower edge, so the rows after it move up;
    // growing back with the end frozen, it moves its upper edge from 30 to -20 instead.
    mList.Resize(6, 50);
    EXPECT_EQ(mList.Seen(), "4@-70 5@30 6@80 7@180 8@280");
    mList.Resize(6, 100, true);
    EXPECT_EQ(mList.Seen(), "5@-20 6@80 7@180 8@280");
}

/// The rows under a finger are changed at random for a while; every frame must look like a list that was built anew.
TEST_F(ListAdapterTest, TenThousandRowsComeGoAndChangeUnderAMovingFinger) {
    // A fixed seed, so that a failing run can be repeated.
    std::mt19937 random(7);
    const auto below = [&](int pEnd) { return static_cast<int>(random() % static_cast<unsigned>(pEnd)); };
    std::vector<TestList::Row> rows = Rows(10'000);
    for (TestList::Row& row : rows) {
        row.Height = static_cast<float>(20 + below(200));
    }
    mList.Set(rows);
    mList.ScrollTo(9'000);
    Engine::InputFeed::Press({200, 200});
    Frame();
    float finger = 200;
    for (int frame = 0; frame < 600; ++frame) {
        finger = 200 + 150 * std::sin(static_cast<float>(frame) / 20);
        Engine::InputFeed::Move({200, finger});
        const int count = mList.GetItemsCount();
        // From three places before the first visible row to five after it, kept inside the list,
        // so that changes fall on both sides of the window's edge.
        const int near = std::clamp(mList.VisibleHolders()[0]->ItemIndex + below(9) - 3, 0, count - 1);
        switch (below(4)) {
            case 0: mList.Insert(near, {10'000 + frame, static_cast<float>(below(200))}, below(2)); break;
            case 1: mList.Remove(near, below(2)); break;
            case 2: mList.Resize(near, static_cast<float>(below(200)), below(2)); break;
            // One change in four falls anywhere, mostly far out of sight, where it must not
            // disturb what is seen.
            default: mList.Resize(below(count), static_cast<float>(below(200)), below(2)); break;
        }
        Frame();

        double start = -mList.GetInsetFromViewportStart(*mList.VisibleHolders()[0]);
        // Follows the upper edge that the next row should have. It starts at or above the window,
        // grows by the heights in the vector, and must reach the window's end at 300, so neither a
        // gap nor an overlap gets through.
        double edge = -start;
        size_t index = static_cast<size_t>(mList.VisibleHolders()[0]->ItemIndex);
        ASSERT_LE(edge, 0.01) << "a gap at the start in frame " << frame;
        for (const auto& holder : mList.VisibleHolders()) {
            ASSERT_EQ(holder->root->Name, std::to_string(mList.Rows[index].Id)) << "frame " << frame;
            ASSERT_NEAR(mList.TopOf(*holder->root), edge, 0.01) << "frame " << frame;
            ASSERT_EQ(holder->root->Rect()->Rect().Size.y, mList.Rows[index].Height);
            edge += mList.Rows[index++].Height;
        }
        ASSERT_GE(edge, 299.99) << "a gap at the end in frame " << frame;
    }
    EXPECT_LT(mList.Made, 60);
    // Where rows were as high as the sum of the changes tells, up to the last bit.
    double length = 0;
    for (const TestList::Row& row : mList.Rows) {
        length += row.Height;
    }
    EXPECT_DOUBLE_EQ(mList.ScrollableArea(), length - 300);
}

TEST_F(ListAdapterTest, AFingerThrowsItAndTheEndsPullBack) {
    mList.Set(Rows(20));
    Drag({200, 300}, {200, 100}, 10);  // pulls it away from its start
    // The finger goes 200 down, but beyond the start the list follows it with resistance, so it
    // lies clearly less far out.
    EXPECT_GT(mList.ContentVirtualInset(), 50);
    EXPECT_LT(mList.ContentVirtualInset(), 150);
    EXPECT_GT(mList.GetNormalizedPosition(), 1);
    Frames(60);
    EXPECT_EQ(mList.Seen(), "0@0 1@100 2@200");
    Drag({200, 150}, {200, 300}, 5);
    const double thrown = mList.GetNormalizedPosition();
    Frames(300);
    EXPECT_LT(mList.GetNormalizedPosition(), thrown);
    EXPECT_EQ(mList.Velocity(), 0);
    // Once the list rests, no more positions may be told.
    const size_t told = mList.Positions.size();
    Frames(10);
    EXPECT_EQ(mList.Positions.size(), told);
    mList.ScrollTo(0);
    Drag({200, 150}, {200, 250}, 1);  // a flick on a slow device: one movement
    // The inset turns negative as the list scrolls on, hence the minus; a single movement of 100
    // must carry it at least that far.
    EXPECT_GE(-mList.ContentVirtualInset(), 100);
}

TEST_F(ListAdapterTest, SmoothScrollsArriveAndTellOnce) {
    mList.Set(Rows(100));
    std::string told;
    EXPECT_TRUE(mList.SmoothScrollTo(50, 0.5, 0, 0, [&] { told += "a"; }));
    Frames(10);
    // Refused while another scroll is running, and its callback is dropped. With true as the last
    // argument, further down, the new scroll takes over, and the old one tells its end at once.
    EXPECT_FALSE(mList.SmoothScrollTo(10, 0.5, 0, 0, [&] { told += "refused"; }));
    // Moves the target from place 50 to 51 in the middle of the scroll.
    mList.Insert(0, {1'000, 100});
    Frames(30);
    EXPECT_EQ(told, "a");
    EXPECT_EQ(mList.Seen(), "50@0 51@100 52@200");  // the item, not the number
    EXPECT_TRUE(mList.SmoothScrollTo(10, 0.5, 0, 0, [&] { told += "b"; }));
    EXPECT_TRUE(mList.SmoothScrollTo(
        0, 0.1, 0, 0, [&] { told += "c"; }, true));
    EXPECT_EQ(told, "ab");
    // A finger breaks off the running scroll, which still tells its end.
    Drag({200, 200}, {200, 240}, 3);
    EXPECT_EQ(told, "abc");
    // After ten frames no easing may be near its goal yet; after 35 each must stand exactly on it,
    // at 40 * 100.
    for (int easing = 0; easing <= 8; ++easing) {
        mList.Params.SmoothScroll.Type = static_cast<ListParams::Easing>(easing);
        mList.ScrollTo(0);
        mList.SmoothScrollTo(40, 0.5);
        Frames(10);
        EXPECT_GT(std::abs(mList.ContentVirtualInset() + 4'000), 100) << easing;
        Frames(25);
        EXPECT_EQ(mList.ContentVirtualInset(), -4'000) << easing;
    }
}

TEST_F(ListAdapterTest, MarkedRowsTakeTheSizeOfTheirContentBeforeTheNextPicture) {
    // Wants heights of 40, 70 and 100 in turn, by the row's number. These differ from the 100 the
    // adapter was told, so it has to measure the marked views and place them again within the
    // frame: 0, 40, 110, 210, 250.
    mList.OnFill = [&](ItemViewsHolder& pHolder) {
        const float wanted = static_cast<float>(std::stoi(pHolder.root->Name) % 3 * 30 + 40);
        pHolder.root->GetOrAdd<Engine::LayoutElement>().Preferred = {100, wanted};
        pHolder.root->GetOrAdd<Engine::SizeFitter>().Horizontal = false;
        pHolder.MarkForRebuild();
        mList.ScheduleComputeVisibilityTwinPass(true);
    };
    mList.Set(Rows(1'000));
    Frame();
    EXPECT_EQ(mList.Seen(), "0@0 1@40 2@110 3@210 4@250");
    mList.ScrollTo(999);
    Frame();
    EXPECT_EQ(mList.Seen().substr(0, 4), "995@");
    // Rows measured late must not leave the list short of its end after a jump to the last one.
    EXPECT_EQ(mList.ContentVirtualInset(), -mList.ScrollableArea());
}

TEST_F(ListAdapterTest, ALoopGoesOnAfterItsLastItem) {
    mList.Params.LoopItems = true;
    mList.Params.Snapper.Enabled = true;
    mList.Set(Rows(5));
    mList.ScrollTo(4);
    EXPECT_EQ(mList.Seen(), "4@0 0@100 1@200");
    // The scrolled distance of 400 stays, so place 4 is on top again, now with row 3; the new
    // first row follows after the last.
    mList.Insert(0, {50, 100});
    EXPECT_EQ(mList.Seen(), "3@0 4@100 50@200");
    Drag({200, 150}, {200, 340}, 10);
    Frames(200);
    const auto middle = mList.GetMiddleHolder();
    ASSERT_TRUE(middle);
    // The snapper brings a row to rest in the middle: (300 - 100) / 2 = 100.
    EXPECT_NEAR(mList.GetInsetFromViewportStart(*middle), 100, 0.01);
}

TEST_F(ListAdapterTest, WhatFillsAViewMayChangeTheList) {
    mList.OnFill = [&](ItemViewsHolder& pHolder) {
        // The removal starts a new layout from inside a filling. It ends by itself, because no row
        // with the number 1 is left to fill.
        if (pHolder.root->Name == "1") {
            mList.Remove(1);
        }
    };
    mList.Set(Rows(6));
    EXPECT_EQ(mList.Seen(), "0@0 2@100 3@200");
}
