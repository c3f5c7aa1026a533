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
    std::vector<float> VS_Curve_Value_Edit;  ///< the samples as they are drawn
    int VS_Curve_SampleCount = 0;            ///< how many of them the whole way has; the last one counts for those missing

    /// Makes the drawn samples ready for flights, once unless pForce. 0 stands for 30.
    void Init(int pSampleCount, bool pForce);
    /// The speed at a share of the way, 0 to 1.
    HMath::HInt Evaluate(HMath::HInt pShare) const;
    /// The speed of a sample, or of the last one behind it.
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
