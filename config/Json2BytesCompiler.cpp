/*
 * Turns JSON tables into binary payloads, one file each, and can gather them into a bundle.
 * CompileBelow works out the paths and turns exceptions into a result, Compile does the work for
 * one file, and BuildBundle replaces the output folder with a single bundle. Sources may be moved
 * to a backup, from which RestoreBackupJsonFiles brings them back.
 */
#include "config/Json2BytesCompiler.h"

#include "config/Json2BytesBundle.h"
#include "config/TableWriter.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <stdexcept>

namespace fs = std::filesystem;
using ZelFramework::Scheme::TableType;

namespace Json2Bytes::Core {

namespace {

/// Sorted, so that the bundle is the same on every machine.
std::vector<fs::path> FilesIn(const fs::path& pFolder, std::string_view pExtension) {
    std::vector<fs::path> files;
    // Goes through the subfolders too. The list is complete before it is returned, so callers can
    // move or delete the files while they go over it.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(pFolder)) {
        if (entry.is_regular_file() && entry.path().extension() == pExtension) {
            files.push_back(entry.path());
        }
    }
    std::ranges::sort(files);
    return files;
}

bool Contains(const fs::path& pFolder, const fs::path& pOther) {
    if (pOther.empty()) {
        return false;
    }
    // For the folder /a/out, /a/out/old gives "old" and is inside, /a/old gives "../old" and is
    // not. The folder itself gives "." and counts as inside. An empty result means that no
    // relative path exists.
    const fs::path relative = fs::weakly_canonical(pOther).lexically_relative(fs::weakly_canonical(pFolder));
    return !relative.empty() && *relative.begin() != "..";
}

void Compile(CompilationResult& pResult, const fs::path& pBackup, const Json2BytesCompilerOptions& pOptions) {
    const auto skip = [&](const std::string& pWhy) {
        pResult.Skipped = true;
        pResult.ErrorMessage = pWhy;
    };
    const std::string name = pResult.JsonFilePath.stem();
    // The file name without its extension decides the table type; a file with no such type is
    // skipped, not failed.
    const TableType* type = TableType::Find(name);
    if (!type) {
        return skip("未找到对应 schema 类，已跳过: " + name + "Scheme");
    }

    const JsonValue table = ParseJson(Engine::ReadFile(pResult.JsonFilePath).value_or(""));
    if (table.Kind != JsonValueKind::Object) {
        throw std::runtime_error("根 JSON 必须是对象。");
    }
    if (!pOptions.OverwriteExistingBytesFile && fs::exists(pResult.BytesFilePath)) {
        return skip("目标 bytes 文件已存在，已跳过: " + pResult.BytesFilePath.string());
    }
    const Keys keys = pOptions.IsSparse ? Keys::Sparse : Keys::Exact;
    if (!Engine::WriteFile(pResult.BytesFilePath, WritePayload(*type, table, keys))) {
        throw std::runtime_error("Cannot write " + pResult.BytesFilePath.string());
    }
    // Set before the source is moved or deleted. If that throws, CompileBelow takes the success
    // back, though the payload has been written.
    pResult.Success = true;

    // The source is touched only once its payload is written. A backup folder takes precedence
    // over deletion.
    if (!pBackup.empty()) {
        fs::create_directories(pBackup.parent_path());
        fs::rename(pResult.JsonFilePath, pBackup);
    } else if (pOptions.DeleteSourceJsonOnSuccess) {
        fs::remove(pResult.JsonFilePath);
    }
}

CompilationResult CompileBelow(const fs::path& pFolder, const fs::path& pFile,
                               const Json2BytesCompilerOptions& pOptions) {
    // Keeps the subfolders: data/a/x.json, compiled from data with the root out, lands under
    // out/a.
    const auto under = [&](const fs::path& pRoot) { return pRoot / pFile.lexically_relative(pFolder); };
    CompilationResult result;
    result.JsonFilePath = pFile;
    result.BytesFilePath = pOptions.BytesOutputRootDirectory.empty() ? pFile : under(pOptions.BytesOutputRootDirectory);
    result.BytesFilePath.replace_extension(".bytes");
    const fs::path& backup = pOptions.SourceJsonBackupRootDirectory;
    try {
        // A table that fails now must not leave an older payload that passes for its own.
        if (pOptions.OverwriteExistingBytesFile) {
            fs::remove(result.BytesFilePath);
        }
        Compile(result, backup.empty() ? backup : under(backup), pOptions);
    } catch (const std::exception& error) {
        // The error stays with this file, so the others of a folder are still compiled.
        result.Success = false;
        result.ErrorMessage = error.what();
    }
    return result;
}

void BuildBundle(const std::vector<CompilationResult>& pResults, const Json2BytesCompilerOptions& pOptions) {
    const fs::path& root = pOptions.BytesOutputRootDirectory;
    Runtime::Json2BytesBundle bundle;
    for (const CompilationResult& result : pResults) {
        if (result.Success) {
            // The payloads are read into memory here because the folder they may lie in is removed
            // below. Entries go by bare file name, so of a/x.json and b/x.json the later one
            // remains. Skipped and failed files are left out.
            bundle.AddEntry(result.JsonFilePath.stem().string(), Engine::ReadFile(result.BytesFilePath).value());
        }
    }

    if (root.empty()) {
        throw std::invalid_argument("A bundle needs an output folder.");
    }
    // Every check has to come before remove_all, or a refused bundle would cost the payloads.
    if (bundle.Entries().empty()) {
        throw std::invalid_argument("Bundle 中没有任何条目，无法保存。");
    }
    // The folder is about to be emptied: nothing in it may be a source.
    if (!FilesIn(root, ".json").empty() || Contains(root, pOptions.SourceJsonBackupRootDirectory)) {
        throw std::invalid_argument("The output folder holds sources: " + root.string());
    }
    fs::remove_all(root);
    bundle.SaveToFile(root / "bundle.bytes");
}

}  // namespace

