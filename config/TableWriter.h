#pragma once

#include "config/SimpleJsonParser.h"
#include "config/Table.h"

namespace Json2Bytes::Core {

enum class Keys {
    Exact,    ///< the converter: a column without its key is told in the log
    Sparse,   ///< the same for sources that leave out columns without a value
    AnyCase,  ///< the game: a key may differ from its column in letter case
};

/// The payload of a table from its JSON value, every value converted for its column. Columns without a value become 0,
/// false or missing. Throws std::runtime_error that names the row and the column.
std::string WritePayload(const ZelFramework::Scheme::TableType& pType, const JsonValue& pTable, Keys pKeys);

}  // namespace Json2Bytes::Core
