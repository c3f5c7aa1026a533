/*
 * Feeds touches to an InputSystem, one engine update at a time, and checks which move it leaves on
 * the board for the next tick. Drag and TapAt turn places into view points and play a whole touch,
 * from finger down to finger up; Move then reads what came of it. The clock is fixed and moved on
 * by Tick, so pauses between taps and the length of a touch are exact.
 */
#include "board/pipeline/InputSystem.h"
#include "engine/core/Clock.h"
#include "tests/board/BoardFixture.h"

namespace Tolvar::Eliminate {
namespace {

/// Fingers on a board of plain pieces with a rocket in the middle.
struct Input : BoardFixture {
    Input() {
        Engine::Clock::StartFixed();
        Draw({"123", "2-3", "312"});
        // Built from the environment of the board just drawn; a test that draws another board
        // builds a new system as well.
        System.emplace(*Env);
    }
    glm::vec2 PointAt(GridPosition pPlace) {
        const auto point = Grid(pPlace).Get<Position>().Value.ConvertViewVector3();
        return {point.x, point.y};
    }
    // Going down, passing the midpoint and reaching the end take no time on the clock. pSeconds
    // passes just before the finger is lifted, so it is how long the touch lasts.
    void Drag(glm::vec2 pFrom, glm::vec2 pTo, double pSeconds = 0) {
        System->OnEngineUpdate({.IsDown = true, .IsHeld = true, .Position = pFrom});
        System->OnEngineUpdate({.IsHeld = true, .Position = (pFrom + pTo) / 2.0f});
        System->OnEngineUpdate({.IsHeld = true, .Position = pTo});
        Engine::Clock::Tick(pSeconds);
        System->OnEngineUpdate({.IsUp = true, .Position = pTo});
    }
    // A tap is a drag of no length. pAfter passes before the finger comes down, pHeld before it
    // goes up.
    void TapAt(GridPosition pPlace, double pAfter = 0, double pHeld = 0) {
        Engine::Clock::Tick(pAfter);
        Drag(PointAt(pPlace), PointAt(pPlace), pHeld);
    }
    /// What waits for the next tick: "swap" with both places, "click" with one, or nothing.
    std::string Move() {
        Entity& board = *Env->Context.EntityOf<Board>();
        if (!board.Has<ToLogicInput>()) {
            return "";
        }
        const auto move = board.Get<ToLogicInput>();
        // Taken away here, so that a later tick does not carry the move out and the next call does
        // not report it again.
        board.Remove<ToLogicInput>();
        const auto name = [&](GridPosition pPlace) {
            // Counted from the first valid grid, so the digits match the drawing: "01" is the
            // bottom row, second column.
            return " " + std::to_string(pPlace.Row - Env->MinValidRow) +
                   std::to_string(pPlace.Column - Env->MinValidCol);
        };
        return move.InputType == LogicInputType::Swap       ? "swap" + name(move.Pos1) + name(move.Pos2)
               : move.InputType == LogicInputType::UseMagic ? "booster" + name(move.Pos1)
                                                            : "click" + name(move.Pos1);
    }

