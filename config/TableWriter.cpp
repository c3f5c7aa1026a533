/*
 * Turns the JSON value of one table into its binary payload: a presence byte, a row count, then
 * for each row a presence byte and its values in column order, without names, types or padding.
 * WritePayload makes one PayloadWriter per table; its Write walks the rows, Find looks up the key
 * of a column, and WriteValue converts the value and appends it to mOut. mPath follows the walk
 * and begins the error messages, so it has to be set before a step that can throw. Absent keys are
 * gathered on the way and logged once after the last row.
 */
#include "config/TableWriter.h"

#include "config/Scalars.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"

#include <algorithm>
#include <stdexcept>

using namespace ZelFramework::Scheme;

namespace Json2Bytes::Core {

namespace {

class PayloadWriter {
public:
    PayloadWriter(const TableType& pType, Keys pKeys) : mType(pType), mKeys(pKeys) {}

    // Good for one call per object, because the result is moved out of mOut at each return. A null
    // table ends after its presence byte, with no row count behind it.
    std::string Write(const JsonValue& pTable) {
        mPath = mType.ClassName();
        if (!WritePresence(pTable)) {
            return std::move(mOut);
        }
        const std::string list = mType.ListName();
        const JsonValue& rows = Find(pTable, list);
        mPath += "." + list;
        if (rows.Kind == JsonValueKind::Null) {
            // A row count of -1 keeps a null list apart from an empty array, which writes 0.
            Put(-1);
            return std::move(mOut);
        }
        if (rows.Kind != JsonValueKind::Array) {
            throw std::runtime_error(mPath + " 需要是数组。");
        }

        // The cast fixes the width, since Put writes as many bytes as its argument type has. Null
        // rows are counted too.
        Put(static_cast<int32_t>(rows.Items.size()));
        // Each row starts again from this copy; appending to mPath itself would give "[0][1]" for
        // the second row.
        const std::string listPath = mPath;
        for (size_t i = 0; i < rows.Items.size(); ++i) {
            mPath = listPath + "[" + std::to_string(i) + "]";
            // A null row is a single 0 byte without columns, so the rows behind it keep their
            // index.
            if (!WritePresence(rows.Items[i])) {
                continue;
            }
            // The type sets the order, not the JSON: keys may come in any order there, and keys
            // without a column are left out of the payload.
            for (const Column& column : mType.Columns()) {
                WriteValue(column, Find(rows.Items[i], column.Name));
            }
        }
        return std::move(mOut);
    }

    /// One line for the whole table: the first row without a column, and all columns that some rows lack.
    void TellMissing() const {
        if (!mMissing.empty()) {
            std::string names;
            for (const std::string_view name : mMissing) {
                names += (names.empty() ? "" : ", ") + std::string(name);
            }
            Engine::Log::Warning(mFirstMissing + names + " 在 JSON 中不存在。取默认值空，修正后重新编译即可。[skip]");
        }
    }

private:
    // Writes 1 for an object and 0 for null, and throws for any other kind. Only after true may
    // the caller write the contents.
    bool WritePresence(const JsonValue& pValue) {
        if (pValue.Kind != JsonValueKind::Null && pValue.Kind != JsonValueKind::Object) {
            throw std::runtime_error(mPath + " 需要是对象。");
        }
        const bool present = pValue.Kind == JsonValueKind::Object;
        Put(present);
        return present;
    }

    // The path is taken for the first absent key alone, and a name is added once however many rows
    // lack it. If row 3 of Cash lacks Exp and row 7 lacks Max, the warning begins with
    // "CashScheme.CashList[3].Exp, Max".
    void AddMissing(std::string_view pName) const {
        if (mMissing.empty()) {
            mFirstMissing = mPath + ".";
        }
        if (std::ranges::count(mMissing, pName) == 0) {
            mMissing.push_back(pName);
        }
    }

    // A key that is there with the value null counts as found and is not reported. Only
    // Keys::Exact reports an absent one.
    const JsonValue& Find(const JsonValue& pObject, std::string_view pName) const {
        // Static because it is returned by reference and has to outlive the call.
        static const JsonValue none;
        if (const JsonValue* value = pObject.TryGetProperty(pName)) {
            return *value;
        }
        if (mKeys == Keys::AnyCase) {
            // Runs only after the plain lookup has failed, so a key in the column's own spelling
            // wins. Among several that differ in case, the first one is taken.
            const auto at = std::ranges::find_if(
                pObject.Names, [&](const std::string& pOther) { return Engine::EqualIgnoringCase(pOther, pName); });
            if (at != pObject.Names.end()) {
                // Names and Items run in parallel: the value of Names[i] is Items[i].
                return pObject.Items[static_cast<size_t>(at - pObject.Names.begin())];
            }
        } else if (mKeys == Keys::Exact) {
            AddMissing(pName);
        }
        return none;
    }

