#pragma once

#include "engine/core/Data.h"
#include "engine/scene/Vectors.h"

#include <vector>

namespace Engine {
class Mesh;
class MeshRenderer;
class SceneObject;
class Sprite;
class SpriteRenderer;
}  // namespace Engine

namespace Tolvar::Eliminate {

enum class E_ForceType { OnlyLeft, OnlyRight, Both, Pingpong };

/// How a cord hangs, swings and casts its shadow. Pairs without another word are for hanging still and for a full
/// swing.
struct RopeConfig {
    float Gravity = 8, HandlerMultipleGravity = 64;
    int Stiffness = 4;  ///< how often its points are drawn together in a frame
    float PointSize = 0.18f, IntervalDistance = 0.25f;

    // a hit: its direction, in radians from straight down, and its strength
    glm::vec2 ForceAngleRandomRange = {0.6f, 1.2f}, ForceRandomRange = {0.1f, 0.2f};  ///< least and most
    E_ForceType ForceType = E_ForceType::OnlyLeft;

    float StableThreshold = 0.002f;  ///< the handle hangs still when it moves less than that in a frame …
    int StableFrameCount = 10;       ///< … in so many

    glm::vec2 MinShadowOffset = glm::vec2(0), MaxShadowOffset = glm::vec2(0);
    float MinShadowOffsetRatio = 0;  ///< how much of that its upper end has
    glm::vec2 ShadowScaleRange = glm::vec2(1), ShadowColorAlphaRange = glm::vec2(0.3f);
    glm::vec2 VirtualHeightRange = {0, 1};  ///< how far the handle is from its resting place

    void Describe(Engine::Fields& pFields);
};

/// A pull cord with a handle: a chain of points that fall, and that their distances hold together. It takes a step in
/// every frame, and none while it hangs still.
///
/// Its node has "cord" and "shadow" (meshes), "handler" and "handlershadow" (pictures that hang from their pivots).
class RopeSimulator {
public:
    RopeSimulator(const RopeConfig& pCfg, const Engine::SceneObject& pNode, const Engine::Sprite& pCord);

    /// Hangs still, with so many points; at least two.
    void Init(int pPointCount);
    void OnEngineUpdate();
    /// Pushes the handle aside.
    void PlayHitAnim();

    // The handle's place, from where the cord is fixed.
    glm::vec2 GetHandlerPos() const { return mPoints.back().CurPos; }
    void SetHandlerPos(const glm::vec2& pPosition);

    bool IsStable() const { return mIsStable; }

private:
    struct Point {
        glm::vec2 CurPos, LastPos;
    };
    bool ObserveHandler();
    void Move();
    void Draw();
    void DrawCord(Engine::MeshRenderer& pCord, float pWidth, const glm::vec2& pOffset) const;
    void Restart();

    const RopeConfig& mCfg;
    Engine::MeshRenderer& mCord;
    Engine::MeshRenderer& mShadow;
    Engine::SpriteRenderer& mHandler;
    Engine::SpriteRenderer& mHandlerShadow;
    const glm::vec4 mUv;  // of the cord's picture: left, lower, right, upper

    std::vector<Point> mPoints;  // from the fixed end
    bool mIsStable = false;
    int mStillFrames = 0;
    glm::vec2 mLastHandlerPos = glm::vec2(0);
    glm::vec2 mLowestPos = glm::vec2(0);  // where the handle hung still
    bool mForceIsLeft = false;
};

}  // namespace Tolvar::Eliminate
