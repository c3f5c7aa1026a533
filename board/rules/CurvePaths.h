#pragma once

#include "engine/core/Curve.h"
#include "engine/core/Data.h"
#include "framework/HVector3.h"

#include <array>
#include <map>
#include <vector>

namespace Tolvar::Eliminate {

/// A speed over the way of a flight, in grids a second: drawn as samples, so that every machine flies alike.
class VSCurveData {
public:
    std::vector<float> VS_Curve_Value_Edit;  ///< the speeds as they are drawn, one for each sample
    int VS_Curve_SampleCount = 0;            ///< samples on the whole way; the last speed stands for missing ones

    /// Converts the drawn speeds for flights. Does so only once, unless pForce. A pSampleCount of 0 means 30.
    void Init(int pSampleCount, bool pForce);
    /// The speed at a share of the way, 0 to 1.
    HMath::HInt Evaluate(HMath::HInt pShare) const;
    /// The speed of a sample. After the last sample the speed stays the same.
    HMath::HInt Evaluate(int pSample) const;

    void Describe(Engine::Fields& pFields);

private:
    std::vector<HMath::HInt> VS_Curve_Value;
    bool mHasInit = false;
};

/// The way of a flight, from its start, in grids, with the speed on it.
class CurvePathData : public VSCurveData {
public:
    std::vector<HMath::HVector3> PathPointLst;
    std::vector<HMath::HInt> DistanceLst;  ///< the length up to the end of each segment
    Engine::Curve HS_Curve;                ///< height over the way, 0 to 1, for the eye only

    HMath::HInt GetTotalDistance() const { return DistanceLst.back(); }

    void Describe(Engine::Fields& pFields);
};

/// All flights of special pieces.
struct CurvePathConfig {
    std::map<int, CurvePathData> Datas;
    /// Second parts of paths, by how far the target is; combined flies have their own.
    std::array<VSCurveData, 13> SecondCurveData, SecondCurveData_1, RocketCurveData;

    void Describe(Engine::Fields& pFields);
};

}  // namespace Tolvar::Eliminate
