#pragma once

#include "board/view/CellViewBase.h"

namespace Engine {
class TextRenderer;
}

namespace Tolvar::Eliminate {

/// The picture of something that covers several grids, at their middle. This class alone shows one picture, as large as
/// fits.
class BigCellViewBase : public CellViewBase {
public:
    using CellViewBase::CellViewBase;
    void OnSpawn() override;
    void OnInitCompleted(const Entity& pEntity) override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;

protected:
    /// Shows a piece that it waits for, and how many of them, or so many grids below its middle. It must be in its
    /// place.
    void ShowWanted(int pCellId, int pCount = 0, float pBelow = 0.9f);

private:
    void Cover(const std::vector<GridPosition>& pGrids);

    Engine::SpriteRenderer* mWanted = nullptr;
    Engine::TextRenderer* mCount = nullptr;
};

}  // namespace Tolvar::Eliminate
