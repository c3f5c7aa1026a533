#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

class SushiView final : public OutlinedView {
public:
    SushiView(EliminatePool& pPool, const EliPool& pKind) : OutlinedView(pPool, pKind, {0.62f, 0.74f, 0.95f}) {}
};

}  // namespace

const KindView kSushiView = {.Sounds = {.Hit = 2124, .Break = 2329}, .Create = Make<SushiView>};

}  // namespace Tolvar::Eliminate
