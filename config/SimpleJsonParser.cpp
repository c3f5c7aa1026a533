/*
 * Reads a JSON document by recursive descent in a single pass over the text. ParseValue looks at
 * the first character and hands over to the method for that kind; ParseItems calls it back for
 * nested values. All of them share mIndex, which stands at the next unread byte, and leave it just
 * behind what they read. An error ends the whole parse through Fail, which reports that position.
 * The result holds its own strings and does not depend on the text.
 */
#include "config/SimpleJsonParser.h"

#include "engine/core/ReadNumber.h"
#include "engine/core/Utf8.h"

#include <algorithm>
#include <stdexcept>

namespace Json2Bytes::Core {

// Searches from the back, so the last of equal names wins. With names a, b, a, the search for "a"
// stops at once, rend() - at is 3, and the item is number 2.
const JsonValue* JsonValue::TryGetProperty(std::string_view pName) const {
    const auto at = std::find(Names.rbegin(), Names.rend(), pName);
    return at == Names.rend() ? nullptr : &Items[static_cast<size_t>(Names.rend() - at) - 1];
}

namespace {

constexpr int Deepest = 100;  // a hostile document must not exhaust the stack

/// Editors leave them, and the mark at the beginning of a file.
constexpr std::string_view WideSpaces[] = {"\u00A0", "\u3000", "\uFEFF", "\u1680", "\u2000", "\u2001", "\u2002",
                                           "\u2003", "\u2004", "\u2005", "\u2006", "\u2007", "\u2008", "\u2009",
                                           "\u200A", "\u2028", "\u2029", "\u202F", "\u205F"};

bool IsDigit(char pCharacter) {
    return pCharacter >= '0' && pCharacter <= '9';
}

// Good for one Parse. It only views the text, which has to live until Parse returns.
class SimpleJsonParser {
public:
    explicit SimpleJsonParser(std::string_view pText) : mText(pText) {}

    JsonValue Parse() {
        JsonValue value = ParseValue(0);
        SkipWhiteSpace();
        // One value is all a document may hold: "1 2" fails here.
        if (!IsEnd()) {
            Fail("发现多余内容。");
        }
        return value;
    }

private:
    JsonValue ParseValue(int pDepth) {
        SkipWhiteSpace();
        if (IsEnd()) {
            Fail("意外结束。");
        }
        JsonValue value;
        switch (const char first = Peek()) {
            case '"':
                value.Kind = JsonValueKind::String;
                value.Text = ParseString();
                break;
            case '[':
            case '{':
                // The outermost value has depth 0, so 100 arrays or objects may lie inside each
                // other and the 101st fails.
                if (pDepth == Deepest) {
                    Fail("JSON 格式不正确。");
                }
                value.Kind = first == '[' ? JsonValueKind::Array : JsonValueKind::Object;
                ParseItems(value, pDepth + 1);
                break;
            case 't':
            case 'f':
                value.Kind = JsonValueKind::Boolean;
                value.Boolean = first == 't';
                ConsumeLiteral(value.Boolean ? "true" : "false");
                break;
            // Kind is Null from the start, so nothing needs to be set.
            case 'n': ConsumeLiteral("null"); break;
            default:
                if (first != '-' && !IsDigit(first)) {
                    Fail("无法识别的值起始字符。");
                }
                value.Kind = JsonValueKind::Number;
                value.Text = ParseNumber();
        }
        return value;
    }

    void ParseItems(JsonValue& pValue, int pDepth) {
        const bool object = pValue.Kind == JsonValueKind::Object;
        const char end = object ? '}' : ']';
        // The caller has seen the opening bracket but not consumed it.
        ++mIndex;
        SkipWhiteSpace();
        if (TryConsume(end)) {
            return;
        }
        for (;;) {
            if (object) {
                SkipWhiteSpace();
                // Names and Items grow in step, one of each per round; TryGetProperty relies on
                // equal indexes.
                pValue.Names.push_back(ParseString());
                SkipWhiteSpace();
                Consume(':');
            }
            pValue.Items.push_back(ParseValue(pDepth));
            SkipWhiteSpace();
            if (TryConsume(end)) {
                return;
            }
            // After a comma another item must follow: "[1,]" fails in ParseValue, and an object's
            // trailing comma in ParseString.
            Consume(',');
        }
    }

