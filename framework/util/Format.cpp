#include "framework/util/Format.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <exception>

namespace ZelFramework {
namespace {

/// What stands behind the colon of a field: "000", "X4", "F2" or ".00".
struct Style {
    size_t Width = 0;  ///< filled up with zeros
    int Base = 10;
    int Decimals = -1;  ///< as many as it takes

    explicit Style(std::string_view pText) {
        const auto zeros = [&pText] {
            const size_t count = std::min(pText.find_first_not_of('0'), pText.size());
            pText.remove_prefix(count);
            return count;
        };
        Width = zeros();
        if (pText.starts_with('.')) {
            pText.remove_prefix(1);
            Decimals = static_cast<int>(zeros());
        } else if (pText.starts_with('F') && pText.size() == 2) {
            Decimals = pText[1] - '0';
        } else if (pText.starts_with('X')) {
            Base = 16;
            Width = pText.size() == 2 ? static_cast<size_t>(pText[1] - '0') : Width;
        }
    }
};

template <class... How>
void AppendNumber(std::string& pText, How... pHow) {
    std::array<char, 400> digits;
    auto end = std::to_chars(digits.data(), digits.data() + digits.size(), pHow...).ptr;
    pText.append(digits.data(), end);
}

/// With its digits after the sign filled up.
template <class Number, class... How>
void AppendPadded(std::string& pText, size_t pWidth, Number pValue, How... pHow) {
    size_t begin = pText.size();
    AppendNumber(pText, pValue, pHow...);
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
    } else if (auto real = std::get_if<double>(&mValue); real && style.Decimals < 0) {
        AppendPadded(pText, style.Width, *real);
    } else if (real) {
        AppendPadded(pText, style.Width, *real, std::chars_format::fixed, style.Decimals);
    } else if (auto natural = std::get_if<uint64_t>(&mValue)) {
        AppendPadded(pText, style.Width, *natural, style.Base);
    } else {
        AppendPadded(pText, style.Width, std::get<int64_t>(mValue), style.Base);
    }
    for (size_t i = begin; style.Base == 16 && i < pText.size(); ++i) {
        pText[i] = static_cast<char>(std::toupper(pText[i]));
    }
}

std::string FormatList(std::string_view pText, std::initializer_list<FormatArgument> pArguments) {
    std::string result;
    while (!pText.empty()) {
        size_t open = pText.find('{');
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
            result.push_back('{');
            pText.remove_prefix(open + 1);
        }
    }
    return result.append(pText);
}

std::string CurrentExceptionText() {
    try {
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "unknown exception";
    }
}

}  // namespace ZelFramework
