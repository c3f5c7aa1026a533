/*
 * Turns drawn levels into the binary files that the game loads, or writes the tables that follow
 * from the list of levels. For levels, ConvertLevels walks through the list and hands each row to
 * the Converter, which parses the drawing, writes it, checks the result on a board and derives the
 * rounds from it. Errors of a level are printed and remembered in HasFailed, which becomes the
 * exit code, while warnings leave it alone.
 */
#include "board/pipeline/Boards.h"
#include "board/pipeline/LevelFile.h"
#include "board/pipeline/LevelText.h"
#include "board/pipeline/PoolLists.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/Settings.h"
#include "config/LevelTables.h"
#include "engine/core/Files.h"
#include "framework/util/Format.h"
#include "framework/util/RuntimeUtil.h"

#include <google/protobuf/util/json_util.h>

#include <cstdio>

using namespace Tolvar::Eliminate;
using ZelFramework::Core::MirroredLevels;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::HEnum::SchemeType;
using ZelFramework::Utility::RuntimeUtil::SerializePB;
namespace fs = std::filesystem;

namespace {

std::string Load(const fs::path& pFile) {
    auto bytes = Engine::ReadFile(pFile);
    // Throws instead of returning nothing, so callers can use the text at once; Convert catches it
    // for its level.
    return bytes ? *std::move(bytes) : throw std::runtime_error("cannot read " + pFile.string());
}

std::string Write(const fs::path& pFile, const google::protobuf::MessageLite& pData) {
    std::string bytes = SerializePB(pData, true);
    // Hands back the very bytes that went to the file, so that the private Convert can read the
    // level from them.
    return Engine::WriteFile(pFile, bytes) ? bytes : throw std::runtime_error("cannot write " + pFile.string());
}

/// What was counted while the level was played (autotest/runner/LevelResCounter.h), or else what its drawing tells.
Files::LevelSpecialResData PoolsOf(const LevelData& pLevel, const fs::path& pCounted) {
    // A counted list takes precedence. One that exists but can't be parsed is an error and doesn't
    // fall back to the drawing.
    if (!fs::exists(pCounted)) {
        return PoolsFor(pLevel);
    }
    Files::LevelSpecialResData list;
    const auto result = google::protobuf::util::JsonStringToMessage(Load(pCounted), &list);
    return result.ok() ? list : throw std::runtime_error(pCounted.string() + ": " + result.ToString());
}

/// Converts drawings; what is wrong with one is told, and the others go on.
class Converter {
public:
    Converter(fs::path pAssets, fs::path pOutput)
        : mSource(pAssets / "GameData/LevelMaps"),
          mOutput(pOutput / "GameData/LevelMaps"),
          mTables(ZelFramework::Core::TableSources(pAssets), false) {
        // The configs are built from the tables, so these have to be filled first.
        mTables.Init();
        mConfigs = std::make_shared<const EliminateConfigs>(mTables);
        mSettings = BoardSettings::Read(Load(pAssets / "GameData/Config/BoardRules.json"),
                                        Load(pAssets / "GameData/Config/FlightCurves.json"));
    }

