#include "telemetry/tracker/WexoJsonParser.h"

#include "engine/core/Utf8.h"
#include "framework/util/Format.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <optional>
#include <stdexcept>

namespace Utf8 = Engine::Utf8;
using ZelFramework::Format;

namespace KELV_SDK {
namespace {

constexpr std::string_view Space = " \t\n\r";

class Reader {
public:
    Reader(std::string_view pText, int pMaxDepth) : mRest(pText), mMaxDepth(std::max(pMaxDepth, 1)) {}

    JsonMap ReadRoot() {
        SkipSpace();
        if (!Take('{')) {
            Fail("JSON 必须以根对象 '{' 开始。");
        }
        JsonMap root = ReadObject(0);
        SkipSpace();
        if (!mRest.empty()) {
            Fail("根对象闭合后仍存在非空白字符。");
        }
        return root;
    }

private:
    [[noreturn]] static void Fail(const std::string& pWhy) { throw std::runtime_error(pWhy); }

    void SkipSpace() { mRest.remove_prefix(std::min(mRest.find_first_not_of(Space), mRest.size())); }
    bool Take(char pWanted) {
        const bool is = mRest.starts_with(pWanted);
        mRest.remove_prefix(is);
        return is;
    }

    /// Calls pReadItem until the closing bracket, which may follow a comma.
    template <class ReadItem>
    void ReadItems(char pClosing, const char* pUnclosed, const char* pNoSeparator, ReadItem pReadItem) {
        for (;;) {
            SkipSpace();
            if (Take(pClosing)) {
                return;
            }
            if (mRest.empty()) {
                Fail(pUnclosed);
            }
            pReadItem();
            SkipSpace();
            if (Take(pClosing)) {
                return;
            }
            if (!Take(',')) {
                Fail(pNoSeparator);
            }
        }
    }

    JsonMap ReadObject(int pDepth) {
        JsonMap map;
        ReadItems('}', "对象未闭合（遇到 EOF）。", "对象成员之后应为 ',' 或 '}'。", [&] {
            const std::string key = ReadString();
            SkipSpace();
            if (!Take(':')) {
                Fail("键名之后应为 ':'（实际 " +
                     (mRest.empty() ? "EOF" : "'" + std::string(mRest.substr(0, Utf8::SizeOf(mRest, 1))) + "'") +
                     "）。");
            }
            map.Set(key, ReadValue(pDepth));
        });
        return map;
    }

    JsonList ReadArray(int pDepth) {
        JsonList list;
        ReadItems(']', "数组未闭合（遇到 EOF）。", "数组元素之后应为 ',' 或 ']'。",
                  [&] { list.push_back(ReadValue(pDepth)); });
        return list;
    }

    JsonValue ReadValue(int pDepth) {
        SkipSpace();
        if (mRest.empty()) {
            Fail("在需要值的位置遇到 EOF。");
        }
        const char first = mRest.front();
        if (first == '"') {
            return ReadString();
        }
        if (first == '{' || first == '[') {
            if (pDepth >= mMaxDepth) {
                Fail(Format("超过最大嵌套深度 {0}（对象或数组层级）。", mMaxDepth));
            }
            mRest.remove_prefix(1);
            return first == '{' ? JsonValue(ReadObject(pDepth + 1)) : JsonValue(ReadArray(pDepth + 1));
        }
        if (first == ',' || first == ']' || first == '}') {
            Fail("此处需要 JSON 值，遇到了分隔符。");
        }
        return ReadLiteral();
    }

    uint32_t ReadFourDigits() {
        uint32_t code = 0;
        const std::string_view digits = mRest.substr(0, 4);
        const auto [end, error] = std::from_chars(digits.begin(), digits.end(), code, 16);
        if (digits.size() < 4 || error != std::errc() || end != digits.end()) {
            Fail("\\u 后必须为 4 位十六进制数字。");
        }
        mRest.remove_prefix(4);
        return code;
    }

    std::string ReadString() {
        if (!Take('"')) {
            Fail("字符串应以双引号开始。");
        }
        std::string text;
        for (;;) {
            const size_t plain = std::min(mRest.find_first_of("\"\\"), mRest.size());
            text.append(mRest.substr(0, plain));
            mRest.remove_prefix(plain);
            if (mRest.empty()) {
                Fail("字符串未闭合（遇到 EOF）。");
            }
            if (Take('"')) {
                return text;
            }
            mRest.remove_prefix(1);
            if (mRest.empty()) {
                Fail("字符串在转义序列中截断（EOF）。");
            }
            const char escaped = mRest.front();
            mRest.remove_prefix(1);
            constexpr std::string_view names = "bfnrt", meanings = "\b\f\n\r\t";
            if (escaped == 'u') {
                uint32_t code = ReadFourDigits();
                // Two escapes may be the halves of one character.
                if (code >= 0xD800 && code < 0xDC00 && mRest.starts_with("\\u")) {
                    const std::string_view behind = mRest;
                    mRest.remove_prefix(2);
                    const uint32_t second = ReadFourDigits();
                    if (second >= 0xDC00 && second < 0xE000) {
                        code = 0x10000 + ((code - 0xD800) << 10) + (second - 0xDC00);
                    } else {
                        mRest = behind;
                    }
                }
                Utf8::Append(text, code);
            } else {
                const size_t meaning = names.find(escaped);
                text += meaning == std::string_view::npos ? escaped : meanings[meaning];
            }
        }
    }

