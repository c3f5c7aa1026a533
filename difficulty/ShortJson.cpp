/*
 * Shortens the fractions in a JSON value and writes it as text. Shorten walks through objects and
 * lists and changes numbers in place, which leaves the caller's value alone because ToShortJson
 * takes a copy.
 */
#include "difficulty/ShortJson.h"

#include <nlohmann/json.hpp>

#include <array>
#include <charconv>
#include <cmath>

namespace Tolvar {

static void Shorten(nlohmann::ordered_json& pValue) {
    if (pValue.is_structured()) {
        for (auto& part : pValue) {
            Shorten(part);
        }
    } else if (pValue.is_number_float()) {
        const auto number = pValue.get<double>();
        if (!std::isfinite(number)) {
            pValue = 0.0;
        } else if (number != std::trunc(number)) {
            std::array<char, 32> text;
            // to_chars gives the shortest digits that identify the float; reading them as a double
            // makes dump print those same digits. Whole numbers skip this.
            const char* end = std::to_chars(text.data(), text.data() + text.size(), static_cast<float>(number)).ptr;
            double shortest = 0;
            std::from_chars(text.data(), end, shortest);
            pValue = shortest;
        }
    }
}

std::string ToShortJson(nlohmann::ordered_json pValue) {
    Shorten(pValue);
    return pValue.dump();
}

}  // namespace Tolvar
