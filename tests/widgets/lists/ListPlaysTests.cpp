/*
 * Plays random calls, drags, resizes and switches on one scripted list and demands that it ends up
 * whole each time. A round is up to 29 steps of Do with a few frames after each, then a rest, then
 * Check, which compares the rows on screen with the list's own data. Fill gives the listeners that
 * name and size the rows, so it has to run before a list is initialized and again after it was
 * disposed of. Some listeners change the list while it is calling them.
 */
#include "tests/widgets/lists/ListPlays.h"
#include "widgets/lists/QsLuaListScrollView.h"

using namespace Orvale::UI;

namespace {

/// A scripted list that is scrolled, filled, animated, switched off and on at random.
struct ListPlaysTest : ListPlays, testing::WithParamInterface<const char*> {
    QsLuaListScrollView* mList = nullptr;
    Engine::SceneObject* mRow = nullptr;

    // An item index from 3 before the first visible row to 5 after it, so near the ends of the
    // data it can be negative or past the last item.
    int Near() {
        const auto& visible = mList->VisibleHolders();
        return (visible.empty() ? 0 : visible.front()->ItemIndex) + Below(9) - 3;
    }
    void Do() {
        const auto done = [this] {  // who waits for an animation may begin the next one
            if (Below(3) == 0) {
                // The added item gets no callback of its own, so one finished animation starts at
                // most one more.
                mList->AnimatedAddItem(mNext++, Near(), Seconds(), {});
            }
        };
        const auto removed = [done](int) { done(); };
        using Insert = QsListInsertAnimType;
        // Additions and removals with animation have several numbers each, which makes them more
        // frequent; 24 and 25 fall through to a drag.
        switch (Below(26)) {
            case 0: return mList->SetItems(Some(60), Below(2));
            case 1: return mList->InsertItemsAtStart(Some(5), Below(2));
            case 2: return mList->InsertItemsAtEnd(Some(5), Below(2));
            case 3: return mList->RemoveItemsFrom(Near(), 1 + Below(4));
            case 4: return mList->AddItemToEnd(mNext++);
            case 5:
            case 6: return mList->AnimatedAddItem(mNext++, Near(), Seconds(), done);
            case 7: return mList->AddItemAnimType(mNext++, Near(), static_cast<Insert>(Below(3)), Seconds(), done);
            case 8:
            case 9:
            case 10: return mList->AnimatedRemoveItem(Near(), Seconds(), Below(2), removed);
            case 11: return mList->ChangeItemSizeAnim(Near(), static_cast<float>(10 + Below(200)), Seconds(), done);
            case 12: return mList->PlayEnterAnim();
            case 13: return mList->CancelInsertAnim();
            case 14: return mList->ScrollToEdge(Below(2), Seconds(), done);
            case 15: return mList->ScrollToEnd();
            case 16: return mList->ScrollToStartAfterSizeStable();
            case 17: return mList->Refresh(Below(2), Below(2));
            case 18: return mList->SetOutHangItemDataIndex(Near());
            case 19: return mList->SetNormalizedPosition(Below(11) / 10.0);
            case 20: mList->SmoothScrollTo(Near(), Seconds(), Below(3) / 2.0, Below(3) / 2.0, done, Below(2)); return;
            // The steps that follow then reach a list that is switched off, until this is drawn
            // again or the round ends.
            case 21: mList->Owner().SetActive(!mList->Owner().Active()); return;
            case 22: mList->Owner().Rect()->SetSize({100, 200 + Below(3) * 70}); return;
            case 23:
                if (Below(5) == 0) {
                    mList->ViewDispose();
                    // Listeners are added anew before the list is initialized, or its first rows
                    // would stay without names.
                    Fill();
                    if (Below(2)) {
                        mList->InitScrollView(mRow, Some(60));
                    } else {
                        // Both indexes are 0 to 9 and so lie within the ten items.
                        mList->InitScrollView("", {0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, Below(10), Below(10));
                    }
                }
                return;
            default: return DragSomewhere();
        }
    }
    void Fill() {
        const auto fill = [this](Engine::SceneObject* pRow, int pItem) {
            pRow->Name = std::to_string(pItem);
            // Heights go from 30 to 150: item 300 gives 300 % 7 = 6 and 30 + 6 * 20 = 150.
            pRow->GetOrAdd<Engine::LayoutElement>().Preferred = {80, 30 + pItem % 7 * 20};
            // Now and then an item goes while its own row is being filled, so the list changes in
            // the middle of its work.
            if (Below(200) == 0) {
                mList->RemoveItemByDataIndex(pItem);
            }
        };
        mList->OnItemUIRefresh.Add([fill](Engine::SceneObject* pRow, int pItem, int) { fill(pRow, pItem); });
        mList->OnItemUIRefreshWithCallBack.Add(
            [fill](Engine::SceneObject* pRow, int pItem, const std::function<void()>& pDone, int) {
                fill(pRow, pItem);
                pDone();
            });
    }
    /// What nothing moves any more looks like a list that was built anew.
    void Check() {
        ASSERT_EQ(mList->GetItemsCount(), mList->Data->Count());
        CheckRows(*mList, mList->Params);
        // The assertions in CheckRows leave only CheckRows; the rows below are not worth comparing
        // after one has failed.
        if (HasFatalFailure()) {
            return;
        }
        for (const auto& holder : mList->VisibleHolders()) {
            ASSERT_EQ(holder->root->Name, std::to_string((*mList->Data)[holder->ItemIndex]->ItemData));
        }
        auto* group = mList->Params.Content->Get<Engine::CanvasGroup>();
        ASSERT_TRUE(!group || group->Alpha == 1);
        ASSERT_TRUE(mList->IsTargetPosChangeAnimItem(PosChangeEffectStateType::None));
    }
};

}  // namespace

TEST_P(ListPlaysTest, WhateverHappensEndsInAListAtRest) {
    mRow = Add(R"({"name": "row", "active": false, "rect": {"size": [80, 100]}, "Picture": {}})");
    // Only here does a fitter turn the preferred height from Fill into the height of the row.
    if (std::string(GetParam()).find("Dynamic") != std::string::npos) {
        mRow->Add<Engine::SizeFitter>().Horizontal = false;
    }
    for (unsigned seed = 100; seed < 104; ++seed) {  // far more were played when lists changed
        SCOPED_TRACE("seed " + std::to_string(seed));
        mRandom.seed(seed);
        Engine::SceneObject* object = Add(std::string(R"({"name": "list", "rect": {"size": [100, 300]}, "TouchArea": {},
            "QsLuaListScrollView": {"params": )") +
                                          GetParam() + "}}");
        mList = object->Get<QsLuaListScrollView>();
        // Drawn after seeding, so the mode belongs to the seed as well.
        mList->Animations.enterAnimMode = static_cast<QsListEnterAnimMode>(Below(3));
        Fill();
        mList->InitScrollView(mRow, Some(60));
        for (int round = 0; round < 6; ++round) {
            for (int step = Below(30); step > 0; --step) {
                Do();
                Frames(Below(4));
            }
            // The last step may have left the list switched off, and rows are checked only on one
            // that is on. The frames give animations and scrolling time to end.
            object->SetActive(true);
            mList->Refresh(false, false);
            Frames(150);
            Check();
            if (HasFatalFailure()) {
                return;
            }
        }
        // The list is destroyed with whatever these two steps have begun still under way, and two
        // more frames run without it.
        Do();
        Do();
        object->Destroy();
        Frames(2);
    }
}

// Each text becomes the "params" of the list as it stands, and the four seeds are played with each
// of them.
INSTANTIATE_TEST_SUITE_P(Lists, ListPlaysTest,
                         testing::Values("{}", R"({"considerItemDynamicSize": true, "contentSpacing": 7})",
                                         R"({"enablePosChangeAnimEffect": true, "outHangEffectType": "bothEdge"})",
                                         R"({"hideAllItemsOnDisable": true, "autoPlayEnterAnimOnStart": true})"));
