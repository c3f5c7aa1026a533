#pragma once

#include "widgets/lists/QsLuaListScrollView.h"

namespace Orvale::UI {

/// What is seen of a scripted list beyond its resting rows: where rows come in from, the item that stays pinned to an
/// edge, and the one that moves to a new place.
struct QsLuaListScrollViewLogic {
    using List = QsLuaListScrollView;

    // ---- Rows that come in from a side: where they begin, how long their way is, and where they are on it
    static std::pair<glm::vec3, float> GetItemEnterAnimStartPosition(const List& pList, const ItemViewsHolder& pHolder,
                                                                     QsListEnterAnimType pType);
    static glm::vec3 GetItemEnterAnimFramePosition(const List& pList, const ItemViewsHolder& pHolder, float pProgress,
                                                   float pLength, const Engine::Curve& pCurve,
                                                   QsListEnterAnimType pType);

    static void HideAllItems(List& pList);
    static void HandlerUserDragEnableState(List& pList, bool pIsEnable);

    // ---- The pinned item
    static void RefreshOutHangItem(List& pList);
    static void HideOutHangItem(List& pList);

    // ---- The item that changes its place: a copy lifts out, the list scrolls along, and the copy settles in its row
    static void PlayPosChangeAnim(List& pList);
    /// The copy passes its neighbours: each gets the number of its place.
    static void DealWithPosAnimEffectOnScrolling(List& pList);
    /// Ends the move at once, wherever the copy is.
    static void EndPosChange(List& pList);

private:
    static glm::vec3 ZeroCenter(const List& pList, const ItemViewsHolder& pHolder);
    static void SetContentMaskPaddingValue(List& pList, const glm::vec2& pStartAndEnd);
    struct ShowState {
        bool IsShown, IsAtStart;
    };
    static ShowState GetOutHangItemShowState(const List& pList);
    static void AddScrollEventToOutHangItem(List& pList);

    static bool CreatePosChangeAnimItem(List& pList, int pDataIndex);
    static Engine::Task<> LiftOut(List& pList);
    static void PosChangeAnimFirstScrollOver(List& pList);
    static Engine::Task<> GoOnAndSettle(List& pList, float pTargetY);
};

}  // namespace Orvale::UI
