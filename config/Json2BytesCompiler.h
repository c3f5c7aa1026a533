#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Json2Bytes::Core {

struct Json2BytesCompilerOptions {
    /// Where the payloads go, in the folders of their sources; empty: beside each source.
    std::filesystem::path BytesOutputRootDirectory = {};
    /// Compiled sources are moved here, so that a package can be made without them; empty: they stay.
    std::filesystem::path SourceJsonBackupRootDirectory = {};
    /// False keeps payloads that exist and skips their sources.
    bool OverwriteExistingBytesFile = true;
    /// Deletes compiled sources, where there is no backup folder.
    bool DeleteSourceJsonOnSuccess = false;
    /// Sources leave out columns without a value, so that none is reported as missing.
    bool IsSparse = false;
    /// Empties the output folder in the end and puts all payloads into one "bundle.bytes". Needs an output folder.
    bool BuildToBundle = false;
};

struct CompilationResult {
    std::filesystem::path JsonFilePath;
    std::filesystem::path BytesFilePath;
    bool Success = false;
    bool Skipped = false;
    std::string ErrorMessage;  ///< why it failed or was skipped
};

/// Turns one table, "Cell.json", into its binary form.
CompilationResult CompileJsonFile(const std::filesystem::path& pFile, const Json2BytesCompilerOptions& pOptions);

/// Turns every table in a folder and the folders below it into its binary form. A table that fails never
/// holds up the others; only a bundle that cannot be made throws.
std::vector<CompilationResult> CompileAllJsonFiles(const std::filesystem::path& pFolder,
                                                   const Json2BytesCompilerOptions& pOptions);

/// Moves the sources in a backup folder back to where they came from, unless something stands there. With
/// pDeleteBytes, the payloads there are deleted. Returns how many sources came back.
int RestoreBackupJsonFiles(const std::filesystem::path& pBackup, const std::filesystem::path& pTarget,
                           bool pDeleteBytes = true);

}  // namespace Json2Bytes::Core
