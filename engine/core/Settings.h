#pragma once

#include <nlohmann/json_fwd.hpp>

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Numbers and texts by key that outlive the run. Every change reaches the disk before the call returns, so that
/// nothing is lost when the process is killed; changes that belong together do so at once:
///
///     const Settings::OneWrite together;  // until the end of the block
///
/// A key of another type reads as absent. A moment after each change the file is copied; where it is missing or damaged
/// at a start, the copy is taken, and a damaged file is kept aside. A checksum among its fields tells damage; a file
/// without one is taken as it is. The file and its copy keep room to grow for when the disk is full. Main thread only.
class Settings {
public:
    /// The game's own store, in the persistent folder.
    static Settings& Get();

    explicit Settings(std::filesystem::path pFile);
    ~Settings();

    int GetInt(std::string_view pKey, int pDefault = 0) const;
    float GetFloat(std::string_view pKey, float pDefault = 0) const;
    std::string GetText(std::string_view pKey, std::string_view pDefault = "") const;
    bool Has(std::string_view pKey) const;
    /// All that begin so.
    std::vector<std::string> Keys(std::string_view pPrefix) const;

    void SetInt(std::string_view pKey, int pValue);
    void SetFloat(std::string_view pKey, float pValue);
    void SetText(std::string_view pKey, std::string_view pValue);
    void Delete(std::string_view pKey);
    /// Also on the disk, with the copy and what was kept aside.
    void DeleteAll();
    /// Has all that the other one has, and nothing else.
    void TakeOver(const Settings& pOther);

    /// Every change is safe from the end of the process at once, and from that of the phone's power a moment later.
    /// This waits for the latter, and writes what could not be written before. False when the disk has not taken all,
    /// as when it is full, and within a OneWrite.
    bool Flush();
    /// True from a change that the disk has not taken until one that it has, or a Flush. The player should hear of it.
    bool HasFailed() const;

    /// All changes while one of these lives are one write, when the last of them ends.
    class [[nodiscard]] OneWrite {
    public:
        explicit OneWrite(Settings& pSettings = Get()) : mSettings(pSettings) { ++mSettings.mHeld; }
        ~OneWrite();
        OneWrite(const OneWrite&) = delete;

    private:
        Settings& mSettings;
    };

private:
    void Set(std::string_view pKey, nlohmann::json pValue);
    void Replace(nlohmann::json pValues);
    void Save();
    std::filesystem::path Beside(const char* pEnding) const;

    class Storage;
    std::filesystem::path mFile;
    std::unique_ptr<nlohmann::json> mValues;
    std::unique_ptr<Storage> mStorage;
    int mHeld = 0;             // how many OneWrites there are
    bool mHasChanged = false;  // since the first of them
    bool mIsReplaced = false;  // the copy has what nobody may have any more
};

}  // namespace Engine
