#include "board/model/components/Obstacles.h"
#include "board/view/CellViewBase.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// An octopus may sit in it.
class JellyView final : public CellViewBase {
public:
    using CellViewBase::CellViewBase;

    void OnInitCompleted(const Entity& pEntity) override {
        if (Engine::SceneObject* octopus = Find("skin1/inhabitant")) {
            octopus->SetActive(pEntity.Is<IsHasOctopus>());
        }
    }
};

}  // namespace

const KindView kJellyView = {
    .Sounds = {.Hit = 2039, .Break = 2039, .Goal = 2019}, .Create = Make<JellyView>, .Look = Make<KindLook>};

}  // namespace Tolvar::Eliminate
