#include "devtools/board_tools/CurvePathEditor.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/rules/Settings.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "framework/util/Format.h"
#include "level/EliminateModule.h"

#include <sstream>

using Engine::Input;
using HMath::HInt;
using HMath::HVector3;

namespace Tolvar {

using namespace Eliminate;

namespace {

const HInt DeltaTime(1.0f / 60);
const HInt THRESHOLD(0.999f);

HInt EliSize() {
    const EcsEnv* env = EcsController::MainEnv();
    return env && env->RuntimeEliLogicCfg ? env->RuntimeEliLogicCfg->EliSize : HInt(1.0f);
}

const CurvePathData& PathOf(int pKey) {
    return EliminateModule::Instance().Settings->Curves.Datas.at(pKey);
}

}  // namespace

void CurvePathEditor::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(SelectedThreshold, SmoothVelocity, Template_StartPoint, Template_Point, Template_EndPoint,
                Template_Fly);
}

std::vector<ZelFramework::DeveloperTool::Operation> CurvePathEditor::Operations() {
    const auto create = [this](PointType pType) {
        return [this, pType](const std::string& pPlace) {
            glm::vec3 place = GetClickPos();
            std::istringstream(pPlace) >> place.x >> place.y;
            CreatePoint(pType, place);
        };
    };
    return {{"CreateStartPoint", create(StartPoint)},
            {"CreatePathPoint", create(PathPoint)},
            {"CreateEndPoint", create(EndPoint)},
            {"RecoverCurveData", [this](const std::string& pKey) { RecoverCurveData(PathOf(std::stoi(pKey))); }},
            {"TestCurveData", [this](const std::string& pKey) { TestCurveData(PathOf(std::stoi(pKey))); }},
            {"SimulateFly",
             [this](const std::string& pKeys) {
                 std::istringstream keys(pKeys);
                 int first = 0, third = 0;
                 size_t second = 0;
                 if (!(keys >> first >> second >> third)) {
                     throw std::invalid_argument("SimulateFly wants three numbers");
                 }
                 SimulateFly(PathOf(first), EliminateModule::Instance().Settings->Curves.SecondCurveData.at(second),
                             PathOf(third));
             }},
            {"ClearAll", [this](const std::string&) { ClearAll(); }}};
}

// ---- Points

Engine::SceneObject* CurvePathEditor::Make(const std::string& pTemplate, const glm::vec3& pPosition) const {
    Engine::SceneObject* object = Engine::Templates::Instantiate(pTemplate, &Owner());
    if (object) {
        object->SetPosition(pPosition);
    }
    return object;
}

/// Those in the middle fade towards the end.
void CurvePathEditor::CreatePoint(CurvePath& pPath, PointType pType, const glm::vec3& pPlace) {
    const std::string& look = pType == StartPoint ? Template_StartPoint
                              : pType == EndPoint ? Template_EndPoint
                                                  : Template_Point;
    Engine::SceneObject* point = Make(look, pPlace);
    mCurvePointLst.push_back(point);
    if (pType != PathPoint) {
        auto& end = pType == StartPoint ? pPath.Start : pPath.End;
        if (end) {
            end->DestroyNow();
        }
        end = point;
        return;
    }
    std::erase_if(pPath.Points, [](const auto& pOther) { return !pOther; });
    pPath.Points.push_back(point);
    const size_t count = pPath.Points.size();
    for (size_t i = 0; i < count; ++i) {
        if (auto* sprite = pPath.Points[i]->Get<Engine::SpriteRenderer>()) {
            sprite->Color.a = 1 - 0.65f * static_cast<float>(i) / static_cast<float>(std::max<size_t>(count - 1, 1));
        }
    }
}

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
    place.z = Owner().Position().z;
    return place;
}

