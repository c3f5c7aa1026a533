#pragma once

#include "board/rules/CurvePaths.h"
#include "engine/scene/SceneObject.h"
#include "framework/scene/DeveloperTool.h"

#include <optional>

namespace Tolvar {

/// Shows the ways of the board's flights as points that can be drawn with the secondary mouse button, and flies on them
/// as the board does:
///
///     Tool CurvePathEditor CreateStartPoint             the first point of a new way, at the pointer; then
///                          CreatePathPoint "1 2.5"      one after it, at a place, and CreateEndPoint
///     Tool CurvePathEditor RecoverCurveData 10000       the points of one that there is
///     Tool CurvePathEditor TestCurveData 10000          a flight on it alone; without a number on the new way
///     Tool CurvePathEditor SimulateFly "10000 3 10010"  that way, the third approach, and the last way; with "… 2 5"
///                                                       to a grid 2 to the right and 5 up
///     Tool CurvePathEditor ForceRefreshCurveDatas 20    all speeds with 20 samples, for flights of this tool
///     Tool CurvePathEditor SaveData                     tells the new way as FlightCurves.json has them
class CurvePathEditor : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    float SelectedThreshold = 0.5f;  ///< how far from a point it can be taken, in the world
    bool SmoothVelocity = true;      ///< a new part of the way begins with the speed of the last one
    int CurveSampleCount = 8;        ///< of the speed on a new way, 1 to 180
    Engine::Curve VS_Curve_Edit = Engine::Curve::Linear(0, 3, 1, 7);  ///< that speed, in grids a second
    std::string Template_StartPoint, Template_Point, Template_EndPoint, Template_Fly;
    // Ends of the flight with three parts, from where the tool stands.
    HMath::HVector3 mStartPos, mTargetPos;

    std::vector<Operation> Operations() override;
    void Describe(Engine::Fields& pFields) override;
    void OnUpdate() override;

    enum PointType { StartPoint, PathPoint, EndPoint };
    /// Adds a point to the way that is being drawn. A way has one start and one end.
    void CreatePoint(PointType pType, const glm::vec3& pPlace) { CreatePoint(mEditCurvePath, pType, pPlace); }
    /// The new way, as its points lie now. Throws when it has fewer than two.
    Eliminate::CurvePathData GetEditCurvePath() const;
    void RecoverCurveData(const Eliminate::CurvePathData& pData);
    void TestCurveData(const Eliminate::CurvePathData& pData);
    void SimulateFly(const Eliminate::CurvePathData& pFirst, const Eliminate::VSCurveData& pSecond,
                     const Eliminate::CurvePathData& pThird);
    /// Draws all speeds anew, with so many samples.
    void ForceRefreshCurveDatas(int pSampleCount);
    void ClearAll();

    /// Steps of 1/60 s until it has arrived.
    bool IsFlying() const { return mFlight && mFlight->Stage < 4; }
    const HMath::HVector3& FlyPosition() const { return mFlight->Position; }

private:
    struct FlyData {
        const Eliminate::CurvePathData* First;
        const Eliminate::VSCurveData* Second = nullptr;  ///< null when only the first way is flown
        const Eliminate::CurvePathData* Third = nullptr;
        int Stage = 1;          ///< 4 when it has arrived
        size_t PointIndex = 0;  ///< the segment of the way
        HMath::HInt TotalDis, CurDis, VelocityOffset;
        HMath::HVector3 StartPos, Aim, Position;
    };
    /// A way, as points on the screen.
    struct CurvePath {
        Engine::Handle<Engine::SceneObject> Start, End;
        std::vector<Engine::Handle<Engine::SceneObject>> Points;  ///< between them
    };
    void CreatePoint(CurvePath& pPath, PointType pType, const glm::vec3& pPlace);
    std::string DescribeEditCurvePath() const;
    const Eliminate::CurvePathData& PathOf(const std::string& pKey);
    glm::vec3 GetClickPos() const;

    void Begin(const FlyData& pFlight);
    void Process_Fly();
    void FlyOn(const Eliminate::CurvePathData& pPath);
    void FlyHome();
    void Process_DragPoint();
    Engine::SceneObject* FindPoint(const glm::vec3& pClick) const;
    Engine::SceneObject* Make(const std::string& pTemplate, const glm::vec3& pPosition) const;
    void Tell(const char* pWhat, HMath::HInt pValue) const;

    Eliminate::CurvePathConfig Cfg;      // as the board has them, or with other samples
    Eliminate::CurvePathData mTestPath;  // the new way, while it is flown on
    std::optional<FlyData> mFlight;
    double mOwed = 0;  // seconds that the flight has not made yet
    Engine::Handle<Engine::SceneObject> mFly, mForceCurvePoint;
    CurvePath mEditCurvePath;
    std::vector<Engine::Handle<Engine::SceneObject>> mCurvePointLst;  // of all ways
};

}  // namespace Tolvar
