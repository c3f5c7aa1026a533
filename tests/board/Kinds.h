#pragma once

#include "board/model/Vocabulary.h"
#include "framework/HRandom.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Tolvar::Eliminate {

/// An obstacle, or what goes with one, as level files call it. Each line of Kinds is played from its first moment to the
/// last one, and among all others.
struct Kind {
    /// What it covers: one big thing, or so many small ones beside each other.
    struct Area {
        int Columns = 1, Rows = 1;
        bool IsOne = false;
    };
    static constexpr Area Big(int pColumns, int pRows) { return {pColumns, pRows, true}; }

    std::string Name;
    std::string Cell;
    Area Size;
    int Hits = 1;  ///< until it is gone; a big one takes them in one of its grids, small ones each for itself
    std::string Goal = "normal1";
    std::string Middle = Cell;  ///< where that is another one
    int Wanted = 99;            ///< of the goal; what gives them away closes with the last one
    EliminateReason Reason = EliminateReason::Row;

    friend std::ostream& operator<<(std::ostream& pStream, const Kind& pKind) { return pStream << pKind.Cell; }
};

inline const std::vector<Kind> Kinds = {
    {"barrelbomb", "barrelbomb4", {}, 4, "barrelbomb1"},
    {"bird", "bird(2)", {3, 1}, 1, "bird", "bird(3)"},
    {"bottle", "bottle2", {}, 2, "bottle1"},
    {"bunny", "bunny(0,2)", {3, 1}, 1, "bunny", "bunny(0,3)"},
    {"cabinet", "cabinet10", Kind::Big(2, 2), 3, "cabinet9"},
    {"camera", "camera", {}, 3, "camera", "camera", 3},
    {"chain", "normal1 chain3", {2, 1}, 3, "chain1"},
    {"cloud", "normal1 cloud1(1,1)", {3, 1}, 1, "cloud1", "normal2 cloud1(2,1)"},
    {"coco", "coco2", {}, 2, "coco1"},
    {"coin", "coin", {}, 1, "coin"},
    {"crab", "crab4(1)", {3, 1}, 4, "crab1", "crab4"},
    {"divinghelmet", "divinghelmet", {}, 3, "divinghelmet"},
    {"dolphin", "dolphin3(0,1)", Kind::Big(2, 1), 3, "dolphin1"},
    {"footcloth", "row footcloth", {1, 2}, 1, "footcloth"},
    {"ice", "ice2", {3, 2}, 2, "ice1"},
    {"jelly", "normal1 jelly4(1)", {3, 2}, 4, "jelly1"},
    {"jellyfish", "jellyfish6(1234,1)", Kind::Big(3, 3), 6, "jellyfish6"},
    {"jewelry", "jewelry3", {}, 3, "jewelry"},
    {"lightbox", "lightbox8", Kind::Big(2, 2), 8, "lightbox8"},
    {"magicdove", "magicdove1", {}, 2, "magicdove1", "magicdove1", 2},
    {"mermaid", "ice1 mermaid(1,1)", Kind::Big(2, 1), 1, "mermaid"},
    {"mole", "mole3", {}, 3, "purplegrass1", "mole3", 3},
    {"nest", "nest4(1,1)", Kind::Big(2, 2), 4, "bird"},
    {"newcloud", "normal1 newcloud2", {3, 2}, 2, "newcloud1"},
    {"parterre", "parterre5", Kind::Big(2, 2), 5, "parterre5"},
    {"persiennes", "any persiennes(2,3,normal1,24,1)", Kind::Big(3, 2), 4, "persiennes",
     "any persiennes(2,3,normal1,24,1)", 99, EliminateReason::Test},
    {"popcorn", "popcorn2", {}, 2, "popcorn1"},
    {"popcornmachine", "popcornmachine3", {}, 3, "popcorn1"},
    {"puffer", "puffer5(1)", {2, 2}, 5, "puffer1"},
    {"punchstrengthtester", "punchstrengthtester4(0,1)", Kind::Big(3, 2), 4, "punchstrengthtester1"},
    {"purplegrass", "purplegrass2", {3, 2}, 2, "purplegrass1"},
    {"rocket", "rocket6(4321,1)", Kind::Big(2, 2), 6, "rocket4"},
    {"sandwich", "sandwich2", {}, 1, "sandwich1"},
    {"sharkcage", "sharkcage5", Kind::Big(2, 2), 5, "sharkcage5"},
    {"stamp", "stamp2", {2, 1}, 2, "stampalbum", "normal1 stampalbum(1)", 1},
    {"suitcase", "suitcase3", {}, 3, "jewelry"},
    {"sunflower", "sunflower4(2,1)", Kind::Big(4, 1), 2, "sunflower7"},
    {"sushi", "sushi2(1)", {3, 1}, 2, "sushi2"},
    {"tile", "tile2", {3, 2}, 2, "tile1"},
    {"tortoise", "tortoise", {}, 1, "tortoise"},
    {"walrus", "walrus4", {}, 4, "walrus1"},
    {"woodbox", "woodbox4", {}, 4, "woodbox1"},
    {"woodboxred", "woodboxred3", {}, 3, "woodboxred1"},
};

