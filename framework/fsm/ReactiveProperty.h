#pragma once

#include "engine/core/Call.h"

#include <functional>

namespace ZelFramework::Utility {

/// A value that tells when it changes.
template <std::equality_comparable T>
class ReactiveProperty {
public:
    explicit ReactiveProperty(T pInitialValue = {}) : mValue(std::move(pInitialValue)) {}

    const T& Value() const { return mValue; }
    void SetValue(T pValue) {
        if (mValue == pValue) {
            return;
        }
        mValue = std::move(pValue);
        Engine::Call(OnValueChanged, T(mValue));  // a copy: the listener may set the next value
    }

    std::function<void(const T&)> OnValueChanged;

private:
    T mValue;
};

}  // namespace ZelFramework::Utility
