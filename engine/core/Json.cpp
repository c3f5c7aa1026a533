/*
 * Parses JSON with nlohmann::json, whose callback sees the depth during parsing, so that text
 * nested too deeply is refused before the whole value is built.
 */
#include "engine/core/Json.h"

#include <nlohmann/json.hpp>

namespace Engine {

nlohmann::json ReadJson(std::string_view pText) {
    constexpr int MaxDepth = 100;
    const auto check = [](int pDepth, nlohmann::json::parse_event_t, nlohmann::json&) {
        return pDepth <= MaxDepth ? true : throw std::invalid_argument("the JSON text is nested too deeply");
    };
    constexpr bool throws = true, allowsComments = true;
    return nlohmann::json::parse(pText, check, throws, allowsComments);
}

}  // namespace Engine
