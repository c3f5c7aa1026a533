/*
 * Finds the working points of a building in the tree of its template by paths and numbered names,
 * and plays states on the animator of its model. AutoBindPartNodes drives the search: it fills the
 * simple lists itself and leaves counters, seats and play places to helpers, which also relate
 * nodes to each other. It assigns each list and node anew, so it can be run again after the tree
 * has changed. Missing nodes lead to warnings and empty results, not to a stop.
 */
#include "world/buildings/BuildPartView.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "framework/util/Format.h"
#include "ui/anim/AnimatorExtension.h"
#include "world/map/NumberUtil.h"

#include <algorithm>
#include <span>

using Engine::SceneObject;
using ZelFramework::Format;

namespace Tolvar::Build {
namespace {

// Slots are numbered from 1, because SlotOf uses 0 for a name that is no slot.
constexpr int MaxSlotIndex = 999;

/// The number after the prefix; 0 when it is another name.
int SlotOf(const SceneObject& pObject, std::string_view pPrefix) {
    // With the prefix "Sit", "Sit12" gives 12, while "Sit1000" is out of range and gives 0. The
    // prefix is compared with its exact letters. It is checked before substr, which would throw
    // for a name shorter than the prefix.
    const std::string_view name = pObject.Name;
    const int slot = name.starts_with(pPrefix) ? NumberUtil::Parse(name.substr(pPrefix.size()), 0) : 0;
    return slot >= 1 && slot <= MaxSlotIndex ? slot : 0;
}

// Lets callers loop over a node that was not found as if it had no children. The span only views
// the parent's list, so it must not be kept while children are added or removed.
std::span<SceneObject* const> ChildrenOf(const SceneObject* pParent) {
    return pParent ? pParent->Children() : std::span<SceneObject* const>();
}

// Looks at direct children only and keeps their order in the tree, not that of their numbers:
// "Sit3" before "Sit1" stays first. Gaps and repeated numbers are accepted.
BuildPartView::Nodes Slots(const SceneObject* pParent, std::string_view pPrefix) {
    BuildPartView::Nodes slots;
    for (SceneObject* child : ChildrenOf(pParent)) {
        if (SlotOf(*child, pPrefix) > 0) {
            slots.emplace_back(child);
        }
    }
    return slots;
}

// Includes pObject itself and goes on below a place that it has found, so places may be nested at
// any depth.
void CollectPlaces(SceneObject& pObject, std::vector<std::pair<int, SceneObject*>>& pPlaces) {
    if (const int slot = SlotOf(pObject, "buildplayerRoot")) {
        pPlaces.emplace_back(slot, &pObject);
    }
    for (SceneObject* child : pObject.Children()) {
        CollectPlaces(*child, pPlaces);
    }
}

}  // namespace

void BuildPartView::Warn(const std::string& pWhat) const {
    Engine::Log::Warning("[BuildPartView] 预制件 \"" + Owner().Name + "\": " + pWhat);
}

void BuildPartView::AutoBindPartNodes() {
    const auto find = [&](const char* pPath) { return Owner().Find(pPath); };
    const SceneObject* root = find("Root");
    if (!root) {
        // There is no return here on purpose: the lookups below then find nothing and overwrite
        // what an earlier run had bound. This one warning stands for all, as the later ones are
        // held back without a root.
        Warn("未找到子节点 Root，部件子路径均未绑定。");
    }
    mFormulaStartNodes = Slots(find("Root/FormulaNode"), "FormulaStart");
    mFormulaEndNodes = Slots(find("Root/FormulaNode"), "FormulaEnd");
    BindTakeout(root);
    BindSeats(find("Root/DineInNode"));
    mSitNodes = Slots(find("Root/SitNode"), "Sit");
    mSitStandNodes = Slots(find("Root/SitNode"), "Stand");
    mBuildVisitorNodes = Slots(find("Root/BuildVisitorNode"), "BuildVisitor");
    BindPlaces(find("Root/PartNode"));
    const SceneObject* spending = find("Root/SpendingNode");
    mSpendingBoxNode = spending ? spending->Find("Box") : nullptr;
    mBuildEffectNode = find("Root/EffectNode/BuildEffectNode");
    mEmotionRoot = find("Root/EmotionNode");
    if (root) {
        WarnOfMissing();
    }
}

void BuildPartView::BindTakeout(const SceneObject* pRoot) {
    mTakeoutNodes.clear();
    for (const SceneObject* child : ChildrenOf(pRoot)) {
        if (child->Name.starts_with("TakeoutNode")) {
            mTakeoutNodes.push_back(Slots(child, "Takeout"));
        }
    }
    // Sets without slots go before the pairs are numbered. If "TakeoutNode1" has no slots and
    // "TakeoutNode2" has some, the latter becomes the first set and is paired with
    // "DownVisitorNode1".
    std::erase_if(mTakeoutNodes, [](const Nodes& pSlots) { return pSlots.empty(); });
    if (mTakeoutNodes.empty()) {
        if (pRoot) {
            Warn("未绑定任何外卖槽位，请检查 Root 下 TakeoutNode* 及子节点 Takeout* 命名。");
        }
        // Keeps the promise of at least one set. The loop below then still makes one pair for it,
        // whose up point is empty.
        mTakeoutNodes.emplace_back();
    }

    const SceneObject* down = Owner().Find("Root/DownVisitorNode");
    if (pRoot && !down) {
        Warn("未找到 Root/DownVisitorNode，下客点将无法自动绑定。");
    }
    mUpVisitorPoints.clear();
    for (size_t i = 0; i < mTakeoutNodes.size(); ++i) {
        const Nodes& slots = mTakeoutNodes[i];
        // Visitors get on at the first slot of the set. The down point is found by the set's
        // position counted from 1, so the set at i = 0 belongs to "DownVisitorNode1".
        const UpDownVisitorPoint points = {slots.empty() ? nullptr : slots.front(),
                                           down ? down->Find("DownVisitorNode" + std::to_string(i + 1)) : nullptr};
        // When the whole parent is missing, that has been told once above, so the single points
        // are only reported when it exists.
        if (down && !points.DownPoint) {
            Warn(Format("第 {0} 套上下客：未找到子节点 DownVisitorNode{1}。", i + 1, i + 1));
        }
        if (pRoot && !points.UpPoint) {
            Warn(Format("第 {0} 套上下客：上客点缺失（对应外卖组首槽未绑定）。", i + 1));
        }
        mUpVisitorPoints.push_back(points);
    }
}

void BuildPartView::BindSeats(const SceneObject* pDineIn) {
    mDineInNodes = Slots(pDineIn, "DineIn");
    mDineInQueueUpNodes = Slots(pDineIn, "QueueUp");
    mWaitingToDineNodes.clear();
    // A seat without a waiting place adds nothing, so the waiting list can be shorter than that of
    // the seats and positions in the two need not agree.
    for (const Node& seat : mDineInNodes) {
        const auto children = seat->Children();
        const auto waits = [&](const SceneObject* pChild) {
            // The place belongs to the seat by its number: below "DineIn3" only "WaitingToDine3"
            // fits. Seats come from Slots and so have a number of at least 1, which keeps children
            // with other names, whose number is 0, from matching.
            return SlotOf(*pChild, "WaitingToDine") == SlotOf(*seat, "DineIn");
        };
        if (const auto place = std::ranges::find_if(children, waits); place != children.end()) {
            mWaitingToDineNodes.emplace_back(*place);
        }
    }
}

void BuildPartView::BindPlaces(SceneObject* pPart) {
    // Both results are emptied before the early return, so that nothing of an earlier binding
    // survives when the part node is gone.
    mBuildingPlayNodes.clear();
    modelAnimator = nullptr;
    if (!pPart) {
        return;
    }
    std::vector<std::pair<int, SceneObject*>> places;
    CollectPlaces(*pPart, places);
    // Places are found in the order of the tree but are wanted by number. The sort is stable, so
    // places with the same number stay in tree order.
    std::ranges::stable_sort(places, {}, &std::pair<int, SceneObject*>::first);
    for (const auto& [slot, place] : places) {
        mBuildingPlayNodes.emplace_back(place);
    }
    for (Engine::Animator* animator : pPart->GetAllInChildren<Engine::Animator>(true)) {
        // The first animator that has states wins; those without are passed over because they
        // could not play anything.
        if (animator->States && !modelAnimator) {
            modelAnimator = animator;
        }
    }
    if (!modelAnimator) {
        Warn("Root/PartNode 下未找到带控制器的 Animator。");
    }
}

void BuildPartView::WarnOfMissing() const {
    // These paths repeat those in AutoBindPartNodes, so a path changed there has to be changed
    // here too. The second text says what cannot be bound without it.
    static constexpr std::pair<const char*, const char*> Optional[] = {
        {"Root/FormulaNode", "配方始/末槽"},
        {"Root/DineInNode", "堂食相关槽位"},
        {"Root/SitNode", "坐下/站位槽位"},
        {"Root/BuildVisitorNode", "建筑游客槽位"},
        {"Root/PartNode", "游玩节点（buildplayerRoot*）"},
        {"Root/SpendingNode", "消费宝箱"},
        {"Root/EffectNode/BuildEffectNode", "建筑特效"},
        {"Root/EmotionNode", "表情节点"}};
    for (const auto& [path, hint] : Optional) {
        if (!Owner().Find(path)) {
            Warn(std::string("未找到 ") + path + "，" + hint + "将无法自动绑定。");
        }
    }
}

void BuildPartView::PlayAni(const std::string& pState, std::function<void()> pCallBack) {
    if (modelAnimator) {
        AnimatorExtension::PlayCrossFadeInFixedTimeWithCallback(modelAnimator, pState, 0, std::move(pCallBack));
    } else {
        Engine::Call(pCallBack);
    }
}

int BuildPartView::WaitAniEndAfterTrigger(const std::string& pState, std::function<void()> pCallBack, float pLeadTime) {
    if (modelAnimator) {
        return AnimatorExtension::WaitForTriggerStateEndWithCallback(modelAnimator, pState, std::move(pCallBack),
                                                                     pLeadTime);
    }
    // With no animator there is nothing to wait for: the callback has already run when 0 is
    // returned.
    Engine::Call(pCallBack);
    return 0;
}

}  // namespace Tolvar::Build
