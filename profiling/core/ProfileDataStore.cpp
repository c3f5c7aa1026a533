/*
 * Keeps a session's series of numbers and hands out copies of what the store holds. A new value
 * has its names checked, then finds its series through a hash index or starts one, and ends in
 * that series' ring buffer. The index holds places in mSeries, so the two must grow and be cleared
 * together. The public methods here take mLock themselves, and since that mutex isn't recursive,
 * none of them may call another while holding it.
 */
#include "profiling/core/ProfileDataStore.h"

#include "engine/core/Strings.h"
#include "framework/util/Format.h"

namespace GamePerformanceProfiling {
namespace {

// The factor makes the order of the names count: a plain sum would give "a", "b" the same hash as
// "b", "a". Equal hashes do no harm, as FindSeries compares the names as well.
size_t HashOf(std::string_view pModuleId, std::string_view pSeriesName) {
    const std::hash<std::string_view> hash;
    return hash(pModuleId) * 31 + hash(pSeriesName);
}

}  // namespace

void ProfileDataStore::ThrowOtherType(const std::type_info& pStored, const std::type_info& pWanted,
                                      const std::string& pModuleId, std::string_view pStores, std::string_view pNot) {
    // There is no space between {2} and {3}, so pNot brings its own comma, as in: Module 'm'
    // stores samples of type 'A', not 'B'.
    throw std::logic_error(ZelFramework::Format("Module '{0}' {1} '{2}'{3} '{4}'.", pModuleId, pStores,
                                                ProfileType::NameOf(pStored), pNot, ProfileType::NameOf(pWanted)));
}

void ProfileDataStore::RequireName(std::string_view pName, const char* pMessage) {
    // Trimming serves only this check. Names are stored as given, so " frame" and "frame" are two
    // modules.
    if (Engine::Trimmed(pName).empty()) {
        throw std::invalid_argument(pMessage);
    }
}

// The caller must hold mLock. The pointer leads into mSeries and is good only until a series is
// added or the store is cleared.
ProfileNumericSeries* ProfileDataStore::FindSeries(std::string_view pModuleId, std::string_view pSeriesName) {
    const int32_t place = mSeriesIndex.Find(HashOf(pModuleId, pSeriesName), [&](int32_t pPlace) {
        const ProfileNumericSeries& series = mSeries[static_cast<size_t>(pPlace)];
        return series.moduleId == pModuleId && series.seriesName == pSeriesName;
    });
    return place == ZelFramework::HashIndex::None ? nullptr : &mSeries[static_cast<size_t>(place)];
}

void ProfileDataStore::AddNumericSample(std::string_view pModuleId, std::string_view pSeriesName,
                                        const ProfileNumericSample& pSample) {
    RequireName(pModuleId, "Module id is required.");
    RequireName(pSeriesName, "Series name is required.");
    // Held from the search to the add, or two threads could both miss a series and start it twice.
    std::lock_guard lock(mLock);
    ProfileNumericSeries* series = FindSeries(pModuleId, pSeriesName);
    if (!series) {
        // This has to come before the emplace_back, while the size is still the place of the new
        // series: 0 for the first, 2 for the third.
        mSeriesIndex.Add(HashOf(pModuleId, pSeriesName), static_cast<int32_t>(mSeries.size()));
        series =
            &mSeries.emplace_back(ProfileNumericSeries{std::string(pModuleId), std::string(pSeriesName),
                                                       ProfileRingBuffer<ProfileNumericSample>(mMaxNumericSamples)});
    }
    series->samples.Add(pSample);
}

std::vector<ProfileNumericSample> ProfileDataStore::GetNumericSeries(std::string_view pModuleId,
                                                                     std::string_view pSeriesName) const {
    std::lock_guard lock(mLock);
    // FindSeries isn't const because it returns a series that can be changed. The search itself
    // changes nothing, and the result is only read here.
    const ProfileNumericSeries* series = const_cast<ProfileDataStore*>(this)->FindSeries(pModuleId, pSeriesName);
    return series ? series->samples.ToArray() : std::vector<ProfileNumericSample>();
}

std::vector<std::string> ProfileDataStore::GetNumericSeriesNames(std::string_view pModuleId) const {
    std::lock_guard lock(mLock);
    std::vector<std::string> names;
    for (const ProfileNumericSeries& series : mSeries) {
        // The index needs both names, so a search by module alone goes through all series.
        if (series.moduleId == pModuleId) {
            names.push_back(series.seriesName);
        }
    }
    return names;
}

std::vector<ProfileNumericSeries> ProfileDataStore::GetAllNumericSeries() const {
    std::lock_guard lock(mLock);
    // The copy is complete before the lock is released. It includes the samples of every series,
    // which makes this call costly on a full store.
    return mSeries;
}

int ProfileDataStore::GetNumericSeriesCount() const {
    std::lock_guard lock(mLock);
    return static_cast<int>(mSeries.size());
}

int ProfileDataStore::GetTotalNumericSampleCount() const {
    std::lock_guard lock(mLock);
    int count = 0;
    for (const ProfileNumericSeries& series : mSeries) {
        // Counts what is still held, not what was ever added: with a capacity of 2048, a series
        // that was given 3000 values adds 2048.
        count += series.samples.Count();
    }
    return count;
}

std::vector<std::string> ProfileDataStore::ModuleIds() const {
    std::lock_guard lock(mLock);
    std::vector<std::string> ids;
    // Only typed samples count here. A module that has stored just a snapshot or numbers is not
    // listed.
    for (const auto& [id, samples] : mSamples) {
        ids.push_back(id);
    }
    return ids;
}

std::vector<ProfileRecord> ProfileDataStore::GetSamplesAsObjects(const std::string& pModuleId) const {
    std::lock_guard lock(mLock);
    const auto* samples = mSamples.Find(pModuleId);
    return samples ? (*samples)->ToArray() : std::vector<ProfileRecord>();
}

// The pointer stays valid after the lock is released and even after Clear, as type information
// lives until the program ends.
const std::type_info* ProfileDataStore::TryGetSampleType(const std::string& pModuleId) const {
    std::lock_guard lock(mLock);
    const auto* samples = mSamples.Find(pModuleId);
    return samples ? &(*samples)->Type() : nullptr;
}
// Independent of the sample type: a module may store samples of one type and a snapshot of
// another.
const std::type_info* ProfileDataStore::TryGetSnapshotType(const std::string& pModuleId) const {
    std::lock_guard lock(mLock);
    const ProfileRecord* snapshot = mSnapshots.Find(pModuleId);
    return snapshot ? &snapshot->Type() : nullptr;
}

std::optional<ProfileRecord> ProfileDataStore::TryGetSnapshotAsObject(const std::string& pModuleId) const {
    std::lock_guard lock(mLock);
    const ProfileRecord* snapshot = mSnapshots.Find(pModuleId);
    // A copy, because SetSnapshot may replace the stored record as soon as the lock is released.
    // TryGetSnapshot relies on this when it checks the type without the lock.
    return snapshot ? std::optional(*snapshot) : std::nullopt;
}

// Forgets the types too, so a module may begin again with another one. The capacities stay.
void ProfileDataStore::Clear() {
    std::lock_guard lock(mLock);
    mSamples.Clear();
    mSnapshots.Clear();
    mSeries.clear();
    // Without this, old places would point past the end of the emptied mSeries.
    mSeriesIndex.Clear();
}

}  // namespace GamePerformanceProfiling
