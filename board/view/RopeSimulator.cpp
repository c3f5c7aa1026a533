/*
 * Hangs a cord as a chain of points and shapes two meshes from it, the cord and its shadow. In
 * each frame OnEngineUpdate first asks ObserveHandler whether the handle, the last point, has come
 * to rest; if not, Move takes a step and Draw writes the points out. Once it rests, nothing is
 * computed until Restart, which a hit or a moved handle calls. Init has to come before the rest,
 * since they read the last point.
 */
#include "board/view/RopeSimulator.h"

#include "engine/core/Random.h"
#include "engine/render/Mesh.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

#include <cmath>

using Engine::Random;

namespace Tolvar::Eliminate {

void RopeConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(ForceType, Gravity, HandlerMultipleGravity, Stiffness, PointSize, IntervalDistance,
                ForceAngleRandomRange, ForceRandomRange, StableThreshold, StableFrameCount, MinShadowOffset,
                MaxShadowOffset, MinShadowOffsetRatio, ShadowScaleRange, ShadowColorAlphaRange, VirtualHeightRange);
    // Draw divides by the difference of the two values, so equal ones would divide by zero.
    pFields.Check(VirtualHeightRange.x != VirtualHeightRange.y, "needs a VirtualHeightRange that is not empty");
}

static glm::vec4 UvOf(const Engine::Sprite& pSprite) {
    return {pSprite.Uv.Min, pSprite.Uv.Max()};
}

RopeSimulator::RopeSimulator(const RopeConfig& pCfg, const Engine::SceneObject& pNode, const Engine::Sprite& pCord)
    : mCfg(pCfg),
      mCord(*pNode.Find<Engine::MeshRenderer>("cord")),
      mShadow(*pNode.Find<Engine::MeshRenderer>("shadow")),
      mHandler(*pNode.Find<Engine::SpriteRenderer>("handler")),
      mHandlerShadow(*pNode.Find<Engine::SpriteRenderer>("handlershadow")),
      mUv(UvOf(pCord)) {
    // The two need separate meshes because the shadow is drawn with its own width and offset; only
    // the texture is shared.
    for (Engine::MeshRenderer* cord : {&mCord, &mShadow}) {
        cord->Mesh = std::make_shared<Engine::Mesh>();
        cord->Texture = pCord.Texture;
    }
}

void RopeSimulator::Init(int pPointCount) {
    mPoints.clear();
    for (int i = 0; i < pPointCount; ++i) {
        // Both places are the same, so the points start without speed: Move takes the speed from
        // their difference.
        const glm::vec2 position = {0, -mCfg.IntervalDistance * static_cast<float>(i)};
        mPoints.push_back({position, position});
    }
    for (Engine::MeshRenderer* cord : {&mCord, &mShadow}) {
        Engine::Mesh& mesh = *cord->Mesh;
        // Each point has a left and a right vertex. Three points give six vertices and, for i = 1
        // and 2, the triangles 0 1 2, 2 1 3 and 2 3 4, 4 3 5.
        mesh.Positions.assign(2 * mPoints.size(), glm::vec3(0));
        mesh.Uvs[0].clear();
        mesh.Triangles.clear();
        for (uint32_t i = 0; i < mPoints.size(); ++i) {
            // The picture's upper edge is at the fixed end and its lower edge at the handle. A
            // single point would divide zero by zero here.
            const float v = std::lerp(mUv.w, mUv.y, static_cast<float>(i) / static_cast<float>(pPointCount - 1));
            mesh.Uvs[0].emplace_back(mUv.x, v, 0, 0);
            mesh.Uvs[0].emplace_back(mUv.z, v, 0, 0);
            if (i > 0) {
                const uint32_t k = 2 * (i - 1);
                mesh.Triangles.insert(mesh.Triangles.end(), {k, k + 1, k + 2, k + 2, k + 1, k + 3});
            }
        }
    }
    Restart();
    constexpr int LongEnough = 3600;
    // Lets the chain settle unseen, so that mLowestPos holds the real resting place before Draw
    // measures the swing from it. The limit ends the loop even if the thresholds are never met.
    for (int frame = 0; frame < LongEnough && !ObserveHandler(); ++frame) {
        Move();
    }
    Draw();
}

// Zero still frames also make ObserveHandler skip its next comparison, so an old mLastHandlerPos
// does no harm.
void RopeSimulator::Restart() {
    mIsStable = false;
    mStillFrames = 0;
}

void RopeSimulator::OnEngineUpdate() {
    if (!mIsStable && !ObserveHandler()) {
        Move();
        Draw();
    }
}

bool RopeSimulator::ObserveHandler() {
    const glm::vec2 position = GetHandlerPos();
    // The first call after a restart or a large move counts without comparing. With a
    // StableFrameCount of 10, rest is reached at the eleventh call, after ten small moves in a
    // row.
    if (mStillFrames > 0 && glm::distance(position, mLastHandlerPos) > mCfg.StableThreshold) {
        mStillFrames = 0;
    } else if (++mStillFrames > mCfg.StableFrameCount) {
        mIsStable = true;
        mLowestPos = position;
    }
    mLastHandlerPos = position;
    return mIsStable;
}

