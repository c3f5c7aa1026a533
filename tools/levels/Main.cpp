#include "board/pipeline/LevelFile.h"
#include "board/pipeline/LevelText.h"
#include "config/SchemeMgr.h"
#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"

#include <cstdio>
#include <set>

using namespace Tolvar::Eliminate;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::HEnum::SchemeType;
namespace fs = std::filesystem;

namespace {

/// A top level is the level of the same number but for what its own file says.
std::string BaseOf(const fs::path& pFile) {
    const fs::path folder = pFile.parent_path();
    if (folder.filename() != "TopLevels") {
        return "{}";
    }
    return Engine::ReadFile(folder.parent_path() / ("level_001_" + pFile.stem().string().substr(10) + ".json")).value();
}

}  // namespace

/// levels2bytes ASSETS OUTPUT: the files that the game loads, from the levels drawn in ASSETS/GameData/LevelMaps.
int main(int pCount, char** pArguments) {
    if (pCount != 3) {
        std::fputs("levels2bytes ASSETS OUTPUT\n", stderr);
        return 2;
    }
    const fs::path assets = pArguments[1];
    SchemeMgr tables([&](const std::string& pKey) { return Engine::ReadFile(assets / pKey.substr(7)); }, false);
    tables.Init();
    const auto& cells = *tables.GetScheme<ZelFramework::Scheme::CellScheme>(SchemeType::Cell);
    std::set<int> ids;
    for (const auto& cell : cells.CellList) {
        ids.insert(cell.Id);
    }

    int failed = 0;
    for (const auto& file : fs::recursive_directory_iterator(assets / "GameData/LevelMaps")) {
        if (file.path().extension() != ".json") {
            continue;
        }
        try {
            const auto level =
                ParseLevelText(Engine::ReadFile(file.path()).value(), file.path().filename(), cells, BaseOf(file));
            const std::string bytes = ZelFramework::Utility::RuntimeUtil::SerializePB(level, true);
            ReadLevel(bytes, [&](int pCell) { return ids.contains(pCell); });
            const fs::path output = pArguments[2] / fs::relative(file.path(), assets).replace_extension(".bytes");
            if (!Engine::WriteFile(output, bytes)) {
                throw std::runtime_error("cannot write " + output.string());
            }
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s: %s\n", file.path().c_str(), error.what());
            ++failed;
        }
    }
    return failed > 0;
}
