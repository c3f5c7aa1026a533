#pragma once

#include "engine/core/NamedEnum.h"

#include <nlohmann/json_fwd.hpp>

#include <array>
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <map>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Engine {

class Curve;
class Fields;

/// Data that does not fit; the text names the file and the field.
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// One value of a data file, which knows where it stands. Lives no longer than its DataFile.
class DataNode {
public:
    DataNode(const nlohmann::ordered_json& pValue, std::string pWhere) : mValue(&pValue), mWhere(std::move(pWhere)) {}

    bool IsText() const;
    bool IsNumber() const;
    bool IsList() const;
    bool IsObject() const;

    /// The length of a list.
    size_t Size() const;
    /// Throws DataError where the list is shorter.
    DataNode operator[](size_t pIndex) const;
    /// A member of an object; all members come in the file's order.
    std::optional<DataNode> Find(std::string_view pName) const;
    std::vector<std::pair<std::string, DataNode>> Members() const;

    template <class T>
    T As() const {
        T value{};
        ReadValue(*this, value);
        return value;
    }

    /// The file and the field, for messages.
    const std::string& Where() const { return mWhere; }
    [[noreturn]] void Fail(std::string_view pWhy) const;

private:
    DataNode Member(std::string_view pName, const nlohmann::ordered_json& pValue) const;
    void RequireObject() const;

    friend void ReadValue(const DataNode&, bool&);
    friend void ReadValue(const DataNode&, int64_t&);
    friend void ReadValue(const DataNode&, double&);
    friend void ReadValue(const DataNode&, std::string&);

    const nlohmann::ordered_json* mValue;
    std::string mWhere;
};

/// A JSON text with comments allowed. Throws DataError when it is none; pName is what messages call it.
class DataFile {
public:
    DataFile(std::string_view pText, std::string pName);
    /// What the file of a value would hold.
    template <class T>
    static DataFile Of(const T& pValue);
    DataFile(DataFile&&) noexcept;
    ~DataFile();
    DataNode Root() const { return {*mValue, mName + ": "}; }
    std::string Text() const;

private:
    DataFile();

    std::unique_ptr<nlohmann::ordered_json> mValue;
    std::string mName;
};

/// Something that names its fields once; from that follow reading it from a file, writing it and copying it:
///
///     void Describe(Fields& pFields) {
///         pFields("speed", mSpeed);
///         pFields("mode", mMode);  // files give an enumeration by its names, in capitals or not
///     }
template <class T>
concept Described = requires(T& pValue, Fields& pFields) {
    pValue.Describe(pFields);
};

// ReadValue sets a value from a node or throws DataError. An overload for a type of one's own is found here, too.
void ReadValue(const DataNode& pNode, bool& pValue);
void ReadValue(const DataNode& pNode, int64_t& pValue);
void ReadValue(const DataNode& pNode, double& pValue);
void ReadValue(const DataNode& pNode, std::string& pValue);
/// A list of keys: [time, value], [time, value, tangent], [time, value, in, out] or the latter with both weights.
void ReadValue(const DataNode& pNode, Curve& pValue);

inline void ReadValue(const DataNode& pNode, float& pValue) {
    pValue = static_cast<float>(pNode.As<double>());
}

template <std::integral T>
void ReadValue(const DataNode& pNode, T& pValue) {
    auto wide = pNode.As<int64_t>();
    if (!std::in_range<T>(wide)) {
        pNode.Fail("is out of range");
    }
    pValue = static_cast<T>(wide);
}

template <class T>
requires std::is_enum_v<T>
void ReadValue(const DataNode& pNode, T& pValue) {
    const auto text = pNode.As<std::string>();
    const std::optional<T> value = ParseEnum<T>(text);
    if (!value) {
        std::string names;
        VisitEnumerators<T>([&](std::string_view pName, T) { names.append(names.empty() ? "" : ", ").append(pName); });
        pNode.Fail("is \"" + text + "\" and must be one of " + names);
    }
    pValue = *value;
}

template <class T>
void ReadValue(const DataNode& pNode, std::vector<T>& pValue) {
    if (!pNode.IsList()) {
        pNode.Fail("must be a list");
    }
    pValue.clear();
    for (size_t i = 0; i < pNode.Size(); ++i) {
        pValue.push_back(pNode[i].As<T>());
    }
}

template <class T, size_t Size>
void ReadValue(const DataNode& pNode, std::array<T, Size>& pValue) {
    if (pNode.Size() != Size) {
        pNode.Fail("must be a list of " + std::to_string(Size));
    }
    for (size_t i = 0; i < Size; ++i) {
        pValue[i] = pNode[i].As<T>();
    }
}

template <class T>
void ReadValue(const DataNode& pNode, std::map<std::string, T>& pValue) {
    pValue.clear();
    for (const auto& [name, node] : pNode.Members()) {
        pValue.emplace(name, node.template As<T>());
    }
}

template <Described T>
void ReadValue(const DataNode& pNode, T& pValue);

/// CopyValue copies one field; references into a copied hierarchy have an overload of their own.
template <class T>
void CopyValue(const T& pFrom, T& pTo);
template <class T>
void CopyValue(const std::vector<T>& pFrom, std::vector<T>& pTo);

/// The way back from ReadValue: numbers, texts, lists, maps by name and what is Described. Throws DataError for others.
template <class T>
void WriteValue(nlohmann::ordered_json& pTo, const T& pValue);

// What WriteValue is made of.
void SetValue(nlohmann::ordered_json& pTo, bool pValue);
void SetValue(nlohmann::ordered_json& pTo, int64_t pValue);
void SetValue(nlohmann::ordered_json& pTo, double pValue);
/// A float is written with its own digits: 0.1, not 0.10000000149011612.
void SetValue(nlohmann::ordered_json& pTo, float pValue);
void SetValue(nlohmann::ordered_json& pTo, std::string_view pValue);
void SetEmpty(nlohmann::ordered_json& pTo, bool pIsList);
nlohmann::ordered_json& AddMember(nlohmann::ordered_json& pTo, std::string_view pName);
nlohmann::ordered_json& AddElement(nlohmann::ordered_json& pTo);

/// A field of an object where it lies. An enumeration counts as a number.
struct DescribedField {
    std::string Name;
    char* Address;
    const std::type_info* Type;
    bool MayBeEmpty = false;
};

/// What Describe() names its fields to.
class Fields {
public:
    /// A field that the file does not give keeps its value.
    template <class T>
    void operator()(std::string_view pName, T& pField) {
        if (mPlaces) {
            AddPlace(pName, pField);
        } else if (mFile) {
            if (const DataNode* node = Take(pName)) {
                ReadValue(*node, pField);
            }
        } else if (mWritten) {
            WriteValue(AddMember(*mWritten, pName), pField);
        } else {
            CopyField(pField);
        }
    }

    /// An enumeration from 0 on that files give by other names than the code.
    template <class Enum>
    void operator()(std::string_view pName, Enum& pField, std::initializer_list<const char*> pNames) {
        if (mPlaces) {
            AddPlace(pName, pField);
        } else if (mWritten) {
            WriteValue(AddMember(*mWritten, pName), pNames.begin()[static_cast<size_t>(pField)]);
        } else if (!mFile) {
            CopyField(pField);
        } else if (const DataNode* node = Take(pName)) {
            pField = static_cast<Enum>(IndexOf(*node, pNames));
        }
    }

    /// Several by the names that they have in the code; see LIST_FIELDS.
    template <class... T>
    void List(std::string_view pNames, T&... pFields) {
        ((*this)(NextName(pNames), pFields), ...);
    }

    /// Names, after they were described, references that a file may leave out; all others are there in what ships.
    template <class... T>
    void MayBeEmpty(const T&... pFields) {
        if (mPlaces) {
            for (DescribedField& place : *mPlaces) {
                place.MayBeEmpty |= ((place.Address == reinterpret_cast<const char*>(&pFields)) || ...);
            }
        }
    }

    /// Refuses what was read, unless it is good.
    void Check(bool pGood, std::string_view pWhy) const {
        if (mFile && !pGood) {
            mFile->Fail(pWhy);
        }
    }

    /// Sets the fields that the file gives; one that nobody asks for is an error.
    template <class T>
    static void Read(const DataNode& pNode, T& pTo) {
        Fields fields(&pNode);
        pTo.Describe(fields);
        fields.RefuseUnknown();
    }

    template <class T>
    static void Write(const T& pFrom, nlohmann::ordered_json& pTo) {
        Fields fields(nullptr, &pTo);
        const_cast<T&>(pFrom).Describe(fields);
    }

    template <class T>
    static void Copy(const T& pFrom, T& pTo) {
        Fields fields(nullptr);
        const_cast<T&>(pFrom).Describe(fields);
        fields.mListing = false;
        pTo.Describe(fields);
    }

    /// The fields that T itself describes, whatever the object is besides.
    template <class T>
    static std::vector<DescribedField> Of(T& pObject) {
        std::vector<DescribedField> places;
        Fields fields(nullptr);
        fields.mPlaces = &places;
        pObject.T::Describe(fields);
        return places;
    }

private:
    explicit Fields(const DataNode* pFile, nlohmann::ordered_json* pWritten = nullptr);

    // Copying describes the source first, which lists its fields, and then the target, which takes them one by one.
    template <class T>
    void CopyField(T& pField) {
        if (mListing) {
            mListed.push_back(&pField);
        } else {
            CopyValue(*static_cast<const T*>(mListed[mNext++]), pField);
        }
    }

    template <class T>
    void AddPlace(std::string_view pName, T& pField) {
        using Type =
            typename std::conditional_t<std::is_enum_v<T>, std::underlying_type<T>, std::type_identity<T>>::type;
        mPlaces->push_back({std::string(pName), reinterpret_cast<char*>(&pField), &typeid(Type)});
    }

    static std::string_view NextName(std::string_view& pNames);
    const DataNode* Take(std::string_view pName);
    static size_t IndexOf(const DataNode& pNode, std::initializer_list<const char*> pNames);
    void RefuseUnknown() const;

    const DataNode* mFile;
    nlohmann::ordered_json* mWritten;
    std::vector<DescribedField>* mPlaces = nullptr;
    std::vector<std::string_view> mTaken;
    std::optional<DataNode> mCurrent;

    bool mListing = true;
    std::vector<const void*> mListed;
    size_t mNext = 0;
};

/// Within a Describe(Fields& pFields), for fields that are called in files as in the code.
#define LIST_FIELDS(...) pFields.List(#__VA_ARGS__, __VA_ARGS__)
/// Describes a plain struct with nothing but those: struct Shop { int Price, Stock; FIELDS(Price, Stock) };
/// A template, so that only files that read or write the struct compile what its fields need.
#define FIELDS(...)                                               \
    void Describe(std::same_as<::Engine::Fields> auto& pFields) { \
        LIST_FIELDS(__VA_ARGS__);                                 \
    }
/// Describes a struct that adds fields to those of its base.
#define FIELDS_AND(pBase, ...)                                    \
    void Describe(std::same_as<::Engine::Fields> auto& pFields) { \
        pBase::Describe(pFields);                                 \
        LIST_FIELDS(__VA_ARGS__);                                 \
    }
/// Both for classes that are described through their base, such as components.
#define OVERRIDE_FIELDS(...)                            \
    void Describe(::Engine::Fields& pFields) override { \
        LIST_FIELDS(__VA_ARGS__);                       \
    }
#define OVERRIDE_FIELDS_AND(pBase, ...)                 \
    void Describe(::Engine::Fields& pFields) override { \
        pBase::Describe(pFields);                       \
        LIST_FIELDS(__VA_ARGS__);                       \
    }

template <Described T>
void ReadValue(const DataNode& pNode, T& pValue) {
    Fields::Read(pNode, pValue);
}

template <class T>
void WriteValue(nlohmann::ordered_json& pTo, const T& pValue) {
    if constexpr (Described<T>) {
        SetEmpty(pTo, false);
        Fields::Write(pValue, pTo);
    } else if constexpr (std::same_as<T, bool>) {
        SetValue(pTo, pValue);
    } else if constexpr (std::is_enum_v<T>) {
        SetValue(pTo, std::string_view(NameOf(pValue)));
    } else if constexpr (std::integral<T>) {
        SetValue(pTo, static_cast<int64_t>(pValue));
    } else if constexpr (std::floating_point<T>) {
        SetValue(pTo, pValue);
    } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        SetValue(pTo, std::string_view(pValue));
    } else if constexpr (requires { std::string_view(pValue.begin()->first); }) {
        SetEmpty(pTo, false);
        for (const auto& [name, value] : pValue) {
            WriteValue(AddMember(pTo, name), value);
        }
    } else if constexpr (requires { pValue.begin(); }) {
        SetEmpty(pTo, true);
        for (const auto& value : pValue) {
            WriteValue(AddElement(pTo), value);
        }
    } else {
        throw DataError("a field is of a kind that no file holds");
    }
}

template <class T>
DataFile DataFile::Of(const T& pValue) {
    DataFile file;
    WriteValue(*file.mValue, pValue);
    return file;
}

template <class T>
void CopyValue(const T& pFrom, T& pTo) {
    if constexpr (Described<T>) {
        Fields::Copy(pFrom, pTo);
    } else {
        pTo = pFrom;
    }
}

template <class T>
void CopyValue(const std::vector<T>& pFrom, std::vector<T>& pTo) {
    pTo.resize(pFrom.size());
    for (size_t i = 0; i < pFrom.size(); ++i) {
        CopyValue(pFrom[i], pTo[i]);
    }
}

}  // namespace Engine
