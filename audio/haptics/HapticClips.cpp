/*
 * Turns haptic documents into envelopes and gamepad segments, and envelopes back into documents.
 * Reading works by searching the text for quoted names: HapticConfig::Read collects numbers, texts
 * and points, and HapticClip::Read derives motor segments from them. WriteClip puts out the same
 * compact form, so its result can be read again. The two settings assets go through the engine's
 * field reader instead. One table ties Android's view feedback types to methods, labels and API
 * levels, and both the lookups and the parsing of names rely on it.
 */
#include "audio/haptics/HapticClips.h"

#include "engine/core/Data.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <numeric>

using ZelFramework::HLog;

namespace Haptics {
namespace {

// ---- Reading. The device's own reader looks for these very signs, too, so a document is scanned and not parsed.

/// What follows the first `"name":`; nothing when there is none.
std::optional<std::string_view> After(std::string_view pText, std::string_view pName, std::string_view pThen = "") {
    // The key has to match sign for sign. pThen tells apart values that share a name: with "[" the
    // search for amplitude finds the list and passes over the plain numbers. The result starts
    // behind pThen.
    const std::string key = "\"" + std::string(pName) + "\":" + std::string(pThen);
    const size_t at = pText.find(key);
    return at == pText.npos ? std::nullopt : std::optional(pText.substr(at + key.size()));
}

template <class Number>
Number NumberIn(std::string_view pText, std::string_view pName, std::string_view pEnd = ",") {
    const std::string_view rest = After(pText, pName).value_or("");
    // The value ends at the next pEnd, or at the next brace if no pEnd follows anywhere. In
    // 0.5,"time":1} the amplitude ends at the comma and the time at the brace. As pEnd is looked
    // for in all the remaining text, callers first cut out the object they mean or pass the brace
    // themselves.
    const size_t end = rest.find(rest.find(pEnd) == rest.npos ? "}" : pEnd);
    return end == rest.npos ? Number() : Engine::ReadNumber<Number>(Engine::Trimmed(rest.substr(0, end))).value_or(0);
}

std::string TextIn(std::string_view pText, std::string_view pName) {
    const auto rest = After(pText, pName);
    // The text lies between the next two quotes and is taken as it stands, without resolving
    // escapes. A missing name or closing quote gives an empty text.
    const size_t begin = rest ? rest->find('"') : std::string_view::npos;
    const size_t end = begin == std::string_view::npos ? begin : rest->find('"', begin + 1);
    return end == std::string_view::npos ? "" : std::string(rest->substr(begin + 1, end - begin - 1));
}

/// The points of an envelope, each as its text.
std::vector<std::string_view> PointsIn(std::string_view pText, std::string_view pName) {
    std::vector<std::string_view> points;
    const auto rest = After(pText, pName, "[");
    if (!rest) {
        return points;
    }
    // The text starts behind the opening bracket, so one list is open already. Commas split only
    // outside of objects: in {"time":0,"amplitude":1},{"time":1,"amplitude":0}] the middle comma
    // alone does, and the closing bracket delivers the second point. Empty pieces are dropped, so
    // an empty list has no points.
    int lists = 1, objects = 0;
    size_t begin = 0;
    for (size_t i = 0; i < rest->size() && lists > 0; ++i) {
        const char sign = (*rest)[i];
        lists += (sign == '[') - (sign == ']');
        objects += (sign == '{') - (sign == '}');
        if ((sign == ',' && objects == 0) || lists == 0) {
            if (i > begin) {
                points.push_back(rest->substr(begin, i - begin));
            }
            begin = i + 1;
        }
    }
    // A list that is never closed counts as having no points at all, not as the part read so far.
    // The views point into the caller's text, which must outlive them.
    return lists == 0 ? points : std::vector<std::string_view>();
}

amplitudeItem AmplitudeOf(std::string_view pPoint) {
    // The first amplitude in the text wins, so a point's own must stand before that of its
    // emphasis.
    amplitudeItem item{NumberIn<float>(pPoint, "time"), NumberIn<float>(pPoint, "amplitude")};
    if (const auto rest = After(pPoint, "emphasis", "{")) {
        // Keeps the closing brace, because NumberIn needs it to end the last number. Without a
        // brace the whole rest is taken, and for an empty rest the sum wraps around to 0.
        const std::string_view object = rest->substr(0, std::min(rest->find('}'), rest->size() - 1) + 1);
        item.Emphasis = {NumberIn<float>(object, "amplitude"), NumberIn<float>(object, "frequency")};
    }
    return item;
}

// ---- Writing

std::string Fixed(float pValue) {
    // The longest float has 39 digits before the point, so sign, point and four decimals fit
    // easily. Unlike printf, to_chars ignores the locale and puts a point, never a comma: 0.5
    // becomes 0.5000.
    std::array<char, 64> text;
    const auto end = std::to_chars(text.data(), text.data() + text.size(), pValue, std::chars_format::fixed, 4).ptr;
    return {text.data(), end};
}

template <class Item, class Write>
std::string ListOf(const std::vector<Item>& pItems, Write pWrite) {
    std::string list = "[";
    for (const Item& item : pItems) {
        // A size above 1 means that an item already follows the bracket, so the comma goes between
        // items only.
        list += (list.size() > 1 ? "," : "") + pWrite(item);
    }
    return list + "]";
}

template <class T>
std::shared_ptr<T> ReadSettings(const std::string& pBytes, const std::string& pAddress) {
    auto asset = std::make_shared<T>();
    const Engine::DataFile file(pBytes, pAddress);
    Engine::Fields::Read(file.Root(), *asset);
    // The name isn't among the described fields and comes from the address:
    // "a/VibrateLightShort_Fallback.asset" gives "VibrateLightShort_Fallback".
    asset->ClipName = std::filesystem::path(pAddress).stem();
    return asset;
}

struct TypeRow {
    AndroidViewHapticType Type;
    const char *Method, *Label;
    int MinApi;
};
// Rows are found by their type, so their order is free. A type without a row has no method and
// level 0, and TryParse accepts it only as a number.
constexpr TypeRow Types[] = {{AndroidViewHapticType::LongPress, "longPress", "长按", 3},
                             {AndroidViewHapticType::VirtualKey, "virtualKey", "虚拟按键按下", 5},
                             {AndroidViewHapticType::KeyboardPress, "keyboardPress", "键盘按键按下", 27},
                             {AndroidViewHapticType::ClockTick, "clockTick", "时钟刻度", 21},
                             {AndroidViewHapticType::ContextClick, "contextClick", "上下文点击", 23},
                             {AndroidViewHapticType::KeyboardRelease, "keyboardRelease", "键盘按键释放", 27},
                             {AndroidViewHapticType::VirtualKeyRelease, "virtualKeyRelease", "虚拟按键释放", 27},
                             {AndroidViewHapticType::TextHandleMove, "textHandleMove", "文本手柄移动", 27},
                             {AndroidViewHapticType::Confirm, "confirm", "确认", 30},
                             {AndroidViewHapticType::Reject, "reject", "拒绝", 30},
                             {AndroidViewHapticType::ToggleOn, "toggleOn", "开关打开", 34},
                             {AndroidViewHapticType::ToggleOff, "toggleOff", "开关关闭", 34},
                             {AndroidViewHapticType::GestureStart, "gestureStart", "手势开始", 30},
                             {AndroidViewHapticType::GestureEnd, "gestureEnd", "手势结束", 30},
                             {AndroidViewHapticType::SegmentTick, "segmentTick", "分段切换", 34},
                             {AndroidViewHapticType::SegmentFrequentTick, "segmentFrequentTick", "高频分段切换", 34}};

const TypeRow* RowOf(AndroidViewHapticType pType) {
    const auto row = std::ranges::find(Types, pType, &TypeRow::Type);
    return row == std::end(Types) ? nullptr : row;
}

/// Small letters without the signs that join words.
std::string Simplify(std::string_view pName) {
    // Lets spellings meet: "LONG_PRESS", "long-press" and "LongPress" all become "longpress".
    std::string name;
    std::ranges::remove_copy_if(Engine::Lower(pName), std::back_inserter(name),
                                [](char pSign) { return pSign == '_' || pSign == '-'; });
    return name;
}

}  // namespace

void HapticConfig::SetDefaultHapticConfig() {
    version = {1, 0, 0};
    metadata = {"tol", "VeyraHapticEditor", "VeyraVibrations", "VeyraVibrations", ""};
    auto& envelopes = signals.continuous.envelopes;
    // The points are appended, so this belongs on a fresh config; a second call would put earlier
    // times behind later ones.
    for (const float time : {0.5f, 1.0f}) {
        envelopes.amplitude.push_back({time, 0.2f});
        envelopes.frequency.push_back({time, 0.8f});
    }
}

HapticConfig HapticConfig::Read(std::string_view pJson) {
    HapticConfig config;
    // The patch is the last number in its object. In "patch":0},"metadata" a cut at the comma
    // would take the brace along, hence the other end sign.
    config.version = {NumberIn<int>(pJson, "major"), NumberIn<int>(pJson, "minor"), NumberIn<int>(pJson, "patch", "}")};
    config.metadata = {TextIn(pJson, "author"), TextIn(pJson, "editor"), TextIn(pJson, "source"),
                       TextIn(pJson, "project"), TextIn(pJson, "description")};
    auto& envelopes = config.signals.continuous.envelopes;
    for (const std::string_view point : PointsIn(pJson, "amplitude")) {
        envelopes.amplitude.push_back(AmplitudeOf(point));
    }
    for (const std::string_view point : PointsIn(pJson, "frequency")) {
        envelopes.frequency.push_back({NumberIn<float>(point, "time"), NumberIn<float>(point, "frequency")});
    }
    return config;
}

float DurationOf(const std::vector<amplitudeItem>& pAmplitude, const std::vector<frequencyItem>& pFrequency) {
    // The last point of each envelope is taken as its end, which holds only for points in
    // ascending time. Times are rounded to milliseconds: ends at 0.1234 and 0.25 give 0.25.
    if (pAmplitude.empty() || pFrequency.empty()) {
        throw std::runtime_error("the clip has an envelope without a point");
    }
    const auto rounded = [](float pTime) { return std::round(pTime * 1000) / 1000; };
    return std::max(rounded(pAmplitude.back().time), rounded(pFrequency.back().time));
}

std::string WriteClip(const std::vector<amplitudeItem>& pAmplitude, const std::vector<frequencyItem>& pFrequency) {
    const auto amplitude = [](const amplitudeItem& pItem) {
        // The amplitude has to precede the emphasis, whose own amplitude AmplitudeOf would
        // otherwise read as the strength of the point.
        return "{\"amplitude\":" + Fixed(pItem.amplitude) + ",\"time\":" + Fixed(pItem.time) +
               (pItem.Emphasis ? ",\"emphasis\":{\"amplitude\":" + Fixed(pItem.Emphasis->amplitude) +
                                     ",\"frequency\":" + Fixed(pItem.Emphasis->frequency) + "}"
                               : "") +
               "}";
    };
    const auto frequency = [](const frequencyItem& pItem) {
        return "{\"frequency\":" + Fixed(pItem.frequency) + ",\"time\":" + Fixed(pItem.time) + "}";
    };
    // Only the metadata of the defaults is used; their envelopes give way to those passed in.
    HapticConfig config;
    config.SetDefaultHapticConfig();
    const auto& about = config.metadata;
    return "{\"version\":{\"major\":1,\"minor\":0,\"patch\":0},\"metadata\":{\"author\":\"" + about.author +
           "\",\"editor\":\"" + about.editor + "\",\"source\":\"" + about.source + "\",\"project\":\"" + about.project +
           "\",\"tags\":[],\"description\":\"\"},\"signals\":{\"continuous\":{\"envelopes\":{\"amplitude\":" +
           ListOf(pAmplitude, amplitude) + ",\"frequency\":" + ListOf(pFrequency, frequency) + "}}}}";
}

// ---- Assets

std::shared_ptr<HapticClip> HapticClip::Read(const std::string& pBytes, const std::string& pAddress) {
    auto clip = std::make_shared<HapticClip>();
    clip->ClipName = std::filesystem::path(pAddress).stem();
    clip->json = pBytes;
    const HapticConfig config = HapticConfig::Read(pBytes);
    const std::vector<amplitudeItem>& points = config.signals.continuous.envelopes.amplitude;
    // Each pair of neighbouring points makes one segment, held at the strength of its first point.
    // Points at 0, 0.1 and 0.3 seconds with 0.5, 0.8 and 0 give 100 ms at 0.5 and 200 ms at 0.8,
    // 300 ms in total. Fewer than two points leave the lists empty, and the rumble is not valid.
    for (size_t i = 1; i < points.size(); ++i) {
        const int milliseconds = static_cast<int>(std::lround((points[i].time - points[i - 1].time) * 1000));
        clip->gamepadRumble.durationsMs.push_back(milliseconds);
        clip->gamepadRumble.totalDurationMs += milliseconds;
        clip->gamepadRumble.lowFrequencyMotorSpeeds.push_back(points[i - 1].amplitude);
        clip->gamepadRumble.highFrequencyMotorSpeeds.push_back(points[i - 1].amplitude);
    }
    return clip;
}

std::shared_ptr<HapticFallbackClip> HapticFallbackClip::Read(const std::string& pBytes, const std::string& pAddress) {
    return ReadSettings<HapticFallbackClip>(pBytes, pAddress);
}

int64_t HapticFallbackClip::GetEffectiveDurationMs() const {
    // Sums the corrected times, so a negative segment doesn't shorten the whole: 40, -10 and 60
    // make 100. A total above 0 takes precedence over the sum.
    const std::vector<int64_t> times = GetTimeArray();
    return totalDurationMs > 0 ? totalDurationMs : std::accumulate(times.begin(), times.end(), int64_t{0});
}

std::vector<int64_t> HapticFallbackClip::GetTimeArray() const {
    std::vector<int64_t> times = timePattern;
    for (int64_t& time : times) {
        time = std::max(time, int64_t{0});
    }
    return times;
}

std::vector<int> HapticFallbackClip::GetAmplitudeArray() const {
    std::vector<int> strengths = amplitudes;
    for (int& strength : strengths) {
        // Works on a copy, so the asset keeps its numbers. 300 becomes 255, and negative strengths
        // become 0.
        strength = std::clamp(strength, 0, 255);
    }
    return strengths;
}

// The name stays. Without segments IsValid is false until new ones are set.
void HapticFallbackClip::Clear() {
    timePattern.clear();
    amplitudes.clear();
    totalDurationMs = 0;
}

void ViewHapticComboStep::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(stepType);
    // The preset travels as a name: the field starts with the current one, and whatever pFields
    // leaves in it is parsed back. An unknown name keeps the preset as it was.
    std::string name = AndroidViewHapticTypeUtil::GetDisplayName(preset);
    pFields("preset", name);
    preset = AndroidViewHapticTypeUtil::TryParse(name).value_or(preset);
    LIST_FIELDS(delayMs);
}

