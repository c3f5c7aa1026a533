#pragma once

#include "devtools/editor_tools/InspectorModules.h"

/// What a tool that looks into saved games remembers: where they are, copied from phones, of this machine or of others.
namespace Orvale::Config::Define::CacheSO {

/// A folder with a saved game, under a name.
struct SaveDataRecordCacheItem {
    std::string name;
    QsInspectorObjectFilePathConfigModule path;

    SaveDataRecordCacheItem() = default;
    SaveDataRecordCacheItem(std::string pName, std::string pPath)
        : name(std::move(pName)), path{.objFolderPath = std::move(pPath), .lineLabel = "路径", .isFolder = true} {}
    const std::string& Path() const { return path.GetPath(); }
    FIELDS(name, path)
};

/// How a file or folder was last looked at.
struct SaveDataEditToolCacheItem {
    std::string path, lastSelectDataType;
    FIELDS(path, lastSelectDataType)
};

class SaveDataRecordCacheSO {
public:
    /// A kind of device with its saved games.
    struct Source {
        std::string SaveDataName;
        std::vector<SaveDataRecordCacheItem> SaveDataRecordPathList;

        /// Empty while there is no such folder.
        std::string SaveFileRootPath() const;
        void SetSaveFileRootPath(std::string pPath) { mSaveFileRootPath = std::move(pPath); }

    private:
        friend SaveDataRecordCacheSO;
        std::string mSaveFileRootPath;
    };
    Source Windows, Android, Remote;
    int FunctionType = 0;  ///< the tool's page

    /// Forgets records whose folders have gone.
    void ClearInvalidPaths();
    /// Made when it is asked for.
    SaveDataEditToolCacheItem& GetSaveDataEditToolCacheItem(const std::string& pPath);
    void ClearInvalidSaveDataEditToolCache();
    static bool CheckDuplicateName(const std::vector<SaveDataRecordCacheItem>& pRecords, std::string_view pName);

    void Describe(Engine::Fields& pFields);

private:
    std::map<std::string, SaveDataEditToolCacheItem> saveDataEditToolCacheDict;
};

}  // namespace Orvale::Config::Define::CacheSO
