#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

class PufferView final : public OutlinedView {
public:
    PufferView(EliminatePool& pPool, const EliPool& pKind) : OutlinedView(pPool, pKind, {1, 0.78f, 0.2f}) {}
};

}  // namespace

const KindView kPufferView = {
    .Sounds = {.Hit = 2222, .Break = 2221}, .Create = Make<PufferView>, .Look = Make<KindLook>};

}  // namespace Tolvar::Eliminate