    std::string ParseString() {
        Consume('"');
        std::string text;
        for (;;) {
            // Copies everything up to the next quote or backslash in one go. In UTF-8 neither byte
            // occurs inside a longer character, so none is cut apart. Line breaks and other
            // control characters are taken as they are.
            const size_t end = std::min(mText.find_first_of("\"\\", mIndex), mText.size());
            text += mText.substr(mIndex, end - mIndex);
            mIndex = end;
            if (IsEnd()) {
                Fail("字符串没有正常结束。");
            }
            if (mText[mIndex++] == '"') {
                return text;
            }
            if (IsEnd()) {
                Fail("字符串转义不完整。");
            }
            const char escape = mText[mIndex++];
            // The two strings match by position: 'n' is at index 5 in the first, and index 5 of
            // the second is a line feed.
            constexpr std::string_view Escapes = "\"\\/bfnrt", Meanings = "\"\\/\b\f\n\r\t";
            if (const size_t which = Escapes.find(escape); which != std::string_view::npos) {
                text += Meanings[which];
            } else if (escape == 'u') {
                Engine::Utf8::Append(text, ParseUnicodeEscape());
            } else {
                Fail("不支持的转义字符。");
            }
        }
    }

    // Joins two escapes that form one character: D83D and DE00 give 0x10000 + (0x3D << 10) + 0x200
    // = 0x1F600.
    uint32_t ParseUnicodeEscape() {
        const uint32_t unit = ParseCodeUnit();
        const bool high = unit >= 0xD800 && unit < 0xDC00;
        if (high && mText.substr(mIndex, 2) == "\\u") {
            const size_t start = mIndex;
            mIndex += 2;
            const uint32_t low = ParseCodeUnit();
            if (low >= 0xDC00 && low < 0xE000) {
                return 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
            }
            mIndex = start;
        }
        // Half a pair is no character and has no valid UTF-8 form, so U+FFFD stands in for it.
        return unit >= 0xD800 && unit < 0xE000 ? 0xFFFD : unit;
    }

    uint32_t ParseCodeUnit() {
        const std::string_view digits = mText.substr(mIndex, 4);
        if (digits.size() < 4) {
            Fail("Unicode 转义长度不足。");
        }
        const auto unit = Engine::ReadNumber<uint32_t>(digits, 16);
        if (!unit) {
            Fail("Input string was not in a correct format.");
        }
        // Moves on only after success, so that an error points at the digits and not behind them.
        mIndex += 4;
        return *unit;
    }

    // Checks the form and returns the literal unconverted. "1.", "1e" and "-" fail for want of a
    // digit; leading zeros, as in "007", pass.
    std::string ParseNumber() {
        const size_t start = mIndex;
        TryConsume('-');
        ConsumeDigits();
        if (TryConsume('.')) {
            ConsumeDigits();
        }
        if (TryConsume('e') || TryConsume('E')) {
            if (!TryConsume('+')) {
                TryConsume('-');
            }
            ConsumeDigits();
        }
        return std::string(mText.substr(start, mIndex - start));
    }

    void ConsumeDigits() {
        if (!IsDigit(Peek())) {
            Fail("数字格式不正确。");
        }
        // Peek gives '\0' at the end of the text, which is no digit, so the loop needs no check of
        // its own.
        while (IsDigit(Peek())) {
            ++mIndex;
        }
    }

    void ConsumeLiteral(std::string_view pLiteral) {
        for (const char character : pLiteral) {
            Consume(character);
        }
    }

    void Consume(char pCharacter) {
        if (!TryConsume(pCharacter)) {
            Fail("JSON 格式不正确。");
        }
    }

    bool TryConsume(char pCharacter) {
        const bool found = !IsEnd() && mText[mIndex] == pCharacter;
        mIndex += found;
        return found;
    }

    void SkipWhiteSpace() {
        for (;;) {
            // npos is brought down to the size, as IsEnd compares for equality and mIndex must
            // never pass the end.
            mIndex = std::min(mText.find_first_not_of(" \t\n\v\f\r", mIndex), mText.size());
            // All of WideSpaces begin with a byte above 0x7F, so plain text, and the '\0' at the
            // end, leave here without the search. The loop goes round again because both sorts of
            // space can be mixed.
            if ((Peek() & 0x80) == 0) {
                return;
            }
            const auto space = std::ranges::find_if(
                WideSpaces, [&](std::string_view pSpace) { return mText.substr(mIndex).starts_with(pSpace); });
            if (space == std::end(WideSpaces)) {
                return;
            }
            mIndex += space->size();
        }
    }
    char Peek() const { return IsEnd() ? '\0' : mText[mIndex]; }
    bool IsEnd() const { return mIndex == mText.size(); }

    [[noreturn]] void Fail(const std::string& pMessage) const {
        // Editors count characters, not bytes.
        const size_t characters = Engine::Utf8::Count(mText.substr(0, mIndex));
        throw std::runtime_error(pMessage + " 位置: " + std::to_string(characters));
    }

    const std::string_view mText;
    size_t mIndex = 0;
};

}  // namespace

JsonValue ParseJson(std::string_view pText) {
    return SimpleJsonParser(pText).Parse();
}

}  // namespace Json2Bytes::Core
