/*
 * Adjusts its object at start by the screen's ratio of height to width, in one of two ways. In
 * position mode ApplyAdapter picks an offset and a size entry by ratio, multiplies both by the
 * distance from the usual ratio and adds them to the present values. In margin mode ApplyMargins
 * works out four margins from the current configuration and sets those of the anchored edges. The
 * status methods turn the settings into text and change nothing.
 */
#include "ui/layout/ScreenSizeAdapter.h"

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "framework/util/Format.h"
#include "ui/layout/RectTransformExtension.h"

#include <glm/common.hpp>

#include <algorithm>
#include <array>
#include <cmath>

using ZelFramework::Format;

namespace Tolvar {
namespace {

// Four decimals let a computed ratio meet a configured one exactly: 1920 / 1080 becomes 1.7778 and
// so equals an entry written as 1.7778, which matters for the >= tests below.
float Rounded(float pRatio) {
    return std::nearbyint(pRatio * 10000) / 10000;
}

// Works on a copy, so the configured order stays as it is. The sort is stable: of entries with
// equal ratios the one configured first stays in front and is the one found.
template <class List>
List Sorted(List pList) {
    std::ranges::stable_sort(pList, {}, [](const auto& pOne) { return pOne.ratio; });
    return pList;
}

template <class Offset>
Offset Choose(const std::vector<ScreenSizeAdapter::ByRatio<Offset>>& pList, float pRatio) {
    const auto sorted = Sorted(pList);
    for (const auto& one : sorted) {
        if (one.ratio >= pRatio) {
            return one.offset;
        }
    }
    return sorted.empty() ? Offset(0) : sorted.back().offset;
}

// snprintf returns the length without the closing zero, which is what the string needs. The
// largest float has 39 digits before the point, so with a sign and four decimals it takes 45
// characters and fits.
std::string Fixed(float pValue, int pDecimals) {
    std::array<char, 64> text;
    return {text.data(), static_cast<size_t>(
                             std::snprintf(text.data(), text.size(), "%.*f", pDecimals, static_cast<double>(pValue)))};
}

template <int Count>
std::string Listed(const glm::vec<Count, float>& pValues) {
    std::string text;
    for (int i = 0; i < Count; ++i) {
        text += (i ? ", " : "(") + Fixed(pValues[i], 1);
    }
    return text + ")";
}

std::string Joined(const std::vector<std::string>& pParts, const char* pBetween = ", ") {
    std::string text;
    for (const std::string& part : pParts) {
        text += (text.empty() ? "" : pBetween) + part;
    }
    return text;
}

/// The ratios that an entry of a sorted list is for.
template <class List>
std::string Range(const List& pList, size_t pIndex) {
    // Ratios 1.5, 2.0 and 2.2 give [0, 1.5000], (1.5000, 2.0000] and (2.0000, +∞]. The upper end
    // belongs to the entry because the search accepts an equal ratio; the last one is open because
    // it also serves higher screens.
    return (pIndex ? "(" + Fixed(pList[pIndex - 1].ratio, 4) : "[0") + ", " +
           (pIndex + 1 < pList.size() ? Fixed(pList[pIndex].ratio, 4) : "+∞") + "]";
}

// Spells out the sum that ApplyAdapter does for each entry; the two must change together.
template <class List>
std::string Coefficients(const List& pList, float pStandard, const char* pWhat) {
    const List sorted = Sorted(pList);
    std::vector<std::string> entries;
    for (size_t i = 0; i < sorted.size(); ++i) {
        const std::string values = Listed(sorted[i].offset);
        entries.push_back(Range(sorted, i) + ": " + values + "\n  公式: " + pWhat + "(curRatio - " +
                          Fixed(pStandard, 4) + ") * " + values);
    }
    return entries.empty() ? "无配置" : Joined(entries, "\n\n");
}

}  // namespace

// A screen 1080 wide and 2400 high gives 2.2222.
float ScreenRatio() {
    const Engine::Device& device = Engine::Device::Get();
    return Rounded(static_cast<float>(device.ScreenHeight) / static_cast<float>(device.ScreenWidth));
}

// x holds the height here, so 1920 by 1080 gives 1.7778. It is rounded just as ScreenRatio is, so
// a screen of the usual shape differs by exactly 0 and nothing moves.
float ScreenSizeAdapter::StandardRatio() const {
    return Rounded(StandardSize.x / StandardSize.y);
}

void ScreenSizeAdapter::ApplyAdapter() {
    const float ratio = ScreenRatio();
    if (adaptationMode == AdaptationMode::MarginAdaptation) {
        ApplyMargins(ratio);
    } else if (adaptationMode == AdaptationMode::PositionAndSizeAdaptation) {
        // Signed: a ratio of 2.2222 against 1.7778 gives 0.4444, so an offset of 100 adds 44.44,
        // while a wider screen than usual subtracts. The result is added to the present position
        // and size, so a second run would add it again.
        const float off = ratio - StandardRatio();
        const glm::vec3 way = Choose(ratio2PositionOffsets, ratio) * off;
        const glm::vec2 size = Choose(ratio2SizeScales, ratio) * off;
        Engine::SceneObject& object = Owner();
        if (Engine::RectTransform* rect = object.Rect()) {
            // Only x and y count for a rectangle; the z of the offset is used just for objects
            // without one.
            rect->SetAnchoredPosition(rect->AnchoredPosition() + glm::vec2(way));
            rect->SetSizeDelta(rect->SizeDelta() + size);
        } else {
            object.SetPosition(object.Position() + way);
            // Without a rectangle the size entry is added to the scale in x and y, and z keeps its
            // value.
            object.SetLocalScale(object.LocalScale() + glm::vec3(size, 0));
        }
    }
}

/// The first one in place of one that does not exist.
int ScreenSizeAdapter::CurrentIndex() const {
    return currentMarginConfigIndex < 0 || currentMarginConfigIndex >= std::ssize(marginConfigs)
               ? 0
               : currentMarginConfigIndex;
}

const ScreenSizeAdapter::MarginConfig* ScreenSizeAdapter::CurrentMargins() const {
    // The index is 0 for an empty list too, so emptiness has to be tested before the access.
    return marginConfigs.empty() ? nullptr : &marginConfigs[static_cast<size_t>(CurrentIndex())];
}

void ScreenSizeAdapter::ApplyMargins(float pRatio) {
    const MarginConfig* config = CurrentMargins();
    const Engine::RectTransform* rect = Owner().Rect();
    // Past this point the list has an entry, which sorted.back() relies on.
    if (!rect || !config || config->marginOffsets.empty()) {
        return;
    }
    const auto sorted = Sorted(config->marginOffsets);
    const auto next = std::ranges::find_if(sorted, [&](const auto& pOne) { return pOne.ratio >= pRatio; });
    glm::vec4 margins;
    // A single entry always ends up here, as does a ratio equal to the first entry's, whose factor
    // is then 1. An entry with a ratio of 0 or less is used unscaled, which avoids dividing by
    // zero.
    if (next == sorted.begin() || next == sorted.end()) {
        const auto& only = next == sorted.end() ? sorted.back() : *next;
        margins = only.offset * (only.ratio > 0 ? pRatio / only.ratio : 1);
    } else {
        const auto& last = next[-1];
        // The divisor is above zero: the search stopped at the first entry not below the screen's
        // ratio, so last lies below it and next does not.
        margins = glm::mix(last.offset, next->offset, (pRatio - last.ratio) / (next->ratio - last.ratio));
    }
    // Entries hold left, right, top, bottom, but the vertical axis takes bottom before top, hence
    // 3 before 2.
    const glm::vec2 wanted[] = {{margins[0], margins[1]}, {margins[3], margins[2]}};
    for (int axis : {0, 1}) {
        // Only the edges that it is anchored to.
        const bool low = rect->AnchorMin()[axis] == 0;
        const bool high = rect->AnchorMax()[axis] == 1;
        if (low || high) {
            // SetMargins takes both sides of an axis at once, so a side that is not anchored to
            // its edge is handed back its present margin. With anchors from 0 to 0.5 only the
            // lower side changes.
            const glm::vec2 now = RectTransformExtension::GetMargins(Owner(), axis).value_or(glm::vec2(-1));
            RectTransformExtension::SetMargins(Owner(), axis,
                                               {low ? wanted[axis].x : now.x, high ? wanted[axis].y : now.y});
        }
    }
}

bool ScreenSizeAdapter::SetMarginConfig(int pIndex, bool pApplyImmediately) {
    const auto count = static_cast<int>(marginConfigs.size());
    if (count == 0) {
        Engine::Log::Warning("[ScreenSizeAdapter] 没有可用的边距配置");
        return false;
    }
    if (pIndex < 0 || pIndex >= count) {
        Engine::Log::Warning(Format("[ScreenSizeAdapter] 配置索引 {0} 超出范围 [0, {1}]", pIndex, count - 1));
        return false;
    }
    // The choice is kept in every mode, but applied at once only in margin mode. In position mode
    // ApplyAdapter would add its offsets a second time.
    currentMarginConfigIndex = pIndex;
    if (pApplyImmediately && adaptationMode == AdaptationMode::MarginAdaptation) {
        ApplyAdapter();
    }
    return true;
}

// The names must be four, in the order left, right, top, bottom, to match the tests. The owner
// must have a rectangle; callers check that first.
std::vector<std::string> ScreenSizeAdapter::ActiveEdges(std::initializer_list<const char*> pNames) const {
    const Engine::RectTransform& rect = *Owner().Rect();
    const bool active[] = {rect.AnchorMin().x == 0, rect.AnchorMax().x == 1, rect.AnchorMax().y == 1,
                           rect.AnchorMin().y == 0};
    std::vector<std::string> edges;
    for (size_t i = 0; i < 4; ++i) {
        if (active[i]) {
            edges.emplace_back(pNames.begin()[i]);
        }
    }
    return edges;
}

std::string ScreenSizeAdapter::adaptationStatus() const {
    const bool isUi = Owner().Rect();
    std::vector<std::string> lines;
    if (adaptationMode == AdaptationMode::None) {
        lines = {"当前模式: 无适配", "不进行任何屏幕适配"};
    } else if (adaptationMode == AdaptationMode::PositionAndSizeAdaptation) {
        lines = {"当前模式: 坐标+尺寸适配",
                 isUi ? "将调整UI元素的anchoredPosition和sizeDelta" : "非UI元素，将调整transform.position和localScale",
                 Format("坐标配置数量: {0}", ratio2PositionOffsets.size()),
                 Format("尺寸配置数量: {0}", ratio2SizeScales.size())};
    } else if (!isUi) {
        lines = {"当前模式: 边距适配", "非UI元素，不支持边距适配"};
    } else {
        lines = {"当前模式: 边距适配", "将调整UI元素的anchoredPosition（基于锚点）",
                 Format("配置方案总数: {0}", marginConfigs.size())};
        // Without any configuration these two lines are left out and the count above shows 0.
        if (const MarginConfig* config = CurrentMargins()) {
            lines.push_back(Format("当前使用: [{0}] {1}", CurrentIndex(), config->configName));
            lines.push_back(Format("当前配置条目数: {0}", config->marginOffsets.size()));
        }
        const std::string edges = Joined(ActiveEdges({"Left", "Right", "Top", "Bottom"}));
        lines.push_back("活跃边距: " + (edges.empty() ? "当前锚点下无活跃边距" : edges));
    }
    return Joined(lines, "\n");
}

std::string ScreenSizeAdapter::anchorStatus() const {
    const Engine::RectTransform* rect = Owner().Rect();
    if (!rect) {
        return "非UI元素";
    }
    const std::string edges = Joined(ActiveEdges({"Left", "Right", "Top", "Bottom"}));
    const glm::vec2 min = rect->AnchorMin(), max = rect->AnchorMax();
    return Format("锚点: Min({0}, {1}) Max({2}, {3})\n激活边距: ", Fixed(min.x, 2), Fixed(min.y, 2), Fixed(max.x, 2),
                  Fixed(max.y, 2)) +
           (edges.empty() ? "无" : edges);
}

std::string ScreenSizeAdapter::ratioRangeInfo() const {
    return Coefficients(ratio2PositionOffsets, StandardRatio(), "");
}

std::string ScreenSizeAdapter::ratioSizeInfo() const {
    return Coefficients(ratio2SizeScales, StandardRatio(), "sizeDelta += ");
}

std::string ScreenSizeAdapter::ratioMarginInfo() const {
    const MarginConfig* config = CurrentMargins();
    // These cases are settled first because the rest needs a rectangle for ActiveEdges and a
    // configuration with entries; the message tells which one was lacking.
    if (!Owner().Rect() || !config || config->marginOffsets.empty()) {
        return !Owner().Rect() ? "非UI元素，不支持边距适配" : config ? "当前配置为空" : "无边距适配配置";
    }
    const auto sorted = Sorted(config->marginOffsets);
    std::vector<std::string> entries;
    for (size_t i = 0; i < sorted.size(); ++i) {
        const std::string values = Listed(sorted[i].offset);
        const std::string ratio = Fixed(sorted[i].ratio, 4);
        std::string formula = "margin = (curRatio / " + ratio + ") * " + values;
        if (i > 0 && i + 1 < sorted.size()) {
            const std::string last = Fixed(sorted[i - 1].ratio, 4);
            formula = Format("margin = Lerp({0}, {1}, (curRatio - {2}) / ({3} - {2}))", Listed(sorted[i - 1].offset),
                             values, last, ratio);
        }
        entries.push_back("  " + Range(sorted, i) + ": " + values + "\n    公式: " + formula);
    }
    const std::string edges = Joined(ActiveEdges({"Left (X分量)", "Right (Y分量)", "Top (Z分量)", "Bottom (W分量)"}));
    return Format("当前配置: [{0}] {1}\n边距适配配置 (Left, Right, Top, Bottom):\n{2}\n\n当前锚点激活的边距:\n{3}",
                  CurrentIndex(), config->configName, Joined(entries, "\n\n"), edges.empty() ? "无激活边距" : edges);
}

void ScreenSizeAdapter::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(adaptationMode, StandardSize, ratio2PositionOffsets, ratio2SizeScales, marginConfigs,
                currentMarginConfigIndex);
}

}  // namespace Tolvar
