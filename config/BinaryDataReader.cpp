/*
 * Reads tables from their binary form. Deserialize checks the null flag and the row count, then
 * fills the rows column by column in the order of the table type, which therefore has to match the
 * order of writing. Every read goes through Take, which moves the reader on.
 */
#include "config/BinaryDataReader.h"

#include <algorithm>
#include <bit>
#include <istream>

using namespace ZelFramework::Scheme;

namespace Json2Bytes::Runtime {

// Numbers are copied byte for byte out of the data, so the machine must share its byte order.
static_assert(std::endian::native == std::endian::little);

BinaryDataReader::BinaryDataReader(std::string_view pBytes, int64_t pIndex, int64_t pCount) {
    const auto size = static_cast<int64_t>(pBytes.size());
    if (pCount < 0) {
        pCount = size - pIndex;
    }
    // Compared with a difference, as pIndex + pCount could overflow. With 10 bytes, index 4 and no
    // count, the count becomes 6 and fits; index 12 makes it -2 and throws.
    if (pIndex < 0 || pCount < 0 || pIndex > size - pCount) {
        throw std::out_of_range("读取范围超出字节数组边界。");
    }
    mBytes = pBytes.substr(static_cast<size_t>(pIndex), static_cast<size_t>(pCount));
}

// mBytes points into the text that mKept owns, so mKept must be declared first. Copies of the
// reader share that text.
BinaryDataReader::BinaryDataReader(std::istream& pStream)
    : mKept(std::make_shared<const std::string>(std::istreambuf_iterator<char>(pStream),
                                                std::istreambuf_iterator<char>())),
      mBytes(*mKept) {}

const char* BinaryDataReader::Take(size_t pCount) {
    if (pCount > mBytes.size()) {
        throw EndOfStream();
    }
    const char* taken = mBytes.data();
    mBytes.remove_prefix(pCount);
    return taken;
}

Text BinaryDataReader::ReadString() {
    const int32_t length = ReadInt32();
    if (length < 0) {
        return {};
    }
    const auto size = static_cast<size_t>(length);
    return {Take(size), size};
}

namespace {

void ReadRow(BinaryDataReader& pReader, const TableType& pType, Rows& pRows) {
    std::byte* row = pRows.Add();
    const auto set = [&](const Column& pColumn, auto pValue) {
        std::memcpy(row + pColumn.Offset, &pValue, sizeof pValue);
    };
    for (const Column& column : pType.Columns()) {
        switch (column.Type) {
            case ColumnType::Int: set(column, pReader.ReadInt32()); break;
            case ColumnType::Float: set(column, pReader.ReadSingle()); break;
            case ColumnType::Bool: set(column, pReader.ReadBoolean()); break;
            case ColumnType::Text: set(column, pRows.Keep(pReader.ReadString())); break;
        }
    }
}

/// The fewest bytes that a row which is not null takes.
size_t SmallestRow(const TableType& pType) {
    // One byte is the flag that the row is there. An int, a bool and a text make 1 + 4 + 1 + 4 =
    // 10, as an empty text still has its length.
    size_t size = 1;
    for (const Column& column : pType.Columns()) {
        size += column.Type == ColumnType::Bool ? 1 : 4;
    }
    return size;
}

}  // namespace

std::unique_ptr<Table> Deserialize(const TableType& pType, std::string_view pBytes, int64_t pIndex, int64_t pCount) {
    BinaryDataReader reader(pBytes, pIndex, pCount);
    if (!reader.ReadBoolean()) {
        return nullptr;
    }
    std::unique_ptr<Table> table = pType.Make();
    const int32_t count = reader.ReadInt32();
    if (count < 0) {
        return table;
    }

    Rows& rows = table->List();
    // A damaged count must not decide how much memory is taken.
    rows.Begin(std::min(static_cast<size_t>(count), reader.Remaining() / SmallestRow(pType)), pType.RowSize);
    // Runs to the count as written, so one that is too high ends in EndOfStream.
    for (int32_t i = 0; i < count; ++i) {
        if (reader.ReadBoolean()) {
            ReadRow(reader, pType, rows);
        } else {
            rows.AddNull();
        }
    }
    return table;
}

}  // namespace Json2Bytes::Runtime
