#pragma once

#include "engine/core/Data.h"
#include "engine/core/ReadNumber.h"
#include "framework/OrderedMap.h"

#include <optional>

/// Two kinds of fields that the difficulty's files have besides the usual ones.
namespace Tolvar::DynamicDifficultyAdjustment {

/// A map by number, in the order of its file.
template <class T>
struct NumberMap : ZelFramework::OrderedMap<int, T> {
    using ZelFramework::OrderedMap<int, T>::OrderedMap;
    NumberMap() = default;
    NumberMap(const ZelFramework::OrderedMap<int, T>& pOther) : ZelFramework::OrderedMap<int, T>(pOther) {}
};

/// A field that may hold null; no switch.
template <class T>
struct Nullable : std::optional<T> {
    using std::optional<T>::optional;
};

template <class T>
void ReadValue(const Engine::DataNode& pNode, NumberMap<T>& pValue) {
    pValue.Clear();
    for (const auto& [name, node] : pNode.Members()) {
        const std::optional<int> number = Engine::ReadNumber<int>(name);
        if (!number) {
            node.Fail("must be called by a number");
        }
        pValue.Set(*number, node.template As<T>());
    }
}

template <class T>
void ReadValue(const Engine::DataNode& pNode, Nullable<T>& pValue) {
    pValue.reset();
    if (pNode.IsText() || pNode.IsNumber() || pNode.IsList() || pNode.IsObject()) {
        pValue.emplace(pNode.As<T>());
    }
}

template <class T>
void WriteValue(nlohmann::ordered_json& pTo, const NumberMap<T>& pValue) {
    Engine::SetEmpty(pTo, false);
    for (const auto& [number, value] : pValue) {
        Engine::WriteValue(Engine::AddMember(pTo, std::to_string(number)), value);
    }
}

template <class T>
void WriteValue(nlohmann::ordered_json& pTo, const Nullable<T>& pValue) {
    if (pValue) {
        Engine::WriteValue(pTo, *pValue);
    }
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
