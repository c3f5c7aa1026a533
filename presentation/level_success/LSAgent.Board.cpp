/*
 * Readies the board for the bonus: it sets the number of colours, sends the weights for the DDA
 * and replaces the pieces. The weights depend on the colour count and, if so configured, on the
 * remaining steps. For the new board, colours are first worked out on a map apart from the
 * entities and only then made into cells.
 */
#include "presentation/level_success/LSAgent.h"
#include "board/model/components/Props.h"
#include "board/pipeline/ColorMap.h"
#include "board/pipeline/LogicDataCreator.h"
#include "board/rules/DDAApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/LogicApi.h"
#include "framework/logging/HLog.h"

#include <cmath>

namespace Tolvar::LevelSuccess {

using namespace Eliminate;

namespace {

Vector4Int ToRatio(const std::array<int, 4>& pRatio) {
    return {pRatio[0], pRatio[1], pRatio[2], pRatio[3]};
}

}  // namespace

/// Fewer colours bring longer cascades.
void LSAgent::HandleColorCount() {
    if (Config.EnableChangeCellColorOnBonusTime && Env().CurLevelData->ColorCount != Config.ColorCount) {
        Env().GenerateApi->SetColorCount(Config.ColorCount);
    }
}

void LSAgent::HandleDDA() {
    // Leaves the DDA as it is; nothing here switches it off.
    if (!Config.UseDDA) {
        return;
    }
    std::array<int, 4> ratio = Config.DDARatio_For4Colors;
    if (Env().CurLevelData->ColorCount <= 3) {
        ratio = Config.DDARatio_For3Colors;
    } else if (Config.EnableDynamicDDARatioFor4Colors) {
        const int low = Config.DynamicDDARatio_For4Colors_MinRemainStep;
        const int high = Config.DynamicDDARatio_For4Colors_MaxRemainStep;
        const int steps = Env().LogicApi->GetRemainStep();
        // The two outer cases also guard the division: it is reached only with low < steps < high,
        // so the divisor is above 0 even if the settings are equal or swapped.
        const float share = steps <= low    ? 0
                            : steps >= high ? 1
                                            : static_cast<float>(steps - low) / static_cast<float>(high - low);
        // From here on whole numbers, in ten-thousandths. With low 5, high 15 and 10 steps left,
        // the share is 0.5 and t is 5000; a weight going from 20 to 40 becomes 20 + 20 * 5000 /
        // 10000 = 30.
        const int t = static_cast<int>(std::nearbyint(share * 10'000));
        for (size_t i = 0; i < ratio.size(); ++i) {
            const int from = Config.DynamicDDARatio_For4Colors_Min[i];
            ratio[i] = from + (Config.DynamicDDARatio_For4Colors_Max[i] - from) * t / 10'000;
        }
    }
    Env().DDAApi->SetDDA(true, ToRatio(ratio));
}

/// Fills the board anew: normal pieces without a match, the same for each play of a level.
void LSAgent::CreateBoard() {
    EcsEnv& env = Env();
    LogicDataCreator::ClearBoard(env);
    // Seeded once before all tries and not again between them, so that a further try can draw
    // other numbers while the whole series stays repeatable.
    env.EliminateRand = EliminateRand(env.CurLevelData->RandSeed);
    std::vector<int> colors;
    for (const CreateCellDataItem& item : env.CurLevelData->CreateCellDatas) {
        if (KindOf(item.CellId) == CellType::Normal) {
            // A colour that is listed several times is kept as often.
            colors.push_back(static_cast<int>(ColorOf(item.CellId)));
        }
    }
    const Board& board = env.LogicApi->GetBoard();
    ColorMap map(board.Rows, board.Columns);
    constexpr int MostTries = 129;
    int tries = 0;
    bool succeeded = false;
    // Ends with the first success or after 129 tries; the board is filled in both cases.
    while (!succeeded && tries < MostTries) {
        ++tries;
        env.LogicApi->EachGrid([&](Entity& pGrid) {
            const GridPosition place = pGrid.Get<GridPos>().Value;
            // Marks each grid as open again, so no colour from a failed try is carried over.
            map.At(place.Row, place.Column) = ColorMap::Random;
        });
        succeeded = map.TrySetColorMap(env.CurLevelData->ColorCount, colors, env.EliminateRand, true);
    }
    env.LogicApi->EachGrid([&](Entity& pGrid) {
        const GridPosition place = pGrid.Get<GridPos>().Value;
        const int color = map.At(place.Row, place.Column);
        // A grid still open after the last try gets colour 1, because the mark itself is no colour
        // for a cell.
        const int shown = color == ColorMap::Random ? 1 : color;
        pGrid.Replace<Mid>({env.LogicApi->CreateCell(CellType::Normal, static_cast<ColorType>(shown), 1, place, 0)});
    });
    env.ExecuteTick();  // gives them their views
    ZelFramework::HLog::Debug("[Bonus Time] CreateBoard: {0}, tryCount: {1}", succeeded, tries);
}

}  // namespace Tolvar::LevelSuccess
