#include "board/model/components/Obstacles.h"
#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

/// An octopus may sit in it.
class JellyView final : public OutlinedView {
public:
    JellyView(EliminatePool& pPool, const EliPool& pKind) : OutlinedView(pPool, pKind, {0.98f, 0.5f, 0.72f}) {}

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
