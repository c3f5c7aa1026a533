#pragma once

#include <filesystem>
#include <map>

namespace Tolvar::AutoTestNew::AutoTest {

/// Counts how many pictures of each kind a level needs at once while it is played in sight, so that they can be made
/// before it begins. The build takes the lists that lie in assets/GameData/LevelMaps/ResConfig.
class LevelResCounter {
public:
    /// Once a frame.
    void Look();
    /// Writes SpecialResConfig_{level}.json and begins anew. False when the file cannot be written.
    bool Save(const std::filesystem::path& pFolder, int pLevel, int pEditorLevel);

private:
    std::map<int, int> mMost;  // by the ids of the pools
};

}  // namespace Tolvar::AutoTestNew::AutoTest
