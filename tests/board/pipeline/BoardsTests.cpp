/*
 * Plays shipped levels with the full set of rules and compares boards by the text that StateOf
 * makes of them. The boards compared have reached the same point in different ways: as a copy, as
 * a replay of a record, by fast forward, or by a second start on a used board. Such a comparison
 * holds only if the boards get the same inputs in the same order and are read after the same tick.
 */
#include "board/pipeline/LogicDataCreator.h"
#include "board/rules/DDAApi.h"
#include "board/rules/HintApi.h"
#include "tests/board/BoardFixture.h"
#include "tests/board/BoardState.h"

namespace Tolvar::Eliminate {
namespace {

struct Boards : BoardFixture {
    std::unique_ptr<EcsEnv> Open(const std::string& pLevel) {
        auto board = MakeBoard(ShippedSettings(), ShippedConfigs());
        board->IsEnableRecorder = true;
        InitLogicData(*board, ShippedLevel(pLevel));
        WaitUntilBoardStable(*board);
        return board;
    }
    // Equal boards offer equal hints, so this gives them the same move. At least one move must be
    // possible, because front() needs a list that is not empty.
    static void PlayFirstMove(EcsEnv& pBoard) {
        const HintData move = pBoard.HintApi->TryFindHints({}).front();
        pBoard.InputApi->ProcessOperation(move.CurPos, move.Dir);
    }
};

TEST_F(Boards, ACopyPlaysOnAlike) {
    for (const char* level : {"level_001_012", "level_001_016", "level_001_020"}) {
        const auto board = Open(level);
        PlayFirstMove(*board);
        for (int i = 0; i < 12; ++i) {
            board->LogicUpdate();
        }
        const auto copy = CopyBoard(*board);  // in the middle of things
        for (int move = 0; move < 5; ++move) {
            // Each board settles by itself before its move, and the update afterwards lets the
            // move begin. A small difference would carry over into the following moves, so it has
            // several chances to show.
            for (EcsEnv* each : {board.get(), copy.get()}) {
                WaitUntilBoardStable(*each);
                PlayFirstMove(*each);
                each->LogicUpdate();
            }
            ASSERT_EQ(StateOf(*copy), StateOf(*board)) << level << ", move " << move;
        }
    }
}

TEST_F(Boards, ARecordedPlayIsRepeatedTickForTick) {
    // Gives a board in Reshow mode the record to play from, or null when there is none.
    struct Replay : LiveGame {
        std::deque<RecordableOperationDataItem> Record;
        std::deque<RecordableOperationDataItem>* GetReshowDatas() override {
            return Record.empty() ? nullptr : &Record;
        }
    };
    constexpr int Ticks = 1500;
    constexpr int Booster = 1001;
    for (const char* name : {"level_001_004", "level_001_012", "level_001_016", "level_001_020", "level_001_024"}) {
        const LevelData level = ShippedLevel(name);
        // The play and both repeats start by the same steps, so only the mode and the game differ.
        // Mode and booster are set before the level is built.
        const auto start = [&](LiveGame& pGame, LevelProcessMode pMode) {
            auto board = MakeBoard(ShippedSettings(), ShippedConfigs(), &pGame);
            board->AllowHint = true;
            board->ProcessMode = pMode;
            board->SetBooster(Booster);
            InitLogicData(*board, level);
            board->LogicApi->SetLevelState(LevelState::Before);
            return board;
        };
        LiveGame live;
        const auto played = start(live, LevelProcessMode::FirstIn);
        std::vector<std::string> states;
        // A fixed seed lets the random player choose alike in every run, so a failure can be
        // repeated.
        ZelFramework::Utility::HRandom chance(7);
        for (int tick = 0; tick < Ticks; ++tick) {
            // A chance is drawn only while input is allowed and steps are left, and about one in
            // 120 of these ticks makes a move. The search for hints is then spared on the others.
            const bool mayMove = played->InputApi->AllowInputFrameLoop() && played->LogicApi->CheckHasStep() &&
                                 chance.GetInt(0, 120) == 0;  // often while pieces still fall
            const auto moves = mayMove ? played->HintApi->TryFindHints({.SingleProps = true, .TwoProps = true})
                                       : std::vector<HintData>();
            if (!moves.empty()) {
                // The upper bound of GetInt is not included, so the size itself serves as the
                // limit.
                const HintData& move = moves[static_cast<size_t>(chance.GetInt(0, static_cast<int>(moves.size())))];
                // One move in four uses a magic, 1 to 5, on the piece instead of swapping it.
                if (chance.GetInt(0, 4) == 0) {
                    played->LogicApi->CancleUseMagic();  // one that was refused
                    played->LogicApi->SelectMagic(chance.GetInt(1, 6));
                    played->InputApi->UseMagic(move.CurPos);
                } else {
                    played->InputApi->ProcessOperation(move.CurPos, move.Dir);
                }
            }
            // This happens at ticks 0, 400, 800 and 1200. Only 400 passes false, so the record
            // holds changes in both directions.
            if (tick % 400 == 0) {
                played->DDAApi->SetDDA(tick != 400, {11'000, 12'345, 0, 9'999});
            }
            if (tick % 300 == 299 && played->LogicApi->GetLevelState() == LevelState::Running) {
                played->LogicApi->AddStep(5, true);  // bought in a window, between two ticks
            }
            // Inputs come before the update, so the state of a tick already contains what was done
            // for it.
            played->LogicUpdate();
            states.push_back(StateOf(*played));
        }

        Replay record;
        // A copy, since the game hands out a pointer through which it can be changed, and the
        // second repeat needs the same record.
        record.Record = played->RecordableDatas;
        const auto again = start(record, LevelProcessMode::Reshow);
        // No input is made here: moves, magics, added steps and DDA changes must all come from the
        // record.
        for (int tick = 0; tick < Ticks; ++tick) {
            again->LogicUpdate();
            ASSERT_EQ(StateOf(*again), states[static_cast<size_t>(tick)]) << name << ", tick " << tick;
        }

        LiveGame nobody;
        const auto fast = start(nobody, LevelProcessMode::Reshow);
        fast->RecordableDatas = played->RecordableDatas;
        // Only the end is compared. Frame Ticks + 1 is where the board stands after 1500 updates.
        RunLogicFrameTo(*fast, Ticks + 1);
        EXPECT_EQ(StateOf(*fast), states.back()) << name << ", fast forward";
    }
}

TEST_F(Boards, ALevelLeavesNothingBehind) {
    const LevelData level = ShippedLevel("level_001_012");
    const auto board = Open("level_001_012");
    const std::string fresh = StateOf(*board);
    for (int i = 0; i < 3; ++i) {
        PlayFirstMove(*board);
        for (int tick = 0; tick < 20; ++tick) {
            board->LogicUpdate();
        }
    }
    // Clearing takes the pieces but keeps the level, so new ones come in as the ticks go on.
    // Release below removes every entity.
    LogicDataCreator::ClearBoard(*board);
    EXPECT_EQ(board->Context.Count<Cell>(), 0u);
    for (int tick = 0; tick < 100; ++tick) {
        board->LogicUpdate();  // and fills again
    }
    EXPECT_GT(board->Context.Count<Cell>(), 0u);

    LogicDataCreator::Release(*board);
    EXPECT_EQ(board->Context.Entities().Size(), 0u);
    // A tiny level with other moves, colors and goals goes in between, so that anything it left on
    // the board would show in the last comparison.
    BuildAsDesigned(*board, LevelOf(R"({"moves": 9, "colors": 3, "goals": ["normal1 9"], "board": ["**"]})", "tiny"));
    LogicDataCreator::Release(*board);
    InitLogicData(*board, level);
    WaitUntilBoardStable(*board);
    EXPECT_EQ(StateOf(*board), fresh);
}

}  // namespace
}  // namespace Tolvar::Eliminate
