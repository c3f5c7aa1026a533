#pragma once

#include <memory>

namespace ZelFramework::Utility {

/// Gives T one object for the process, made at its first use. Main thread only.
template <class T>
class Singleton {
public:
    static T& Instance() {
        if (!sInstance) {
            sInstance = std::make_unique<T>();
        }
        return *sInstance;
    }
    /// The next use makes a new one.
    static void ResetStatic() { sInstance = nullptr; }

private:
    static inline std::unique_ptr<T> sInstance;
};

}  // namespace ZelFramework::Utility
