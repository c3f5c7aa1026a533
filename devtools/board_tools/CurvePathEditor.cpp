/*
 * Turns points placed in the scene into ways, and flies a marker along ways in steps of 1/60 s.
 * Operations ties the tool's commands to the methods, and PathOf finds ways in Cfg, a copy of the
 * board's. A new way passes through text: DescribeEditCurvePath writes it and GetEditCurvePath
 * reads it back. Begin sets up mFlight, and OnUpdate drives it: stage 1 follows the first way,
 * stage 2 goes straight, stage 3 follows the last way and stage 4 is arrival. mFlight points into
 * Cfg or mTestPath, so it must be dropped before either is replaced.
 */
#include "devtools/board_tools/CurvePathEditor.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/rules/Settings.h"
#include "devtools/tools/ToolCommand.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "framework/util/Format.h"
#include "level/EliminateModule.h"

#include <sstream>

using Engine::Input;
using Engine::ReadNumber;
using HMath::HInt;
using HMath::HVector3;

namespace Tolvar {

using namespace Eliminate;

namespace {

// The same length as the steps in OnUpdate; the two must be changed together, or flights run at
// the wrong speed.
const HInt DeltaTime(1.0f / 60);
// The share of the remaining distance that a step must cover for FlyHome to count as arrived.
const HInt THRESHOLD(0.999f);

// The width of a grid in the world. Without a board it is 1, so the tool also works outside a
// level.
HInt EliSize() {
    const EcsEnv* env = EcsController::MainEnv();
    return env && env->RuntimeEliLogicCfg ? env->RuntimeEliLogicCfg->EliSize : HInt(1.0f);
}

const CurvePathConfig& BoardCurves() {
    return EliminateModule::Instance().Settings->Curves;
}

/// A flight's way in the form that FlightCurves.json has.
struct Drawing {
    // In grids, relative to the first point.
    std::vector<std::array<float, 2>> points;
    std::vector<float> speed;
    // The drawing tool never changes this, so a new way always has this straight line.
    std::vector<std::array<float, 2>> height = {{0, 0}, {1, 1}};
    FIELDS(points, speed, height)
};

}  // namespace

void CurvePathEditor::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(SelectedThreshold, SmoothVelocity, CurveSampleCount, VS_Curve_Edit, Template_StartPoint, Template_Point,
                Template_EndPoint, Template_Fly);
}

std::vector<ZelFramework::DeveloperTool::Operation> CurvePathEditor::Operations() {
    const auto create = [this](PointType pType) {
        return [this, pType](const std::string& pPlace) {
            glm::vec3 place = GetClickPos();
            // Numbers in the text replace the pointer's place: "1 2.5" sets both, "1" sets x
            // alone, and an empty text leaves both. They are world coordinates, not grids.
            std::istringstream(pPlace) >> place.x >> place.y;
            CreatePoint(pType, place);
        };
    };
    return {{"CreateStartPoint", create(StartPoint)},
            {"CreatePathPoint", create(PathPoint)},
            {"CreateEndPoint", create(EndPoint)},
            {"RecoverCurveData", [this](const std::string& pKey) { RecoverCurveData(PathOf(pKey)); }},
            {"TestCurveData",
             [this](const std::string& pKey) {
                 if (pKey.empty()) {
                     // The running flight may point into mTestPath, so it goes first. The new way
                     // is kept in a member because the flight stores just its address.
                     mFlight.reset();
                     mTestPath = GetEditCurvePath();
                 }
                 TestCurveData(pKey.empty() ? mTestPath : PathOf(pKey));
             }},
            {"SimulateFly",
             [this](const std::string& pKeys) {
                 const std::vector<std::string> keys = Engine::Split(pKeys, ' ');
                 const auto second = keys.size() >= 3 ? ReadNumber<size_t>(keys[1]) : std::nullopt;
                 if (!second || *second >= Cfg.SecondCurveData.size()) {
                     throw std::invalid_argument("SimulateFly wants a way, an approach from 0 to 12, and a way");
                 }
                 // Without the two extra numbers the target of the previous call stays in force.
                 if (keys.size() == 5) {
                     const auto number = &Engine::RequireNumber<float>;
                     mTargetPos = HVector3(glm::vec3(number(keys[3]), number(keys[4]), 0)) * EliSize();
                 }
                 const CurvePathData &first = PathOf(keys[0]), &third = PathOf(keys[2]);
                 SimulateFly(first, Cfg.SecondCurveData[*second], third);
             }},
            {"ForceRefreshCurveDatas",
             [this](const std::string& pCount) {
                 ForceRefreshCurveDatas(ReadNumber<int>(pCount).value_or(CurveSampleCount));
             }},
            {"SaveData", [this] { Engine::Log::Info(DescribeEditCurvePath()); }},
            {"ClearAll", [this] { ClearAll(); }}};
}

