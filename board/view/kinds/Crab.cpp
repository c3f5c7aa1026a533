#include "board/model/components/Obstacles.h"
#include "board/view/CellViewBase.h"
#include "board/view/kinds/KindView.h"
#include "engine/animation/Tween.h"

using Engine::Tweens;

namespace Tolvar::Eliminate {
namespace {

/// A crab may sit in it, and moves on to another one.
class CrabView final : public CellViewBase {
public:
    using CellViewBase::CellViewBase;

    void OnInitCompleted(const Entity& pEntity) override { ShowCrab(pEntity.Is<IsHasCrab>()); }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        CellViewBase::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CrabMove) {
            ShowCrab(pCmd.BoolArg);
            if (pCmd.BoolArg && mCrab) {
                mCrab->SetPosition(pCmd.TargetPos);
                Tweens::MoveLocal(*mCrab, glm::vec3(0), 0.25f);
            }
        }
    }

private:
    void ShowCrab(bool pShown) {
        if (mCrab) {
            Tweens::Kill(*mCrab, true);
            mCrab->SetActive(pShown);
        }
    }

    Engine::SceneObject* const mCrab = Find("skin1/inhabitant");
};

}  // namespace

const KindView kCrabView = {.Sounds = {.Click = 2480, .Hit = 2086, .Break = 2086, .Goal = 2087},
                            .Create = Make<CrabView>};

}  // namespace Tolvar::Eliminate
