/*
 * Turns names of shader values into numbers and keeps values in a short list under those numbers.
 * A name is looked up when its Property is made; setting and removing then compare numbers only.
 */
#include "engine/render/Properties.h"

#include <algorithm>
#include <deque>
#include <unordered_map>

namespace Engine {
namespace {

struct Names {
    std::deque<std::string> mAll;
    std::unordered_map<std::string_view, int> mIds;
};
// Never destroyed: other static objects hold properties.
Names& KnownNames() {
    static Names& sNames = *new Names;
    return sNames;
}

}  // namespace

Property::Property(std::string_view pName) {
    Names& names = KnownNames();
    auto known = names.mIds.find(pName);
    if (known == names.mIds.end()) {
        // A deque does not move its strings when it grows at the end, so the views that serve as
        // keys in mIds stay valid.
        names.mAll.emplace_back(pName);
        known = names.mIds.emplace(names.mAll.back(), static_cast<int>(names.mAll.size()) - 1).first;
    }
    mId = known->second;
}

const std::string& Property::Name() const {
    return KnownNames().mAll[static_cast<size_t>(mId)];
}

void Properties::Set(Property pName, PropertyValue pValue) {
    for (auto& [name, value] : mValues) {
        if (name == pName) {
            value = std::move(pValue);
            return;
        }
    }
    mValues.emplace_back(pName, std::move(pValue));
}

void Properties::Remove(Property pName) {
    std::erase_if(mValues, [pName](const auto& pEntry) { return pEntry.first == pName; });
}

Properties& Properties::Global() {
    static Properties sGlobal;
    return sGlobal;
}

}  // namespace Engine
