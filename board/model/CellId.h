#pragma once

#include "board/model/Vocabulary.h"

namespace Tolvar::Eliminate {

/// What a cell's number says, which tables, level files and goals use: 1,000,000 + 10,000 * kind + 100 * colour + hit
/// points.
struct CellKind {
    CellType Type;
    ColorType Color;
    int Hp;
};
constexpr int CellIdOf(CellType pType, ColorType pColor = ColorType::None, int pHp = 1) {
    return 1'000'000 + static_cast<int>(pType) * 10'000 + static_cast<int>(pColor) * 100 + pHp;
}
constexpr CellKind SplitCellId(int pCellId) {
    const int rest = pCellId - 1'000'000;
    return {static_cast<CellType>(rest / 10'000), static_cast<ColorType>(rest % 10'000 / 100), rest % 100};
}
/// None for the 0 that stands where there is no cell.
constexpr CellType KindOf(int pCellId) {
    return pCellId > 0 ? SplitCellId(pCellId).Type : CellType::None;
}
constexpr ColorType ColorOf(int pCellId) {
    return SplitCellId(pCellId).Color;
}
/// A cell's kind and colour as one number, without its hit points.
constexpr int ElementOf(int pCellId) {
    return pCellId / 100;
}

/// Two small numbers that a cell carries in one: digits of their own, or two each when one needs more.
struct CellParts {
    int Dir;  ///< the low part
    int Cnt;  ///< the high part
};
constexpr int PackageParams(int pDir, int pCnt) {
    return pDir + (pDir <= 9 && pCnt <= 9 ? 10 : 100) * pCnt;
}
constexpr CellParts UnpackageParams(int pValue, int pSplit = 100) {
    return pValue < pSplit ? CellParts{pValue % 10, pValue / 10} : CellParts{pValue % 100, pValue / 100};
}

}  // namespace Tolvar::Eliminate
