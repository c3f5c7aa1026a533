#pragma once

#include "resources/hotupdate/ReGengXinSystem.h"

namespace Tolvar {

/// Stands between the hot update and the window that asks the player, and tells the analytics how it goes: a pair of
/// numbers, the step and its result.
class HotUpdateRecords : public ZelFW::HotUpdatePrompts {
public:
    using Record = std::function<void(std::string_view pKey)>;
    HotUpdateRecords(ZelFW::HotUpdatePrompts& pWindow, Record pRecord)
        : mWindow(pWindow), mRecord(std::move(pRecord)) {}

    void Ended(ZelFW::HotUpdateOutcome pOutcome);

    Engine::Task<> StorageLow() override { return mWindow.StorageLow(); }
    Engine::Task<bool> OfferBigUpdate(ZelFW::UpdateMsgType pType) override;
    Engine::Task<bool> OfferDownload(int64_t pBytes, ZelFW::UpdateMsgType pType) override;
    Engine::Task<bool> OfferRetry() override;
    void ShowProgress(const Engine::Download& pDownload) override;
    void Downloaded(float pShare);

private:
    ZelFW::HotUpdatePrompts& mWindow;
    const Record mRecord;
    bool mIsOptional = false;
    std::string_view mProgress;
};

}  // namespace Tolvar
