/*
 * Describes the rows of a table and stores them. TableType reads a declaration such as "int Id,
 * Count; Text Name" word by word and works out at which byte of the row struct each column lies,
 * so that code can fill a row without knowing its class. Rows holds the rows as one run of bytes,
 * with their texts in separate blocks. Begin comes before the first Add, as it sets the row size.
 */
#include "config/Table.h"

#include <algorithm>
#include <stdexcept>

namespace ZelFramework::Scheme {

namespace {

/// Cuts the next word off; commas and semicolons are words of their own.
std::string_view NextWord(std::string_view& pText) {
    pText.remove_prefix(std::min(pText.find_first_not_of(' '), pText.size()));
    size_t end = std::min(pText.find_first_of(" ,;"), pText.size());
    // A separator at the front would give an empty word and never be passed, so it is taken as a
    // word of one character: "a,b" gives "a", "," and "b".
    if (end == 0 && !pText.empty()) {
        end = 1;
    }
    std::string_view word = pText.substr(0, end);
    pText.remove_prefix(end);
    return word;
}

struct TypeInfo {
    std::string_view Name;
    ColumnType Type;
    size_t Size;
};
// The constructor indexes this by the number of the ColumnType, so the order must be that of the
// enumerators.
constexpr TypeInfo Types[] = {{"int", ColumnType::Int, sizeof(int)},
                              {"float", ColumnType::Float, sizeof(float)},
                              {"bool", ColumnType::Bool, sizeof(bool)},
                              {"Text", ColumnType::Text, sizeof(Text)}};

// RoundUp(5, 4) is (5 + 3) / 4 * 4 = 8; a multiple of pStep stays as it is.
size_t RoundUp(size_t pValue, size_t pStep) {
    return (pValue + pStep - 1) / pStep * pStep;
}

}  // namespace

TableType::TableType(std::string_view pName, Shape pShape, size_t pRowSize, std::unique_ptr<Table> (*pMake)())
    : Name(pName), RowSize(pRowSize), Make(pMake), mNext(sLast) {
    // The fields of a row lie as the compiler lays them out: each at the next place that suits its size.
    size_t end = 0, alignment = 1;
    const auto place = [&](size_t pSize) {
        // A number or bool is aligned to its size, but a Text only to its alignment. With an int
        // of four bytes, the columns int, bool, int lie at 0, 4 and 8.
        const size_t step = std::min(pSize, alignof(Text));
        alignment = std::max(alignment, step);
        const size_t offset = RoundUp(end, step);
        end = offset + pSize;
        return offset;
    };

    if (pShape.Base) {
        mColumns = pShape.Base->mColumns;
        for (const Column& column : mColumns) {
            // Has to come before columns are taken out: a column in Without disappears from the
            // list, but its field still takes up room in the row.
            end = std::max(end, column.Offset + Types[static_cast<int>(column.Type)].Size);
        }
        while (!pShape.Without.empty()) {
            const std::string_view name = NextWord(pShape.Without);
            std::erase_if(mColumns, [&](const Column& pColumn) { return pColumn.Name == name; });
        }
    }
    auto at = std::find_if(mColumns.begin(), mColumns.end(),
                           [&](const Column& pColumn) { return pColumn.Name == pShape.After; });
    // New columns go behind the one named in After, or to the end when there is none of that name.
    // This sets their order in the list, not their place in the row.
    if (at != mColumns.end()) {
        ++at;
    }

    while (!pShape.Columns.empty()) {
        const std::string_view word = NextWord(pShape.Columns);
        const auto type =
            std::find_if(std::begin(Types), std::end(Types), [&](const TypeInfo& pType) { return pType.Name == word; });
        if (type == std::end(Types)) {
            throw std::logic_error("No column type: " + std::string(word));
        }
        std::string_view separator = ",";
        while (separator == ",") {
            const std::string_view name = NextWord(pShape.Columns);
            // Inserting can move the list, so the position is taken anew from the result; the next
            // column then goes behind this one.
            at = mColumns.insert(at, {name, type->Type, place(type->Size)}) + 1;
            separator = NextWord(pShape.Columns);
        }
    }
    if (!pShape.Base && RoundUp(end, alignment) != RowSize) {
        throw std::logic_error("Unexpected layout of a row of " + std::string(Name));
    }
    // Comes last, so that a type whose constructor throws is never linked into the list.
    sLast = this;
}

const Column* TableType::FindColumn(std::string_view pName) const {
    const auto at =
        std::find_if(mColumns.begin(), mColumns.end(), [&](const Column& pColumn) { return pColumn.Name == pName; });
    return at == mColumns.end() ? nullptr : &*at;
}

void Rows::Begin(size_t pExpectedRows, size_t pRowSize) {
    mMissing = false;
    mRowSize = pRowSize;
    mBytes.reserve(pExpectedRows * pRowSize);
}

std::byte* Rows::Add() {
    // Growing can move all rows, so a pointer from an earlier Add holds only while the room
    // reserved in Begin suffices.
    mBytes.resize(++mCount * mRowSize);
    return mBytes.data() + mBytes.size() - mRowSize;
}

void Rows::AddNull() {
    // Before Add, mCount is the index of the row to come. Null rows take up room as well, which
    // keeps indexes and offsets in step, and the indexes are noted in rising order, as the binary
    // search in IsNull needs.
    mNulls.push_back(mCount);
    Add();
}

bool Rows::IsNull(size_t pIndex) const {
    return std::binary_search(mNulls.begin(), mNulls.end(), pIndex);
}

Text Rows::Keep(std::string_view pText) {
    if (pText.empty()) {
        // Keeps a null text apart from an empty one.
        return pText.data() ? Text("") : Text();
    }
    constexpr size_t Block = 1 << 16;
    // A text is never split: with 60000 of 65536 bytes used, one of 6000 opens a new block. One
    // longer than a block gets a block of its own size.
    if (mTexts.empty() || mTexts.back().capacity() - mTexts.back().size() < pText.size()) {
        mTexts.emplace_back().reserve(std::max(Block, pText.size()));
    }
    std::vector<char>& block = mTexts.back();  // never grows beyond its first capacity, so texts stay where they are
    block.insert(block.end(), pText.begin(), pText.end());
    return {block.data() + block.size() - pText.size(), pText.size()};
}

}  // namespace ZelFramework::Scheme
