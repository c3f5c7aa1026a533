#include "devtools/editor_tools/InspectorModules.h"

#include "framework/util/Format.h"

namespace Orvale {

std::string QsInspectorProgressModule::customValueString() const {
    return customValueStringGetter ? customValueStringGetter(currentProgress, progressMaxValue, progressMinValue)
                                   : ZelFramework::Format("{0:F2}/{1:F2}", currentProgress, progressMaxValue);
}

void QsInspectorVerticalButtonGroupModule::RichButtonLabels(const std::vector<std::string>& pLabels) {
    mShowButtonNum = static_cast<int>(pLabels.size());
    std::copy_n(pLabels.begin(), std::min(pLabels.size(), ButtonLabels.size()), ButtonLabels.begin());
}

void QsInspectorVerticalButtonGroupModule::Press(int pButton) {
    if (FoldButtonIndex != pButton) {
        SelectButtonIndex = pButton;
    }
    if (OnClickButton) {
        OnClickButton(pButton);
    }
}

}  // namespace Orvale

namespace AccountTools {

std::map<int64_t, std::string> DealWithFirstAccountLoginToolData::cacheUid() const {
    std::map<int64_t, std::string> names;
    for (const auto& [uid, name] : cacheUidList) {
        names[uid] = name;
    }
    return names;
}

void DealWithFirstAccountLoginToolData::SetCacheUid(const std::map<int64_t, std::string>& pNames) {
    cacheUidList.clear();
    for (const auto& [uid, name] : pNames) {
        cacheUidList.push_back({uid, name});
    }
}

void DealWithFirstAccountLoginToolData::AddAccountCache(int64_t pUid, const std::string& pName) {
    if (std::ranges::count(cacheUidList, pUid, &AccountCacheItem::uid) > 0) {
        throw std::invalid_argument("The account " + std::to_string(pUid) + " is known already");
    }
    cacheUidList.push_back({pUid, pName});
}

}  // namespace AccountTools
