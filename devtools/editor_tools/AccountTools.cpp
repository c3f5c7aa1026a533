/*
 * Keeps the known accounts as a list in order of entry and converts it to and from a map by uid,
 * with AddAccountCache refusing a uid that is already there.
 */
#include "devtools/editor_tools/AccountTools.h"

#include <algorithm>
#include <stdexcept>

namespace AccountTools {

std::map<int64_t, std::string> DealWithFirstAccountLoginToolData::cacheUid() const {
    std::map<int64_t, std::string> names;
    for (const auto& [uid, name] : cacheUidList) {
        // Assignment overwrites, so the entries {7, "a"} and {7, "b"} give "b"; emplace would keep
        // "a".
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
