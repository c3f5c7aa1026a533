#pragma once

#include <compare>
#include <cstdint>
#include <functional>

namespace ZelFramework {

/// Names something that can die while somebody holds the name: the place it lives in and which of the place's lives is
/// meant. Whoever owns the places raises the generation when a life ends; a stale or default Ref then finds nothing.
template <class T>
struct Ref {
    uint32_t Index = 0;
    uint32_t Generation = 0;  ///< 0 is no life at all

    explicit operator bool() const { return Generation != 0; }
    auto operator<=>(const Ref&) const = default;
};

}  // namespace ZelFramework

template <class T>
struct std::hash<ZelFramework::Ref<T>> {
    size_t operator()(const ZelFramework::Ref<T>& pRef) const noexcept {
        return static_cast<size_t>(pRef.Generation) << 32 | pRef.Index;
    }
};
