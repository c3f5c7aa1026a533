#pragma once

#include <filesystem>
#include <string>

/// All that this device knows of who plays on it: what he owns and has chosen (the settings), and the levels that he
/// has played.
namespace Tolvar::PlayerData {

/// The stored number of the device itself; it stays whoever plays.
constexpr const char* DeviceKey = "DeviceId";

/// Copies of what he owns, for whoever helps him; scripts may keep files there.
std::filesystem::path SaveData();

/// The next start is a new player's.
void Forget();

/// Games of other servers have players of their own, and the installed package says which one it is: to be called at each
/// start. Who has played with the last one is kept under its name, and who was kept under the new one is back; who has
/// played before there were names stays. False when the disk has no room for that: then the settings are still the last
/// player's, and nobody may play with them before another call has brought true.
bool Change(const std::string& pName);

}  // namespace Tolvar::PlayerData
