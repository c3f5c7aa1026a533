#pragma once

#include "engine/scene/Object.h"

#include <unordered_map>

namespace Tolvar::Build {

/// Views by a number. The first one under a number stays until it leaves.
template <class View>
class ViewRecords {
public:
    void Add(int pKey, View& pView) {
        Engine::Handle<View>& place = mViews[pKey];
        if (!place) {
            place = &pView;
        }
    }
    /// Only where it is this one.
    void Remove(int pKey, const View& pView) {
        if (Find(pKey) == &pView) {
            mViews.erase(pKey);
        }
    }
    /// Moves a view from one number to another; 0 is none.
    void Move(int& pKey, int pTo, View& pView) {
        Remove(pKey, pView);
        pKey = pTo;
        if (pTo != 0) {
            Add(pTo, pView);
        }
    }
    /// The view with that key, or null.
    View* Find(int pKey) const {
        const auto found = mViews.find(pKey);
        return found == mViews.end() ? nullptr : found->second.Get();
    }
    size_t Count() const { return mViews.size(); }
    void Clear() { mViews.clear(); }

private:
    std::unordered_map<int, Engine::Handle<View>> mViews;
};

}  // namespace Tolvar::Build