    /// A level, the pools that it needs, and the two rounds in which it comes back with more or fewer moves.
    void Convert(int pNumber, int pMoreMoves) {
        // Padded to three digits, as in the names of the files: 7 becomes "007".
        const std::string number = ZelFramework::Format("{0:000}", pNumber);
        const fs::path file = mSource / ("level_001_" + number + ".json");
        try {
            const std::string drawing = Load(file);
            // The level itself has nothing to build on, hence the empty object as its base.
            const LevelData level = Convert(drawing, "level_001_" + number, "{}");
            for (GridPosition trap : FindBirdTraps(level)) {
                std::fprintf(stderr, "%s: warning: no exit lies below %s, where birds can come to rest\n", file.c_str(),
                             trap.ToString().c_str());
            }
            // A board of its own for each level, built just to count whether there is enough on it
            // for the goals.
            const auto board = MakeBoard(mSettings, mConfigs);
            BuildAsDesigned(*board, level);
            for (const auto& [goal, missing] : CountMissingGoals(*board)) {
                if (missing > 0) {
                    std::fprintf(stderr, "%s: warning: cannot be won, it has %d of %s too few\n", file.c_str(), missing,
                                 std::string(mConfigs->GetCell(goal).Name).c_str());
                }
            }
            const auto pools = PoolsOf(level, mSource / ("ResConfig/SpecialResConfig_" + number + ".json"));
            // Left open on purpose: the loop adds "false}" or "true}". For 5 more moves the first
            // round reads {"moreMoves": 5, "mirrored": false}.
            const std::string changes = "{\"moreMoves\": " + std::to_string(pMoreMoves) + ", \"mirrored\": ";
            for (const auto& [more, isMirrored] : {std::pair(0, "false}"), {MirroredLevels, "true}"}}) {
                // The first round has the number of the level, the mirrored one MirroredLevels
                // more. Both get the same change of moves.
                const std::string round = ZelFramework::Format("{0:000}", pNumber + more);
                // The first pass writes the pools under the level's own number, so they serve the
                // level and its first round alike. The mirrored round gets a copy under its own
                // number.
                Write(mOutput / ("ResConfig/SpecialResConfig_" + round + ".bytes"), pools);
                // The roles are swapped here: the small text of changes is what gets parsed, and
                // the drawing is the base that it changes.
                Convert(changes + isMirrored, "TopLevels/level_002_" + round, drawing);
            }
        } catch (const std::exception& error) {
            Fail(file, error.what());
        }
    }
    void Fail(const fs::path& pFile, const char* pWhy) {
        std::fprintf(stderr, "%s: %s\n", pFile.c_str(), pWhy);
        HasFailed = true;
    }

    bool HasFailed = false;

private:
    LevelData Convert(const std::string& pDrawing, const std::string& pName, const std::string& pBase) {
        const auto& cells = *mTables.GetScheme<ZelFramework::Scheme::CellScheme>(SchemeType::Cell);
        // Parses, writes and reads back in one line. As the level comes from the written bytes, a
        // file that ReadLevel refuses with an exception is noticed now and not first in the game.
        return ReadLevel(Write(mOutput / (pName + ".bytes"), ParseLevelText(pDrawing, pName, cells, pBase)), *mConfigs);
    }

    const fs::path mSource, mOutput;
    // Declared before the configs made from it, so it is built earlier and destroyed later.
    SchemeMgr mTables;
    std::shared_ptr<const EliminateConfigs> mConfigs;
    std::shared_ptr<const BoardSettings> mSettings;
};

/// What the game loads, from the list of levels and their drawings. A level without a row can't be played.
int ConvertLevels(const fs::path& pAssets, const fs::path& pOutput) {
    Converter converter(pAssets, pOutput);
    std::set<std::string> drawings;
    for (const auto& level : ZelFramework::Core::ReadLevelList(pAssets)) {
        converter.Convert(level.File, level.Round);
        // Noted even if the conversion has failed, so that a broken drawing isn't also reported as
        // one without a row.
        drawings.insert(ZelFramework::Format("level_001_{0:000}.json", level.File));
    }
    for (const auto& entry : fs::directory_iterator(pAssets / "GameData/LevelMaps")) {
        // Looks at names that start with "level_" and thus passes over other entries such as the
        // folder ResConfig. A drawing without a row makes the whole run fail, though the listed
        // levels have been written by then.
        if (entry.path().filename().string().starts_with("level_") && !drawings.contains(entry.path().filename())) {
            converter.Fail(entry.path(), "has no row in Levels.json");
        }
    }
    Write(pOutput / "GameData/LevelMaps/ResConfig/CommonResConfig.bytes", CommonPools());
    return converter.HasFailed;
}

/// The tables that follow from the list of levels, for json2bytes.
int WriteTables(const fs::path& pAssets, const fs::path& pOutput) {
    for (const auto& [name, text] : ZelFramework::Core::LevelTables(pAssets)) {
        // Stops at the first table that can't be written; those before it stay.
        if (!Engine::WriteFile(pOutput / (name + ".json"), text)) {
            return 1;
        }
    }
    return 0;
}

}  // namespace

int main(int pCount, char** pArguments) try {
    const std::string what = pCount == 4 ? pArguments[1] : "";
    if (what == "levels" || what == "tables") {
        // Both functions take the same two folders and return an exit code, so one call serves
        // either.
        return (what == "levels" ? ConvertLevels : WriteTables)(pArguments[2], pArguments[3]);
    }
    std::fputs(
        "levels2bytes levels ASSETS OUTPUT   the files of all levels that the game loads\n"
        "levels2bytes tables ASSETS OUTPUT   the tables that tell of levels, as JSON\n",
        stderr);
    return 2;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
