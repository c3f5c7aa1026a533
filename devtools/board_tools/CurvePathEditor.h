#pragma once

#include "board/rules/CurvePaths.h"
#include "engine/scene/SceneObject.h"
#include "framework/scene/DeveloperTool.h"

#include <optional>

namespace Tolvar {

/// Shows the ways of the board's flights as points that can be drawn with the secondary mouse button, and flies on them
/// as the board does:
///
///     Tool CurvePathEditor CreateStartPoint             begins a new way at the pointer; then
///                          CreatePathPoint "1 2.5"      adds a point at a place, and CreateEndPoint the last
///     Tool CurvePathEditor RecoverCurveData 10000       shows the points of the way 10000
///     Tool CurvePathEditor TestCurveData 10000          flies on that way; without a number on the new way
///     Tool CurvePathEditor SimulateFly "10000 3 10010"  flies on way 10000, approach 3 and way 10010; with "… 2 5"
///                                                       to the grid 2 to the right and 5 up
///     Tool CurvePathEditor ForceRefreshCurveDatas 20    gives all ways 20 samples of speed, in this tool only
///     Tool CurvePathEditor SaveData                     logs the new way as a line for FlightCurves.json
class CurvePathEditor : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    float SelectedThreshold = 0.5f;  ///< how far from a point it can be taken, in the world
    bool SmoothVelocity = true;      ///< a new part of the way begins with the speed of the last one
    int CurveSampleCount = 8;        ///< samples of speed on a new way, 1 to 180
    Engine::Curve VS_Curve_Edit = Engine::Curve::Linear(0, 3, 1, 7);  ///< the speed on a new way, in grids a second
    std::string Template_StartPoint, Template_Point, Template_EndPoint, Template_Fly;
    // Start and target of SimulateFly, relative to the tool.
    HMath::HVector3 mStartPos, mTargetPos;

    std::vector<Operation> Operations() override;
    void Describe(Engine::Fields& pFields) override;
    void OnUpdate() override;

    enum PointType { StartPoint, PathPoint, EndPoint };
    /// Adds a point to the way that is being drawn. A way has one start and one end.
    void CreatePoint(PointType pType, const glm::vec3& pPlace) { CreatePoint(mEditCurvePath, pType, pPlace); }
    /// The new way through its present points. Throws when there are fewer than two.
    Eliminate::CurvePathData GetEditCurvePath() const;
    void RecoverCurveData(const Eliminate::CurvePathData& pData);
    void TestCurveData(const Eliminate::CurvePathData& pData);
    void SimulateFly(const Eliminate::CurvePathData& pFirst, const Eliminate::VSCurveData& pSecond,
                     const Eliminate::CurvePathData& pThird);
    /// Gives all ways pSampleCount samples of speed, in this tool only.
    void ForceRefreshCurveDatas(int pSampleCount);
    void ClearAll();

    /// True until the flight has arrived. It moves in steps of 1/60 s.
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

    Eliminate::CurvePathConfig Cfg;      // the board's ways, perhaps with another number of samples
    Eliminate::CurvePathData mTestPath;  // the new way as it was when its flight began
    std::optional<FlyData> mFlight;
    double mOwed = 0;  // seconds that the flight has not made yet
    Engine::Handle<Engine::SceneObject> mFly, mForceCurvePoint;
    CurvePath mEditCurvePath;
    std::vector<Engine::Handle<Engine::SceneObject>> mCurvePointLst;  // the points of all ways
};

}  // namespace Tolvar
