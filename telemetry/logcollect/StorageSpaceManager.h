#pragma once

#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

#include <deque>
#include <filesystem>

namespace Tq {

enum class StorageSpaceStatus { Critical, Medium, Normal };

/// Keeps a few megabytes of the device for bad times: while there is room it fills a folder with files that mean
/// nothing, and when the device is nearly full it gives one back every minute, so that the game can still save.
class StorageSpaceManager : public Engine::Component {
public:
    /// The first one that woke, or null.
    static StorageSpaceManager* Instance() { return sInstance; }

    int64_t CreateThresholdMB = 50;  ///< free space below which storage counts as low
    int64_t TotalPlaceholderMB = 5;
    int64_t FileSizeMB = 1;
    int64_t ReleaseThresholdKB = 2048;  ///< free space at which the reserve is given back
    float CheckIntervalSeconds = 60;
    void Describe(Engine::Fields& pFields) override;

    /// True when storage is low, whatever the name says; false when that is unknown.
    bool IsStorageEnough() const;
    void CheckAndRelease();
    /// Called at each check that finds the device nearly full, before anything is given back.
    virtual void OnStorageCritical(int64_t /*pAvailableKB*/, int64_t /*pTotalMB*/) {}
    /// How much is free, by limits in megabytes; critical when that is unknown.
    static StorageSpaceStatus GetStartupStorageStatus(int64_t pCriticalMB, int64_t pMediumMB);
    /// Developers free the reserve with it.
    static void GMForceDeleteAllPlaceholders();

    /// Told once, when nothing is left to be given back.
    Engine::Signal<> OnLastPlaceholderReleased;

    void OnWake() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void ScanExistingPlaceholders();
    Engine::Task<> TryCreateOrSupplement();
    bool DeleteFirst();
    void TellIfUsedUp();

    static inline Engine::Handle<StorageSpaceManager> sInstance;
    std::filesystem::path mFolder;
    std::deque<std::filesystem::path> mPlaceholders;  // the first goes first
    double mNextCheck = 0;
    bool mIsUsedUp = false;
};

}  // namespace Tq
