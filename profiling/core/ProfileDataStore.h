#pragma once

#include "framework/HashIndex.h"
#include "framework/OrderedMap.h"
#include "profiling/core/ProfileRecords.h"

#include <mutex>

namespace GamePerformanceProfiling {

/// All that one profiling session measures: of each module the newest samples and one snapshot, each of the type that
/// came first, and any number of series of numbers. However long a session runs, its capacities limit the memory.
/// Usable from every thread. Blank names, and a second type for one module, throw.
class ProfileDataStore {
public:
    explicit ProfileDataStore(int pMaxSamplesPerModule = 2048, int pMaxNumericSamplesPerSeries = 2048)
        : mMaxSamples(pMaxSamplesPerModule), mMaxNumericSamples(pMaxNumericSamplesPerSeries) {}

    template <Engine::Described T>
    void AddSample(const std::string& pModuleId, const T& pSample) {
        RequireName(pModuleId, "Module id is required.");
        std::lock_guard lock(mLock);
        if (!mSamples.Contains(pModuleId)) {
            mSamples.Set(pModuleId, std::make_unique<SamplesOf<T>>(mMaxSamples));
        }
        Samples& samples = *mSamples.At(pModuleId);
        RequireType<T>(samples.Type(), pModuleId, "already stores samples of type", ", cannot add");
        static_cast<SamplesOf<T>&>(samples).Items.Add(pSample);
    }
    /// Oldest first; none of an unknown module.
    template <Engine::Described T>
    std::vector<T> GetSamples(const std::string& pModuleId) const {
        std::lock_guard lock(mLock);
        const auto* samples = mSamples.Find(pModuleId);
        if (!samples) {
            return {};
        }
        RequireType<T>((*samples)->Type(), pModuleId, "stores samples of type", ", not");
        return static_cast<const SamplesOf<T>&>(**samples).Items.ToArray();
    }

    template <Engine::Described T>
    void SetSnapshot(const std::string& pModuleId, const T& pSnapshot) {
        RequireName(pModuleId, "Module id is required.");
        std::lock_guard lock(mLock);
        if (const ProfileRecord* old = mSnapshots.Find(pModuleId)) {
            RequireType<T>(old->Type(), pModuleId, "already stores a snapshot of type", ", cannot set");
        }
        mSnapshots.Set(pModuleId, ProfileRecord(pSnapshot));
    }
    template <Engine::Described T>
    std::optional<T> TryGetSnapshot(const std::string& pModuleId) const {
        const std::optional<ProfileRecord> snapshot = TryGetSnapshotAsObject(pModuleId);
        if (!snapshot) {
            return std::nullopt;
        }
        RequireType<T>(snapshot->Type(), pModuleId, "stores a snapshot of type", ", not");
        return *snapshot->As<T>();
    }

    void AddNumericSample(std::string_view pModuleId, std::string_view pSeriesName,
                          const ProfileNumericSample& pSample);
    void AddNumericValue(std::string_view pModuleId, std::string_view pSeriesName, double pValue, int pFrameIndex = 0,
                         double pRealtimeSeconds = 0) {
        AddNumericSample(pModuleId, pSeriesName, {pFrameIndex, pRealtimeSeconds, pValue});
    }
    std::vector<ProfileNumericSample> GetNumericSeries(std::string_view pModuleId, std::string_view pSeriesName) const;
    std::vector<std::string> GetNumericSeriesNames(std::string_view pModuleId) const;
    /// The series in the order in which they began.
    std::vector<ProfileNumericSeries> GetAllNumericSeries() const;
    /// The stored ones themselves, for the thread that writes them.
    const std::vector<ProfileNumericSeries>& GetAllNumericSeriesLive() const { return mSeries; }
    int GetNumericSeriesCount() const;
    int GetTotalNumericSampleCount() const;

    /// The modules that have stored samples, in the order of their first ones.
    std::vector<std::string> ModuleIds() const;
    std::vector<ProfileRecord> GetSamplesAsObjects(const std::string& pModuleId) const;
    std::optional<ProfileRecord> TryGetSnapshotAsObject(const std::string& pModuleId) const;
    // Null for a module that has stored none
    const std::type_info* TryGetSampleType(const std::string& pModuleId) const;
    const std::type_info* TryGetSnapshotType(const std::string& pModuleId) const;

    void Clear();

private:
    struct Samples {
        virtual ~Samples() = default;
        virtual const std::type_info& Type() const = 0;
        virtual std::vector<ProfileRecord> ToArray() const = 0;
    };
    template <class T>
    struct SamplesOf : Samples {
        explicit SamplesOf(int pCapacity) : Items(pCapacity) {}
        const std::type_info& Type() const override { return typeid(T); }
        std::vector<ProfileRecord> ToArray() const override {
            std::vector<ProfileRecord> records;
            for (int i = 0; i < Items.Count(); ++i) {
                records.emplace_back(Items[i]);
            }
            return records;
        }
        ProfileRingBuffer<T> Items;
    };

    template <class T>
    static void RequireType(const std::type_info& pStored, const std::string& pModuleId, std::string_view pStores,
                            std::string_view pNot) {
        if (pStored != typeid(T)) {
            ThrowOtherType(pStored, typeid(T), pModuleId, pStores, pNot);
        }
    }
    [[noreturn]] static void ThrowOtherType(const std::type_info& pStored, const std::type_info& pWanted,
                                            const std::string& pModuleId, std::string_view pStores,
                                            std::string_view pNot);
    static void RequireName(std::string_view pName, const char* pMessage);
    ProfileNumericSeries* FindSeries(std::string_view pModuleId, std::string_view pSeriesName);

    mutable std::mutex mLock;
    int mMaxSamples;
    int mMaxNumericSamples;
    ZelFramework::OrderedMap<std::string, std::unique_ptr<Samples>> mSamples;  // by module
    ZelFramework::OrderedMap<std::string, ProfileRecord> mSnapshots;           // by module
    std::vector<ProfileNumericSeries> mSeries;
    ZelFramework::HashIndex mSeriesIndex;  // by both names, so that a value finds its series without making a text
};

}  // namespace GamePerformanceProfiling
