/*
 * Draws the random numbers, items, pauses and drags with which tests play with lists, and checks
 * the rows of a list that has come to rest. The draws come from one generator that a test seeds
 * itself, so their order decides what a seed does: one more draw changes all that follows.
 * CheckRows asserts fatally, which leaves only that function, so its caller has to look at
 * HasFatalFailure before going on.
 */
#pragma once

#include "tests/widgets/lists/ListTest.h"
#include "widgets/Bindings.h"
#include "widgets/lists/ListAdapter.h"

#include <random>

/// What players and scripts may do to a list, at random; each seed is the same in every run.
struct ListPlays : ListTest {
    std::mt19937 mRandom;
    // Seeding mRandom does not set this back, so a seed played alone gets other items than after
    // the seeds before it.
    int mNext = 1'000;

    ListPlays() {
        Tolvar::RegisterWidgets();
        Engine::Scene::Find("camera")->Get<Engine::Camera>()->SetEnabled(false);  // unseen, it is quicker
    }
    int Below(int pEnd) { return static_cast<int>(mRandom() % static_cast<unsigned>(std::max(1, pEnd))); }
    float Seconds() { return static_cast<float>(Below(4)) * 0.07f; }
    std::vector<int> Some(int pMost) {
        std::vector<int> items;
        for (int i = Below(pMost + 1); i > 0; --i) {
            // The first item is 1000 % 700 = 300; after 699 the numbers go on from 0.
            items.push_back(mNext++ % 700);
        }
        return items;
    }
    void DragSomewhere() { Drag({200, 100 + Below(200)}, {200, 100 + Below(200)}, 1 + Below(4)); }

    /// The views of a list at rest follow one another and fill the window, as far as there are rows.
    static void CheckRows(const Orvale::UI::ListAdapter& pList, const Orvale::UI::ListParams& pParams) {
        const auto& visible = pList.VisibleHolders();
        const int count = pList.GetItemsCount();
        ASSERT_EQ(visible.empty(), count == 0);
        for (size_t i = 0; i < visible.size(); ++i) {
            const Orvale::UI::ItemViewsHolder& holder = *visible[i];
            const Engine::SceneObject& row = *holder.root;
            const int index = holder.ItemIndex;
            SCOPED_TRACE("row " + std::to_string(index) + " of " + std::to_string(count));
            ASSERT_LT(index, count);
            ASSERT_EQ(index, visible[0]->ItemIndex + static_cast<int>(i));
            ASSERT_TRUE(row.Active());
            ASSERT_EQ(row.LocalScale(), glm::vec3(1));
            ASSERT_EQ(row.LocalPosition().x, 0);
            ASSERT_NEAR(row.Rect()->Rect().Size.y, pList.GetItemSize(index), 0.01);
            // How far the row's upper edge lies below that of the content, worked out from the
            // scene and not asked of the list.
            const float top =
                pParams.Content->Rect()->Rect().Max().y - row.LocalPosition().y - row.Rect()->Rect().Max().y;
            ASSERT_NEAR(top, pList.GetInsetFromViewportStart(holder), 0.01);
        }
        if (count > 0) {
            // One spacing may be open at either end: with 7, the first row starts at most 7.01
            // after the start of the window.
            const double gap = pParams.ContentSpacing + 0.01;
            ASSERT_LE(pList.GetInsetFromViewportStart(*visible.front()), gap);
            ASSERT_TRUE(visible.back()->ItemIndex == count - 1 || pList.GetInsetFromViewportEnd(*visible.back()) < gap);
        }
        ASSERT_GE(pList.ContentVirtualInset(), -pList.ScrollableArea() - 0.01);
        ASSERT_LE(pList.ContentVirtualInset(), 0.01);
    }
};
