#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Json2Bytes::Core {

enum class JsonValueKind { Object, Array, String, Number, Boolean, Null };

/// A JSON value that keeps numbers as they were written, so that each can be converted for the column it goes to.
struct JsonValue {
    JsonValueKind Kind = JsonValueKind::Null;
    bool Boolean = false;
    std::string Text;                ///< of a string; the literal of a number
    std::vector<JsonValue> Items;    ///< of an array; the values of an object
    std::vector<std::string> Names;  ///< of an object, beside its values

    /// The value under this name, the last one where the name repeats; null when there is none.
    const JsonValue* TryGetProperty(std::string_view pName) const;
};

/// The one value of a document. Throws std::runtime_error that tells what is wrong and where.
JsonValue ParseJson(std::string_view pText);

}  // namespace Json2Bytes::Core
