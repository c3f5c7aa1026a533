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

/// Has one store say what the other one says, but for the device.
void TakeOver(Settings& pSettings, const Settings& pOther) {
    const std::string device = Settings::Get().GetText(PlayerData::DeviceKey);
    const Settings::OneWrite together(pSettings);
    pSettings.DeleteAll();
    for (const std::string& key : pOther.Keys("")) {
        // What is of another type gives the default.
        if (pOther.GetText(key, "a") == pOther.GetText(key, "b")) {
            pSettings.SetText(key, pOther.GetText(key));
        } else if (pOther.GetInt(key, 0) == pOther.GetInt(key, 1)) {
            pSettings.SetInt(key, pOther.GetInt(key));
        } else {
            pSettings.SetFloat(key, pOther.GetFloat(key));
        }
    }
    pSettings.SetText(PlayerData::DeviceKey, device);
}

void Move(const fs::path& pFrom, const fs::path& pTo) {
    std::error_code error;
    if (fs::exists(pFrom, error)) {
        fs::create_directories(pTo.parent_path(), error);
        fs::remove_all(pTo, error);
        fs::rename(pFrom, pTo, error);
    }
    if (error) {
        Engine::Log::Error(pFrom.string() + " cannot be moved: " + error.message());
    }
}

}  // namespace

fs::path PlayerData::SaveData() {
    return Engine::Folders::Get().Persistent / "SaveData";
}

void PlayerData::Forget() {
    {
        Settings& settings = Settings::Get();
        const std::string device = settings.GetText(DeviceKey);
        const Settings::OneWrite together;
        settings.DeleteAll();
        settings.SetText(DeviceKey, device);
    }
    for (const fs::path& folder : Records()) {
        std::error_code ignored;
        fs::remove_all(folder, ignored);
    }
}

void PlayerData::Change(const std::string& pFrom, const std::string& pTo) {
    Settings& settings = Settings::Get();
    if (settings.GetText(NameKey, pFrom) == pTo) {
        return;  // the last start was cut off just behind this
    }
    Settings kept(FolderOf(pFrom) / "settings.json");
    TakeOver(kept, settings);
    {
        const Settings::OneWrite together;
        TakeOver(settings, Settings(FolderOf(pTo) / "settings.json"));
        settings.SetText(NameKey, pTo);
    }
    for (const fs::path& folder : Records()) {
        Move(folder, FolderOf(pFrom) / folder.filename());
        Move(FolderOf(pTo) / folder.filename(), folder);
    }
}

}  // namespace Tolvar
