#pragma once

#include "framework/OrderedMap.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

namespace KELV_SDK {

struct JsonValue;
/// Keys keep the order in which they first came.
using JsonMap = ZelFramework::OrderedMap<std::string, JsonValue>;
using JsonList = std::vector<JsonValue>;

struct JsonValue : std::variant<std::monostate, bool, int32_t, int64_t, double, std::string, JsonMap, JsonList> {
    using variant::variant;
    /// A text as it is, everything else as JSON.
    std::string ToText() const;
};

/// The tracker's own JSON: its writer gives the exact text that the tracking server gets, and its reader forgives what
/// scripts write, such as commas before a closing bracket.
namespace WexoJsonParser {

constexpr int DefaultMaxDepth = 64;
/// The depth of texts from scripts and files: deeper ones could exhaust the stack.
constexpr int StoredMaxDepth = 512;

/// An empty text is an empty map. Throws std::runtime_error, which says what is wrong.
JsonMap Deserialize(std::string_view pText, int pMaxDepth = DefaultMaxDepth);
/// Reads a map like Deserialize, but answers false with an empty map when something is wrong.
bool TryDeserialize(std::string_view pText, JsonMap& pResult, int pMaxDepth = DefaultMaxDepth);

std::string SerializeDictionary(const JsonMap& pMap);
void AppendValue(std::string& pText, const JsonValue& pValue);
void AppendString(std::string& pText, std::string_view pValue);

enum class UserPropertiesSetPrepareOutcome { InvalidJson, NoPayload, Ok };
struct UserPropertiesSetPrepareResult {
    UserPropertiesSetPrepareOutcome Outcome = UserPropertiesSetPrepareOutcome::InvalidJson;
    std::string JsonPayload;  ///< with Ok: the same object, without white space
};
UserPropertiesSetPrepareResult PrepareUserPropertiesSetInput(std::string_view pJson);

/// The first characters of a long text and how many more there are: "…(+6 chars)".
std::string TruncateForDiagnostics(std::string_view pText, size_t pMaxChars);

}  // namespace WexoJsonParser
}  // namespace KELV_SDK
