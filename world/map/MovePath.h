#pragma once

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/vec3.hpp>

#include <algorithm>
#include <vector>

namespace Tolvar::Build {

/// A way along straight lines, on which equal shares are equally long.
class MovePath {
public:
    explicit MovePath(std::vector<glm::vec3> pPoints) : mPoints(std::move(pPoints)) {
        for (size_t i = 0; i < mPoints.size(); ++i) {
            mLengths.push_back(i == 0 ? 0 : mLengths.back() + glm::distance(mPoints[i - 1], mPoints[i]));
        }
    }

    float Length() const { return mLengths.empty() ? 0 : mLengths.back(); }
    /// The place at a share of the way, from 0 to 1; there must be a point.
    glm::vec3 At(float pShare) const {
        const float length = pShare * Length();
        const size_t next = static_cast<size_t>(std::ranges::upper_bound(mLengths, length) - mLengths.begin());
        if (next == 0 || next == mPoints.size()) {
            return next == 0 ? mPoints.front() : mPoints.back();
        }
        const float part = (length - mLengths[next - 1]) / (mLengths[next] - mLengths[next - 1]);
        return glm::mix(mPoints[next - 1], mPoints[next], part);
    }

private:
    std::vector<glm::vec3> mPoints;
    std::vector<float> mLengths;  // from the beginning to each point
};

}  // namespace Tolvar::Build
