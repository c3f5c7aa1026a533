/*
 * Times frames of a long scrolling list whose rows a script fills, in three situations: a slow
 * drag, jumps to distant rows, and an insertion near the visible rows. A shared fixture builds the
 * scene and runs the script that gives the list its sizes, its refresh function and its items.
 * Each benchmark then changes the list or the input and runs one frame without drawing.
 */
#include "tests/widgets/lists/ListScene.h"

#include "engine/script/Script.h"
#include "lua/Bindings.h"
#include "widgets/Bindings.h"
#include "widgets/lists/QsLuaListScrollView.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

/// 10,000 rows of several heights, each with a picture, two texts and a button that a script fills.
struct LongList : ListScene {
    Script mScript;
    // Belongs to its scene object; this is only a shortcut to it.
    Orvale::UI::QsLuaListScrollView* mList = nullptr;

    LongList() {
        // The widgets have to be registered before the JSON below names them, and the bindings
        // must exist before the script runs.
        Tolvar::RegisterWidgets();
        Tolvar::BindScene(mScript);
        Tolvar::BindLists(mScript);
        SceneObject* row =
            Add(R"({"name": "row", "active": false, "rect": {"size": [380, 30]}, "Picture": {}, "children": [
            {"name": "icon", "rect": {"size": [20, 20], "position": [-170, 0]}, "Picture": {}},
            {"name": "title", "rect": {"size": [200, 20]}, "Label": {}},
            {"name": "count", "rect": {"size": [50, 20], "position": [100, 0]}, "Label": {}},
            {"name": "button", "rect": {"size": [40, 20], "position": [160, 0]}, "Picture": {}, "Button": {}}]})");
        SceneObject* object = Add(
            R"({"name": "list", "rect": {"size": [400, 400]}, "TouchArea": {}, "RectMask": {}, "QsLuaListScrollView": {}})");
        mList = object->Get<Orvale::UI::QsLuaListScrollView>();
        mScript.Globals().Set("row", row);
        mScript.Globals().Set("list", mList);
        // The row heights cycle through 30, 35, 40 and 25. Sizes and refresh function are set
        // before InitScrollView, so that the first rows can already use them. Rows are used again
        // for other items, so the refresh removes the button's old listeners; otherwise one click
        // would also print earlier items.
        mScript.Run(R"(
            local items, sizes = {}, {}
            for i = 1, 10000 do items[i], sizes[i] = i, 25 + i % 4 * 5 end
            list:SetEstimatedItemSizes(sizes)
            list:AddItemUIRefreshListener(function(_, row, item, index)
                row:Find("icon"):Get("Picture").Color = Color(1, item % 10 / 10, 0, 1)
                row:Find("title"):Get("Label").Text = "Player " .. item
                row:Find("count"):Get("Label").Text = tostring(index + 1)
                local button = row:Find("button"):Get("Button")
                button:RemoveAllListeners()
                button:OnClick(function() print(item) end)
            end, {})
            list:InitScrollView(row, items)
        )",
                    "bench");
        // Lets the first layout and filling finish before a benchmark starts.
        Frames(5);
    }

    /// What the game does in a frame, without drawing it.
    static void FrameUnseen() {
        Clock::Tick();
        // Input comes before the world's update, so that widgets react to the pointer in the same
        // frame.
        InputFeed::Update();
        World::Update();
        World::EndFrame();
    }
};

void SlowDrag(benchmark::State& pState) {
    LongList list;
    InputFeed::Press({200, 200});
    // A frame of its own, so that the press is handled before the first movement.
    LongList::FrameUnseen();
    int frame = 0;
    for (auto _ : pState) {
        // Swings between 200 and 400 by 4 a frame: frame 50 gives 200, frame 100 gives 400. Only
        // the first move is a jump, from 200 to 396.
        InputFeed::Move({200, 200 + std::abs(++frame % 100 - 50) * 4});
        LongList::FrameUnseen();
    }
    InputFeed::Release();
}
BENCHMARK(SlowDrag)->Unit(benchmark::kMicrosecond);

void EveryRowIsNew(benchmark::State& pState) {
    LongList list;
    int index = 0;
    for (auto _ : pState) {
        // Goes 3777, 7554, 1431 and so on. Each jump is thousands of rows long, so no visible row
        // stays, and the limit of 9,900 keeps clear of the list's end.
        index = (index + 3'777) % 9'900;
        list.mList->ScrollTo(index);
        LongList::FrameUnseen();
    }
    pState.counters["rows"] = static_cast<double>(list.mList->VisibleHolders().size());
}
BENCHMARK(EveryRowIsNew)->Unit(benchmark::kMicrosecond);

void ARowIsInsertedInTheMiddle(benchmark::State& pState) {
    LongList list;
    list.mList->ScrollTo(5'000);
    for (auto _ : pState) {
        // Inserted just after the row scrolled to and removed again before the frame runs, so each
        // round starts with the same 10,000 items.
        list.mList->AddItemsAt(5'002, {std::make_shared<Orvale::UI::ItemLuaModel>()});
        list.mList->RemoveItemsFrom(5'002, 1);
        LongList::FrameUnseen();
    }
}
BENCHMARK(ARowIsInsertedInTheMiddle)->Unit(benchmark::kMicrosecond);

}  // namespace
