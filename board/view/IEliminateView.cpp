/*
 * Carries a pooled picture through its lives: OnSpawn resets what the last life left behind, and
 * OnDespawn brings the object back below the pool's root and hides it. In between, the view is
 * placed, masked and ordered through setters that do nothing without an object, some of them also
 * outside a life. A view whose entity goes is returned through Unlink, at once or after the time
 * that StayFor asked for.
 */
#include "board/view/IEliminateView.h"

#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/CameraViewController.h"
#include "board/view/EliminatePool.h"
#include "engine/animation/Skeleton.h"
#include "engine/render/Sprite.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

#include <utility>

using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {

// A Total of 0 never reaches the division: Current is then not below it, and the result is 1.
float ViewTimer::Step(float pDeltaTime) {
    Current += pDeltaTime;
    if (Current < Total) {
        return Current / Total;
    }
    IsRunning = false;
    return 1;
}

// Reports on the call after the one that reaches Total. With 0.1 seconds and frames of 0.06, two
// calls count up to 0.12 and return false, the third returns true.
bool ViewTimer::IsOver(float pDeltaTime) {
    if (!IsRunning) {
        return false;
    }
    if (Current < Total) {
        Current += pDeltaTime;
        return false;
    }
    IsRunning = false;
    return true;
}

IEliminateView::~IEliminateView() {
    if (mGo) {
        mGo->Destroy();
    }
}

void IEliminateView::OnSpawn() {
    // A new number makes callbacks that InThisLife wrapped in earlier lives do nothing. mHasSpawn
    // has to be set before SetScale below, which ignores a view outside a life.
    ++mLife;
    mHasSpawn = true;
    mEntity = {};
    mStaysUntil = 0;
    if (mGo) {
        if (mGo->Layer != 0) {
            mGo->SetLayerOfTree(0);
        }
        mGo->SetActive(true);
        mGo->SetLocalAngles(glm::vec3(0));
        SetScale(1);
    }
}

void IEliminateView::OnDespawn() {
    mHasSpawn = false;
    if (mGo) {
        // A view may have been hung below another object by SetParent; back at the root it no
        // longer shares that object's fate.
        if (mGo->Parent() != mPool.Root()) {
            mGo->SetParent(mPool.Root());
        }
        mGo->SetActive(false);
    }
}

void IEliminateView::DespawnSelf() {
    mPool.Despawn(*this);
}

const Entity* IEliminateView::Shown() const {
    return Env().Context.Find(mEntity);
}

void IEliminateView::Unlink() {
    // The link goes at once, even if the picture stays. After StayFor(2) at time 10, an Unlink at
    // 11.5 gives the view back 0.5 seconds later; InThisLife drops that call if the view has been
    // given back before.
    mEntity = {};
    if (const double rest = mStaysUntil - mPool.Time(); rest > 0) {
        mPool.After(static_cast<float>(rest), InThisLife([this] { DespawnSelf(); }));
    } else {
        DespawnSelf();
    }
}

void IEliminateView::StayFor(float pSeconds) {
    // The later end wins, so a short request never cuts a longer one.
    mStaysUntil = std::max(mStaysUntil, mPool.Time() + pSeconds);
}

glm::vec3 IEliminateView::GetPos() const {
    return mGo ? mGo->Position() : glm::vec3(0);
}

void IEliminateView::SetPos(const glm::vec3& pPosition) {
    if (mHasSpawn && mGo) {
        mGo->SetPosition(pPosition);
    }
}

void IEliminateView::SetRotation(const glm::vec3& pDegrees) {
    if (mHasSpawn && mGo) {
        mGo->SetAngles(pDegrees);
    }
}

void IEliminateView::SetScale3(const glm::vec3& pScale) {
    if (mHasSpawn && mGo) {
        // Callers count in board sizes: a scale of 1 becomes EliScale on the object.
        mGo->SetLocalScale(pScale * EliScale());
    }
}

void IEliminateView::SetActive(bool pActive) {
    if (mGo) {
        mGo->SetActive(pActive);
    }
}

void IEliminateView::SetParent(Engine::SceneObject* pParent) {
    if (mHasSpawn && mGo) {
        mGo->SetParent(pParent);
    }
}

void IEliminateView::SetSortingLayer(int pLayer) {
    if (mGo) {
        mGo->SetLayerOfTree(pLayer);
    }
}

void IEliminateView::FlyAboveUi() {
    SetSortingLayer(CameraViewController::AboveUiLayer);
    LeaveBoard();
}

void IEliminateView::LeaveBoard(const Engine::SceneObject* pPart) {
    if (mBoardMask) {
        mHasLeftBoard = true;
        ShowWithin(pPart, nullptr);
    }
}

void IEliminateView::ReturnToBoard(const Engine::SceneObject* pPart) {
    // The flag stays set, because other parts may still be outside. SetBoardMask clears it in the
    // next life.
    if (mHasLeftBoard) {
        ShowWithin(pPart, mBoardMask);
    }
}

void IEliminateView::SetBoardMask(const Engine::Opening* pMask) {
    // Walks the renderers only if the mask is another one or some part has left it. The exchange
    // stands first so that the new mask is stored in either case.
    if (std::exchange(mBoardMask, pMask) != pMask || mHasLeftBoard) {
        ShowWithin(nullptr, pMask);
    }
    mHasLeftBoard = false;
}

void IEliminateView::ShowWithin(const Engine::SceneObject* pPart, const Engine::Opening* pWindow) const {
    if (const Engine::SceneObject* part = pPart ? pPart : mGo) {
        for (Engine::Renderer* renderer : part->GetAllInChildren<Engine::Renderer>(true)) {
            renderer->Window = pWindow;
        }
    }
}

void IEliminateView::SetScreenLayer(int pLayer) {
    mLayer = pLayer;
    for (const Part& part : mParts) {
        // Built from the template's order each time, so repeated calls don't add up.
        part.Renderer->Order = pLayer + part.Order;
    }
}

void IEliminateView::UseParts(const Engine::SceneObject* pRoot) {
    // Old orders go back first, since a renderer may be collected again. With order 5 in layer 10
    // it stands at 15, and recording that as the template's would put it at 25.
    for (const Part& part : mParts) {
        part.Renderer->Order = part.Order;
    }
    mParts.clear();
    if (pRoot) {
        for (Engine::Renderer* renderer : pRoot->GetAllInChildren<Engine::Renderer>(true)) {
            mParts.push_back({renderer, renderer->Order});
        }
    }
    SetScreenLayer(mLayer);
}

void IEliminateView::Load(const std::string& pTemplate) {
    mGo = IResService::Create(pTemplate, mPool.Root());
    if (mGo) {
        mGo->Name = mKind.Name;
        mGo->SetActive(false);
    }
}

Engine::SceneObject* IEliminateView::Find(std::string_view pName) const {
    return mGo ? mGo->Find(pName) : nullptr;
}

std::shared_ptr<Engine::Sprite> IEliminateView::LoadSprite(std::string_view pName) {
    return pName.empty() ? nullptr : ZelDriver::GlobalResSvc->LoadAsset<Engine::Sprite>(pName);
}

EcsEnv& IEliminateView::Env() const {
    return mPool.Env;
}
const ViewSettings& IEliminateView::Cfg() const {
    return *mPool.Settings;
}
float IEliminateView::EliSize() const {
    return Env().RuntimeEliLogicCfg->EliSize.RawFloat();
}
float IEliminateView::EliScale() const {
    return Env().RuntimeEliLogicCfg->EliScale.RawFloat();
}

}  // namespace Tolvar::Eliminate
