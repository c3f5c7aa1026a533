#include "platform/PlayerData.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Settings.h"
#include "engine/net/Http.h"
#include "ids/LevelFolders.h"

namespace fs = std::filesystem;
using Engine::Settings;

namespace Tolvar {
namespace {

/// Whose settings these are.
constexpr const char* NameKey = "PlayerDataName";

std::vector<fs::path> Records() {
    return {LevelFolders::RecordableData(), LevelFolders::LevelPlayData(), LevelFolders::EliminateData(),
            PlayerData::SaveData()};
}

fs::path FolderOf(const std::string& pName) {
    return Engine::Folders::Get().Persistent / "players" / Engine::Http::Escape(pName);
}

fs::path SettingsOf(const std::string& pName) {
    return FolderOf(pName) / "settings.json";
}

/// Whoever plays next has these settings, or none; the device stays the same.
void Replace(const Settings* pOther, const std::string& pName) {
    Settings& settings = Settings::Get();
    const std::string device = settings.GetText(PlayerData::DeviceKey);
    const Settings::OneWrite together;
    pOther ? settings.TakeOver(*pOther) : settings.DeleteAll();
    settings.SetText(PlayerData::DeviceKey, device);
    settings.SetText(NameKey, pName);
}

bool Move(const fs::path& pFrom, const fs::path& pTo) {
    std::error_code error;
    if (fs::exists(pFrom, error)) {
        fs::create_directories(pTo.parent_path(), error);
        fs::remove_all(pTo, error);
        fs::rename(pFrom, pTo, error);
    }
    if (error) {
        Engine::Log::Error(pFrom.string() + " cannot be moved: " + error.message());
    }
    return !error;
}

/// What is the last player's leaves before the settings change. False when the disk has no room for that; then they are
/// still his.
bool MakeWay(const std::string& pLast, const std::string& pNext) {
    Settings& settings = Settings::Get();
    Settings kept(SettingsOf(pLast));
    kept.TakeOver(settings);
    if (!kept.Flush()) {
        return false;
    }
    for (const fs::path& folder : Records()) {
        if (!Move(folder, FolderOf(pLast) / folder.filename())) {
            return false;
        }
    }
    const Settings other(SettingsOf(pNext));
    Replace(&other, pNext);
    if (!settings.Flush()) {
        settings.TakeOver(kept);
        return false;
    }
    return true;
}

}  // namespace

fs::path PlayerData::SaveData() {
    return Engine::Folders::Get().Persistent / "SaveData";
}

void PlayerData::Forget() {
    const std::string name = Settings::Get().GetText(NameKey);
    Replace(nullptr, name);
    std::vector<fs::path> folders = Records();
    if (!name.empty()) {
        folders.push_back(FolderOf(name));  // from when another server's player was here
    }
    for (const fs::path& folder : folders) {
        std::error_code ignored;
        fs::remove_all(folder, ignored);
    }
}

// The settings tell whose game it is, and change at one moment: what is still his has left before that, what is another
// one's comes after it. So a game that is killed on the way goes on here with its next start.
bool PlayerData::Change(const std::string& pName) {
    Settings& settings = Settings::Get();
    const std::string last = settings.GetText(NameKey);
    if (last.empty()) {
        settings.SetText(NameKey, pName);
        return true;
    }
    if (last != pName && !MakeWay(last, pName)) {
        Engine::Log::Error("The player of " + last + " stays: there is no room to keep what is his");
        return false;
    }
    for (const fs::path& folder : Records()) {
        Move(FolderOf(pName) / folder.filename(), folder);
    }
    return true;
}

}  // namespace Tolvar
