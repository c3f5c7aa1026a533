#pragma once

#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/physics/PhysicsWorld.h"
#include "framework/Value.h"
#include "framework/events/EventIds.h"
#include "minigames/Common.h"

/// A game of cleaning: a tool is drawn over something dirty until it shines.
namespace Tolvar::CleanupMiniGame {

/// Events of the global service, with what they are about: the obstacle, the target, a collider, the view.
EVENT_IDS(CleanupEvent, ObstacleMoveAway = 6000, CollectTartget, ToolsTriggerObstacle, ResetCleanupLevel);

/// How clean a thing is, spot by spot: black where it is dirty, white where it shines. Some of the spots count.
class CleanMask {
public:
    static constexpr int Size = 128;

    /// The spots count that are white in pArea, a picture of the same size; without a picture none does.
    explicit CleanMask(const Engine::Texture* pArea);

    /// Makes a round place cleaner, the more the nearer to its middle. Returns how many spots have become clean.
    int DrawCleanCircle(int pX, int pY, int pRadius);
    /// All of it at once, from what it is now (0) to all white (1).
    void Fade(float pShare);
    void Blacken();

    /// The clean places as a text for a saved game: a digit for four neighbouring parts.
    std::string GetCleanSpots() const;
    /// Cleans the places of such a text again; any other text does nothing.
    void SetCleanSpots(std::string_view pSpots);

    /// The share of clean ones among the spots that count, 0 to 1.
    float Progress() const;
    const std::shared_ptr<Engine::Texture>& Picture() const { return mPicture; }

private:
    static constexpr int Part = 4;             // spots on a side of what is saved as one
    static constexpr int Parts = Size / Part;  // of those on a side of the mask

    int Clean(const glm::vec2& pMiddle, float pRadius);
    bool IsPartClean(int pPart) const;
    void Show() const;

    std::shared_ptr<Engine::Texture> mPicture;
    std::vector<float> mClean, mBeforeFade;
    enum Spot : uint8_t { Free, Dirty, Cleaned };
    std::vector<Spot> mSpots;
    int mTotal = 0, mCleaned = 0;
};

class SimpleVacuumEffect;

class CleanupSceneView : public Engine::Component {
public:
    static inline Engine::Handle<CleanupSceneView> Instance;

    float cleanRadius = 0.3f;         ///< of the tool, in the world
    bool mIsVerticalSurface = false;  ///< the thing stands in front of the camera
    float fadeOutTime = 1;

    /// What to clean (an object of the scene, or a template), with which of the tools, the picture of the spots that
    /// count, and the effect at the tool. The callback gets the part that is clean.
    void SetCleanupInfo(const std::string& pCleanup, const std::string& pTool, const std::string& pArea,
                        const std::string& pEffect, std::function<void(float)> pProgress);
    /// -1 for none; the second one follows the first and goes on while the tool is held.
    void SetCleanupAudio(int pBegin, int pRunning, int pEnd) { mSounds = {pBegin, pRunning, pEnd}; }
    void DragEnable(bool pEnable);
    /// Everything shines.
    void FadeOutCurrentCleanMask();
    /// Begins anew.
    void ResetClean();
    void Clear();
    void SwitchToolState(bool pShown);
    /// What moves when it is done.
    void SwitchAnimatorState(bool pShown);
    Engine::Animator* GetAnimator() const;
    /// The air around the tool is sucked in, or rests.
    void SetDragEffect(bool pOn);
    /// The clean places as a text for a saved game, see CleanMask. SetCleanSpots goes on with it, after SetCleanupInfo,
    /// which tells how much of the thing is clean then.
    std::string GetCleanSpots() const { return mMask ? mMask->GetCleanSpots() : ""; }
    void SetCleanSpots(const std::string& pSpots);
    /// All of it is dirty again, while what lay on it stays where it went.
    void SetCleanmask();
    glm::vec3 GetCleanObjPos() const { return mCleanup ? mCleanup->Position() : glm::vec3(0); }

    OVERRIDE_FIELDS(cleanRadius, mIsVerticalSurface, fadeOutTime)
    void OnWake() override;
    void OnUpdate() override;
    void OnDisable() override { Clear(); }

private:
    struct Sounds {
        int mBegin = -1, mRunning = -1, mEnd = -1;
    };
    void BeginDrag(const glm::vec2& pScreen);
    void PerformDrag(const glm::vec2& pScreen);
    void EndDrag();
    std::optional<glm::vec3> PointAt(const glm::vec2& pScreen) const;
    glm::vec3 KeepInView(const glm::vec3& pPosition) const;
    void Clean(Engine::PhysicsWorld& pWorld);
    void ShowMask();
    void Gleam(float pShare) const;

    Engine::Handle<Engine::Camera> mCamera;
    Engine::Handle<Engine::SceneObject> mCleanup, mTools, mRayPoint, mEffect, mAnimation;
    Engine::Handle<SimpleVacuumEffect> mVacuum;
    Engine::Handle<Engine::Renderer> mRenderer;
    glm::vec3 mToolStart = glm::vec3(0);
    std::unique_ptr<CleanMask> mMask;
    Engine::Tween mFade;
    std::function<void(float)> mProgress;

    bool mDragEnable = false, mDragging = false;
    glm::vec3 mOffset = glm::vec3(0);  // from the finger to the tool
    Sounds mSounds;
    int mRunningPlay = -1;
    std::optional<float> mUntilRunning;  // seconds until the running sound follows the first one
};

}  // namespace Tolvar::CleanupMiniGame
