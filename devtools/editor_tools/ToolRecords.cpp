/*
 * Builds the records that tools keep in files and derives their counts. The constructors count
 * groups and pictures once, so a later change to the lists does not reach the counts. Placements
 * of decorations are made on demand for each body part, collected from a map by UpdateCaches and
 * written as JSON by Save2File.
 */
#include "devtools/editor_tools/ToolRecords.h"

#include "framework/logging/HLog.h"
#include "framework/util/TimeTickUtil.h"

#include <nlohmann/json.hpp>

#include <numeric>

namespace Orvale::Struct::JsonConfig {

std::string Now() {
    return ZelFramework::LocalTimeText("%Y-%m-%d %H:%M:%S");
}

// ---- Groups

ReGroupCacheData::ReGroupCacheData(std::string pName, Groups pGroups)
    : name(std::move(pName)),
      imageCount(CalculateTotalImageCount(pGroups)),
      groupCount(static_cast<int>(pGroups.size())),
      reGroupedResults(std::move(pGroups)) {}

// Groups of 3, 0 and 2 pictures give 5. The constructor calls this before it moves pGroups away,
// which holds only while imageCount and groupCount are declared ahead of reGroupedResults.
int ReGroupCacheData::CalculateTotalImageCount(const Groups& pGroups) {
    return std::accumulate(pGroups.begin(), pGroups.end(), 0,
                           [](int pCount, const auto& pGroup) { return pCount + static_cast<int>(pGroup.size()); });
}

void ReGroupCacheData::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(name, createTime, imageCount, groupCount);
    pFields("data", reGroupedResults);
}

// ---- Halves

void SymmetryImageData::Describe(Engine::Fields& pFields) {
    pFields("path", imagePath);
    pFields("type", symmetryType);
    pFields("score", symmetryScore);
    LIST_FIELDS(width, height);
}

SymmetryDetectionCacheData::SymmetryDetectionCacheData(std::string pName, std::vector<SymmetryImageData> pResults,
                                                       int pThreshold, int pDirection)
    : name(std::move(pName)),
      threshold(pThreshold),
      direction(pDirection),
      imageCount(static_cast<int>(pResults.size())),
      results(std::move(pResults)) {
    // Uses the member, because pResults has been moved from by now.
    CalculateStatistics(results);
}

void SymmetryDetectionCacheData::CalculateStatistics(const std::vector<SymmetryImageData>& pResults) {
    if (pResults.empty()) {
        return;
    }
    const auto count = [&](SymmetryImageData::Type pType) {
        return static_cast<int>(std::ranges::count(pResults, pType, &SymmetryImageData::symmetryType));
    };
    horizontalCount = count(SymmetryImageData::Horizontal);
    verticalCount = count(SymmetryImageData::Vertical);
    // Each picture counts under one type at most: types 1, 3, 3 and 0 give 1 horizontal, 0
    // vertical and 2 both, though imageCount is 4.
    bothCount = count(SymmetryImageData::Both);
}

void SymmetryDetectionCacheData::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(name, createTime, threshold, direction, imageCount, horizontalCount, verticalCount, bothCount);
    pFields("data", results);
}

// ---- What visitors wear

VisitorDecorationPropertyCache::Placement& VisitorDecorationPropertyCache::GetProperty(BodyPart pPart) {
    // A negative value would become a huge one here, so the single comparison below covers both
    // ends.
    const auto part = static_cast<size_t>(pPart);
    if (part >= mProperties.size()) {
        static Placement sNone;
        // All unknown parts share this object, so it is reset on each call; otherwise one caller
        // would see what another wrote.
        return sNone = {};
    }
    auto& property = mProperties[part];
    // Asking is enough to fill the slot, with a scale of 1 and zeros elsewhere, and it then counts
    // as set when the fields are described.
    return property ? *property : property.emplace();
}

void VisitorDecorationPropertyCache::Describe(Engine::Fields& pFields) {
    // The position of a name is the numeric value of its body part, as in GetProperty, so the
    // order must follow the enum and the number of names the size of mProperties.
    constexpr const char* Names[] = {"footBottomCacheProperty", "bellyCacheProperty",     "headCacheProperty",
                                     "leftHandCacheProperty",   "rightHandCacheProperty", "leftFootCacheProperty",
                                     "rightFootCacheProperty",  "chestCacheProperty"};
    LIST_FIELDS(tarModelName);
    for (size_t i = 0; i < mProperties.size(); ++i) {
        pFields(Names[i], mProperties[i]);
    }
}

void VisitorMgrToolCache::UpdateCaches(const std::map<std::string, VisitorDecorationPropertyCache>& pByModels) {
    decorationPropertyCaches.clear();
    for (const auto& [model, cache] : pByModels) {
        // The key is dropped, so each cache must already carry its model in tarModelName.
        decorationPropertyCaches.push_back(cache);
    }
}

bool VisitorMgrToolCache::Save2File(const std::filesystem::path& pFile) const {
    // ordered_json keeps names in the order they are added, where nlohmann::json would sort them.
    nlohmann::ordered_json json;
    Engine::WriteValue(json, *this);
    // A failed write gives false, but dump throws for text that is not valid UTF-8.
    return Engine::WriteFile(pFile, json.dump());
}

}  // namespace Orvale::Struct::JsonConfig
