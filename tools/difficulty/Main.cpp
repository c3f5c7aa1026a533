/*
 * Runs levels in bulk and tells how they play: how many special pieces they make, how recorded
 * tries went, what trees can learn from and whether the adjustment works. Commands that name
 * levels go through Load, then either through Measured into the estimators of EditorUtil or into a
 * PlayedTry. Jobs on several threads keep apart by writing to a slot or a file of their own, or
 * take a lock. Results go to stdout except for the curves, which become files below assets; since
 * paths are relative, the tool has to start in the project's folder.
 */
#include "board/model/CellId.h"
#include "config/LevelTables.h"
#include "config/tables/Levels.h"
#include "difficulty/prediction/DecisionTreeModel.h"
#include "difficulty/tools/EditorUtil.h"
#include "engine/async/Jobs.h"
#include "engine/core/Files.h"
#include "engine/core/ReadNumber.h"
#include "framework/util/Format.h"
#include "tools/difficulty/PlayedTry.h"

#include <nlohmann/json.hpp>

#include <cstdio>
#include <map>

using namespace Tolvar::DynamicDifficultyAdjustment;
using namespace Tolvar::Eliminate;
using Emotion::LevelPlayData;
using Emotion::StepData;
using ZelFramework::Format;

namespace {

constexpr int Threads = 8;
// Two places rely on this: TellPlays writes no line for a history shorter than this, and
// PlayWithIndex leaves out predictions with a lower StepIndex. Change it and both the lines to
// learn from and the proof move together.
constexpr int FirstPredictedStep = 6;

/// Rounds after the last level have the numbers of their files and 2000 more.
LevelData Load(int pLevel) {
    // Positive only for rounds: 2012 gives 12, so the drawing 012 is loaded and then changed,
    // while 12 gives a negative number and loads the same drawing as it stands.
    const int round = pLevel - DDALevel::Rounds;
    LevelData level = ShippedLevel(Format("level_001_{0:000}", round > 0 ? round : pLevel));
    if (round > 0) {
        using ZelFramework::Core::LevelRow;
        const std::vector<LevelRow> all = ZelFramework::Core::ReadLevelList("assets");
        const auto row = std::ranges::find(all, round, &LevelRow::File);
        // Round in a row is a number of moves to add, not the number of a round. A file without a
        // row keeps the moves of its drawing.
        level.TotalStep += row == all.end() ? 0 : row->Round;
    }
    return level;
}

MeasuredLevel Measured(int pLevel) {
    // The level sits behind a pointer to const, so a caller changes how it is measured, as Survey
    // does with ClearObstacle, and not the level itself.
    return {ShippedSettings(), ShippedConfigs(), std::make_shared<const LevelData>(Load(pLevel))};
}

/// For whoever designs levels: how many special pieces each makes by itself once nothing is in the way, and how well
/// its board hangs together.
void Survey(int pFirst, int pLast, int pTries) {
    std::printf("{\"Data\": {");
    for (int number = pFirst; number <= pLast; ++number) {
        MeasuredLevel level = Measured(number);
        level.ClearObstacle = true;
        const DDARatioData ratios = {.ratio3 = 1};
        // The comma comes before an entry and is left out for the first, so the JSON stays valid
        // for one level as well as for many.
        std::printf("%s\n    \"%d\": {\"Level\": %d, \"PropCount\": %.3f, \"ConnectivityRate\": %.3f}",
                    number == pFirst ? "" : ",", number, number,
                    EditorUtil::CalculatePropGenCount(level, pTries, ratios).AverageCount(),
                    EditorUtil::CalculateConnectivityRate(level));
    }
    std::printf("\n}}\n");
}

/// The special pieces that a level makes by itself at given ratios, as designed without any.
void Measure(int pLevel, int pTries, const std::vector<float>& pRatios) {
    std::optional<DDARatioData> ratios;
    // Exactly four numbers count as ratios. With fewer or more, the optional stays empty and the
    // level is measured as designed.
    if (pRatios.size() == 4) {
        ratios = {pRatios[0], pRatios[1], pRatios[2], pRatios[3]};
    }
    std::printf("%s\n", EditorUtil::CalculatePropGenCount(Measured(pLevel), pTries, ratios).ToString().c_str());
}

/// How much of its goals a recorded try had left at each move; after its end nothing. A level may be longer than it.
void TellGoalsLeft(const char* pRecord, int pMoves) {
    const auto play = nlohmann::json::parse(Engine::ReadFile(pRecord).value_or(""));
    const auto& steps = play.at("StepDataList");
    // At least 1, so that a record without any goal layers doesn't divide by zero.
    const double all = std::max(play.at("InitialGoalLayer").get<int>(), 1);
    // The longest of three lengths decides how many lines appear. With 20 moves at the start, 15
    // recorded and 25 asked for, there are 25 lines, and the last ten show 0%.
    const size_t moves =
        std::max({play.at("InitialStepCount").get<size_t>(), steps.size(), static_cast<size_t>(pMoves)});
    for (size_t i = 0; i < moves; ++i) {
        const double left = i < steps.size() ? steps[i].at("RemainGoalLayer").get<double>() / all : 0;
        // A full bar has 50 signs, and fractions are cut: 30 of 120 layers left gives 25% and 12
        // signs, from 12.5.
        std::printf("%3zu %3.0f%% %s\n", i + 1, 100 * left, std::string(static_cast<size_t>(50 * left), '#').c_str());
    }
}

/// At which move a recorded try will be won, says a tree, with so many more special pieces or fewer.
void Predict(const std::string& pRecord, const std::string& pTree, std::vector<float> pMorePieces) {
    const Engine::DataFile record(ReadSource(pRecord), pRecord);
    // The first seven characters, as many as "Assets/" has, give way to the folder on disk. A path
    // shorter than that makes substr throw, which main reports.
    const auto tree = DecisionTreeModel::FromJson(ReadSource("assets/" + DecisionTreeModel::PathOf(pTree).substr(7)));
    // Fills up with zeros and drops what is beyond five, so the indices below always exist. After
    // "1 2" the tree is asked about one more ROW and two more COL.
    pMorePieces.resize(5);
    const auto& more = pMorePieces;
    std::printf("%d\n", DDAUtil(1).PredictCompleteStepByDecisionTree(tree.get(), record.Root().As<LevelPlayData>(), 3,
                                                                     more[0], more[1], more[2], more[3], more[4]));
}

/// The ratio at which a level makes so many tenths of special pieces by itself.
void FindRatio(int pLevel, int pTenths) {
    RatiosGenData samples;
    // Tenths let the command line get by with whole numbers: 25 asks for 2.5 pieces.
    const float target = static_cast<float>(pTenths) / 10;
    std::printf("%.3f\n", EditorUtil::CalculateRatios(Measured(pLevel), 20, 200, target, {.ratio3 = 1}, samples));
}

/// How many special pieces the levels make at which ratio.
void MakeCurves(int pFirst, int pLast) {
    // Both ends belong to the range, hence the 1: levels 3 to 7 make five jobs, with indices 0 to
    // 4.
    Engine::ParallelFor(pLast - pFirst + 1, Threads, [&](int pIndex) {
        const int number = pFirst + pIndex;
        const MeasuredLevel level = Measured(number);
        // These are set as the rules that use the curves set the other two.
        const EditorUtil::CurveSettings settings = {
            .TryCount = 600, .PointCount = 17, .Smooth = 2, .Ratio12Min = 0, .Ratio12Max = 1.6f, .Ratio3 = 1};
        const auto config = EditorUtil::GenerateDDARatioConfig(level, number, settings);
        // The path holds the number of the level, so jobs that run at the same time write to
        // different files and need no lock.
        const std::string file = "assets/" + ConstDefine::DDARatioConfigPath(number, config->LevelVersion).substr(7);
        if (!Engine::WriteFile(file, EditorUtil::ToText(*config))) {
            throw std::runtime_error("cannot write " + file);
        }
    });
}

/// Writes what the trees learn from: a line for each move, with the level, the seed, what the tree may look at and the
/// move that won the level in the end. Nobody runs out of moves.
void TellPlays(int pFirst, int pLast, int pSeeds) {
    DDAConfig config;
    config.IsSaveData = true;
    for (int number = pFirst; number <= pLast; ++number) {
        LevelData level = Load(number);
        // The result is wanted even from a player who would fail by the designed count: a level of
        // 20 moves is played with 60.
        level.TotalStep *= 3;
        // One slot for each seed, so the workers need no lock. A try that isn't won even so leaves
        // its slot without steps, and the loop below then prints nothing for it.
        std::vector<LevelPlayData> plays(static_cast<size_t>(pSeeds));
        Engine::ParallelFor(pSeeds, Threads, [&](int pSeed) {
            // These seeds start at 100,000, while Prove counts from 1. Up to 99,999 seeds the
            // predictions are thus proven on other tries than those the trees learned from.
            PlayedTry play({level, 100'000 + pSeed, config});
            if (play.IsWon) {
                plays[static_cast<size_t>(pSeed)] = std::move(play.Data);
            }
        });
        DDAUtil util(1);
        for (size_t seed = 0; seed < plays.size(); ++seed) {
            LevelPlayData& data = plays[seed];
            // What the tree has to guess. It is the same for all lines of a try, however much of
            // the history has been taken away.
            const int end = data.UseStepCount;
            // Fixed before the features are computed, so that the lines don't differ by a player's
            // past.
            data.AbilityData.TryCount = data.AbilityData.PureSuccessCount = 1;
            // Goes backwards: it prints the features of the whole history, then drops the last
            // move and starts again. A try of 30 moves gives 25 lines, for histories of 30 down to
            // 6 moves.
            while (data.StepDataList.size() >= FirstPredictedStep) {
                // The second column is the index of the slot, from 0, and not the seed that the
                // board got.
                std::printf("%d,%zu,%d", number, seed, end);
                for (const double feature : util.Features(data, 3)) {
                    std::printf(",%g", feature);
                }
                std::printf("\n");
                data.StepDataList.pop_back();
            }
        }
    }
}

/// What the simulation of players draws from (tools/pacing.py): tries with each stage of the winning streak that go on
/// until the level is won.
void TellTries(int pFirst, int pLast, int pSeeds) {
    constexpr int Stages = 4, Strawberry = CellIdOf(CellType::Normal, ColorType::Color1);
    const DDAConfig config;
    std::printf("file,moves,streak,needed,pieces,strawberries,race,ticks\n");
    for (int number = pFirst; number <= pLast; ++number) {
        LevelData level = Load(number);
        // Keeps the designed moves for the output and triples those of the level in one go: 20
        // stays in moves, and the tries get 60.
        const int moves = std::exchange(level.TotalStep, 3 * level.TotalStep);
        std::vector<std::string> lines(static_cast<size_t>(Stages * pSeeds));
        Engine::ParallelFor(Stages * pSeeds, Threads, [&](int pIndex) {
            // One index holds both stage and seed: 9 is stage 1 with seed 3. The four stages of a
            // seed thus start from the same seed, so that their differences come from the streak.
            const int streak = pIndex % Stages;
            PlayedTry play({.Level = level, .Seed = 1 + pIndex / Stages, .Config = config, .WinStreak = streak});
            // The order has to match the header above. A try that wasn't won gets twice the
            // tripled moves as its need, so 120 for a level of 20. Where no strawberry was
            // collected, the lookup in the map gives 0.
            lines[static_cast<size_t>(pIndex)] = Format("{0},{1},{2},{3},{4},{5},{6},{7}\n", number, moves, streak,
                                                        play.IsWon ? play.Moves : 2 * level.TotalStep, play.Pieces,
                                                        play.Collected[Strawberry], play.RacePoints, play.Ticks);
        });
        // Printed after the workers are done and in the order of the indices, so the output
        // doesn't depend on which thread was faster.
        for (const std::string& line : lines) {
            std::fputs(line.c_str(), stdout);
        }
        std::fflush(stdout);
    }
}

/// How tries have ended: their number, and over those that were won, the moves left over and the tables' wish for them.
struct Sum {
    // Left and Wanted are totals and have to be divided by Won, not by Tries. Keeping totals lets
    // Add join levels so that each won try weighs the same.
    int Tries = 0, Won = 0;
    double Left = 0, Wanted = 0;
    void Add(const Sum& pOther) {
        Tries += pOther.Tries;
        Won += pOther.Won;
        Left += pOther.Left;
        Wanted += pOther.Wanted;
    }
    // In percent. Needs at least one try, which main sees to by refusing fewer than one seed.
    double WinRate() const { return 100.0 * Won / Tries; }
};

/// How far off the predictions were that were made at a move.
struct Errors {
    double ByVelocity = 0, ByDT = 0, ByBootstrap = 0;
    int Count = 0;
    void Add(const StepData& pStep, int pMoves) {
        // Too early and too late count alike: for a try won at move 20, predictions of 16 and 24
        // are both off by 4. Prove divides the totals by Count.
        const auto off = [&](int pPredicted) { return std::abs(pPredicted - pMoves); };
        ByVelocity += off(pStep.PredictStepCount);
        ByDT += off(pStep.PredictStepCountByDT);
        ByBootstrap += off(pStep.PredictStepCountByBootstrap);
        ++Count;
    }
};

constexpr int AsDesigned = DDAExpectedStepCountData::None;  // an index for levels that are not adjusted

DDAConfig ReadConfig() {
    const auto read = [](const std::string& pPath) { return ReadSource("assets/" + pPath.substr(7)); };
    const Engine::DataFile settings(read(ConstDefine::DDAConfigPath), "DDAConfig.json");
    auto config = settings.Root().As<DDAConfig>();
    // The parameters lie in a file of their own and are handed over as text after the settings
    // have been read.
    config.Init(read(ConstDefine::DDAParamsConfigSavePath));
    return config;
}

/// A level as a casual player with this index fares on it.
Sum PlayWithIndex(int pNumber, int pIndex, int pSeeds, const DDAConfig& pConfig, const DDAExpectedStepCountData& pSteps,
                  std::map<int, Errors>& pErrors) {
    const LevelData level = Load(pNumber);
    const bool isRound = pNumber > DDALevel::Rounds;
    // A round is known by the number of its file plus a flag: 2012 becomes EditorId 12 with
    // IsRound set.
    const DDALevel facts = {.EditorId = isRound ? pNumber - DDALevel::Rounds : pNumber,
                            .IsRound = isRound,
                            .EnableDDA = pIndex != AsDesigned,
                            .ExpectedSteps = pSteps};
    Sum sum;
    std::mutex mutex;
    Engine::ParallelFor(pSeeds, Threads, [&](int pSeed) {
        const PlayedTry play({level, 1 + pSeed, pConfig, facts, pIndex});
        // Taken after the try has been played, so only the bookkeeping waits. It guards sum and
        // also pErrors, which Prove passes on from level to level and from index to index.
        const std::scoped_lock lock(mutex);
        ++sum.Tries;
        if (!play.IsWon) {
            return;
        }
        ++sum.Won;
        sum.Left += play.Data.RemainStepCount;
        // Adds the same wish for each won try, so that dividing by Won later gives a mean over
        // levels in which a level weighs as much as it was won.
        sum.Wanted += pSteps.GetExpectedStepCount(pIndex);
        for (const StepData& step : play.Data.StepDataList) {
            if (step.StepIndex >= FirstPredictedStep) {
                pErrors[step.StepIndex].Add(step, play.Data.UseStepCount);
            }
        }
    });
    return sum;
}

/// True when every step towards easier levels wins more of them, and moves are left over as the tables want it.
bool AreIndicesUseful(std::map<int, Sum>& pSums) {
    constexpr double LeastStep = 2;
    bool areUseful = true;
    // The yardstick for the second check below. Prove has to have filled the sums of all five
    // indices and of AsDesigned, since a missing one would be created empty here.
    const double designed = pSums[AsDesigned].Left / pSums[AsDesigned].Won;
    for (int index = -2; index <= 2; ++index) {
        const Sum& sum = pSums[index];
        const double wanted = sum.Wanted / sum.Won;
        // Lower indices are the easier ones, and the gap is in percentage points: if index 0 wins
        // 70%, index -1 needs at least 72%. The lowest has nothing below it to compare with.
        if (index > -2 && pSums[index - 1].WinRate() < sum.WinRate() + LeastStep) {
            std::printf("index %d wins too little more than %d\n", index - 1, index);
            areUseful = false;
        }
        // Has to be strictly nearer: if the table wants 5 moves left and the plain level leaves 8,
        // then 6 is good enough, and 2 or 8 are not. The loop goes on after a failure, so one run
        // tells of all of them.
        if (std::abs(sum.Left / sum.Won - wanted) >= std::abs(designed - wanted)) {
            std::printf("index %d: the moves left are no nearer to the table than without adjustment\n", index);
            areUseful = false;
        }
    }
    return areUseful;
}

DDAExpectedStepCountData WantedSteps(const ZelFramework::Core::SchemeMgr& pTables, int pNumber) {
    using ZelFramework::HEnum::SchemeType;
    // Generic because the two tables have rows of different types with the same columns. Without a
    // row the result is a default one, and the last flag is set only for a row that was found.
    const auto in = [&](const auto& pRows, int pFile) {
        const auto row = std::ranges::find(pRows, pFile, [](const auto& pRow) { return pRow.EditorId; });
        return row == pRows.end() ? DDAExpectedStepCountData()
                                  : DDAExpectedStepCountData{row->DDAStepD2, row->DDAStepD1, row->DDAStep,
                                                             row->DDAStepI1, row->DDAStepI2, true};
    };
    const int round = pNumber - DDALevel::Rounds;
    return round > 0
               ? in(pTables.GetScheme<ZelFramework::Scheme::TopLevel1Scheme>(SchemeType::TopLevel1)->TopLevel1List,
                    round)
               : in(pTables.GetScheme<ZelFramework::Scheme::Level1Scheme>(SchemeType::Level1)->Level1List, pNumber);
}

/// How a casual player fares with each index, and how good the predictions were.
int Prove(int pFirst, int pLast, int pSeeds) {
    const DDAConfig config = ReadConfig();
    const auto tables = SchemeTables().Load();
    std::map<int, Sum> sums;
    std::map<int, Errors> errors;  // by move
    std::printf("index  win rate  moves left  wanted  level %d to %d\n", pFirst, pLast);
    // The unadjusted levels come first, then the indices from hard to easy, so that the win rate
    // should rise from line to line.
    for (const int index : {AsDesigned, 2, 1, 0, -1, -2}) {
        std::string each;
        for (int number = pFirst; number <= pLast; ++number) {
            const Sum sum = PlayWithIndex(number, index, pSeeds, config, WantedSteps(*tables, number), errors);
            sums[index].Add(sum);
            each += Format(" {0:F0}", sum.WinRate());
        }
        const Sum& sum = sums[index];
        std::printf("%5s  %7.1f%%  %10.1f  %6.1f %s\n", index == AsDesigned ? "off" : std::to_string(index).c_str(),
                    sum.WinRate(), sum.Left / sum.Won, sum.Wanted / sum.Won, each.c_str());
        std::fflush(stdout);
    }

    std::printf("\nmove   off by: velocity  tree  bootstrap\n");
    // Sorted by move, as the map is. The errors are pooled over all levels and indices, the
    // unadjusted ones included.
    for (const auto& [step, error] : errors) {
        std::printf("%4d  %16.1f  %4.1f  %9.1f\n", step, error.ByVelocity / error.Count, error.ByDT / error.Count,
                    error.ByBootstrap / error.Count);
    }
    const bool isProven = AreIndicesUseful(sums);
    std::printf(isProven ? "\nproven\n" : "\nnot proven\n");
    // The exit code lets a script stop here. 1 also stands for an error caught in main, and 2 for
    // a wrong call.
    return isProven ? 0 : 1;
}

}  // namespace

constexpr const char* Usage =
    "In the project's folder:\n"
    "  tune_difficulty curves|plays|prove FIRST LAST [SEEDS]   see tools/difficulty/make; round 12 is 2012\n"
    "  tune_difficulty tries FIRST LAST [SEEDS]                what casual players need, see tools/pacing.py\n"
    "  tune_difficulty survey FIRST LAST [TRIES]               special pieces and connectivity of levels\n"
    "  tune_difficulty measure LEVEL TRIES [R1 R2 R3 R4]       special pieces at these ratios, or as designed\n"
    "  tune_difficulty ratio LEVEL TENTHS                      at which a level makes so many special pieces\n"
    "  tune_difficulty goals RECORD MOVES                      what a try in LevelPlayData/Detail had left to do\n"
    "  tune_difficulty predict RECORD TREE [ROW COL FLY BOMB RAINBOW]   the move that wins it, says a tree by its "
    "name,\n"
    "                                                          with so many more special pieces\n";

int main(int pCount, char** pArguments) try {
    // Every command needs two arguments after its name. With fewer, the name stays empty and the
    // call ends at the usage text.
    const std::string what = pCount > 3 ? pArguments[1] : "";
    const auto number = [&](int pIndex, int pOtherwise) {
        // A missing argument and one that isn't a number both give the fallback.
        return pCount > pIndex ? Engine::ReadNumber<int>(pArguments[pIndex]).value_or(pOtherwise) : pOtherwise;
    };
    // Handled before the ranges are checked, as is predict, because their arguments are file names
    // and would be refused as numbers.
    if (what == "goals") {
        TellGoalsLeft(pArguments[2], number(3, 0));
        return 0;
    }
    std::vector<float> pieces;
    // The smaller of the two keeps the start from passing the end when there is no fourth
    // argument. Text that isn't a number becomes 0.
    std::transform(pArguments + std::min(4, pCount), pArguments + pCount, std::back_inserter(pieces),
                   [](const char* pText) { return std::strtof(pText, nullptr); });
    if (what == "predict") {
        Predict(pArguments[2], pArguments[3], pieces);
        return 0;
    }
    const int first = number(2, 0), last = number(3, 0), seeds = number(4, 500);
    // Here the second number isn't a level, so it may be lower than the first: "ratio 120 25" is
    // fine, though the check of ranges below would refuse it.
    if (what == "ratio" && first >= 1 && last >= 1) {
        FindRatio(first, last);
        return 0;
    }
    if (what == "measure" && first >= 1 && last >= 1) {
        Measure(first, last, pieces);
        return 0;
    }
    if (first < 1 || last < first || seeds < 1) {
        std::fputs(Usage, stderr);
        return 2;
    }
    if (what == "survey") {
        Survey(first, last, seeds);
    } else if (what == "curves") {
        MakeCurves(first, last);
    } else if (what == "plays") {
        TellPlays(first, last, seeds);
    } else if (what == "tries") {
        TellTries(first, last, seeds);
    } else if (what == "prove") {
        return Prove(first, last, seeds);
    } else {
        std::fputs(Usage, stderr);
        return 2;
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
