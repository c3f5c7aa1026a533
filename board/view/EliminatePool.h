#pragma once

#include "board/view/IEliminateView.h"
#include "framework/async/TaskScheduler.h"

#include <array>
#include <map>

namespace Tolvar::Eliminate {

class CellViewBase;
class EffectViewBase;
class LevelResConfigUtil;
enum class ELevelMode;

/// Lends the pictures of the board and moves those that are out, every frame: what lies on the ground first, effects
/// last. It has a pool for each row of ViewPools and EffectPools, filled ahead of use for a level and by need.
///
///     GridView& grid = pool.Spawn<GridView>();
///     pool.PlayEffect(EliPoolEnum::SparkleEffectView, position);
///     pool.Despawn(grid);
class EliminatePool {
public:
    EliminatePool(EcsEnv& pEnv, std::shared_ptr<const ViewSettings> pSettings);
    ~EliminatePool();

    EcsEnv& Env;
    const std::shared_ptr<const ViewSettings> Settings;
    /// What is seen of the board; see CameraViewController. Null for all of it.
    const Engine::Opening* BoardMask = nullptr;

    // ---- Lending

    /// Null for a number that has no pool.
    IEliminateView* Spawn(int pId);
    template <class View>
    View& Spawn(int pId = View::PoolId) {
        return dynamic_cast<View&>(*Spawn(pId));
    }
    /// The picture of a cell's kind and colour, or null when it has none.
    CellViewBase* SpawnCell(int pCellId);
    /// Does nothing for what is not out.
    void Despawn(IEliminateView& pView);
    /// Everything that is out.
    void Reset();
    /// What shows no cell: what flies to a goal or is thrown.
    void DespawnUnlinked();

    /// An effect that goes back by itself.
    EffectViewBase* PlayEffect(int pId, const glm::vec3& pPosition, float pAngle = 0);
    /// The number of the effect that a cell leaves behind in this state, or in the last one below that has its own; or
    /// -1.
    int DestroyEffectOf(int pCellId) const;

    void OnEngineUpdate(float pDeltaTime);
    /// Seconds that its views have been moved.
    double Time() const { return mTime; }
    /// Calls pAction in the first frame that comes so many seconds later, unless everything has been reset by then.
    void After(float pSeconds, std::function<void()> pAction);

    // ---- Filling ahead of use

    /// Fills the pools in the next frames, and lets go of what only the last level needed. A pRatio below 1 keeps fewer
    /// of what every level has.
    void Prewarm(const LevelResConfigUtil& pLists, int pLevel, ELevelMode pMode, float pRatio);
    bool CheckHasPoolWaitPrewarm() const { return !mFilling.Empty() || !mEmptying.Empty(); }
    void WaitForPoolPrewarmCompletion() {
        mFilling.WaitForCompletion();
        mEmptying.WaitForCompletion();
    }
    /// Makes its views anew, after their pictures or settings have changed. None of them may be out.
    void RefreshPool(int pId);
    /// Gives the pools of every level the size that their list names, whatever the device's ratio.
    void RecoverCommonPools();
    /// Does what RecoverCommonPools does, and empties the pools that only some levels need. No view may be out.
    void ReleaseLevelPools();

    Engine::SceneObject* Root() const { return mRoot; }
    /// While the board is not shown.
    void SetPoolNodeActive(bool pActive);

    size_t CountLive() const;
    /// How many views of each pool are out.
    std::map<int, int> CountLent() const;
    /// How many views each pool has, lent or free.
    std::map<int, size_t> GetViewPoolsInfo() const { return PoolsInfo(false); }
    std::map<int, size_t> GetEffectPoolsInfo() const { return PoolsInfo(true); }
    /// Writes that into the log: 1 for views, 2 for effects, 0 for both.
    void DebugPoolsInfo(int pType) const;

private:
    enum Order { Static, Cells, BigCells, Companions, Effects, OrderCount };

    struct Pool {
        Pool(const EliPool& pKind, Order pOrder, std::function<std::unique_ptr<IEliminateView>()> pCreate)
            : Kind(&pKind), UpdateOrder(pOrder), Views({.Creator = std::move(pCreate)}) {}

        const EliPool* Kind;
        Order UpdateOrder;
        bool IsCommon = false;  // kept from level to level
        int InitialCapacity = 0;
        int ResidentCapacity = 0;  // of what is kept
        ZelFramework::Core::ObjectPool<IEliminateView> Views;
    };
    /// Makes the pool when it is asked for first. Null, with a line in the log, for an id that no kind has.
    Pool* PoolOf(int pId);
    void Fill(std::vector<std::pair<Pool*, int>> pMissing);
    void Resize(Pool& pPool, size_t pCount);
    std::unique_ptr<IEliminateView> Create(const EliPool& pKind);
    void SweepLive();
    std::map<int, size_t> PoolsInfo(bool pOfEffects) const;

    Engine::Handle<Engine::SceneObject> mRoot;
    std::map<int, std::unique_ptr<Pool>> mPools;
    std::map<int, int> mDestroyEffects;  // by the cell
    std::map<int, int> mCellPools;       // by kind and colour
    std::array<std::vector<IEliminateView*>, OrderCount> mLive;
    ZelFramework::Utils::TaskScheduler mFilling, mEmptying;  // a view each
    struct Later {
        ViewTimer Timer;
        std::function<void()> Action;
    };
    std::vector<Later> mLater;
    double mTime = 0;
};

}  // namespace Tolvar::Eliminate
