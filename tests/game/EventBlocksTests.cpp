/*
 * Checks that the event enums share no number and that each block begins at its constant.
 * ExpectBlock walks one enum and adds its numbers to a set that the test passes on from block to
 * block, so a clash shows up in whichever enum comes later.
 */
#include "board/model/BoardEvents.h"
#include "difficulty/DDAEvent.h"
#include "engine/core/NamedEnum.h"
#include "ids/GlobalEvent.h"
#include "minigames/cleanup/CleanupSceneView.h"
#include "ui/UIEvent.h"

#include <gtest/gtest.h>

#include <set>

namespace ZelFramework {
namespace {

template <class Events>
void ExpectBlock(int pBegin, std::set<int>& pNumbers) {
    int lowest = INT_MAX;
    Engine::VisitEnumerators<typename Events::Id>([&](std::string_view pName, int pNumber) {
        lowest = std::min(lowest, pNumber);
        // Insertion fails for a number that is already in the set, whether from this enum or an
        // earlier one, and the message names the second owner.
        EXPECT_TRUE(pNumbers.insert(pNumber).second) << pName;
    });
    EXPECT_EQ(lowest, pBegin);
}

TEST(EventBlocks, DoNotOverlap) {
    using namespace HConst::EventConst;
    std::set<int> numbers;
    ExpectBlock<FrameworkEvent>(FRAMEWORK_EVENT_ID_BEGIN, numbers);
    ExpectBlock<GlobalEvent>(GLOBAL_EVENT_ID_BEGIN, numbers);
    ExpectBlock<EliminateEvent>(Eliminate_EVENT_ID_BEGIN, numbers);
    ExpectBlock<DDAEvent>(DDA_EVENT_ID_BEGIN, numbers);
    ExpectBlock<UIEvent>(UI_EVENT_ID_BEGIN, numbers);
    ExpectBlock<Tolvar::CleanupMiniGame::CleanupEvent>(Cleanup_EVENT_ID_BEGIN, numbers);
    ExpectBlock<AutoTestEvent>(AUTO_TEST_ID_BEGIN, numbers);

    // Records, tables and scripts of older versions know these.
    EXPECT_EQ(GlobalEvent::Global_GoReGengXinState, 1033);
    EXPECT_EQ(GlobalEvent::Global_AdjustDeeplinkParsed, 1237);
    EXPECT_EQ(EliminateEvent::Eli_TriggerRainbow, 3073);
}

}  // namespace
}  // namespace ZelFramework
