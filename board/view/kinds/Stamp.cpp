#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"

namespace Tolvar::Eliminate {
namespace {

class StampAlbumView final : public OutlinedView {
public:
    StampAlbumView(EliminatePool& pPool, const EliPool& pKind) : OutlinedView(pPool, pKind, {0.72f, 0.45f, 0.25f}) {}
};

}  // namespace

const KindView kStampView = {.Sounds = {.Click = 2494, .Hit = 2375, .Break = 2372}};
const KindView kStampAlbumView = {.Create = Make<StampAlbumView>};

}  // namespace Tolvar::Eliminate