CompilationResult CompileJsonFile(const fs::path& pFile, const Json2BytesCompilerOptions& pOptions) {
    // With its own folder as the base, the file lands directly in the output and backup roots.
    return CompileBelow(pFile.parent_path(), pFile, pOptions);
}

std::vector<CompilationResult> CompileAllJsonFiles(const fs::path& pFolder, const Json2BytesCompilerOptions& pOptions) {
    std::vector<CompilationResult> results;
    for (const fs::path& file : FilesIn(pFolder, ".json")) {
        results.push_back(CompileBelow(pFolder, file, pOptions));
    }
    if (pOptions.BuildToBundle) {
        // Errors from here are thrown to the caller and not noted in the results.
        BuildBundle(results, pOptions);
    }
    return results;
}

int RestoreBackupJsonFiles(const fs::path& pBackup, const fs::path& pTarget, bool pDeleteBytes) {
    if (!fs::exists(pBackup)) {
        Engine::Log::Warning("[Json2Bytes] 没有找到备份目录: " + pBackup.string());
        return 0;
    }
    int count = 0;
    for (const fs::path& file : FilesIn(pBackup, ".json")) {
        const fs::path target = pTarget / file.lexically_relative(pBackup);
        // A source that is already in place wins; its backup stays where it is and is not counted.
        if (fs::exists(target)) {
            Engine::Log::Warning("[Json2Bytes] 原始 JSON 文件已存在，跳过恢复: " + target.string());
            continue;
        }
        fs::create_directories(target.parent_path());
        fs::rename(file, target);
        ++count;
    }
    if (pDeleteBytes) {
        // Removes every payload below the target, even one whose source was not restored.
        for (const fs::path& file : FilesIn(pTarget, ".bytes")) {
            // With an error code the removal reports instead of throwing, so one locked file does
            // not stop the rest.
            if (std::error_code error; !fs::remove(file, error)) {
                Engine::Log::Error("[Json2Bytes] 删除 bytes 文件失败: " + file.string() + "\n" + error.message());
            }
        }
    }
    Engine::Log::Info("[Json2Bytes] 恢复完成，成功恢复 JSON 文件数量: " + std::to_string(count));
    return count;
}

}  // namespace Json2Bytes::Core