    JsonValue ReadLiteral() {
        const std::string_view token = mRest.substr(0, std::min(mRest.find_first_of(" \t\n\r,]}"), mRest.size()));
        mRest.remove_prefix(token.size());
        if (token == "true" || token == "false") {
            return token == "true";
        }
        if (token == "null") {
            return {};
        }
        if (token.front() != '-' && (token.front() < '0' || token.front() > '9')) {
            Fail("无法识别的 JSON 字面量：\"" + std::string(token) + "\"");
        }
        const auto parse = [&]<class Number>(Number pNumber) -> std::optional<JsonValue> {
            const auto [end, error] = std::from_chars(token.begin(), token.end(), pNumber);
            return error == std::errc() && end == token.end() ? std::optional(JsonValue(pNumber)) : std::nullopt;
        };
        std::optional<JsonValue> number = parse(int32_t());
        number = number ? number : parse(int64_t());
        number = number ? number : parse(double());
        if (number && token.find('n') == std::string_view::npos) {  // "-inf" and "-nan" are none
            return *number;
        }
        Fail("无效的 JSON 数字：\"" + std::string(token) + "\"");
    }

    std::string_view mRest;
    const int mMaxDepth;
};

void AppendNumber(std::string& pText, double pNumber) {
    if (!std::isfinite(pNumber)) {
        pText += "null";  // JSON has no such numbers
        return;
    }
    std::array<char, 32> digits;
    const double size = std::abs(pNumber);
    const bool isPlain = size == 0 || (size >= 1e-4 && size < 1e15);
    const auto form = isPlain ? std::chars_format::fixed : std::chars_format::scientific;
    const auto end = std::to_chars(digits.begin(), digits.end(), pNumber, form).ptr;
    std::replace(digits.begin(), end, 'e', 'E');
    pText.append(digits.begin(), end);
}

void AppendMap(std::string& pText, const JsonMap& pMap) {
    pText += '{';
    for (const auto& [key, value] : pMap) {
        pText += &key == &pMap.begin()->first ? "" : ",";
        WexoJsonParser::AppendString(pText, key);
        pText += ':';
        WexoJsonParser::AppendValue(pText, value);
    }
    pText += '}';
}

}  // namespace

std::string JsonValue::ToText() const {
    if (const auto* text = std::get_if<std::string>(this)) {
        return *text;
    }
    std::string text;
    WexoJsonParser::AppendValue(text, *this);
    return text;
}

namespace WexoJsonParser {

JsonMap Deserialize(std::string_view pText, int pMaxDepth) {
    return pText.empty() ? JsonMap() : Reader(pText, pMaxDepth).ReadRoot();
}

bool TryDeserialize(std::string_view pText, JsonMap& pResult, int pMaxDepth) {
    try {
        pResult = Deserialize(pText, pMaxDepth);
        return true;
    } catch (const std::runtime_error&) {
        pResult = {};
        return false;
    }
}

std::string SerializeDictionary(const JsonMap& pMap) {
    std::string text;
    AppendMap(text, pMap);
    return text;
}

void AppendString(std::string& pText, std::string_view pValue) {
    constexpr std::string_view special = "\"\\\b\t\n\f\r", names = "\"\\btnfr";
    pText += '"';
    while (!pValue.empty()) {
        const char32_t letter = Utf8::Take(pValue);  // the server refuses whatever is no UTF-8
        const size_t name = letter < 0x80 ? special.find(static_cast<char>(letter)) : std::string_view::npos;
        if (name != std::string_view::npos) {
            pText += '\\';
            pText += names[name];
        } else if (letter < 0x20) {
            pText += letter < 0x10 ? "\\u000" : "\\u001";
            pText += "0123456789abcdef"[letter & 15];
        } else {
            Utf8::Append(pText, letter);
        }
    }
    pText += '"';
}

void AppendValue(std::string& pText, const JsonValue& pValue) {
    const auto append = [&]<class T>(const T& pHeld) {
        if constexpr (std::is_same_v<T, std::monostate>) {
            pText += "null";
        } else if constexpr (std::is_same_v<T, bool>) {
            pText += pHeld ? "true" : "false";
        } else if constexpr (std::is_same_v<T, double>) {
            AppendNumber(pText, pHeld);
        } else if constexpr (std::is_same_v<T, std::string>) {
            AppendString(pText, pHeld);
        } else if constexpr (std::is_same_v<T, JsonMap>) {
            AppendMap(pText, pHeld);
        } else if constexpr (std::is_same_v<T, JsonList>) {
            pText += '[';
            for (const JsonValue& item : pHeld) {
                pText += &item == pHeld.data() ? "" : ",";
                AppendValue(pText, item);
            }
            pText += ']';
        } else {
            pText += std::to_string(pHeld);
        }
    };
    std::visit(append, static_cast<const JsonValue::variant&>(pValue));
}

UserPropertiesSetPrepareResult PrepareUserPropertiesSetInput(std::string_view pJson) {
    using enum UserPropertiesSetPrepareOutcome;
    if (pJson.find_first_not_of(Space) == std::string_view::npos) {
        return {NoPayload, {}};
    }
    JsonMap properties;
    return TryDeserialize(pJson, properties, StoredMaxDepth)
               ? UserPropertiesSetPrepareResult{Ok, SerializeDictionary(properties)}
               : UserPropertiesSetPrepareResult{InvalidJson, {}};
}

std::string TruncateForDiagnostics(std::string_view pText, size_t pMaxChars) {
    // Characters count as they do for the server: those beyond the first plane twice.
    size_t chars = 0, end = 0;
    for (std::string_view rest = pText; !rest.empty();) {
        chars += Utf8::Take(rest) > 0xFFFF ? 2 : 1;
        end = chars <= pMaxChars ? pText.size() - rest.size() : end;
    }
    return chars <= pMaxChars ? std::string(pText)
                              : std::string(pText.substr(0, end)) + Format("…(+{0} chars)", chars - pMaxChars);
}

}  // namespace WexoJsonParser
}  // namespace KELV_SDK
