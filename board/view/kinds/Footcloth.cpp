#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

class FootclothView final : public OutlinedView {
public:
    FootclothView(EliminatePool& pPool, const EliPool& pKind) : OutlinedView(pPool, pKind, {1, 0.84f, 0.42f}) {}
};

}  // namespace

const KindView kFootclothView = {.Create = Make<FootclothView>};

}  // namespace Tolvar::Eliminate
