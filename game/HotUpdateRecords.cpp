#include "game/HotUpdateRecords.h"

using Engine::Task;
using ZelFW::HotUpdateOutcome;
using ZelFW::UpdateMsgType;

namespace Tolvar {

Task<bool> HotUpdateRecords::OfferBigUpdate(UpdateMsgType pType) {
    mRecord("2,1");
    if (pType == UpdateMsgType::ForceBigUpdate) {
        mRecord("4,2");
    }
    return mWindow.OfferBigUpdate(pType);
}

Task<bool> HotUpdateRecords::OfferDownload(int64_t pBytes, UpdateMsgType pType) {
    mIsOptional = pType == UpdateMsgType::NeedReGengXin;
    mRecord("2,1");
    if (pType != UpdateMsgType::CanSkipReGengXin) {
        mRecord(mIsOptional ? "4,1" : "4,0");
    }
    const bool accepted = co_await mWindow.OfferDownload(pBytes, pType);
    if (accepted && mIsOptional) {
        mRecord("7,1");
    }
    co_return accepted;
}

Task<bool> HotUpdateRecords::OfferRetry() {
    return mWindow.OfferRetry();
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
                mRecord(mProgress = key);
            }
            return;
        }
    }
}

void HotUpdateRecords::Ended(HotUpdateOutcome pOutcome) {
    switch (pOutcome) {
        case HotUpdateOutcome::UpdateComplete:
            return mRecord(mIsOptional ? "8,1" : "5,1");
        case HotUpdateOutcome::IgnoreUpdate:
            return mRecord("7,0");
        case HotUpdateOutcome::IgnoreUpdateOnDownloadFailed:
            mRecord("8,0");
            return mRecord("9,0");
        case HotUpdateOutcome::NoExistValidVersionInfo:
        case HotUpdateOutcome::NoUpdate:
            return mRecord("2,0");
        case HotUpdateOutcome::BigUpdate:
            return mRecord("10,0");
        case HotUpdateOutcome::RejectUpdate:
            return mRecord("5,0");
        case HotUpdateOutcome::RejectUpdateOnDownloadFailed:
        case HotUpdateOutcome::CheckUpdateFailed:
        case HotUpdateOutcome::SaveVersionInfoFailed:
            return mRecord("6,0");
    }
}

}  // namespace Tolvar
