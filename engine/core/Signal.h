#pragma once

#include "engine/core/AtEnd.h"
#include "engine/core/Log.h"

#include <functional>
#include <list>

namespace Engine {

/// Something that happens, and who wants to know. While it is being told, listeners may come and go: new ones hear the
/// next one, removed ones hear nothing more. What a listener throws is logged, and the others hear of it all the same.
/// Main thread only.
template <class... Args>
class Signal {
public:
    using Listener = std::function<void(Args...)>;

    /// Returns the number to Remove it with.
    int Add(Listener pListener) {
        mSlots.push_back({++mLastId, std::move(pListener)});
        return mLastId;
    }

    void Remove(int pId) {
        for (Slot& slot : mSlots) {
            if (slot.mId == pId) {
                slot.mId = Gone;
            }
        }
        Sweep();
    }

    void RemoveAll() {
        for (Slot& slot : mSlots) {
            slot.mId = Gone;
        }
        Sweep();
    }

    bool Empty() const { return mSlots.empty(); }

    void operator()(Args... pArgs) {
        ++mTelling;
        const AtEnd told([this] {
            --mTelling;
            Sweep();
        });
        int last = mLastId;
        for (Slot& slot : mSlots) {
            if (slot.mId > last) {
                break;
            }
            if (slot.mId == Gone) {
                continue;
            }
            try {
                slot.mListener(pArgs...);
            } catch (...) {
                Log::CurrentException("listener");
            }
        }
    }

private:
    static constexpr int Gone = 0;
    struct Slot {
        int mId;
        Listener mListener;
    };

    void Sweep() {
        if (mTelling == 0) {
            mSlots.remove_if([](const Slot& pSlot) { return pSlot.mId == Gone; });
        }
    }

    std::list<Slot> mSlots;
    int mLastId = 0;
    int mTelling = 0;
};

}  // namespace Engine