void RopeSimulator::Move() {
    constexpr float FrameTime = 0.01667f;  // it swings by frames, however long they take
    for (Point& point : mPoints) {
        const float weight = &point == &mPoints.back() ? mCfg.HandlerMultipleGravity : 1;
        // No speed is stored: it is the way from the last place to the present one. Whoever
        // changes CurPos alone therefore also gives the point a push.
        const glm::vec2 before = std::exchange(point.LastPos, point.CurPos);
        point.CurPos += point.CurPos - before - glm::vec2(0, mCfg.Gravity * weight * FrameTime * FrameTime);
    }
    // Each pair shares its error equally: at a distance of 0.35 instead of 0.25, both ends move
    // 0.05 towards each other. Correcting one pair disturbs its neighbour, so more passes make a
    // stiffer cord.
    for (int pass = 0; pass < mCfg.Stiffness; ++pass) {
        for (size_t i = 1; i < mPoints.size(); ++i) {
            glm::vec2 &upper = mPoints[i - 1].CurPos, &lower = mPoints[i].CurPos;
            const glm::vec2 way = lower - upper;
            // The lower limit prevents a division by zero when two points coincide.
            const float length = std::max(glm::length(way), 0.0001f);
            const glm::vec2 share = way * ((length - mCfg.IntervalDistance) / length * 0.5f);
            upper += share;
            lower -= share;
        }
    }
    // The passes pull at the first point too, so it is put back where the cord is fixed.
    mPoints.front().CurPos = glm::vec2(0);
}

void RopeSimulator::PlayHitAnim() {
    Restart();
    const float angle = Random::Range(mCfg.ForceAngleRandomRange.x, mCfg.ForceAngleRandomRange.y);
    const float force = Random::Range(mCfg.ForceRandomRange.x, mCfg.ForceRandomRange.y);
    bool isLeft = mCfg.ForceType == E_ForceType::OnlyLeft;
    if (mCfg.ForceType == E_ForceType::Both) {
        isLeft = Random::Range(0, 2) == 0;
    } else if (mCfg.ForceType == E_ForceType::Pingpong) {
        // Takes the present side and turns it for the next hit; the first one goes right.
        isLeft = std::exchange(mForceIsLeft, !mForceIsLeft);
    }
    // The side comes from isLeft alone, whatever the angle's sign. A force of 0.1 at 1.2 radians
    // gives about 0.093 aside and 0.036 down, which the next Move carries on as speed.
    const float aside = std::abs(force * std::sin(angle));
    mPoints.back().CurPos += glm::vec2(isLeft ? -aside : aside, -force * std::abs(std::cos(angle)));
}

// The handle is not held there: the next Move applies speed, weight and distances to it again.
void RopeSimulator::SetHandlerPos(const glm::vec2& pPosition) {
    mPoints.back().CurPos = pPosition;
    Restart();
}

void RopeSimulator::Draw() {
    const glm::vec2 handle = GetHandlerPos();
    const float swing = glm::distance(handle, mLowestPos);
    const glm::vec2 range = mCfg.VirtualHeightRange;
    // 0 at the near end of the range and 1 at the far end, but not limited to them: a wider swing
    // goes beyond 1.
    const float height = (swing - range.x) / (range.y - range.x);
    const bool isLeft = handle.x < mLowestPos.x;
    const auto at = [&](const glm::vec2& pRange) { return std::lerp(pRange.x, pRange.y, height); };
    // A negative height runs the mix backwards, so the shadow falls to the other side. From 0 to
    // 0.2 at height 0.5, it is 0.1 when the handle is left and -0.1 when it is right.
    const glm::vec2 offset = glm::mix(mCfg.MinShadowOffset, mCfg.MaxShadowOffset, isLeft ? height : -height);
    const float scale = std::clamp(at(mCfg.ShadowScaleRange), 0.0f, 1.0f);

    DrawCord(mCord, mCfg.PointSize, glm::vec2(0));
    DrawCord(mShadow, mCfg.PointSize * scale, offset);
    mHandler.Owner().SetLocalPosition({handle, 0});
    mHandlerShadow.Owner().SetLocalPosition({handle + offset, 0});
    mHandlerShadow.Owner().SetLocalScale(glm::vec3(scale, 1, 1));
    mShadow.Color = mHandlerShadow.Color = {0, 0, 0, at(mCfg.ShadowColorAlphaRange)};
}

void RopeSimulator::DrawCord(Engine::MeshRenderer& pCord, float pWidth, const glm::vec2& pOffset) const {
    Engine::Mesh& mesh = *pCord.Mesh;
    const float last = static_cast<float>(mPoints.size() - 1);
    glm::vec2 across = {1, 0};
    for (size_t i = 0; i < mPoints.size(); ++i) {
        // The first point, and one that lies on its predecessor, keep the last direction, as a
        // zero vector can't be normalized. For a way straight down, across is (1, 0), so the even
        // vertices are the left ones.
        if (const glm::vec2 way = i > 0 ? mPoints[i].CurPos - mPoints[i - 1].CurPos : glm::vec2(0);
            way != glm::vec2(0)) {
            across = glm::normalize(glm::vec2(-way.y, way.x));
        }
        const float share = std::lerp(mCfg.MinShadowOffsetRatio, 1.0f, static_cast<float>(i) / last);
        const glm::vec2 middle = mPoints[i].CurPos + pOffset * share;
        mesh.Positions[2 * i] = {middle - across * (pWidth / 2), 0};
        mesh.Positions[2 * i + 1] = {middle + across * (pWidth / 2), 0};
    }
    mesh.Changed();
}

}  // namespace Tolvar::Eliminate
