#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

class IceView final : public OutlinedView {
public:
    IceView(EliminatePool& pPool, const EliPool& pKind) : OutlinedView(pPool, pKind, {0.85f, 0.96f, 1}) {}
};

}  // namespace

const KindView kIceView = {.Sounds = {.Hit = 2049, .Break = 2050}, .Create = Make<IceView>};

}  // namespace Tolvar::Eliminate
