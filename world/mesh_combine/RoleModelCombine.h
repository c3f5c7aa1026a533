/*
 * Carries settings and results as plain values, with two functions that derive a text from fields.
 * A manager lists entries that point to batch configurations, and each of these holds its
 * templates, its folders and its own settings. Reports stand apart and refer to a template by name
 * and path. Nothing here checks the values, so the code that fills them has to keep them
 * consistent.
 */
#pragma once

#include "engine/scene/Templates.h"

#include "engine/core/Strings.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

/// What the tool works from, and reports, that merges the parts of character templates before the game is built: fewer
/// meshes and materials, and one atlas of textures. The tool is no part of the game.
namespace RoleModelCombine {

enum class RoleModelCombineMeshCompression { Off, Low, Medium, High };
enum class RoleModelCombineLodProcessingMode { Preserve, KeepSelectedLevelOnly };
enum class RoleModelCombineStaticMeshCombineStrategy {
    BakeVertexData,
    PreserveRendererTransform,
    PreserveRendererTransformReuseExtractedMesh
};
enum class RoleModelCombineMixedRendererOutputStrategy { PreferSkinnedOutput, KeepStaticMeshesStatic };

struct RoleModelCombineSettings {
    using Names = std::vector<std::string>;

    // Where the results go
    std::string outputRootFolder = "Assets/GameData/MeshCombineModel", outputBaseFolderName;
    std::string templateFolderName = "Templates", textureFolderName = "Textures", materialFolderName = "Materials",
                meshFolderName = "Meshes", reportFolderName = "Reports";
    std::string OutputRootFolder() const {
        // A base name "Pier" gives "Assets/GameData/MeshCombineModel/Pier"; an empty one gives the
        // root without a slash at its end. The slash is added here, so the base name needs none of
        // its own.
        return outputRootFolder + (outputBaseFolderName.empty() ? "" : "/" + outputBaseFolderName);
    }
    bool writeReportFile = false, enableIncrementalCache = true, cleanupUnusedMeshAssets = false;

    // Textures
    int atlasSize = 2048, atlasPadding = 2;
    bool readableTextureFallback = false;
    Names atlasTexturePropertyNames = {"_MainTex"};

    // Parts that are merged, and what becomes of them
    bool disableSourceRenderers = true, removeSourceRenderComponents = true, keepSourceRenderersOnFailure = true;
    bool includeInactive = true, mergeStaticMeshes = true, mergeSkinnedMeshes = true,
         skipCombineWhenNoReduction = false;
    bool passthroughLodGroupTemplates = true, skipTransparentMaterials = false, skipCutoutMaterials = false;
    bool splitMaterialGroupsByRootBone = false, splitMaterialGroupsByTag = false, splitMaterialGroupsByLodLevel = false;
    // The path keywords have both spellings, so the default holds whether or not a comparison
    // minds upper case.
    Names ignoredTexturePropertyNames, ignoredMaterialPropertyNames = {"_Color"}, ignoredShaderNames,
                                       ignoredComponentTypeNames, ignoredRendererNameKeywords,
                                       ignoredPathKeywords = {"_shadow", "_Shadow"}, ignoredRootBoneNameKeywords,
                                       ignoredTags;
    std::vector<int> ignoredLodLevels;
    int selectedLodLevel = 0;

    // Meshes
    bool optimizeCombinedMeshes = true, deduplicateCombinedVertices = true, recalculateCombinedNormals = false,
         recalculateCombinedTangents = false, disableMeshReadWrite = true, packMeshFloat16Attributes = false;
    float vertexDeduplicatePositionThreshold = 0.0001f;
    std::string outputLayerName;
    bool applyOutputLayerToChildren = true;

    // Empty braces give the enumerator with the value 0: BakeVertexData, PreferSkinnedOutput and,
    // below, Preserve. Reordering those enumerations would change the defaults. Compression is
    // spelt out, because its 0 is Off.
    RoleModelCombineStaticMeshCombineStrategy staticMeshCombineStrategy = {};
    RoleModelCombineMixedRendererOutputStrategy mixedRendererOutputStrategy = {};
    RoleModelCombineMeshCompression meshCompression = RoleModelCombineMeshCompression::Medium;
    RoleModelCombineLodProcessingMode lodProcessingMode = {};
};

/// Templates that are merged with the same settings.
struct RoleModelCombineBatchConfig {
    using Templates = std::vector<std::shared_ptr<Engine::Template>>;
    Templates templateInputs, excludedModelInputs;
    std::vector<std::string> inputFolders, excludedFolders;
    std::string linkedAssetPackConfig;
    // Held by value: a change to it leaves other configurations alone.
    RoleModelCombineSettings settings;
};

struct RoleModelCombineBatchManagerEntry {
    bool Enabled = true;
    // Null until it is set, although Enabled starts as true, so a reader has to test it. Entries
    // may share one configuration, and then see each other's changes.
    std::shared_ptr<RoleModelCombineBatchConfig> Config;
};

struct RoleModelCombineBatchManager {
    static constexpr const char* DefaultVersion = "atlas-pages-v12-mesh-profile-source-collider-cleanup";
    std::string version = DefaultVersion;
    /// The version without white space around it; the default one for a blank text.
    std::string Version() const {
        // The view looks into version, so the result is copied into a string of its own. " v3 "
        // gives "v3"; three blanks give DefaultVersion. The field itself keeps its white space.
        const std::string_view trimmed = Engine::Trimmed(version);
        return std::string(trimmed.empty() ? DefaultVersion : trimmed);
    }
    bool collectAllProjectConfigs = true, batchCreateOnlyMissingConfigs = false;
    std::vector<std::string> searchFolders;
    std::vector<RoleModelCombineBatchManagerEntry> batchEntries;
    // Empty by default; calling an empty std::function throws std::bad_function_call, so test it
    // first.
    std::function<void(const std::string&, const std::vector<std::string>&)> onBatchProcessCompleted;
};

/// What became of one template.
struct RoleModelCombineReport {
    std::string templateName, outputTemplatePath, summary;
    // False until set, so a report that is left halfway does not read as a success.
    bool succeeded = false, previewMode = false;
    // The counts start at 0 and are not derived from items; who fills the report has to keep both
    // in step.
    struct Stats {
        int inputRendererCount = 0, eligibleRendererCount = 0, outputRendererCount = 0,
            removedRendererComponentCount = 0;
        int inputMaterialCount = 0, outputMaterialCount = 0, materialGroupCount = 0;
        int inputVertexCount = 0, outputVertexCount = 0, inputTriangleCount = 0, outputTriangleCount = 0;
        int inputBoneCount = 0, outputBoneCount = 0, skippedItemCount = 0;
        int atlasEntryCount = 0;
        float atlasUsageEstimate = 0;
        int sharedMeshReuseCount = 0, sharedMeshCreatedCount = 0, sharedMeshUniqueCount = 0;
    } stats;
    struct Item {
        std::string targetPath, state, detail;
    };
    std::vector<Item> items;
};

}  // namespace RoleModelCombine