// ---- Ways

const CurvePathData& CurvePathEditor::PathOf(const std::string& pKey) {
    // Copied once and then kept, so samples changed by ForceRefreshCurveDatas stay in use. The
    // returned reference holds until Cfg is replaced.
    if (Cfg.Datas.empty()) {
        Cfg = BoardCurves();
    }
    const auto found = Cfg.Datas.find(ReadNumber<int>(pKey).value_or(-1));
    if (found == Cfg.Datas.end()) {
        std::string known;
        for (const auto& [key, path] : Cfg.Datas) {
            known += " " + std::to_string(key);
        }
        throw std::invalid_argument("There is no way \"" + pKey + "\", but:" + known);
    }
    return found->second;
}

std::string CurvePathEditor::DescribeEditCurvePath() const {
    Drawing way;
    std::vector<Engine::Handle<Engine::SceneObject>> points = mEditCurvePath.Points;
    points.insert(points.begin(), mEditCurvePath.Start);
    points.push_back(mEditCurvePath.End);
    // Deleted points leave empty handles. If the start is gone, the next point left becomes the
    // origin of the way.
    std::erase_if(points, [](const auto& pPoint) { return !pPoint; });
    for (const auto& point : points) {
        // Division by the grid's width makes the way independent of the board's scale: with grids
        // of 0.5, a point 1 to the right of the first is written as 2.
        const glm::vec3 place = (point->Position() - points.front()->Position()) / EliSize().RawFloat();
        way.points.push_back({place.x, place.y});
    }
    // Clamped here too, because CurveSampleCount is a public field that can be set to anything.
    const int count = std::clamp(CurveSampleCount, 1, 180);
    for (int i = 0; i < count; ++i) {
        // The samples are spread evenly and include both ends: 8 of them lie at 0, 1/7 and so on
        // to 1, which on the default curve gives 3, 3.57 and so on to 7. A single sample is taken
        // at 0.
        way.speed.push_back(VS_Curve_Edit.Evaluate(static_cast<float>(i) / static_cast<float>(std::max(count - 1, 1))));
    }
    std::string text = Engine::DataFile::Of(way).Text();
    std::erase_if(text, [](unsigned char pLetter) { return std::isspace(pLetter); });  // all in one line, for the log
    return text;
}

CurvePathData CurvePathEditor::GetEditCurvePath() const {
    // Reads the very text that SaveData logs, so a test flight shows what would be saved.
    return Engine::DataFile(DescribeEditCurvePath(), "The new way").Root().As<CurvePathData>();
}

void CurvePathEditor::ForceRefreshCurveDatas(int pSampleCount) {
    // The flight points into Cfg, which is replaced below.
    mFlight.reset();
    CurveSampleCount = std::clamp(pSampleCount, 1, 180);
    // Starts from the board's samples again, so repeated calls do not resample what was already
    // resampled.
    Cfg = BoardCurves();
    const auto refresh = [this](VSCurveData& pCurve) {
        const std::vector<float> drawn = std::exchange(pCurve.VS_Curve_Value_Edit, {});
        // The distance between new samples, counted in old ones. From 3 samples to 5 it is 0.5, so
        // the fourth lies at 1.5, halfway between the second and the third. The ends keep their
        // values.
        const float step = static_cast<float>(drawn.size() - 1) / static_cast<float>(std::max(CurveSampleCount - 1, 1));
        for (int i = 0; i < CurveSampleCount; ++i) {
            const float at = static_cast<float>(i) * step;
            // Rounding could carry the last place past the end of the list; the limits keep both
            // neighbours inside.
            const size_t before = std::min(static_cast<size_t>(at), drawn.size() - 1);
            const size_t after = std::min(before + 1, drawn.size() - 1);
            pCurve.VS_Curve_Value_Edit.push_back(
                std::lerp(drawn[before], drawn[after], at - static_cast<float>(before)));
        }
        pCurve.Init(CurveSampleCount, true);
    };
    for (auto& [key, path] : Cfg.Datas) {
        refresh(path);
    }
    for (auto* curves : {&Cfg.SecondCurveData, &Cfg.SecondCurveData_1, &Cfg.RocketCurveData}) {
        std::ranges::for_each(*curves, refresh);
    }
}