    std::optional<InputSystem> System;
};

TEST_F(Input, DragsSwap) {
    Drag(PointAt({0, 0}), PointAt({0, 1}));
    EXPECT_EQ(Move(), "swap 00 01");
    Drag(PointAt({1, 1}), PointAt({2, 1}));
    EXPECT_EQ(Move(), "swap 11 21");
    Drag(PointAt({0, 0}), PointAt({0, 0}) + glm::vec2(0.05f, 0));
    EXPECT_EQ(Move(), "") << "hardly moved";
    System->Cfg.SwapCheckDistance = 0.01f;
    Drag(PointAt({0, 0}), PointAt({0, 0}) + glm::vec2(0.05f, 0));
    EXPECT_EQ(Move(), "swap 00 01") << "which is enough now";
    const std::string board = Read();
    Drag(PointAt({2, 2}) + glm::vec2(2), PointAt({2, 2}));
    Drag(PointAt({2, 2}), PointAt({2, 2}) + glm::vec2(100));
    Run(10);
    EXPECT_EQ(Read(), board) << "from beside the board, and off it";
}

/// A finger at the edge of the screen has little room, so boards of nine columns and more ask less of it there.
TEST_F(Input, BroadBoardsHelpAtTheirEdges) {
    const struct {
        Rows Drawn;
        std::string Short, Late;  // a short drag of the first piece; a longer one that began just beside it
    } cases[] = {{{"12312312", "23123123"}, "", "swap 01 02"},
                 {{"123123123", "231231231"}, "swap 00 01", "swap 00 01"}};
    for (const auto& [drawn, shortOne, late] : cases) {
        Draw(drawn);
        System.emplace(*Env);
        System->Cfg.IsEnableSpecialSwapStrategy = true;
        const glm::vec2 first = PointAt({0, 0}), piece = PointAt({0, 1}) - first;
        Drag(first, first + piece * 0.3f);
        EXPECT_EQ(Move(), shortOne) << drawn[0];
        // The start, at 0.6 of the way, is nearer to the second piece. The narrow board therefore
        // moves that one, while the broad board still gives the touch to the first.
        Drag(first + piece * 0.6f, first + piece * 1.4f);
        EXPECT_EQ(Move(), late) << drawn[0];
    }
}

TEST_F(Input, TapsSelectAndSetOff) {
    const glm::vec2 piece = PointAt({0, 1}) - PointAt({0, 0});
    TapAt({0, 0}, 1);
    EXPECT_EQ(Move(), "");
    TapAt({1, 0}, 1);
    EXPECT_EQ(Move(), "swap 00 10") << "beside the selected piece";
    TapAt({1, 1}, 1);
    TapAt({1, 1}, 0.1);
    EXPECT_EQ(Move(), "click 11") << "twice, quickly";
    // The second touch begins 0.4 seconds after the first ended, though 0.9 after it began, and
    // still makes a double tap. Pauses of a whole second, as below, do not.
    TapAt({1, 1}, 1, 0.5);
    TapAt({1, 1}, 0.4, 0.5);
    EXPECT_EQ(Move(), "click 11") << "by slow fingers";
    TapAt({1, 1}, 1);
    TapAt({1, 1}, 1);
    EXPECT_EQ(Move(), "") << "too slowly";
    // Drops what the earlier taps left behind, so that the next click owes nothing to them.
    System->ClearInputData();
    System->IsSingleClickMode = true;
    TapAt({1, 1}, 1);
    EXPECT_EQ(Move(), "click 11");
    Env->LogicApi->SelectMagic(1);
    TapAt({1, 1}, 1);
    EXPECT_EQ(Move(), "booster 11");
    Drag(PointAt({0, 0}), PointAt({0, 1}));
    EXPECT_EQ(Move(), "") << "a swipe was meant for the pieces";
    // From 0.4 to 0.6 the finger crosses the middle between two pieces. So short a way still
    // counts as a tap, and the place where it began decides the target.
    Drag(PointAt({0, 0}) + piece * 0.4f, PointAt({0, 0}) + piece * 0.6f);
    EXPECT_EQ(Move(), "booster 00") << "a finger is never quite still";
}

TEST_F(Input, TheInterfaceComesFirst) {
    TapAt({0, 0}, 1);
    // A release that belongs to the interface, over the piece beside the selected one. It has to
    // clear the selection, or the tap below would give "swap 00 01".
    System->OnEngineUpdate({.IsUp = true, .Position = PointAt({0, 1}), .IsOthers = true});
    System->OnEngineUpdate({});
    System->OnEngineUpdate({});
    TapAt({0, 1}, 0.5);
    EXPECT_EQ(Move(), "") << "nothing is selected any more";
}

}  // namespace
}  // namespace Tolvar::Eliminate