using ZelFramework::Utility::HRandom;

/// Picks pCount of all kinds and pOthers, none twice. Never carpets beside moles, whose sand needs a bare floor.
inline std::vector<Kind> SomeKinds(size_t pCount, HRandom& pChance, const std::vector<Kind>& pOthers = {}) {
    std::vector<Kind> kinds = Kinds;
    kinds.insert(kinds.end(), pOthers.begin(), pOthers.end());
    const char* missing = pChance.GetInt(0, 2) ? "footcloth" : "mole";
    std::erase_if(kinds, [&](const Kind& pKind) { return pKind.Name == missing; });
    pChance.Shuffle(kinds);
    kinds.resize(pCount);
    return kinds;
}

/// Draws a level with kinds at random places, and normal pieces around them.
class KindsLevel {
public:
    KindsLevel(int pRows, int pColumns)
        : mBoard(static_cast<size_t>(pRows), std::string(static_cast<size_t>(pColumns), '*')) {}

    std::set<std::string> Goals;  ///< of what lies there, but for those that are taken out

    /// False when it has met something else.
    bool Put(const Kind& pKind, HRandom& pChance) { return Put(pKind, pKind.Size, pChance); }
    /// Puts small ones, one by one, at so many places.
    void Scatter(const Kind& pKind, int pCount, HRandom& pChance) {
        if (pKind.Size.IsOne || pKind.Middle != pKind.Cell) {
            Put(pKind, pChance);
            return;
        }
        for (int i = 0; i < pCount; ++i) {
            Put(pKind, {}, pChance);
        }
    }

    /// pMore are further fields of the level.
    std::string Text(const std::string& pMore = "") const {
        std::string goals, legend, rows;
        for (const std::string& goal : Goals) {
            goals += (goals.empty() ? "\"" : ", \"") + goal + " 99\"";
        }
        for (const auto& [cell, sign] : mSigns) {
            legend += (legend.empty() ? "\"" : ", \"") + std::string(1, sign) + "\": \"" + cell + '"';
        }
        for (const std::string& row : mBoard) {
            rows += (rows.empty() ? "\"" : ", \"") + row + '"';
        }
        return R"({"moves": 99, "colors": 4, "goals": [)" + goals + R"(], "legend": {)" + legend + "}, " + pMore +
               R"("board": [)" + rows + "]}";
    }

private:
    bool Put(const Kind& pKind, const Kind::Area& pArea, HRandom& pChance) {
        const int top = pChance.GetInt(0, static_cast<int>(mBoard.size()) - pArea.Rows + 1);
        const int left = pChance.GetInt(0, static_cast<int>(mBoard[0].size()) - pArea.Columns + 1);
        std::vector<char*> places;
        for (int i = 0; i < pArea.Columns * pArea.Rows; ++i) {
            places.push_back(
                &mBoard[static_cast<size_t>(top + i / pArea.Columns)][static_cast<size_t>(left + i % pArea.Columns)]);
        }
        if (!std::ranges::all_of(places, [](const char* pPlace) { return *pPlace == '*'; })) {
            return false;
        }
        for (char* place : places) {
            *place = SignOf(pKind.Cell);
        }
        if (places.size() > 1) {
            *places[static_cast<size_t>(pArea.Rows / 2 * pArea.Columns + pArea.Columns / 2)] = SignOf(pKind.Middle);
        }
        Goals.insert(pKind.Goal);
        return true;
    }
    char SignOf(const std::string& pCell) {
        constexpr std::string_view Signs =
            "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnpqrstuvwxyz0123456789!#$%&()+-/:;<=>?@";
        if (!mSigns.contains(pCell)) {
            mSigns[pCell] = Signs.at(mSigns.size());
        }
        return mSigns[pCell];
    }

    std::vector<std::string> mBoard;
    std::map<std::string, char> mSigns;  // by the cells that they stand for
};

}  // namespace Tolvar::Eliminate