// ---- Points

/// Makes an object from a template, or an invisible one when there is no template.
Engine::SceneObject* CurvePathEditor::Make(const std::string& pTemplate, const glm::vec3& pPosition) const {
    Engine::SceneObject* object = pTemplate.empty() ? nullptr : Engine::Templates::Instantiate(pTemplate, &Owner());
    object = object ? object : Engine::SceneObject::Create("unseen", &Owner());
    object->SetPosition(pPosition);
    return object;
}

/// Those in the middle fade towards the end.
void CurvePathEditor::CreatePoint(CurvePath& pPath, PointType pType, const glm::vec3& pPlace) {
    const std::string& look = pType == StartPoint ? Template_StartPoint
                              : pType == EndPoint ? Template_EndPoint
                                                  : Template_Point;
    Engine::SceneObject* point = Make(look, pPlace);
    // This list holds the points of shown and new ways alike, which lets the mouse and ClearAll
    // reach them all.
    mCurvePointLst.push_back(point);
    if (pType != PathPoint) {
        auto& end = pType == StartPoint ? pPath.Start : pPath.End;
        // A second start or end replaces the first. The old object's handle stays in
        // mCurvePointLst but is empty, and FindPoint and ClearAll pass over it.
        if (end) {
            end->DestroyNow();
        }
        end = point;
        return;
    }
    // Deleted points go first, so that they neither count in the fading nor get dereferenced
    // there.
    std::erase_if(pPath.Points, [](const auto& pOther) { return !pOther; });
    pPath.Points.push_back(point);
    const size_t count = pPath.Points.size();
    for (size_t i = 0; i < count; ++i) {
        if (auto* sprite = pPath.Points[i]->Get<Engine::SpriteRenderer>()) {
            // From 1 down to 0.35: three points get 1, 0.675 and 0.35, and a single one stays at
            // 1.
            sprite->Color.a = 1 - 0.65f * static_cast<float>(i) / static_cast<float>(std::max<size_t>(count - 1, 1));
        }
    }
}

// The points go into a way of their own, not into mEditCurvePath. They can be dragged and deleted,
// but that changes neither the new way nor the stored data.
void CurvePathEditor::RecoverCurveData(const CurvePathData& pData) {
    CurvePath path;
    const size_t last = pData.PathPointLst.size() - 1;
    for (size_t i = 0; i <= last; ++i) {
        CreatePoint(path,
                    i == 0      ? StartPoint
                    : i == last ? EndPoint
                                : PathPoint,
                    Owner().Position() + (pData.PathPointLst[i] * EliSize()).ConvertViewVector3());
    }
}

glm::vec3 CurvePathEditor::GetClickPos() const {
    const Engine::Camera* camera = Engine::Camera::Main();
    glm::vec3 place = camera ? camera->ScreenToWorld(glm::vec3(Input::Pointer(), 0)) : glm::vec3(0);
    // Puts the place in the tool's plane, so that depth does not add to the distances in
    // FindPoint.
    place.z = Owner().Position().z;
    return place;
}

Engine::SceneObject* CurvePathEditor::FindPoint(const glm::vec3& pClick) const {
    Engine::SceneObject* nearest = nullptr;
    float distance = SelectedThreshold;
    for (const auto& point : mCurvePointLst) {
        // An empty handle is given a distance beyond the best so far, so it is never chosen.
        const float own = point ? glm::distance(point->Position(), pClick) : distance + 1;
        // The second condition accepts a point that lies exactly at SelectedThreshold. Among
        // equally near points the first one wins.
        if (own < distance || (own == distance && !nearest)) {
            nearest = point;
            distance = own;
        }
    }
    return nearest;
}

