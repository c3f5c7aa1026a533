/*
 * Carries one argument between two ends that agree on its type, stored as one alternative of a
 * variant. The constructors choose the alternative, Is() tells whether a wanted type fits it, and
 * As() and Or() read it back by that same rule. Records and shared objects lose their static type
 * when stored, so a type_info kept beside them guards the way back.
 */
#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <variant>

namespace ZelFramework {

/// An argument whose type only its two ends know: of events, blackboards and scripts. It holds nothing, a bool, a
/// number, a text, a small plain record such as a grid position, or a shared object.
class Value {
public:
    static constexpr size_t RecordSize = 16;

    Value() = default;
    Value(bool pValue) : mData(pValue) {}
    Value(int32_t pValue) : mData(pValue) {}
    Value(int64_t pValue) : mData(pValue) {}
    Value(double pValue) : mData(pValue) {}
    Value(float pValue) : mData(static_cast<double>(pValue)) {}
    Value(std::string pValue) : mData(std::move(pValue)) {}
    // Without this overload a literal would become a bool, because the built-in conversion from
    // pointer to bool beats one through std::string. The pointer must not be null.
    Value(const char* pValue) : mData(std::string(pValue)) {}

    template <class T>
    requires(std::is_enum_v<T>) Value(T pValue) : mData(static_cast<int32_t>(pValue)) {}

    template <class T>
    requires(std::is_class_v<T>&& std::is_trivially_copyable_v<T> && sizeof(T) <= RecordSize) Value(const T& pValue) {
        // Bytes starts zeroed, so the part that T does not fill compares equal: a record of 8
        // bytes leaves the last 8 at zero.
        Record record{&typeid(T), {}};
        std::memcpy(record.Bytes.data(), &pValue, sizeof(T));
        mData = record;
    }

    // A null pointer is held like any other, so IsNone() is false for it. Constness is dropped
    // here, and typeid ignores it too.
    template <class T>
    Value(std::shared_ptr<T> pValue)
        : mData(Shared{&typeid(T), std::const_pointer_cast<std::remove_const_t<T>>(std::move(pValue))}) {}

    bool IsNone() const { return std::holds_alternative<std::monostate>(mData); }
    // Tells whether something is held, not what it is: Value(false) gives true here.
    explicit operator bool() const { return !IsNone(); }

    /// Whether As<T>() answers. Numbers fit any numeric type and enumerations.
    template <class T>
    bool Is() const {
        // Bools and numbers stay apart: a held 1 is no bool, and a held true is no number.
        if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, std::string>) {
            return std::holds_alternative<T>(mData);
        } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
            return std::holds_alternative<int32_t>(mData) || std::holds_alternative<int64_t>(mData) ||
                   std::holds_alternative<double>(mData);
        } else if constexpr (IsShared<T>::value) {
            const Shared* shared = std::get_if<Shared>(&mData);
            // Only the pointer type used for storing fits. An object stored through a pointer to
            // its base is not found by its derived type, nor the other way round.
            return shared && *shared->Type == typeid(typename T::element_type);
        } else {
            const Record* record = std::get_if<Record>(&mData);
            return record && *record->Type == typeid(T);
        }
    }

    /// Throws when it holds something else.
    template <class T>
    T As() const {
        if (!Is<T>()) {
            throw std::invalid_argument(std::string("the value is no ") + typeid(T).name());
        }
        if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, std::string>) {
            return std::get<T>(mData);
        } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
            if (const int32_t* small = std::get_if<int32_t>(&mData)) {
                return static_cast<T>(*small);
            }
            if (const int64_t* large = std::get_if<int64_t>(&mData)) {
                return static_cast<T>(*large);
            }
            // Integer types lose the fraction: 2.9 read as int32_t gives 2.
            return static_cast<T>(std::get<double>(mData));
        } else if constexpr (IsShared<T>::value) {
            // The cast from void is valid only because Is() has found the very type that was
            // stored.
            return std::static_pointer_cast<typename T::element_type>(std::get<Shared>(mData).Object);
        } else {
            T record;
            std::memcpy(static_cast<void*>(&record), std::get<Record>(mData).Bytes.data(), sizeof(T));
            return record;
        }
    }
    template <class T>
    T Or(T pOtherwise) const {
        return Is<T>() ? As<T>() : pOtherwise;
    }

    // The alternatives must match before their contents count, so an int32_t 1 equals neither an
    // int64_t 1 nor 1.0.
    bool operator==(const Value&) const = default;

    /// What a value holds, for those that turn it into something else, such as a script's value.
    struct Record {
        const std::type_info* Type;
        std::array<std::byte, RecordSize> Bytes;
        bool operator==(const Record& pOther) const { return *Type == *pOther.Type && Bytes == pOther.Bytes; }
    };
    struct Shared {
        const std::type_info* Type;
        std::shared_ptr<void> Object;
        bool operator==(const Shared& pOther) const { return Object == pOther.Object; }
    };
    using Data = std::variant<std::monostate, bool, int32_t, int64_t, double, std::string, Record, Shared>;
    const Data& Get() const { return mData; }

private:
    template <class T>
    struct IsShared : std::false_type {};
    template <class T>
    struct IsShared<std::shared_ptr<T>> : std::true_type {};

    Data mData;
};

}  // namespace ZelFramework
