#pragma once

#include "engine/core/Clock.h"
#include "framework/Value.h"

#include <map>
#include <optional>

namespace ZelFramework::Utility {

/// Values under keys, each for some seconds of game time or for good. A key holds one value of each kind at once: an
/// int, a float, a bool, a text, a vector, a shared object.
///
///     blackboard.SetValue(Key::LevelNum, 12);
///     int level = blackboard.GetValue(Key::LevelNum, 1);
template <class TKey>
class Blackboard {
public:
    /// A value with 0 seconds lives until the time moves on, with less for good.
    template <class T>
    void SetValue(TKey pKey, T pValue, double pValidTime = -1) {
        mItems[{pKey, Kind<T>()}] = {std::move(pValue), pValidTime < 0 ? -1 : Engine::Clock::Time() + pValidTime};
    }

    void SetValue(TKey pKey, const char* pText, double pValidTime = -1) {
        SetValue(pKey, std::string(pText), pValidTime);
    }

    /// Throws when the key holds an object of another type.
    template <class T>
    std::optional<T> TryGetValue(TKey pKey) const {
        const auto found = mItems.find({pKey, Kind<T>()});
        if (found == mItems.end() || !found->second.IsValid()) {
            return std::nullopt;
        }
        return found->second.mValue.template As<T>();
    }
    template <class T>
    T GetValue(TKey pKey, T pDefaultValue) const {
        return TryGetValue<T>(pKey).value_or(std::move(pDefaultValue));
    }
    std::string GetValue(TKey pKey, const char* pDefaultText) const {
        return GetValue(pKey, std::string(pDefaultText));
    }
    template <class T>
    bool ContainsValue(TKey pKey) const {
        const auto found = mItems.find({pKey, Kind<T>()});
        return found != mItems.end() && found->second.IsValid();
    }

    /// False when there was none; one that has expired counts.
    template <class T>
    bool DeleteValue(TKey pKey) {
        return mItems.erase({pKey, Kind<T>()}) > 0;
    }

private:
    struct Item {
        bool IsValid() const { return mExpiredValidTime < 0 || mExpiredValidTime >= Engine::Clock::Time(); }

        Value mValue;
        double mExpiredValidTime = -1;
    };

    template <class T>
    static size_t Kind() {
        return Value(T()).Get().index();
    }

    std::map<std::pair<TKey, size_t>, Item> mItems;
};

}  // namespace ZelFramework::Utility
