#pragma once

#include <cstddef>
#include <vector>

namespace Orvale::UI {

/// Rows of any length, one behind the other, and where each of them begins. Places are doubles, so that the last of
/// many thousand rows lies as exactly as the first.
class RowPlaces {
public:
    void SetSpacing(double pSpacing);
    void Insert(int pIndex, int pCount, double pSize);
    void Remove(int pIndex, int pCount);
    void SetSize(int pIndex, double pSize);

    int Count() const { return static_cast<int>(mSizes.size()); }
    double Size(int pIndex) const { return mSizes[static_cast<size_t>(pIndex)]; }
    /// Also for Count(): where one more row would begin.
    double Start(int pIndex) const;
    double End(int pIndex) const { return Start(pIndex) + Size(pIndex); }
    double Length() const { return Count() > 0 ? End(Count() - 1) : 0; }
    /// The last row that begins at a place or before it; 0 before the first.
    int At(double pPlace) const;

private:
    double mSpacing = 0;
    std::vector<double> mSizes;
    // Computed as far as somebody asks, from the first row that has changed.
    mutable std::vector<double> mStarts = {0};
};

}  // namespace Orvale::UI
