#pragma once

#include "tests/game/PlayedGame.h"

#include <nlohmann/json.hpp>

#include <atomic>
#include <map>

namespace Tolvar {

/// Goes back to what was on the disk at some moment, and starts the game from there.
struct SavedGame : PlayedGame {
    using Disk = std::map<std::filesystem::path, std::string>;

    /// The game replaces a file whole when it saves. Before and after each of these moments, in which it may be killed,
    /// this is called.
    static std::function<void()> OnReplaced;
    /// What the disk has room for: anything, only settings, which keep a reserve, or nothing.
    enum class Room { Enough, Reserve, None };
    static inline std::atomic<Room> DiskRoom = Room::Enough;
    ~SavedGame() override { DiskRoom = Room::Enough; }

    static Disk ReadDisk() {
        Disk disk;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Engine::Folders::Get().Persistent)) {
            if (entry.is_regular_file() && entry.path().parent_path().filename() != "EngineLogs") {
                disk[entry.path()] = Engine::ReadFile(entry.path()).value_or("");
            }
        }
        return disk;
    }
    /// What the player has, together with what the level under way has cost.
    static std::map<std::string, int> Wealth(const nlohmann::json& pPlayer) {
        const nlohmann::json &spent = pPlayer.at("spent"), &magic = pPlayer.at("magic");
        std::map<std::string, int> wealth;
        for (const char* what : {"gold", "cash", "tokens"}) {
            wealth[what] = pPlayer.at(what);
        }
        for (int bought = 0; bought < spent.at("steps"); ++bought) {
            wealth["gold"] += 150 + 50 * bought;
        }
        for (size_t booster = 0; booster < magic.size(); ++booster) {
            wealth["booster " + std::to_string(booster + 1)] =
                magic[booster].get<int>() + spent.at("magic")[booster].get<int>();
            wealth["gift " + std::to_string(booster + 1)] = pPlayer.at("gifts")[booster];
        }
        return wealth;
    }
    /// As many days after the first time.
    static void Load(const Disk& pDisk, int pDay) {
        Stop();
        Engine::Settings::Get().Flush();  // nothing writes into the folder any more
        std::filesystem::remove_all(Engine::Folders::Get().Persistent);
        for (const auto& [file, bytes] : pDisk) {
            Engine::WriteFile(file, bytes);
        }
        // The settings were read when the program began.
        Engine::Settings::Get().TakeOver(Engine::Settings(Engine::Folders::Get().Persistent / "settings.json"));
        Start(pDay);
    }
    void StartFrom(const Disk& pDisk) {
        Load(pDisk, 1);
        ASSERT_TRUE(InHall());
        Frames(30);
        ASSERT_TRUE(Until([] { return IsIn(GameState::Hall) || !EliminateModule::Instance().Recover->IsRecover(); }));
    }
};

}  // namespace Tolvar
