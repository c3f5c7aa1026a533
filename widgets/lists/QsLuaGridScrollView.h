#pragma once

#include "engine/scene/Poolable.h"
#include "widgets/lists/ItemTemplate.h"
#include "widgets/lists/ListAdapter.h"

namespace Engine {
class LayoutGroup;
}

namespace Orvale::UI {

struct QsLuaGridParams : ListParams {
    int MaxCellsPerGroup = 4;
    Engine::Handle<Engine::SceneObject> GroupTemplate;  ///< of a row of cells; a plain one when null
    float SpacingInGroup = 0;
    float AlignInGroup = 0;  ///< where the cells of a row lie in the room that they leave: 0 at its start, 1 at its end
    bool IgnoreLayoutForEmptyCells = true;  ///< the cells of the last row are laid out alone

    void Describe(Engine::Fields& pFields);
};

/// A row of cells: a group whose children are the cells, used or not.
class QsLuaGridCellGroupViewsHolder : public ItemViewsHolder {
public:
    std::vector<Engine::Handle<Engine::SceneObject>> Cells;
    Engine::Handle<Engine::LayoutGroup> Group;
    int FirstCell = 0;
};

/// The grid whose cells scripts fill, as QsLuaListScrollView is for rows:
///
///     grid:AddItemUIRefreshListener(function(self, cell, item, done) … end, self)
///     grid:InitScrollView("template_ui_shopcell", {3, 1, 2})
///
/// A list of lines with several cells. It counts cells; the list below counts rows.
class QsLuaGridScrollView : public ListAdapter, public Engine::Poolable {
public:
    using Object = Engine::SceneObject*;
    using Callback = std::function<void()>;

    QsLuaGridScrollView() : ListAdapter(Params) {}

    QsLuaGridParams Params;
    std::vector<int> Data;

    Engine::Signal<Object, int, Callback> OnItemUIRefreshWithCallBack;  ///< a cell, its item, a function without effect
    Engine::Signal<Object, int> BeforeItemDestroy;
    Engine::Signal<> OnInitializedEvent;

    void InitScrollView(const std::string& pCellTemplateAddress, std::optional<std::vector<int>> pDataList);
    void InitScrollView(Object pCellTemplate, std::vector<int> pDataList);
    void ViewDispose();
    const std::string& GetCellTemplateAddress() const { return mTemplate.Address(); }

    void UpdateData(std::vector<int> pDataList, bool pEndEdgeStationary = false, bool pKeepVelocity = false);
    void Refresh(bool pEndEdgeStationary = false, bool pKeepVelocity = false) override;
    void UpdateDefaultItemSize(float pSize);
    void SetGridItemSpace(float pSpace);
    void SetIgnoreLayoutForEmptyCells(bool pIgnoreLayout);

    void SetSmoothScrollAnimationType(ListParams::Easing pType) { Params.SmoothScroll.Type = pType; }
    ListParams::Easing GetSmoothScrollAnimationType() const { return Params.SmoothScroll.Type; }
    /// Goes too far by some percent, where it is after pPeakTime of 1, and comes back. Else like SmoothScrollTo.
    bool SmoothOutBackScrollTo(int pCellIndex, float pDuration, float pPeakTime, float pOvershootPercent,
                               double pViewportPoint, double pCellPoint, Callback pOnDone, bool pReplaceRunning);

    void OnEnable() override;
    void OnDestroy() override;
    void ResetState() override { ViewDispose(); }
    void Describe(Engine::Fields& pFields) override;

protected:
    void OnInitialized() override { OnInitializedEvent(); }
    HolderPtr CreateViewsHolder(int pItemIndex) override;
    void UpdateViewsHolder(ItemViewsHolder& pHolder) override;
    void OnBeforeDestroyViewsHolder(ItemViewsHolder& pHolder, bool pIsActive) override;
    void DestroyRecyclableItemRoot(ItemViewsHolder& pHolder) override;

private:
    void Begin(std::vector<int> pDataList);
    Engine::SceneObject* GroupTemplate();
    void RefreshVisible();
    void Arrange(QsLuaGridCellGroupViewsHolder& pRow);

    ItemTemplate mTemplate;
    std::optional<std::vector<int>> mInitCache;  // the cells until the grid can begin
};

}  // namespace Orvale::UI
