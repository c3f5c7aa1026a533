/*
 * Sends one whole update through the records with a callback that collects each "step,result" key.
 * One offer, five shares and the end are seven calls for six keys, so some call tells nothing.
 */
#include "game/HotUpdateRecords.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using testing::ElementsAre;
using ZelFW::HotUpdateOutcome;
using ZelFW::UpdateMsgType;

TEST(HotUpdateRecordsTest, TellsEachStepOnce) {
    ZelFW::HotUpdatePrompts yes;  // to everything that is needed
    std::vector<std::string> told;
    HotUpdateRecords records(yes, [&](std::string_view pKey) { told.emplace_back(pKey); });
    EXPECT_TRUE(records.OfferDownload(1000, UpdateMsgType::NeedReGengXin).Complete());
    for (float share : {0.1f, 0.5f, 0.55f, 0.99f, 1.0f}) {
        records.Downloaded(share);
    }
    records.Ended(HotUpdateOutcome::UpdateComplete);
    EXPECT_THAT(told, ElementsAre("2,1", "4,1", "7,1", "4,4", "4,7", "8,1"));
}