bool ViewHapticPresetCombo::IsValid() const {
    // A combo without steps fails here just as one of pauses alone does.
    return std::ranges::find(steps, ViewHapticComboStepType::Preset, &ViewHapticComboStep::stepType) != steps.end();
}

std::shared_ptr<ViewHapticPresetCombo> ViewHapticPresetCombo::Read(const std::string& pBytes,
                                                                   const std::string& pAddress) {
    return ReadSettings<ViewHapticPresetCombo>(pBytes, pAddress);
}

// ---- Android's names

std::string AndroidViewHapticTypeUtil::GetChineseName(AndroidViewHapticType pType) {
    const TypeRow* row = RowOf(pType);
    return row ? row->Label : GetDisplayName(pType);
}
int AndroidViewHapticTypeUtil::GetMinApiLevel(AndroidViewHapticType pType) {
    const TypeRow* row = RowOf(pType);
    return row ? row->MinApi : 0;
}
std::string AndroidViewHapticTypeUtil::GetEditorLabel(AndroidViewHapticType pType) {
    // Confirm, for example, gives "确认 (API 30+)".
    return GetChineseName(pType) + " (API " + std::to_string(GetMinApiLevel(pType)) + "+)";
}
const char* AndroidViewHapticTypeUtil::GetShortcutMethodName(AndroidViewHapticType pType) {
    const TypeRow* row = RowOf(pType);
    return row ? row->Method : nullptr;
}

std::optional<AndroidViewHapticType> AndroidViewHapticTypeUtil::TryParse(std::string_view pName) {
    const std::string_view name = Engine::Trimmed(pName);
    // Numbers come first and are taken unchecked: "16" is Confirm, and a number outside the table
    // still yields a value, for which RowOf then finds nothing.
    if (const auto number = Engine::ReadNumber<int>(name)) {
        return static_cast<AndroidViewHapticType>(*number);
    }
    // Both sides are simplified before they are compared, the wanted name just once, in the
    // capture.
    const auto known = std::ranges::find_if(Types, [wanted = Simplify(name)](const TypeRow& pRow) {
        return Simplify(AndroidViewHapticTypeUtil::GetDisplayName(pRow.Type)) == wanted;
    });
    return known == std::end(Types) ? std::nullopt : std::optional(known->Type);
}

}  // namespace Haptics
