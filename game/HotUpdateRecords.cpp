/*
 * Turns the callbacks of a hot update into records for SDKMgr::HotRecord and leaves the questions
 * to the window. OnUpdateType records what kind of update was found, Downloaded marks the
 * progress, and Ended picks the closing record. OnDownloadBegin must come before Ended, since it
 * notes whether the download is optional and the record of a completed update depends on that.
 */
#include "game/HotUpdateRecords.h"

#include "engine/core/Log.h"
#include "platform/SDKMgr.h"

using Engine::Task;
using ZelFW::HotUpdateOutcome;
using ZelFW::UpdateMsgType;

namespace Tolvar {

void HotUpdateRecords::OnUpdateType(UpdateMsgType pType) {
    // Nothing is recorded here, as Ended has a record of its own for this case: 2,0.
    if (pType == UpdateMsgType::NoUpdate) {
        return;
    }
    SDKMgr::HotRecord("2,1");
    switch (pType) {
        case UpdateMsgType::ForceBigUpdate: return SDKMgr::HotRecord("4,2");
        case UpdateMsgType::NeedReGengXin: return SDKMgr::HotRecord("4,1");
        case UpdateMsgType::ForceReGengXin: return SDKMgr::HotRecord("4,0");
        default: break;
    }
}

Task<bool> HotUpdateRecords::OfferBigUpdate(UpdateMsgType pType) {
    if (pType == UpdateMsgType::ForceBigUpdate) {
        SDKMgr::HotRecord("4,2");
    } else if (pType != UpdateMsgType::NeedBigUpdate) {
        // An unexpected type is only logged: the window is still asked, and its answer is what the
        // caller gets.
        Engine::Log::Error(
            "[ReGengXin] MainReGengXinAsync beforeBigUpdate error! 尚未实现的 "
            "PackageVersionInfo.UpdateMsgType : " +
            std::to_string(static_cast<int>(pType)));
    }
    return mWindow.OfferBigUpdate(pType);
}

void HotUpdateRecords::OnDownloadSizeFailed() {
    SDKMgr::HotRecord("7,2");
}

void HotUpdateRecords::OnDownloadBegin(UpdateMsgType pType) {
    mIsOptional = pType == UpdateMsgType::NeedReGengXin;
    if (mIsOptional) {
        SDKMgr::HotRecord("7,1");
    }
}

void HotUpdateRecords::ShowProgress(const Engine::Download& pDownload) {
    Downloaded(pDownload.Progress());
    mWindow.ShowProgress(pDownload);
}

void HotUpdateRecords::Downloaded(float pShare) {
    constexpr std::pair<float, std::string_view> Bands[] = {
        {0.99f, "4,7"}, {0.8f, "4,6"}, {0.6f, "4,5"}, {0.4f, "4,4"}, {0.2f, "4,3"}};
    for (const auto& [from, key] : Bands) {
        if (pShare >= from) {
            if (mProgress != key) {
                SDKMgr::HotRecord(mProgress = key);
            }
            return;
        }
    }
}

void HotUpdateRecords::Ended(HotUpdateOutcome pOutcome) {
    switch (pOutcome) {
        case HotUpdateOutcome::UpdateComplete: return SDKMgr::HotRecord(mIsOptional ? "8,1" : "5,1");
        case HotUpdateOutcome::IgnoreUpdate: return SDKMgr::HotRecord("7,0");
        case HotUpdateOutcome::IgnoreUpdateOnDownloadFailed: return SDKMgr::HotRecord("9,0");
        case HotUpdateOutcome::NoExistValidVersionInfo:
        case HotUpdateOutcome::NoUpdate: return SDKMgr::HotRecord("2,0");
        case HotUpdateOutcome::BigUpdate: return SDKMgr::HotRecord("10,0");
        case HotUpdateOutcome::RejectUpdate: return SDKMgr::HotRecord("5,0");
        // Three kinds of failure share one record, so the analytics cannot tell them apart.
        case HotUpdateOutcome::RejectUpdateOnDownloadFailed:
        case HotUpdateOutcome::CheckUpdateFailed:
        case HotUpdateOutcome::SaveVersionInfoFailed: return SDKMgr::HotRecord("6,0");
    }
}

}  // namespace Tolvar