Engine::SceneObject* CurvePathEditor::FindPoint(const glm::vec3& pClick) const {
    Engine::SceneObject* nearest = nullptr;
    float distance = SelectedThreshold;
    for (const auto& point : mCurvePointLst) {
        const float own = point ? glm::distance(point->Position(), pClick) : distance + 1;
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
    if (mForceCurvePoint) {
        mForceCurvePoint->SetPosition(click);
    }
    if (mForceCurvePoint && Input::KeyDown(Engine::Key::Delete)) {
        std::erase_if(mCurvePointLst, [&](const auto& pPoint) { return pPoint.Get() == mForceCurvePoint.Get(); });
        mForceCurvePoint->DestroyNow();
    }
    if (Input::ButtonUp(1)) {
        mForceCurvePoint = nullptr;
    }
}

void CurvePathEditor::ClearAll() {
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
    Begin({.First = &pData, .StartPos = HVector3(Owner().Position())});
}

void CurvePathEditor::SimulateFly(const CurvePathData& pFirst, const VSCurveData& pSecond,
                                  const CurvePathData& pThird) {
    Begin({.First = &pFirst, .Second = &pSecond, .Third = &pThird, .StartPos = mStartPos});
}

/// Of a flight with three parts it tells which one.
void CurvePathEditor::Tell(const char* pWhat, HInt pValue) const {
    const std::string part = mFlight->Second ? ZelFramework::Format("(stage{0}) ", mFlight->Stage) : "";
    Engine::Log::Warning(part + ZelFramework::Format(pWhat, pValue.ToString(), mFlight->Stage));
}

void CurvePathEditor::Begin(const FlyData& pFlight) {
    mFlight = pFlight;
    mFlight->TotalDis = pFlight.First->GetTotalDistance();
    mFlight->Position = pFlight.StartPos;
    mOwed = 0;
    if (mFly) {
        return;
    }
    mFly = Make(Template_Fly, mFlight->Position.ConvertViewVector3());
    for (auto* renderer : mFly ? mFly->GetAllInChildren<Engine::Renderer>() : std::vector<Engine::Renderer*>()) {
        renderer->Order += 9999;  // above the board
    }
    if (auto* skeleton = mFly ? mFly->GetInChildren<Engine::Skeleton>() : nullptr) {
        skeleton->Play("fly_idle", true);
    }
}

void CurvePathEditor::OnUpdate() {
    Process_DragPoint();
    mOwed = IsFlying() ? mOwed + static_cast<double>(Engine::Clock::DeltaTime()) : 0;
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
    const HInt speed = pPath.Evaluate(share) + fly.VelocityOffset * (SmoothVelocity ? 1 : 0);
    if (share.RawFloat() <= 0.0001f) {
        Tell("起始速度：{0}", speed);
    }
    fly.CurDis += speed * DeltaTime;
    const std::vector<HInt>& ends = pPath.DistanceLst;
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
    fly.VelocityOffset = speed - fly.Second->First();
    fly.StartPos = fly.Position;
    fly.Aim = mTargetPos - fly.Third->PathPointLst.back() * EliSize();
    fly.TotalDis = HVector3::Distance(fly.Position, fly.Aim);
    fly.CurDis = 0;
}

/// Straight to where the last way begins.
void CurvePathEditor::FlyHome() {
    FlyData& fly = *mFlight;
    const HInt left = fly.TotalDis - fly.CurDis;
    const HInt share = fly.TotalDis == 0 ? HInt(0) : fly.CurDis / fly.TotalDis;
    const HInt speed = fly.Second->Evaluate(share) + fly.VelocityOffset * (SmoothVelocity ? 1 : 0);
    if (share.RawFloat() <= 0.0001f) {
        Tell("起始速度：{0}", speed);
    }
    const HInt step = speed * DeltaTime * EliSize();
    const HInt part = left <= 0 ? HInt(1) : step / left;
    fly.Position = HVector3::Lerp(fly.Position, fly.Aim, part);
    fly.CurDis += step;
    if (part < THRESHOLD) {
        return;
    }
    Tell("到达目标点{1}，此时速度：{0}", speed);
    fly.Stage = 3;
    fly.PointIndex = 0;
    fly.VelocityOffset = speed - fly.Third->First();
    fly.StartPos = fly.Position;
    fly.TotalDis = fly.Third->GetTotalDistance();
    fly.CurDis = 0;
}

}  // namespace Tolvar