void CurvePathEditor::Process_DragPoint() {
    if (mCurvePointLst.empty()) {
        return;
    }
    const glm::vec3 click = GetClickPos();
    if (Input::ButtonDown(1)) {
        mForceCurvePoint = FindPoint(click);
    }
    // The point is held from press to release and follows the pointer meanwhile.
    if (mForceCurvePoint) {
        mForceCurvePoint->SetPosition(click);
    }
    if (mForceCurvePoint && Input::KeyDown(Engine::Key::Delete)) {
        // Removed before it is destroyed, while the handle still gives the object to compare with.
        // Its way keeps an empty handle, which is sorted out when the way is next used.
        std::erase_if(mCurvePointLst, [&](const auto& pPoint) { return pPoint.Get() == mForceCurvePoint.Get(); });
        mForceCurvePoint->DestroyNow();
    }
    if (Input::ButtonUp(1)) {
        mForceCurvePoint = nullptr;
    }
}

void CurvePathEditor::ClearAll() {
    // The marker joins the list so that the loop destroys it as well. Its handle is then empty,
    // and the next Begin makes a new one.
    mCurvePointLst.push_back(mFly);
    for (const auto& object : std::exchange(mCurvePointLst, {})) {
        if (object) {
            object->DestroyNow();
        }
    }
    mFlight.reset();
}

// ---- Flights

void CurvePathEditor::TestCurveData(const CurvePathData& pData) {
    // The flight keeps the address of pData, so the way must outlive it; the command passes one
    // from Cfg or mTestPath.
    Begin({.First = &pData, .StartPos = HVector3(Owner().Position())});
}

void CurvePathEditor::SimulateFly(const CurvePathData& pFirst, const VSCurveData& pSecond,
                                  const CurvePathData& pThird) {
    Begin(
        {.First = &pFirst, .Second = &pSecond, .Third = &pThird, .StartPos = HVector3(Owner().Position()) + mStartPos});
}

/// Of a flight with three parts it tells which one.
void CurvePathEditor::Tell(const char* pWhat, HInt pValue) const {
    const std::string part = mFlight->Second ? ZelFramework::Format("(stage{0}) ", mFlight->Stage) : "";
    Engine::Log::Warning(part + ZelFramework::Format(pWhat, pValue.ToString(), mFlight->Stage));
}

// Replaces a flight that is still under way. The marker of an earlier flight is used again and is
// moved by the first step.
void CurvePathEditor::Begin(const FlyData& pFlight) {
    mFlight = pFlight;
    mFlight->TotalDis = pFlight.First->GetTotalDistance();
    mFlight->Position = pFlight.StartPos;
    mOwed = 0;
    if (mFly) {
        return;
    }
    mFly = Make(Template_Fly, mFlight->Position.ConvertViewVector3());
    LiftAboveBoard(*mFly);
    if (auto* skeleton = mFly->GetInChildren<Engine::Skeleton>()) {
        skeleton->Play("fly_idle", true);
    }
}

void CurvePathEditor::OnUpdate() {
    Process_DragPoint();
    mOwed = IsFlying() ? mOwed + static_cast<double>(Engine::Clock::DeltaTime()) : 0;
    // A frame of 0.05 s makes three steps, and one of 0.04 s makes two and leaves about 0.007 s
    // for the next. The small tolerance keeps rounding from delaying a step that is due. Arrival
    // ends the loop early.
    for (; IsFlying() && mOwed >= 1.0 / 60 - 1e-6; mOwed -= 1.0 / 60) {
        Process_Fly();
    }
}

void CurvePathEditor::Process_Fly() {
    mFlight->Stage == 2 ? FlyHome() : FlyOn(mFlight->Stage == 1 ? *mFlight->First : *mFlight->Third);
    if (mFly) {
        mFly->SetPosition(mFlight->Position.ConvertViewVector3());
    }
}

