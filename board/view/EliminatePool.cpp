/*
 * Creates, lends, updates and takes back the views of the board, with one pool per number. PoolOf
 * makes a pool on first request, Spawn lends a view from it and lists it in mLive, and Despawn
 * returns it. The list is not touched on return: SweepLive later drops what is no longer out, so
 * loops over mLive may despawn as they go. Prewarm compares the wanted sizes with the present ones
 * and spreads the difference over mFilling and mEmptying, one view per task. OnEngineUpdate moves
 * the views first, then runs due actions, and gives the two schedulers their turn last.
 */
#include "board/view/EliminatePool.h"

#include "board/pipeline/LevelResConfigUtil.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "board/view/ActivityViews.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/PropEffects.h"
#include "board/view/SurfaceViews.h"
#include "board/view/kinds/KindView.h"
#include "engine/render/Texture.h"
#include "framework/logging/HLog.h"

#include <cmath>

using ZelFramework::HLog;
using ZelFramework::LogColor;

namespace Tolvar::Eliminate {

EliminatePool::EliminatePool(EcsEnv& pEnv, std::shared_ptr<const ViewSettings> pSettings)
    : Env(pEnv), Settings(std::move(pSettings)), mRoot(Engine::SceneObject::Create("EliminatePool")) {
    mRoot->KeepAcrossScenes();
    for (const EliPool& kind : ViewPools) {
        if (kind.Role == PoolRole::Cell) {
            // emplace keeps the first row when several share a kind and colour.
            mCellPools.emplace(ElementOf(kind.CellId), kind.Id);
        }
    }
    for (const EliPool& kind : EffectPools) {
        if (kind.Role == PoolRole::Debris) {
            mDestroyEffects.emplace(kind.CellId, kind.Id);
        }
    }
}

EliminatePool::~EliminatePool() {
    // The views go while mRoot still stands.
    mPools.clear();
    if (mRoot) {
        mRoot->DestroyNow();
    }
}

// ---- Making

std::unique_ptr<IEliminateView> EliminatePool::Create(const EliPool& pKind) {
    // The numbers named here come first because several are effects and would otherwise end up as
    // plain EffectViewBase. After them the choice narrows from a kind's own creator to big cells
    // and then to the plain cell view.
    switch (pKind.Id) {
        case EliPoolEnum::GridView: return std::make_unique<GridView>(*this, pKind);
        case EliPoolEnum::BirdExit0View: return std::make_unique<BirdExit0View>(*this, pKind);
        case EliPoolEnum::SlideEnterView:
        case EliPoolEnum::SlideExitView: return std::make_unique<SlideView>(*this, pKind);
        case EliPoolEnum::FlyEffectView:
        case EliPoolEnum::FlyBombLineCombineEffectView: return std::make_unique<FlyEffectView>(*this, pKind);
        case EliPoolEnum::HammerEffectView:
        case EliPoolEnum::RandomPropBoxEffectView:
        case EliPoolEnum::ShuffleDiceEffectView: return std::make_unique<BoosterEffectView>(*this, pKind);
        case EliPoolEnum::MagicRowEffectView:
        case EliPoolEnum::MagicColEffectView: return std::make_unique<SweepEffectView>(*this, pKind);
        case EliPoolEnum::RainbowEffectView:
        case EliPoolEnum::Rainbow2EffectView: return std::make_unique<RainbowEffectView>(*this, pKind);
        case EliPoolEnum::RainbowLinkEffectView:
        case EliPoolEnum::RainbowLinkBlueEffectView:
        case EliPoolEnum::RainbowLinkGreenEffectView:
        case EliPoolEnum::RainbowLinkPurpleEffectView:
        case EliPoolEnum::RainbowLinkRedEffectView:
        case EliPoolEnum::RainbowLinkYellowEffectView: return std::make_unique<RainbowLinkEffectView>(*this, pKind);
        case EliPoolEnum::ActivityCollectItemView:
        case EliPoolEnum::FivePersonCompetitionItemView: return std::make_unique<ActivityItemView>(*this, pKind);
        case EliPoolEnum::FivePersonCompetitionSingleItemView:
            return std::make_unique<ActivityCounterView>(*this, pKind);
        default: break;
    }
    if (pKind.IsEffect()) {
        return std::make_unique<EffectViewBase>(*this, pKind);
    }
    if (const auto create = KindView::Of(KindOf(pKind.CellId)).Create) {
        return create(*this, pKind);
    }
    if (Env.Config->GetCell(pKind.CellId).IsBigCell) {
        return std::make_unique<BigCellViewBase>(*this, pKind);
    }
    return std::make_unique<CellViewBase>(*this, pKind);
}

EliminatePool::Pool* EliminatePool::PoolOf(int pId) {
    std::unique_ptr<Pool>& pool = mPools[pId];
    if (!pool) {
        const EliPool* kind = FindPool(pId);
        if (!kind) {
            HLog::Error("CreateView error! 尚未实现的 EliPoolEnum : {0}", pId);
            // operator[] above has already put in an empty slot. Left there, it would be
            // dereferenced by the loops over mPools.
            mPools.erase(pId);
            return nullptr;
        }
        // The first match decides: an effect that belongs to a big cell still goes among Effects,
        // and the config is read just for what is neither effect, ground nor companion.
        const Order order = kind->IsEffect()                              ? Effects
                            : kind->Role == PoolRole::Ground              ? Static
                            : kind->Role == PoolRole::Companion           ? Companions
                            : Env.Config->GetCell(kind->CellId).IsBigCell ? BigCells
                                                                          : Cells;
        pool = std::make_unique<Pool>(*kind, order, [this, kind] { return Create(*kind); });
    }
    return pool.get();
}

// ---- Lending

IEliminateView* EliminatePool::Spawn(int pId) {
    Pool* pool = PoolOf(pId);
    if (!pool) {
        return nullptr;
    }
    // An unprepared pool gets one view at once and four more through mFilling. ExpandPool is
    // called directly here, not through Resize, because Resize sweeps mLive and Spawn may be
    // called while those lists are being walked.
    if (pool->Views.GetCount() == 0) {
        constexpr int WhenNotPrepared = 5;
        pool->InitialCapacity = WhenNotPrepared;
        pool->Views.ExpandPool(1);
        for (int i = 1; i < WhenNotPrepared; ++i) {  // in the next frames
            mFilling.AddTask([this, pool] { Resize(*pool, pool->Views.GetCount() + 1); });
        }
    }
    IEliminateView* view = pool->Views.Spawn();
    view->OnSpawn();
    // Ground views take the mask in any case and effects never do. The rest take it on a
    // multi-board level, which is asked about once level data is there.
    const bool isMasked = pool->UpdateOrder == Static ||
                          (pool->UpdateOrder != Effects && Env.CurLevelData && Env.LogicApi->CheckIsMultiBoard());
    view->SetBoardMask(isMasked ? BoardMask : nullptr);
    // A view that went back and comes out again before the next sweep is still in the list. Adding
    // it twice would move it twice per frame.
    if (!view->mIsListed) {
        view->mIsListed = true;
        mLive[pool->UpdateOrder].push_back(view);
    }
    return view;
}

CellViewBase* EliminatePool::SpawnCell(int pCellId) {
    const auto pool = mCellPools.find(ElementOf(pCellId));
    // Null as well when the pool's view is not a CellViewBase.
    return pool == mCellPools.end() ? nullptr : dynamic_cast<CellViewBase*>(Spawn(pool->second));
}

void EliminatePool::Despawn(IEliminateView& pView) {
    // Makes a second call for the same view harmless, which the loops over mLive need, since they
    // also meet views that have already gone back.
    if (pView.HasSpawn()) {
        pView.OnDespawn();
        mPools.at(pView.Kind().Id)->Views.Despawn(&pView);
    }
}

void EliminatePool::Reset() {
    for (std::vector<IEliminateView*>& views : mLive) {
        // Goes by index and reads the size each round, because OnDespawn can run callbacks that
        // spawn: the list may then grow and move in memory, and the newcomers are taken back too.
        for (size_t i = 0; i < views.size(); ++i) {
            Despawn(*views[i]);
        }
    }
    mLater.clear();
}

void EliminatePool::DespawnUnlinked() {
    // Ground views and effects are left out and stay, whether linked or not.
    for (const Order order : {Cells, BigCells, Companions}) {
        for (size_t i = 0; i < mLive[order].size(); ++i) {
            if (!mLive[order][i]->IsLinked()) {
                Despawn(*mLive[order][i]);
            }
        }
    }
}

EffectViewBase* EliminatePool::PlayEffect(int pId, const glm::vec3& pPosition, float pAngle) {
    // The cast is unchecked, so pId must be the number of an effect.
    auto* effect = static_cast<EffectViewBase*>(Spawn(pId));
    if (!effect || !effect->Go()) {
        if (effect) {
            effect->DespawnSelf();
        }
        return nullptr;
    }
    effect->SetPos(pPosition);
    effect->SetRotation({0, 0, pAngle});
    // Has to follow Spawn, whose OnSpawn stops the timer. With a lifetime of 0 the effect has
    // already gone back when this returns.
    effect->DelayDestroy(effect->Lifetime());
    return effect;
}

int EliminatePool::DestroyEffectOf(int pCellId) const {
    // Steps back from the first larger key to the greatest one not above pCellId. If a cell has
    // effects for 101 and 103, state 102 finds that of 101 and 105 that of 103. The comparison of
    // ElementOf below rejects a key that belongs to another kind or colour.
    const auto next = mDestroyEffects.upper_bound(pCellId);
    if (next == mDestroyEffects.begin()) {
        return -1;
    }
    const auto& [cell, effect] = *std::prev(next);
    return ElementOf(cell) == ElementOf(pCellId) ? effect : -1;
}

void EliminatePool::After(float pSeconds, std::function<void()> pAction) {
    mLater.push_back({{}, std::move(pAction)});
    mLater.back().Timer.Start(pSeconds);
}

/// Forgets what has gone back.
void EliminatePool::SweepLive() {
    for (std::vector<IEliminateView*>& views : mLive) {
        std::erase_if(views, [](IEliminateView* pView) {
            // Clears the mark together with the entry, so that Spawn lists the view again next
            // time.
            pView->mIsListed = pView->HasSpawn();
            return !pView->mIsListed;
        });
    }
}

void EliminatePool::OnEngineUpdate(float pDeltaTime) {
    mTime += pDeltaTime;
    SweepLive();
    for (std::vector<IEliminateView*>& views : mLive) {
        // What comes meanwhile begins in the next frame.
        for (size_t i = 0, count = views.size(); i < count; ++i) {
            if (views[i]->HasSpawn()) {
                views[i]->OnEngineUpdate(pDeltaTime);
            }
        }
    }
    for (size_t i = 0; i < mLater.size(); ++i) {
        if (mLater[i].Timer.IsOver(pDeltaTime)) {
            // The action is moved out before it runs, since it may call After or Reset and so
            // reallocate or clear mLater. An entry that it adds is reached by this same loop. The
            // emptied Action marks the entry as done for the erase below.
            std::exchange(mLater[i].Action, {})();
        }
    }
    std::erase_if(mLater, [](const Later& pLater) { return !pLater.Action; });
    mFilling.OnLateUpdate();
    mEmptying.OnLateUpdate();
}

void EliminatePool::SetPoolNodeActive(bool pActive) {
    mRoot->SetActive(pActive);
    if (pActive) {
        Engine::Texture::UnpackAll();  // the board is seen a few frames later
    }
}

// ---- Filling ahead of use

void EliminatePool::Prewarm(const LevelResConfigUtil& pLists, int pLevel, ELevelMode pMode, float pRatio) {
    // Tasks left from an earlier call were reckoned for other sizes and would add to the new ones.
    mFilling.Clear();
    mEmptying.Clear();
    SweepLive();
    ZelFramework::OrderedMap<int, int> wanted;
    const auto want = [&](const LevelResData& pData, auto&& pHowMany) {
        for (const auto* list : {&pData.ViewData, &pData.EffectData}) {
            for (const auto& [id, count] : *list) {
                if (Pool* pool = PoolOf(id)) {
                    wanted.Set(id, pHowMany(*pool, count));
                }
            }
        }
    };
    if (const LevelResData* common = pLists.GetCommonResData()) {
        want(*common, [ratio = std::clamp(pRatio, 0.0f, 1.0f)](Pool& pPool, int pCount) {
            pPool.IsCommon = true;
            // The full count is kept for RecoverCommonPools, while the ratio shrinks just what is
            // wanted now. With 5 views and a ratio of 0.5, nearbyint turns 2.5 into 2 in the
            // default rounding mode; a ratio of 0 still leaves 1.
            pPool.ResidentCapacity = pCount;
            return std::max(1, static_cast<int>(std::nearbyint(ratio * static_cast<float>(pCount))));
        });
    } else {
        HLog::Error("PrewarmCommonPools error! CommonResData is null!");
    }
    if (const auto special = pLists.GetSpecialResData(pLevel, pMode)) {
        // First sets each pool that is not common to 0, then the level's list raises those it
        // names. The order matters, as the later Set wins. Without a list for the level this is
        // skipped, and the pools keep what they have.
        for (const auto& [id, pool] : mPools) {
            if (!pool->IsCommon) {
                wanted.Set(id, 0);
            }
        }
        want(*special, [](const Pool&, int pCount) { return pCount; });
    } else {
        HLog::Error("PrewarmSpecialPools error! SpecialResData is null! levelId : {0}", pLevel);
    }
    std::vector<std::pair<Pool*, int>> missing;
    for (const auto& [id, count] : wanted) {
        Pool* pool = mPools.at(id).get();
        const int has = static_cast<int>(pool->Views.GetCount());
        if (has == 0) {
            // Remembered for RefreshPool, which builds the pool up to this size again.
            pool->InitialCapacity = count;
        }
        if (has < count) {
            missing.emplace_back(pool, count - has);
        }
        for (int i = count; i < has; ++i) {
            // The size is read when the task runs, so each takes one view off whatever is there
            // then: with 8 views and 5 wanted, three tasks are queued.
            mEmptying.AddTask([this, pool] { Resize(*pool, pool->Views.GetCount() - 1); });
        }
    }
    Fill(std::move(missing));
}

/// Makes so many views for each of these pools. The first one of a pool reads its template, and takes as long as many
/// that are copied from it. So that no frame has several of those, pools begin at even distances.
void EliminatePool::Fill(std::vector<std::pair<Pool*, int>> pMissing) {
    size_t all = 0;
    for (const auto& [pool, count] : pMissing) {
        all += static_cast<size_t>(count);
    }
    size_t begun = 0, copied = 0;  // pools that have their first view, and all of them
    for (size_t i = 0; i < all; ++i) {
        // Moves on to the oldest pool begun that still lacks views; the copies go to it until it
        // is full.
        while (copied < begun && pMissing[copied].second == 0) {
            ++copied;
        }
        // A pool begins when those already begun are complete, or when its even share of the way
        // is passed. With 6 views wanted of A and 2 of B, B begins at i = 5, since 1 * 8 < 5 * 2,
        // and the order is A A A A A B A B. Each count must be at least 1, because a beginning
        // takes one off unchecked; Prewarm passes no others.
        const bool begins = begun < pMissing.size() && (copied == begun || begun * all < i * pMissing.size());
        auto& [pool, left] = pMissing[begins ? begun++ : copied];
        --left;
        // Copies the pool's pointer, as pMissing is gone when the task runs. The pointer holds
        // because mPools owns each Pool through a unique_ptr.
        mFilling.AddTask([this, into = pool] { Resize(*into, into->Views.GetCount() + 1); });
    }
}

void EliminatePool::Resize(Pool& pPool, size_t pCount) {
    SweepLive();  // what came back in this frame may be destroyed
    // Both counts become signed first, since the difference is negative when shrinking: from 5 to
    // 3 it is -2.
    pPool.Views.ExpandPool(static_cast<int>(pCount) - static_cast<int>(pPool.Views.GetCount()));
}

void EliminatePool::RefreshPool(int pId) {
    if (const auto found = mPools.find(pId); found != mPools.end()) {
        // Going down to 0 first forces new views. They are all made within this call, not spread
        // over frames, and a number without a pool is passed over.
        Resize(*found->second, 0);
        Resize(*found->second, static_cast<size_t>(found->second->InitialCapacity));
        HLog::Info("RefreshPool : {0}", pId);
    }
}

void EliminatePool::RecoverCommonPools() {
    for (const auto& [id, pool] : mPools) {
        if (pool->IsCommon) {
            // ResidentCapacity is the count before the ratio: a pool prewarmed with 2 of 5 views
            // grows to 5 here, at once.
            Resize(*pool, static_cast<size_t>(pool->ResidentCapacity));
        }
    }
}

void EliminatePool::ReleaseLevelPools() {
    // Tasks still waiting would otherwise fill the emptied pools again.
    mFilling.Clear();
    mEmptying.Clear();
    RecoverCommonPools();
    for (const auto& [id, pool] : mPools) {
        if (!pool->IsCommon) {
            // The pool itself stays in mPools with no views, so a later Spawn treats it as
            // unprepared.
            Resize(*pool, 0);
        }
    }
}

size_t EliminatePool::CountLive() const {
    size_t count = 0;
    for (const auto& views : mLive) {
        // mLive may still hold views that went back since the last sweep, so its size would be too
        // large.
        count += static_cast<size_t>(std::ranges::count_if(views, &IEliminateView::HasSpawn));
    }
    return count;
}

std::map<int, int> EliminatePool::CountLent() const {
    std::map<int, int> counts;
    for (const auto& views : mLive) {
        for (const IEliminateView* view : views) {
            // Adds 0 for a view that has gone back, so a pool can appear here with a count of 0.
            counts[view->Kind().Id] += view->HasSpawn();
        }
    }
    return counts;
}

std::map<int, size_t> EliminatePool::PoolsInfo(bool pOfEffects) const {
    std::map<int, size_t> counts;
    for (const auto& [id, pool] : mPools) {
        if ((pool->UpdateOrder == Effects) == pOfEffects) {
            counts[id] = pool->Views.GetCount();
        }
    }
    return counts;
}

void EliminatePool::DebugPoolsInfo(int pType) const {
    std::string text;
    const auto add = [&](std::string_view pTitle, const std::map<int, size_t>& pCounts) {
        text += pTitle;
        for (const auto& [id, count] : pCounts) {
            text += "\n" + HLog::AddColor(std::to_string(id), LogColor::Green) + " : " +
                    HLog::AddColor(std::to_string(count), LogColor::Orange);
        }
        text += '\n';
    };
    // A number other than 0, 1 or 2 logs an empty text.
    if (pType == 0 || pType == 1) {
        add("[对象池] 表现层对象池信息：", GetViewPoolsInfo());
    }
    if (pType == 0 || pType == 2) {
        add("[对象池] 特效对象池信息：", GetEffectPoolsInfo());
    }
    HLog::Debug("{0}", text);
}

}  // namespace Tolvar::Eliminate
