/*
 * Shows a flat list of cell items as rows for the list adapter below it. Refresh turns the number
 * of cells into a number of rows, CreateViewsHolder builds a row with a full set of cells, and
 * UpdateViewsHolder gives the row its range of Data and calls the listeners for the cells in use.
 * Data that arrives before the grid is initialised and active waits in mInitCache until OnEnable
 * or a later InitScrollView. Rows and their cells return to their pools separately.
 */
#include "widgets/lists/QsLuaGridScrollView.h"

#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "resources/ObjectPool.h"

#include <cmath>

using Engine::SceneObject;

namespace Orvale::UI {

void QsLuaGridParams::Describe(Engine::Fields& pFields) {
    ListParams::Describe(pFields);
    pFields("maxCellsPerGroup", MaxCellsPerGroup);
    pFields("groupTemplate", GroupTemplate);
    pFields("spacingInGroup", SpacingInGroup);
    pFields("alignInGroup", AlignInGroup);
    pFields("ignoreLayoutForEmptyCells", IgnoreLayoutForEmptyCells);
    // The value divides cell counts and indices throughout this class, so zero would be a division
    // by zero.
    pFields.Check(MaxCellsPerGroup > 0, "needs cells in its rows");
}

void QsLuaGridScrollView::Describe(Engine::Fields& pFields) {
    pFields("params", Params);
    pFields("useObjectPoolForCells", mTemplate.Pooled);
}

// ---- Set-up

void QsLuaGridScrollView::InitScrollView(const std::string& pCellTemplateAddress,
                                         std::optional<std::vector<int>> pDataList) {
    // A null list leaves the grid as it is, whereas an empty one goes on and gives zero rows.
    if (!pDataList) {
        return Engine::Log::Info("InitScrollView dataList is null");
    }
    // Rows hold cells taken from the template, so they can't be kept once it has changed.
    if (mTemplate.Set(pCellTemplateAddress)) {
        DestroyViews();
    }
    Begin(std::move(*pDataList));
}

void QsLuaGridScrollView::InitScrollView(Object pCellTemplate, std::vector<int> pDataList) {
    if (mTemplate.Set(pCellTemplate)) {
        DestroyViews();
    }
    Begin(std::move(pDataList));
}

void QsLuaGridScrollView::Begin(std::vector<int> pDataList) {
    if (!Owner().Active()) {
        // A second call while inactive replaces the waiting list; only the latest is shown.
        mInitCache = std::move(pDataList);
        return;
    }
    // Must come before UpdateData, which would otherwise put the list back into the cache.
    if (!IsInitialized()) {
        Init();
    }
    UpdateData(std::move(pDataList));
}

void QsLuaGridScrollView::OnEnable() {
    // UpdateData can fill the cache before a template is set, in which case the data goes on
    // waiting. The cache is emptied before Begin runs, since Begin may fill it again.
    if (mInitCache && mTemplate) {
        Begin(*std::exchange(mInitCache, std::nullopt));
    }
}

void QsLuaGridScrollView::ViewDispose() {
    StopMovement();
    if (IsInitialized()) {
        // Emptied while the listeners are still attached, so that they hear what this refresh
        // reports; they are removed afterwards.
        Data.clear();
        Refresh();
    }
    OnItemUIRefreshWithCallBack.RemoveAll();
    BeforeItemDestroy.RemoveAll();
    OnInitializedEvent.RemoveAll();
    mInitCache.reset();
    Clear();
}

void QsLuaGridScrollView::OnDestroy() {
    OnItemUIRefreshWithCallBack.RemoveAll();
    ListAdapter::OnDestroy();
}

// ---- Cells

void QsLuaGridScrollView::UpdateData(std::vector<int> pDataList, bool pEndEdgeStationary, bool pKeepVelocity) {
    if (IsInitialized()) {
        Data = std::move(pDataList);
        Refresh(pEndEdgeStationary, pKeepVelocity);
    } else {
        mInitCache = std::move(pDataList);
    }
}

void QsLuaGridScrollView::Refresh(bool pEndEdgeStationary, bool pKeepVelocity) {
    const int cells = static_cast<int>(Data.size());
    // Rounds up so that a part-filled row counts: with 4 cells per row, 10 cells give (10 + 3) / 4
    // = 3 rows, 8 give 2 and 0 give 0.
    ChangeItemsCount(CountChange::Reset, (cells + Params.MaxCellsPerGroup - 1) / Params.MaxCellsPerGroup, 0,
                     pEndEdgeStationary, pKeepVelocity);
}

void QsLuaGridScrollView::UpdateDefaultItemSize(float pSize) {
    if (IsInitialized()) {
        Params.DefaultItemSize = pSize;
        Refresh();
    }
}

void QsLuaGridScrollView::SetGridItemSpace(float pSpace) {
    if (std::abs(Params.SpacingInGroup - pSpace) >= 0.01f) {
        Params.SpacingInGroup = pSpace;
        RefreshVisible();
    }
}

void QsLuaGridScrollView::SetIgnoreLayoutForEmptyCells(bool pIgnoreLayout) {
    Params.IgnoreLayoutForEmptyCells = pIgnoreLayout;
    RefreshVisible();
}

void QsLuaGridScrollView::RefreshVisible() {
    // Goes through a copy, so the loop holds even if laying out a row changes the list of visible
    // holders.
    for (const HolderPtr& holder : std::vector(VisibleHolders())) {
        Arrange(static_cast<QsLuaGridCellGroupViewsHolder&>(*holder));
    }
}

bool QsLuaGridScrollView::SmoothOutBackScrollTo(int pCellIndex, float pDuration, float pPeakTime,
                                                float pOvershootPercent, double pViewportPoint, double pCellPoint,
                                                Callback pOnDone, bool pReplaceRunning) {
    const ListParams::ScrollEase usual = Params.SmoothScroll;
    Params.SmoothScroll.Type = ListParams::Easing::OUT_BACK;
    Params.SmoothScroll.PeakTime = pPeakTime;
    // A percentage becomes a factor of the way: 10 gives 1.1.
    Params.SmoothScroll.Overshoot = 1 + pOvershootPercent / 100;
    // Cell 9 in rows of 4 lies in row 2. Negative indices are handled apart because integer
    // division rounds towards zero: -3 / 4 would give 0, a valid row.
    const bool isStarted = SmoothScrollTo(pCellIndex < 0 ? -1 : pCellIndex / Params.MaxCellsPerGroup, pDuration,
                                          pViewportPoint, pCellPoint, std::move(pOnDone), pReplaceRunning);
    Params.SmoothScroll = usual;  // the scroll keeps what it has begun with
    return isStarted;
}

// ---- Rows of cells

SceneObject* QsLuaGridScrollView::GroupTemplate() {
    // Made once and kept in Params, inactive because it only serves as the pattern for rows.
    if (!Params.GroupTemplate) {
        SceneObject* group = SceneObject::Create("CellGroup", &Owner());
        group->SetActive(false);
        group->AddRect();
        group->Add<Engine::LayoutGroup>();
        Params.GroupTemplate = group;
    }
    return Params.GroupTemplate.Get();
}

ListAdapter::HolderPtr QsLuaGridScrollView::CreateViewsHolder(int) {
    auto holder = std::make_shared<QsLuaGridCellGroupViewsHolder>();
    SceneObject* root = ObjectPool::Get(GroupTemplate(), Params.Content.Get());
    root->SetActive(true);
    glm::vec2 high(0.5f);
    glm::vec2 low(0.5f);
    // Axis() is the scroll direction, 1 for vertical, so !Axis() is the direction across. In a
    // vertical list the anchors run from x 0 to 1, and the zero size delta below makes the row
    // exactly as wide as the content.
    low[!Axis()] = 0;
    high[!Axis()] = 1;
    root->AddRect().SetAnchors(low, high);  // as broad as the content
    glm::vec2 size = root->Rect()->SizeDelta();
    size[!Axis()] = 0;
    root->Rect()->SetSizeDelta(size);
    holder->root = root;
    holder->Group = &root->GetOrAdd<Engine::LayoutGroup>();
    // Even the last row gets its full number of cells, so any holder can later serve any row;
    // Arrange hides the surplus.
    for (int i = 0; i < Params.MaxCellsPerGroup; ++i) {
        holder->Cells.emplace_back(mTemplate.Take(root));
    }
    return holder;
}

void QsLuaGridScrollView::UpdateViewsHolder(ItemViewsHolder& pHolder) {
    auto& row = static_cast<QsLuaGridCellGroupViewsHolder&>(pHolder);
    // Arrange reads FirstCell, so it is set first. Row 2 with 4 cells per row starts at cell 8.
    row.FirstCell = row.ItemIndex * Params.MaxCellsPerGroup;
    Arrange(row);
    for (size_t i = 0; i < row.Cells.size(); ++i) {
        const size_t cell = static_cast<size_t>(row.FirstCell) + i;
        // With 10 items, row 2 fills cells 8 and 9 and passes over 10 and 11.
        if (cell < Data.size() && row.Cells[i]) {
            OnItemUIRefreshWithCallBack(row.Cells[i].Get(), Data[cell], [] {});
        }
    }
}

/// Shows the cells that have an item and lays the row out.
void QsLuaGridScrollView::Arrange(QsLuaGridCellGroupViewsHolder& pRow) {
    for (size_t i = 0; i < pRow.Cells.size(); ++i) {
        if (SceneObject* cell = pRow.Cells[i].Get()) {
            const bool isUsed = static_cast<size_t>(pRow.FirstCell) + i < Data.size();
            // An empty cell that keeps its place is there, without a size.
            cell->SetActive(isUsed || !Params.IgnoreLayoutForEmptyCells);
            cell->SetLocalScale(isUsed ? 1.0f : 0.0f);
        }
    }
    using Direction = Engine::LayoutGroup::Direction;
    pRow.Group->Way = Axis() ? Direction::Horizontal : Direction::Vertical;
    pRow.Group->Spacing = glm::vec2(Params.SpacingInGroup);
    // In a horizontal list the cells of a row are stacked, and y grows upwards, so the value is
    // turned round: 0 gives y = 1, the top.
    pRow.Group->Align = Axis() ? glm::vec2(Params.AlignInGroup, 0.5f) : glm::vec2(0.5f, 1 - Params.AlignInGroup);
    Engine::LayoutController::Rebuild(*pRow.root);
}

void QsLuaGridScrollView::OnBeforeDestroyViewsHolder(ItemViewsHolder& pHolder, bool) {
    const auto& row = static_cast<QsLuaGridCellGroupViewsHolder&>(pHolder);
    for (size_t i = 0; i < row.Cells.size(); ++i) {
        if (row.Cells[i]) {
            // Reports the cell's index, not its item, and does so for unused cells too: with 10
            // items in rows of 4, the last row reports 8 to 11.
            BeforeItemDestroy(row.Cells[i].Get(), row.FirstCell + static_cast<int>(i));
        }
    }
}

void QsLuaGridScrollView::DestroyRecyclableItemRoot(ItemViewsHolder& pHolder) {
    // CreateViewsHolder adds a full set of cells to each root it gets, so the cells leave before
    // the root goes back to the pool.
    for (const auto& cell : std::exchange(static_cast<QsLuaGridCellGroupViewsHolder&>(pHolder).Cells, {})) {
        mTemplate.Put(cell.Get());
    }
    ObjectPool::Put(pHolder.root.Get());
    pHolder.root = nullptr;
}

}  // namespace Orvale::UI