    void WriteValue(const Column& pColumn, const JsonValue& pValue) {
        switch (pColumn.Type) {
            case ColumnType::Int: Put(ToInt(pColumn, pValue)); break;
            // Parsed as double and then narrowed, so the payload holds the nearest float in 4
            // bytes.
            case ColumnType::Float: Put(static_cast<float>(ToDouble(pColumn, pValue))); break;
            case ColumnType::Bool: Put(ToBool(pColumn, pValue)); break;
            case ColumnType::Text: WriteText(pColumn, pValue); break;
        }
    }

    // Text is parsed whatever the kind, so the string "12" gives 12. Only a number that does not
    // parse throws; a string or another kind that does not parse becomes 0 without a message.
    int32_t ToInt(const Column& pColumn, const JsonValue& pValue) const {
        const auto number = ParseScalar<int>(pValue.Text);
        if (!number && pValue.Kind == JsonValueKind::Number) {
            Fail(pColumn, "int");
        }
        return number.value_or(0);
    }

    // Stricter than ToInt: whatever does not parse throws, unless it is null, which gives 0.
    double ToDouble(const Column& pColumn, const JsonValue& pValue) const {
        const auto number = ParseScalar<double>(pValue.Text);
        if (!number && pValue.Kind != JsonValueKind::Null) {
            Fail(pColumn, "double");
        }
        return number.value_or(0);
    }

    bool ToBool(const Column& pColumn, const JsonValue& pValue) const {
        if (pValue.Kind == JsonValueKind::Boolean || pValue.Kind == JsonValueKind::Null) {
            // Null returns the Boolean of its value as well, so it gives false only while that
            // field is false in a null value.
            return pValue.Boolean;
        }
        const auto truth = ParseScalar<bool>(pValue.Text);
        if (!truth) {
            Fail(pColumn, "bool");
        }
        return *truth;
    }

    void WriteText(const Column& pColumn, const JsonValue& pValue) {
        switch (pValue.Kind) {
            // A length of -1 marks a missing text; an empty one has length 0.
            case JsonValueKind::Null: Put(-1); return;
            case JsonValueKind::Boolean: return WriteText(pValue.Boolean ? "true" : "false");
            case JsonValueKind::String:
            // A number goes out with the characters of its Text and is not formatted anew.
            case JsonValueKind::Number: return WriteText(pValue.Text);
            default: Fail(pColumn, "string");
        }
    }

    void WriteText(std::string_view pText) {
        // The length counts bytes, not characters, and no terminator follows the text.
        Put(static_cast<int32_t>(pText.size()));
        mOut += pText;
    }

    template <class T>
    void Put(T pValue) {
        // Copies the value as it lies in memory, so the byte order is that of the machine that
        // writes, and the type of the argument decides the size: 4 bytes for int32_t and float,
        // normally 1 for bool.
        mOut.append(reinterpret_cast<const char*>(&pValue), sizeof pValue);
    }

    [[noreturn]] void Fail(const Column& pColumn, std::string_view pType) const {
        throw std::runtime_error(mPath + "." + std::string(pColumn.Name) + " 无法转换为 " + std::string(pType) + "。");
    }

    const TableType& mType;
    const Keys mKeys;
    std::string mOut;
    std::string mPath;  // of the row being written, for messages
    // Mutable, like the list of names, because Find is const and yet records what it did not find.
    mutable std::string mFirstMissing;
    mutable std::vector<std::string_view> mMissing;  // columns
};

}  // namespace

// The warning comes after Write because the names are complete only then. When Write throws, the
// exception is all the caller gets and no warning is logged.
std::string WritePayload(const TableType& pType, const JsonValue& pTable, Keys pKeys) {
    PayloadWriter writer(pType, pKeys);
    std::string payload = writer.Write(pTable);
    writer.TellMissing();
    return payload;
}

}  // namespace Json2Bytes::Core
