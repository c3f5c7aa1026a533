#pragma once

#include "board/model/components/All.h"
#include "board/pipeline/Boards.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "tools/ShippedLevels.h"

#include <gmock/gmock.h>

namespace Tolvar::Eliminate {

/// A board in play, drawn as text and read back as text. Places are counted from its lower left corner:
///
///     Draw({"11.",
///           "2-3"});
///     Swap({0, 0}, {1, 0});
///     Settle();
///     EXPECT_EQ(Read(), …);
///
/// "1" to "5" are normal pieces, "-" and "|" rockets, "f" a fly, "b" a bomb, "r" a rainbow, "o" an empty grid, "." a hole.
/// Other characters are told with Legend, in the words of level files; Read shows the uppermost cell that has one,
/// and "?" when none does.
/// Nothing enters from above unless Refill says what.
class BoardFixture : public testing::Test {
protected:
    using Rows = std::vector<std::string>;

    std::map<char, std::string> Legend = {{'1', "normal1"}, {'2', "normal2"}, {'3', "normal3"}, {'4', "normal4"},
                                          {'5', "normal5"}, {'-', "row"},     {'|', "col"},     {'f', "fly"},
                                          {'b', "bomb"},    {'r', "rainbow"}};
    std::string Goals = R"("normal1 99")";
    std::string Refill;

    void Draw(const Rows& pRows) {
        std::string text = R"({"moves": 99, "colors": 5, "goals": [)" + Goals + R"(], "legend": {)";
        const char* separator = "";
        for (const auto& [sign, cell] : Legend) {
            text += separator + ("\"" + std::string(1, sign)) + "\": \"" + cell + "\"";
            separator = ", ";
        }
        text += "}, ";
        if (!Refill.empty()) {
            text += "\"refill\": [" + Refill + "], ";
        }
        text += "\"board\": [";
        separator = "";
        for (const std::string& row : pRows) {
            text += separator + ("\"" + row) + "\"";
            separator = ", ";
        }
        LevelData level = LevelOf(text + "]}", "test");
        if (Refill.empty()) {
            for (BoardData& board : level.BoardDatas) {
                board.NewPoints.clear();
            }
        }
        Env = MakeBoard(ShippedSettings(), ShippedConfigs());
        BuildAsDesigned(*Env, level);
    }

    void Run(int pTicks) {
        for (int i = 0; i < pTicks; ++i) {
            Env->LogicUpdate();
        }
    }
    /// Until nothing happens any more. Returns the ticks that it took.
    int Settle() {
        constexpr int Longest = 1200;
        Env->FallDownApi->State = {.IsBoardStable = false};
        for (int tick = 1; tick <= Longest; ++tick) {
            Env->LogicUpdate();
            if (Env->FallDownApi->State.IsBoardStable) {
                return tick;
            }
        }
        ADD_FAILURE() << "the board never comes to rest:\n" << Read();
        return Longest;
    }

    /// The player's moves: one piece onto its neighbour, or a double tap.
    void Swap(GridPosition pFrom, GridPosition pTo) { Env->InputApi->ProcessOperation(PlaceOf(pFrom), pTo - pFrom); }
    void Tap(GridPosition pPlace) { Env->InputApi->ProcessOperation(PlaceOf(pPlace), GridPosition::Zero); }

    std::string Read() {
        std::string text;
        for (int row = Env->MaxValidRow; row >= Env->MinValidRow; --row) {
            for (int column = Env->MinValidCol; column <= Env->MaxValidCol; ++column) {
                text += Sign(Env->LogicApi->GetGrid({row, column}));
            }
            text += row > Env->MinValidRow ? "\n" : "";
        }
        return text;
    }

    GridPosition PlaceOf(GridPosition pPlace) const {
        return pPlace + GridPosition{Env->MinValidRow, Env->MinValidCol};
    }
    Entity& Grid(GridPosition pPlace) { return *Env->LogicApi->GetGrid(PlaceOf(pPlace)); }

    std::unique_ptr<EcsEnv> Env;

private:
    char Sign(const Entity* pGrid) const {
        if (!pGrid) {
            return '.';
        }
        bool isEmpty = true;
        for (const Entity* cell : LogicApi::CellsOf(*pGrid)) {
            isEmpty = isEmpty && !cell;
            for (const auto& [sign, name] : Legend) {
                if (cell && IsNamed(name, cell->Get<CellCfg>().Cfg->Name)) {
                    return sign;
                }
            }
        }
        return isEmpty ? 'o' : '?';
    }
    /// Among others, and with or without parameters.
    static bool IsNamed(const std::string& pText, std::string_view pCell) {
        std::istringstream words(pText);
        for (std::string word; words >> word;) {
            if (word.substr(0, word.find('(')) == pCell) {
                return true;
            }
        }
        return false;
    }
};

}  // namespace Tolvar::Eliminate
