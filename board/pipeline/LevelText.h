#pragma once

#include "board/pipeline/LevelData.pb.h"
#include "config/tables/Board.h"

#include <string>
#include <string_view>

namespace Tolvar::Eliminate {

/// A level's file from the text that people write. Its boards are drawn, a character for each grid:
///
///     {
///         "moves": 20,
///         "colors": 4,
///         "goals": ["woodbox1 6", "normal1 20"],
///         "legend": { "#": "woodbox2", "i": "any ice1", "v": "any exit" },
///         "board": [
///             ".**#**.",
///             "**iii**",
///             "***v***"
///         ]
///     }
///
/// A character is "." for a hole, "*" for a piece of any colour, "o" for a grid without a piece, "~" for one that
/// pieces pass unseen, or what the legend says: cells by their names in the Cell table, "any" for a piece of any
/// colour, "any(2)" for one that shares its colour with all of group 2, and "exit", "in(1)", "out(1)" (a portal),
/// "spawn", "spawn(table)" (new pieces enter here, out of a table of its own). Numbers after a cell are its parameters
/// or, for a big cell, its size: "puffer5(1)", "dolphin2(0,1)"; a blind also names what it collects:
/// "persiennes(2,3,normal1,12,1)". A big cell is drawn over all its grids.
///
/// New pieces enter at the top of each column. A "refill" table, ["normal1 10", "coin 1"], gives weights; cells without
/// one are a sequence that comes first. A board of more than 17 rows scrolls: 26 rows are seen by 9, from the top.
/// "boards" lists several that are played one after the other, each with its "goals" and its "board".
///
/// What the text leaves out is as in pBase; "moreMoves", which may be negative, counts from its moves, and a "mirrored"
/// one has its boards the other way round. Throws
/// Engine::DataError with the name and the place of what is wrong.
Files::LevelData ParseLevelText(std::string_view pText, const std::string& pName,
                                const ZelFramework::Scheme::CellScheme& pCells, std::string_view pBase = "{}");

}  // namespace Tolvar::Eliminate
