/*
 * Fills arguments into a text with numbered fields. FormatList cuts the text at its braces and
 * hands what follows the colon to FormatArgument::AppendTo, which parses it as a Style and picks
 * the way to write by the type held. Everything is appended to one result, which is not searched
 * again, so braces inside an argument stay as they are.
 */
#include "framework/util/Format.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <cmath>

namespace ZelFramework {
namespace {

/// What stands behind the colon of a field: "000", "X4", "F2", ".00" or "0.##".
struct Style {
    size_t Width = 0;  ///< filled up with zeros
    int Base = 10;
    int Decimals = -1;      ///< as many as it takes
    bool Shortest = false;  ///< without zeros at the end

    explicit Style(std::string_view pText) {
        // Counts the zeros in front and takes them off, so that the next test sees what follows
        // them. For a text of zeros alone find_first_not_of gives npos, which the size caps.
        const auto zeros = [&pText] {
            const size_t count = std::min(pText.find_first_not_of('0'), pText.size());
            pText.remove_prefix(count);
            return count;
        };
        Width = zeros();
        if (pText.starts_with('.')) {
            pText.remove_prefix(1);
            Shortest = pText.starts_with('#');
            // "0.##" has a Width of 1 and, with "##" left, 2 decimals at most; ".00" has exactly
            // 2.
            Decimals = static_cast<int>(Shortest ? pText.size() : zeros());
        } else if (pText.starts_with('F') && pText.size() == 2) {
            Decimals = pText[1] - '0';
        } else if (pText.starts_with('X')) {
            Base = 16;
            Width = pText.size() == 2 ? static_cast<size_t>(pText[1] - '0') : Width;
        }
    }
};

// pHow goes straight to std::to_chars: a value alone, with a base, or with a format and a
// precision. A double alone gets the shortest text that reads back as the same number.
template <class... How>
void AppendNumber(std::string& pText, How... pHow) {
    std::array<char, 400> digits;
    auto end = std::to_chars(digits.data(), digits.data() + digits.size(), pHow...).ptr;
    pText.append(digits.data(), end);
}

/// Writes so many decimals. Halves are rounded away from 0, on the 15 digits that a double is sure of.
void AppendRounded(std::string& pText, double pValue, const Style& pStyle) {
    if (!std::isfinite(pValue)) {
        return AppendNumber(pText, pValue);
    }
    std::string digits;
    AppendNumber(digits, std::abs(pValue), std::chars_format::scientific, 14);  // "1.23400000000000e+02"
    size_t exponent = 0;
    // The form is fixed: 16 characters of digits and point, the "e" at 16, its sign at 17 and the
    // exponent from 18 on.
    std::from_chars(digits.data() + 18, digits.data() + digits.size(), exponent);
    const bool isBelowOne = digits[17] == '-';
    digits.resize(16);
    digits.erase(1, 1);
    digits.insert(0, 1 + (isBelowOne ? exponent : 0), '0');  // one for what the rounding carries over
    // The count of digits before the point, with the zero in front: 123.4 has become "01234…" with
    // an exponent of 2, so whole is 4. 0.05 has become "0005…" and whole is 2.
    const size_t whole = 2 + (isBelowOne ? 0 : exponent);
    const size_t end = whole + static_cast<size_t>(pStyle.Decimals);
    // Past the 15 digits there is nothing to round, and the resize below fills up with zeros.
    const bool up = digits.size() > end && digits[end] >= '5';
    digits.resize(end, '0');
    // Carries to the left: 9.996 with two decimals is "0999" and becomes "1000", later "10.00".
    // The zero in front stops the carry at the latest.
    for (size_t i = end; up && ++digits[--i] > '9';) {
        digits[i] = '0';
    }
    // No sign for what was rounded to nothing: -0.004 with two decimals is "0.00".
    if (pValue < 0 && digits.find_first_not_of('0') != digits.npos) {
        pText.push_back('-');
    }
    if (pStyle.Decimals > 0) {
        digits.insert(whole, 1, '.');
    }
    if (pStyle.Shortest) {
        // "0100.00" shrinks to "0100." and then loses its point, too; zeros before the point stay.
        digits.resize(std::max(digits.find_last_not_of('0') + 1, whole));
        if (digits.back() == '.') {
            digits.pop_back();
        }
    }
    // Leaves out the zero in front unless a carry has turned it into 1.
    pText.append(digits, digits[0] == '0');
}

/// Fills up the digits after the sign.
template <class Append>
void AppendPadded(std::string& pText, size_t pWidth, Append&& pAppend) {
    size_t begin = pText.size();
    pAppend();
    // Steps over a minus, so that -5 in the style "000" becomes "-005". pAppend must write at
    // least one character.
    begin += pText[begin] == '-';
    if (const size_t size = pText.size() - begin; size < pWidth) {
        pText.insert(begin, pWidth - size, '0');
    }
}

}  // namespace

void FormatArgument::AppendTo(std::string& pText, std::string_view pStyle) const {
    const Style style(pStyle);
    const size_t begin = pText.size();
    if (auto text = std::get_if<std::string_view>(&mValue)) {
        pText.append(*text);
    } else {
        AppendPadded(pText, style.Width, [&] {
            if (auto real = std::get_if<double>(&mValue)) {
                style.Decimals < 0 ? AppendNumber(pText, *real) : AppendRounded(pText, *real, style);
            } else if (auto natural = std::get_if<uint64_t>(&mValue)) {
                AppendNumber(pText, *natural, style.Base);
            } else {
                AppendNumber(pText, std::get<int64_t>(mValue), style.Base);
            }
        });
    }
    // std::to_chars writes small hexadecimal digits. Starting at begin leaves the text from before
    // this call alone.
    for (size_t i = begin; style.Base == 16 && i < pText.size(); ++i) {
        pText[i] = static_cast<char>(std::toupper(pText[i]));
    }
}

std::string FormatList(std::string_view pText, std::initializer_list<FormatArgument> pArguments) {
    std::string result;
    while (!pText.empty()) {
        size_t open = pText.find('{');
        // An open brace that is never closed ends the loop, and the rest is copied unchanged.
        size_t close = open == pText.npos ? open : pText.find('}', open);
        if (close == pText.npos) {
            break;
        }
        result.append(pText.substr(0, open));
        std::string_view field = pText.substr(open + 1, close - open - 1);
        size_t index = 0;
        auto [rest, error] = std::from_chars(field.data(), field.data() + field.size(), index);
        if (error == std::errc() && index < pArguments.size()) {
            field.remove_prefix(static_cast<size_t>(rest - field.data()));
            pArguments.begin()[index].AppendTo(result, field.empty() ? field : field.substr(1));
            pText.remove_prefix(close + 1);
        } else {
            // Only the brace is copied and the search goes on right behind it, so "{{0}" with the
            // argument 7 gives "{7".
            result.push_back('{');
            pText.remove_prefix(open + 1);
        }
    }
    return result.append(pText);
}

}  // namespace ZelFramework
