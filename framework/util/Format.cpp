#include "framework/util/Format.h"

#include <array>
#include <charconv>
#include <exception>
#include <utility>

namespace ZelFramework {
namespace {

template <class... How>
void AppendNumber(std::string& pText, How... pHow) {
    std::array<char, 400> digits;
    auto end = std::to_chars(digits.data(), digits.data() + digits.size(), pHow...).ptr;
    pText.append(digits.data(), end);
}

// As many digits as the style has zeros.
template <class Integer>
void AppendInteger(std::string& pText, Integer pValue, std::string_view pStyle) {
    const size_t begin = pText.size() + std::cmp_less(pValue, 0);  // after the sign
    AppendNumber(pText, pValue);
    if (const size_t size = pText.size() - begin; size < pStyle.size() && pStyle[0] == '0') {
        pText.insert(begin, pStyle.size() - size, '0');
    }
}

}  // namespace

void FormatArgument::AppendTo(std::string& pText, std::string_view pStyle) const {
    if (auto text = std::get_if<std::string_view>(&mValue)) {
        pText.append(*text);
    } else if (auto real = std::get_if<double>(&mValue)) {
        if (pStyle.size() == 2 && pStyle[0] == 'F') {
            AppendNumber(pText, *real, std::chars_format::fixed, pStyle[1] - '0');
        } else {
            AppendNumber(pText, *real);
        }
    } else if (auto natural = std::get_if<uint64_t>(&mValue)) {
        AppendInteger(pText, *natural, pStyle);
    } else {
        AppendInteger(pText, std::get<int64_t>(mValue), pStyle);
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
