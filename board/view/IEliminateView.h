#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/ViewCmd.h"
#include "board/pipeline/EliPoolEnum.h"
#include "board/view/ViewSettings.h"
#include "engine/scene/SceneObject.h"
#include "framework/pools/ObjectPool.h"

namespace Engine {
class Renderer;
struct Opening;
class Sprite;
class SpriteRenderer;
}  // namespace Engine

namespace Tolvar::Eliminate {

class EliminatePool;
struct Neighbours;

/// Counts seconds up to a total. Step adds a frame and gives the share that has passed; the timer stops at 1, and one
/// without a length is over at once.
struct ViewTimer {
    bool IsRunning = false;
    float Total = 0;
    float Current = 0;

    void Start(float pTotal) { *this = {true, pTotal, 0}; }
    void Stop() { IsRunning = false; }
    float Step(float pDeltaTime);
    /// True once, when the time of what waits has come.
    bool IsOver(float pDeltaTime);
};

/// The picture of one thing on the board. The pools make it from a template, lend it when the thing appears, and take
/// it back when it goes; in between it is moved every frame. Commands tell it what happens, and it never answers.
///
/// Places are those of the world. A scale of 1 is the size that the level's board has.
class IEliminateView : public ZelFramework::IPoolable {
public:
    IEliminateView(EliminatePool& pPool, const EliPool& pKind) : mPool(pPool), mKind(pKind) {}
    virtual ~IEliminateView();
    IEliminateView(const IEliminateView&) = delete;

    const EliPool& Kind() const { return mKind; }
    bool HasSpawn() const { return mHasSpawn; }

    // A life, from the pool and back. Overrides call the base first.
    virtual void OnSpawn();
    virtual void OnDespawn();
    virtual void OnEngineUpdate(float /*deltaTime*/) {}
    virtual void ProcessViewCmd(const ViewCmd& /*cmd*/) {}
    void DespawnSelf();

    /// The view shows this entity from now on. Views that only fly past or belong to another view show none, and end
    /// with the level.
    void Link(const Entity& pEntity) { mEntity = pEntity; }
    bool IsLinked() const { return mEntity != EntityRef(); }
    /// Null when it shows none.
    const Entity* Shown() const;
    /// Once it stands in its place and its entity knows it; of a copy that flies to a goal, with the cell that it
    /// copies. Here it looks what is special about that one.
    virtual void OnInitCompleted(const Entity& /*entity*/) {}
    /// The view's entity has gone: the view goes, too, unless it asked to stay.
    void Unlink();
    /// The view stays for pSeconds from now on, whatever becomes of its entity.
    void StayFor(float pSeconds);

    virtual void SetHp(int /*hp*/) {}
    void SetGridPos(GridPosition pPosition) { mGridPos = pPosition; }
    GridPosition GetGridPos() const { return mGridPos; }

    /// Whether it is drawn together with others of its kind beside it. Then it hears what lies there.
    virtual bool IsJoined() const { return false; }
    /// What it counts for them there, with so many hit points: 0 when it is no part of that any more.
    virtual int JointHp(int pHp) const { return pHp; }
    virtual void OnNeighboursChanged(const Neighbours& /*around*/) {}

    /// Null when its template is missing; then nothing of it can be seen.
    Engine::SceneObject* Go() const { return mGo; }
    glm::vec3 GetPos() const;
    void SetPos(const glm::vec3& pPosition);
    void SetRotation(const glm::vec3& pDegrees);
    void SetScale(float pScale) { SetScale3(glm::vec3(pScale)); }
    void SetScale3(const glm::vec3& pScale);
    void SetActive(bool pActive);
    /// The view moves with this object, from where it is now, for the rest of this life. It leaves in time when the
    /// object goes.
    void SetParent(Engine::SceneObject* pParent);
    /// The layer of its objects, by which cameras choose; 0 again in the next life.
    void SetSortingLayer(int pLayer);
    /// The view stays above the interface for the rest of this life.
    void FlyAboveUi();
    /// The view, or only a part of it, is no longer cut off at the board's edge: it is thrown, jumps or flies away.
    /// That lasts until ReturnToBoard, or for the rest of this life.
    void LeaveBoard(const Engine::SceneObject* pPart = nullptr);
    void ReturnToBoard(const Engine::SceneObject* pPart = nullptr);

    /// What is drawn later lies above. The orders of the template are added to it.
    virtual void SetScreenLayer(int pLayer);
    void AddScreenLayer(int pAdd) { SetScreenLayer(mLayer + pAdd); }
    void ResetScreenLayer() { SetScreenLayer(OwnScreenLayer()); }
    /// Added by what reaches into the grids above it: lower ones lie in front.
    int GetScreenLayerAdjust() const { return 34 - 2 * mGridPos.Row; }

protected:
    /// A copy of the template below one of the pool's roots, switched off.
    void Load(const std::string& pTemplate);
    Engine::SceneObject* Find(std::string_view pName) const;
    /// Null when the template has no such node, or nothing of the kind there.
    template <class T>
    T* Find(std::string_view pName) const {
        return mGo ? mGo->Find<T>(pName) : nullptr;
    }
    static std::shared_ptr<Engine::Sprite> LoadSprite(std::string_view pName);

    EcsEnv& Env() const;
    const ViewSettings& Cfg() const;
    /// The size of a grid, in units of the world.
    float EliSize() const;
    float EliScale() const;
    void PlaySound(int pId) const { Env().AudioApi->PlaySound(pId); }

    /// Wraps what is called later: it does nothing once the view has been given back.
    template <class Action>
    std::function<void()> InThisLife(Action pAction) {
        return [this, life = mLife, action = std::move(pAction)] {
            if (mHasSpawn && life == mLife) {
                action();
            }
        };
    }

    /// The renderers that follow its screen layer: all below this object. Before, the old ones get back the orders of
    /// the template.
    void UseParts(const Engine::SceneObject* pRoot);
    virtual int OwnScreenLayer() const { return 0; }

    EliminatePool& mPool;
    struct Part {
        Engine::Renderer* Renderer;
        int Order;  // of the template
    };
    std::vector<Part> mParts;

private:
    friend class EliminatePool;
    /// A view in a new life is seen through this rectangle of the world; null shows it everywhere.
    void SetBoardMask(const Engine::Opening* pMask);
    void ShowWithin(const Engine::SceneObject* pPart, const Engine::Opening* pWindow) const;

    const EliPool& mKind;
    Engine::Handle<Engine::SceneObject> mGo;
    EntityRef mEntity;
    double mStaysUntil = 0;
    int mLayer = 0;
    GridPosition mGridPos;
    const Engine::Opening* mBoardMask = nullptr;
    bool mHasLeftBoard = false;  // in this life, or a part of it
    bool mHasSpawn = false;
    bool mIsListed = false;  // among those that are moved every frame
    int mLife = 0;
};

}  // namespace Tolvar::Eliminate
