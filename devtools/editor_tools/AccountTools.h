#pragma once

#include "engine/core/Data.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

/// Accounts that a developer has played with on this device.
namespace AccountTools {

struct AccountCacheItem {
    int64_t uid = 0;
    std::string name;
    FIELDS(uid, name)
};

class DealWithFirstAccountLoginToolData {
public:
    /// Names by their accounts; of an account that stands there twice the later one.
    std::map<int64_t, std::string> cacheUid() const;
    void SetCacheUid(const std::map<int64_t, std::string>& pNames);

    /// Throws for an account that is known, and leaves all as it was.
    void AddAccountCache(int64_t pUid, const std::string& pName);
    void RemoveAccountCache(int64_t pUid) {
        std::erase_if(cacheUidList, [=](const auto& pItem) { return pItem.uid == pUid; });
    }
    void ClearAccountCache() { cacheUidList.clear(); }

    FIELDS(cacheUidList)

private:
    std::vector<AccountCacheItem> cacheUidList;
};

/// The file that has them.
struct AboutAccountJsonClass {
    DealWithFirstAccountLoginToolData dealWithFirstAccountLoginToolData;
    FIELDS(dealWithFirstAccountLoginToolData)
};

}  // namespace AccountTools
