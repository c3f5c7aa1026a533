#pragma once

#include "platform/DeveloperSettings.h"
#include "platform/VeyraAnalyseSystem.h"
#include "resources/hotupdate/ReGengXinSystem.h"
#include "telemetry/logcollect/StorageSpaceManager.h"

namespace Tolvar {

/// Stands between the hot update and the window that asks the player, and tells the analytics how it goes: a pair of
/// numbers, the step and its result.
class HotUpdateRecords : public ZelFW::HotUpdatePrompts {
public:
    explicit HotUpdateRecords(ZelFW::HotUpdatePrompts& pWindow) : mWindow(pWindow) {}

    void Ended(ZelFW::HotUpdateOutcome pOutcome);

    void AllowAnalytics(bool pAllow) override { VeyraAnalyseSystem::SetCanInit(pAllow); }
    bool IsStorageLow() override {
        const auto* reserve = Tq::StorageSpaceManager::Instance();
        return reserve && reserve->IsStorageEnough();  // its name says the opposite
    }
    Engine::Task<> StorageLow() override { return mWindow.StorageLow(); }
    Engine::Task<> StorageFull() override { return mWindow.StorageFull(); }
    Engine::Task<bool> OfferBigUpdate(ZelFW::UpdateMsgType pType) override;
    Engine::Task<bool> OfferDownload(int64_t pBytes, ZelFW::UpdateMsgType pType) override {
        return mWindow.OfferDownload(pBytes, pType);
    }
    Engine::Task<bool> OfferRetry() override { return mWindow.OfferRetry(); }
    void OnUpdateType(ZelFW::UpdateMsgType pType) override;
    void OnDownloadSizeFailed() override;
    void OnDownloadBegin(ZelFW::UpdateMsgType pType) override;
    void ShowProgress(const Engine::Download& pDownload) override;
    bool IsDeveloperDevice() override { return DeveloperSettings::OnRefreshGMDeviceStatus(); }
    void Downloaded(float pShare);

private:
    ZelFW::HotUpdatePrompts& mWindow;
    bool mIsOptional = false;
    std::string_view mProgress;
};

}  // namespace Tolvar
