#include "board/pipeline/Boards.h"
#include "board/pipeline/LevelFile.h"
#include "board/pipeline/LevelText.h"
#include "board/pipeline/PoolLists.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/Settings.h"
#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"

#include <google/protobuf/util/json_util.h>

#include <cstdio>

using namespace Tolvar::Eliminate;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::HEnum::SchemeType;
using ZelFramework::Utility::RuntimeUtil::SerializePB;
namespace fs = std::filesystem;

namespace {

std::string Load(const fs::path& pFile) {
    auto bytes = Engine::ReadFile(pFile);
    return bytes ? *std::move(bytes) : throw std::runtime_error("cannot read " + pFile.string());
}

std::string Write(const fs::path& pFile, const google::protobuf::MessageLite& pData) {
    std::string bytes = SerializePB(pData, true);
    return Engine::WriteFile(pFile, bytes) ? bytes : throw std::runtime_error("cannot write " + pFile.string());
}

/// What was counted while the level was played (autotest/runner/LevelResCounter.h), or else what its drawing tells.
Files::LevelSpecialResData PoolsOf(const LevelData& pLevel, const fs::path& pCounted) {
    if (!fs::exists(pCounted)) {
        return PoolsFor(pLevel);
    }
    Files::LevelSpecialResData list;
    const auto result = google::protobuf::util::JsonStringToMessage(Load(pCounted), &list);
    return result.ok() ? list : throw std::runtime_error(pCounted.string() + ": " + result.ToString());
}

}  // namespace

/// levels2bytes ASSETS OUTPUT: the files that the game loads, from the levels drawn in ASSETS/GameData/LevelMaps. A top
/// level is the level of the same number but for what its own file says, so both need the same pools.
int main(int pCount, char** pArguments) {
    if (pCount != 3) {
        std::fputs("levels2bytes ASSETS OUTPUT\n", stderr);
        return 2;
    }
    const fs::path assets = pArguments[1];
    const fs::path source = assets / "GameData/LevelMaps";
    const fs::path output = fs::path(pArguments[2]) / "GameData/LevelMaps";

    SchemeMgr tables([&](const std::string& pKey) { return Engine::ReadFile(assets / pKey.substr(7)); }, false);
    tables.Init();
    const auto& cells = *tables.GetScheme<ZelFramework::Scheme::CellScheme>(SchemeType::Cell);
    const auto configs = std::make_shared<const EliminateConfigs>(tables);
    const auto settings = BoardSettings::Read(Load(assets / "GameData/Config/BoardRules.json"),
                                              Load(assets / "GameData/Config/FlightCurves.json"));

    int failed = 0;
    for (const auto& entry : fs::recursive_directory_iterator(source)) {
        const fs::path& file = entry.path();
        if (file.extension() != ".json" || !file.filename().string().starts_with("level_")) {
            continue;
        }
        try {
            const std::string number = file.stem().string().substr(10);
            const bool isTopLevel = file.parent_path() != source;
            const std::string base = isTopLevel ? Load(source / ("level_001_" + number + ".json")) : "{}";
            const auto text = ParseLevelText(Load(file), file.filename(), cells, base);
            const std::string bytes = Write(output / fs::relative(file, source).replace_extension(".bytes"), text);
            const LevelData level = ReadLevel(bytes, *configs);
            for (GridPosition trap : FindBirdTraps(level)) {
                std::fprintf(stderr, "%s: warning: no exit lies below %s, where birds can come to rest\n", file.c_str(),
                             trap.ToString().c_str());
            }
            const auto board = MakeBoard(settings, configs);
            BuildAsDesigned(*board, level);
            for (const auto& [goal, missing] : CountMissingGoals(*board)) {
                if (missing > 0) {
                    std::fprintf(stderr, "%s: warning: cannot be won, it has %d of %s too few\n", file.c_str(), missing,
                                 std::string(configs->GetCell(goal).Name).c_str());
                }
            }
            if (!isTopLevel) {
                const std::string name = "ResConfig/SpecialResConfig_" + number;
                Write(output / (name + ".bytes"), PoolsOf(level, source / (name + ".json")));
            }
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%s: %s\n", file.c_str(), error.what());
            ++failed;
        }
    }
    Write(output / "ResConfig/CommonResConfig.bytes", CommonPools());
    return failed > 0;
}
