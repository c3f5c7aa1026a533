/*
 * Keeps the sizes of rows and a list of their starts that is filled in on demand: each change cuts
 * the list back, and Start and At extend it from the last start still known.
 */
#include "widgets/lists/RowPlaces.h"

#include <algorithm>

namespace Orvale::UI {
namespace {

/// Where a row begins does not depend on its own size.
void Forget(std::vector<double>& pStarts, int pIndex) {
    pStarts.resize(std::min(pStarts.size(), static_cast<size_t>(pIndex) + 1));
}

}  // namespace

void RowPlaces::SetSpacing(double pSpacing) {
    mSpacing = pSpacing;
    Forget(mStarts, 0);
}

void RowPlaces::Insert(int pIndex, int pCount, double pSize) {
    mSizes.insert(mSizes.begin() + pIndex, static_cast<size_t>(pCount), pSize);
    Forget(mStarts, pIndex);
}

void RowPlaces::Remove(int pIndex, int pCount) {
    mSizes.erase(mSizes.begin() + pIndex, mSizes.begin() + pIndex + pCount);
    Forget(mStarts, pIndex);
}

void RowPlaces::SetSize(int pIndex, double pSize) {
    mSizes[static_cast<size_t>(pIndex)] = pSize;
    Forget(mStarts, pIndex);
}

double RowPlaces::Start(int pIndex) const {
    const auto index = static_cast<size_t>(pIndex);
    while (mStarts.size() <= index) {
        mStarts.push_back(mStarts.back() + mSizes[mStarts.size() - 1] + mSpacing);
    }
    return mStarts[index];
}

int RowPlaces::At(double pPlace) const {
    Start(Count());
    // The last entry is the end of all rows, not a row, so it is left out: for sizes 10 and 10 the
    // starts are 0, 10 and 20, and place 25 gives row 1.
    const auto after = std::upper_bound(mStarts.begin(), mStarts.end() - 1, pPlace);
    return std::max(0, static_cast<int>(after - mStarts.begin()) - 1);
}

}  // namespace Orvale::UI
