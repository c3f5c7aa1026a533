/*
 * Turns drawn flight settings into values that flights look up: speeds by sample, and points with
 * their running distance. Each Describe reads its fields, checks them and converts them. A
 * VSCurveData has to go through Init before Evaluate can answer.
 */
#include "board/rules/CurvePaths.h"

#include "engine/core/ReadNumber.h"

#include <algorithm>
#include <cmath>
#include <utility>

using HMath::HInt;
using HMath::HVector3;

namespace Tolvar::Eliminate {

void VSCurveData::Init(int pSampleCount, bool pForce) {
    // The first call sets the flag, so later ones keep the samples as they are unless forced.
    // Describe forces it, as the speeds have just been read.
    if (std::exchange(mHasInit, true) && !pForce) {
        return;
    }
    VS_Curve_SampleCount = pSampleCount == 0 ? 30 : pSampleCount;
    VS_Curve_Value.clear();
    for (const float speed : VS_Curve_Value_Edit) {
        VS_Curve_Value.emplace_back(speed);
    }
}

HInt VSCurveData::Evaluate(HInt pShare) const {
    // Picks a sample without blending: with 30 samples a share of 0.5 gives 14.5 and so sample 14,
    // and a share of 1 gives 29, the last.
    const float sample = static_cast<float>(VS_Curve_SampleCount - 1) * pShare.RawFloat();
    return Evaluate(static_cast<int>(std::floor(sample)));
}

HInt VSCurveData::Evaluate(int pSample) const {
    if (pSample < 0) {
        throw std::out_of_range("A flight is before its start");
    }
    return VS_Curve_Value.at(std::min(static_cast<size_t>(pSample), VS_Curve_Value.size() - 1));
}

void VSCurveData::Describe(Engine::Fields& pFields) {
    pFields("speed", VS_Curve_Value_Edit);
    pFields("samples", VS_Curve_SampleCount);
    pFields.Check(VS_Curve_SampleCount >= 0, "has fewer than no samples");
    Init(VS_Curve_SampleCount == 0 ? static_cast<int>(VS_Curve_Value_Edit.size()) : VS_Curve_SampleCount, true);
    // min needs at least one element, so the test for emptiness has to come first.
    pFields.Check(!VS_Curve_Value.empty() && std::ranges::min(VS_Curve_Value) > 0, "needs speeds above 0");
}

void CurvePathData::Describe(Engine::Fields& pFields) {
    VSCurveData::Describe(pFields);
    std::vector<std::vector<float>> points;
    LIST_FIELDS(points);
    pFields("height", HS_Curve);
    pFields.Check(points.size() >= 2, "needs at least two points");
    for (const std::vector<float>& point : points) {
        pFields.Check(point.size() == 2, "has a point that is not [x, y]");
        PathPointLst.emplace_back(HInt(point[0]), HInt(point[1]), 0);
    }
    HInt length;
    for (size_t i = 1; i < PathPointLst.size(); ++i) {
        const HInt segment = HVector3::Distance(PathPointLst[i - 1], PathPointLst[i]);
        pFields.Check(segment > 0, "has two points in one place");
        // Stores the running total: segments of 3 and 4 give 3 and 7, and GetTotalDistance reads
        // the last.
        DistanceLst.push_back(length += segment);
    }
}

void CurvePathConfig::Describe(Engine::Fields& pFields) {
    std::map<std::string, CurvePathData> paths;
    LIST_FIELDS(paths);
    for (auto& [key, path] : paths) {
        const auto number = Engine::ReadNumber<int>(key);
        pFields.Check(number.has_value(), "has a path that is not named by a number");
        Datas[number.value_or(0)] = std::move(path);
    }
    pFields("approach", SecondCurveData);
    pFields("approachCombined", SecondCurveData_1);
    pFields("rocket", RocketCurveData);
}

}  // namespace Tolvar::Eliminate