/// Along a way that is drawn: the first, which ends anywhere, or the last, which ends on the target.
void CurvePathEditor::FlyOn(const CurvePathData& pPath) {
    FlyData& fly = *mFlight;
    const HInt share = fly.CurDis / fly.TotalDis;
    // The offset is 0 on the first way and stays the same along a whole part. If the last part
    // ended at 7 and this one begins at 3, it is 4, and a sample of 5 is flown at 9.
    const HInt speed = pPath.Evaluate(share) + fly.VelocityOffset * (SmoothVelocity ? 1 : 0);
    if (share.RawFloat() <= 0.0001f) {
        Tell("起始速度：{0}", speed);
    }
    // On drawn ways distances are in grids; EliSize comes in when the position is worked out.
    fly.CurDis += speed * DeltaTime;
    const std::vector<HInt>& ends = pPath.DistanceLst;
    // DistanceLst holds the distance from the start to the end of each segment. With ends at 2 and
    // 5, a distance of 3 lies in the second segment, a third of the way along. One step may pass
    // several segments, but the last is never left.
    while (fly.PointIndex + 1 < ends.size() && fly.CurDis >= ends[fly.PointIndex]) {
        ++fly.PointIndex;
    }
    const size_t part = fly.PointIndex;
    const HInt before = part == 0 ? HInt(0) : ends[part - 1];
    const HInt within = (fly.CurDis - before) / (ends[part] - before);
    fly.Position =
        HVector3::Lerp(pPath.PathPointLst[part], pPath.PathPointLst[part + 1], within) * EliSize() + fly.StartPos;
    if (fly.CurDis < ends.back()) {
        return;
    }
    Tell(fly.Second ? "到达目标点{1}，此时速度：{0}" : "到达目标点，此时速度：{0}", speed);
    if (fly.CurDis > ends.back()) {
        Tell("多飞行：{0}", fly.CurDis - ends.back());
    }
    if (fly.Stage == 3 || !fly.Second) {
        fly.Stage = 4;
        return;
    }
    fly.Stage = 2;
    fly.VelocityOffset = speed - fly.Second->Evaluate(0);
    fly.StartPos = fly.Position;
    // Moves the target back by the last way's end, so that this way finishes on it. With the tool
    // at the origin, grids of 1, a target of (2, 5) and a way ending at (1, 1), the aim is (1, 4).
    fly.Aim = HVector3(Owner().Position()) + mTargetPos - fly.Third->PathPointLst.back() * EliSize();
    // From here the distance is in world lengths, unlike on the drawn ways.
    fly.TotalDis = HVector3::Distance(fly.Position, fly.Aim);
    fly.CurDis = 0;
}

/// Straight to where the last way begins.
void CurvePathEditor::FlyHome() {
    FlyData& fly = *mFlight;
    const HInt left = fly.TotalDis - fly.CurDis;
    // The approach has no length when the first way already ends at the aim; the share is then 0
    // instead of a division by zero.
    const HInt share = fly.TotalDis == 0 ? HInt(0) : fly.CurDis / fly.TotalDis;
    const HInt speed = fly.Second->Evaluate(share) + fly.VelocityOffset * (SmoothVelocity ? 1 : 0);
    if (share.RawFloat() <= 0.0001f) {
        Tell("起始速度：{0}", speed);
    }
    // The speed is in grids a second, so EliSize turns the step into world lengths like TotalDis.
    const HInt step = speed * DeltaTime * EliSize();
    // A share of what is left, because the Lerp starts from the present position. At a steady step
    // of 0.5 with 2 left it is 1/4, then with 1.5 left 1/3. With nothing left it is 1, which
    // arrives at once.
    const HInt part = left <= 0 ? HInt(1) : step / left;
    fly.Position = HVector3::Lerp(fly.Position, fly.Aim, part);
    fly.CurDis += step;
    if (part < THRESHOLD) {
        return;
    }
    Tell("到达目标点{1}，此时速度：{0}", speed);
    fly.Stage = 3;
    // The first way left the index on its last segment; the last way has to begin at its own first
    // one.
    fly.PointIndex = 0;
    fly.VelocityOffset = speed - fly.Third->Evaluate(0);
    fly.StartPos = fly.Position;
    // Back to grids, as FlyOn expects.
    fly.TotalDis = fly.Third->GetTotalDistance();
    fly.CurDis = 0;
}

}  // namespace Tolvar
