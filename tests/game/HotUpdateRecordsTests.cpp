/*
 * Sends one whole update through the records and reads it back from the SDK's event list, joining
 * the two fields of each event as "step,result".
 */
#include "game/HotUpdateRecords.h"
#include "platform/SDKMgr.h"

#include <gmock/gmock.h>

using namespace Tolvar;
using testing::ElementsAre;
using ZelFW::HotUpdateOutcome;
using ZelFW::UpdateMsgType;

TEST(HotUpdateRecordsTest, TellsEachStepOnce) {
    ZelFW::HotUpdatePrompts yes;  // to everything that is needed
    HotUpdateRecords records(yes);
    records.OnUpdateType(UpdateMsgType::NeedReGengXin);
    EXPECT_TRUE(records.OfferDownload(1000, UpdateMsgType::NeedReGengXin).Complete());
    records.OnDownloadBegin(UpdateMsgType::NeedReGengXin);
    for (float share : {0.1f, 0.5f, 0.55f, 0.99f, 1.0f}) {
        records.Downloaded(share);
    }
    records.Ended(HotUpdateOutcome::UpdateComplete);
    std::vector<std::string> told;
    const auto& events = SDKMgr::Recorded();  // those of other tests before
    // Only the last six events belong here. With fewer than six the unsigned subtraction wraps
    // around, the loop does not run and told stays empty.
    for (size_t i = events.size() - 6; i < events.size(); ++i) {
        told.push_back(events[i].Fields.At("UpdateStep").ToText() + "," + events[i].Fields.At("StepResult").ToText());
    }
    EXPECT_THAT(told, ElementsAre("2,1", "4,1", "7,1", "4,4", "4,7", "8,1"));
}
