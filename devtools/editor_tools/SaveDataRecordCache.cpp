/*
 * Remembers folders of saved games for three sources, and for each visited path what was last
 * selected there. Entries whose paths have gone stay until one of the two clearing methods is
 * called, while a root path is checked each time it is read.
 */
#include "devtools/editor_tools/SaveDataRecordCache.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace Orvale::Config::Define::CacheSO {
namespace {

bool IsFolder(const std::string& pPath) {
    // With an error code the check returns false instead of throwing, so a path that cannot be
    // examined counts as no folder.
    std::error_code none;
    return fs::is_directory(pPath, none);
}
bool IsThere(const std::string& pPath) {
    std::error_code none;
    return fs::exists(pPath, none);
}

}  // namespace

std::string SaveDataRecordCacheSO::Source::SaveFileRootPath() const {
    // The stored path is kept, so it is returned again once the folder is back.
    return IsFolder(mSaveFileRootPath) ? mSaveFileRootPath : "";
}

void SaveDataRecordCacheSO::ClearInvalidPaths() {
    for (Source* source : {&Windows, &Android, &Remote}) {
        std::erase_if(source->SaveDataRecordPathList, [](const auto& pRecord) { return !IsFolder(pRecord.Path()); });
    }
}

SaveDataEditToolCacheItem& SaveDataRecordCacheSO::GetSaveDataEditToolCacheItem(const std::string& pPath) {
    // try_emplace leaves an existing item alone, so its last selection survives. The reference
    // stays valid while other items are added, until this one is erased.
    return saveDataEditToolCacheDict.try_emplace(pPath, SaveDataEditToolCacheItem{pPath, ""}).first->second;
}

void SaveDataRecordCacheSO::ClearInvalidSaveDataEditToolCache() {
    // Tests for existence only, because these paths may be files as well as folders.
    std::erase_if(saveDataEditToolCacheDict, [](const auto& pItem) { return !IsThere(pItem.first); });
}

bool SaveDataRecordCacheSO::CheckDuplicateName(const std::vector<SaveDataRecordCacheItem>& pRecords,
                                               std::string_view pName) {
    // A record already in the list matches its own name, so ask before adding it.
    return std::ranges::count(pRecords, pName, &SaveDataRecordCacheItem::name) > 0;
}

void SaveDataRecordCacheSO::Describe(Engine::Fields& pFields) {
    pFields("functionType", FunctionType);
    // The names are passed whole because they follow no common prefix: "windowsSaveDataName"
    // stands beside "winSaveDataRecordPathList".
    const auto source = [&](Source& pSource, const char* pRoot, const char* pName, const char* pRecords) {
        pFields(pRoot, pSource.mSaveFileRootPath);
        pFields(pName, pSource.SaveDataName);
        pFields(pRecords, pSource.SaveDataRecordPathList);
    };
    source(Android, "androidSaveFileRootPath", "androidSaveDataName", "androidSaveDataRecordPathList");
    source(Windows, "windowsSaveFileRootPath", "windowsSaveDataName", "winSaveDataRecordPathList");
    source(Remote, "remoteSaveFileRootPath", "remoteSaveDataName", "remoteSaveDataRecordPathList");
    LIST_FIELDS(saveDataEditToolCacheDict);
}

}  // namespace Orvale::Config::Define::CacheSO
