#pragma once

#include "devtools/editor_tools/VisitorNames.h"
#include "difficulty/DataFields.h"
#include "engine/core/Files.h"

#include <array>

/// What an editor's tools keep in files from one run to the next. Their files have names of their own.
namespace Orvale::Struct {
namespace Common {

/// The place, turn and size of an object within its parent.
struct TransformLocalPropertyDataStruct {
    struct Vector {
        float x = 0, y = 0, z = 0;
        FIELDS(x, y, z)
    };
    Vector position, angles, scale = {1, 1, 1};
    FIELDS(position, angles, scale)
};

}  // namespace Common

namespace JsonConfig {

std::string Now();

/// The levels that tools for levels work on.
struct LevelRangeCache {
    std::vector<int> levelRange;
    static std::filesystem::path CacheFilePath() {
        return Engine::Folders::Get().Persistent / "Cache/LevelRangeCache.json";
    }
    FIELDS(levelRange)
};

/// Pictures that were put into groups.
struct ReGroupCacheData {
    using Groups = std::vector<std::vector<std::string>>;
    std::string name, createTime = Now();
    int imageCount = 0, groupCount = 0;
    Groups reGroupedResults;

    ReGroupCacheData() = default;
    ReGroupCacheData(std::string pName, Groups pGroups);
    static int CalculateTotalImageCount(const Groups& pGroups);
    void Describe(Engine::Fields& pFields);
};

struct SymmetryImageData {
    enum Type { Horizontal = 1, Vertical, Both };
    std::string imagePath;
    int symmetryType = 0;  ///< others count as not symmetric
    int symmetryScore = 0, width = 0, height = 0;
    void Describe(Engine::Fields& pFields);
};

/// Pictures of which halves would do.
struct SymmetryDetectionCacheData {
    std::string name, createTime = Now();
    int threshold = 0, direction = 0;
    int imageCount = 0, horizontalCount = 0, verticalCount = 0, bothCount = 0;
    std::vector<SymmetryImageData> results;

    SymmetryDetectionCacheData() = default;
    SymmetryDetectionCacheData(std::string pName, std::vector<SymmetryImageData> pResults, int pThreshold,
                               int pDirection);
    void CalculateStatistics(const std::vector<SymmetryImageData>& pResults);
    void Describe(Engine::Fields& pFields);
};

/// The places at which one model of a visitor wears things, one for each part of the body.
class VisitorDecorationPropertyCache {
public:
    using Placement = Common::TransformLocalPropertyDataStruct;
    using BodyPart = Enum::CharacterBodyPartType;

    std::string tarModelName;
    /// The decoration's placement on a part of the body. For an unknown part it is empty, and changes to it are lost.
    Placement& GetProperty(BodyPart pPart);
    void UpdateAllValue(BodyPart pPart, const Placement& pPlacement) { GetProperty(pPart) = pPlacement; }
    void Describe(Engine::Fields& pFields);

private:
    std::array<Tolvar::DynamicDifficultyAdjustment::Nullable<Placement>, 8> mProperties;
};

struct VisitorMgrToolCache {
    std::vector<VisitorDecorationPropertyCache> decorationPropertyCaches;
    void UpdateCaches(const std::map<std::string, VisitorDecorationPropertyCache>& pByModels);
    bool Save2File(const std::filesystem::path& pFile) const;
    FIELDS(decorationPropertyCaches)
};

}  // namespace JsonConfig
}  // namespace Orvale::Struct
