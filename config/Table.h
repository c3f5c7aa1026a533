#pragma once

#include <cstddef>
#include <cstring>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace ZelFramework::Scheme {

/// A text column. The table that the row came from keeps the characters. A missing text has no data(), an empty one
/// has.
using Text = std::string_view;

enum class ColumnType { Int, Float, Bool, Text };

struct Column {
    std::string_view Name;
    ColumnType Type;
    size_t Offset;  ///< in the row
};

class Table;

/// What the declaration of a table says: its columns in file order. JSON reader, binary form, converter and scripts all
/// work from it; nothing else is written for a table.
class TableType {
public:
    struct Shape {
        std::string_view Columns;         ///< as declared: "int Id; Text Name, Icon;"
        const TableType* Base = nullptr;  ///< starts with the columns of this table …
        std::string_view Without = {};    ///< … but these
        std::string_view After = {};      ///< and has its own after this one
    };
    TableType(std::string_view pName, Shape pShape, size_t pRowSize, std::unique_ptr<Table> (*pMake)());

    const std::string_view Name;
    const size_t RowSize;
    std::unique_ptr<Table> (*const Make)();

    std::string ClassName() const { return std::string(Name) + "Scheme"; }
    std::string ListName() const { return std::string(Name) + "List"; }
    const std::vector<Column>& Columns() const { return mColumns; }
    const Column* FindColumn(std::string_view pName) const;

    /// Every table of the catalogue, by name; Find gives null for a name that is not in it.
    static const std::vector<const TableType*>& All();
    static const TableType* Find(std::string_view pName);

private:
    std::vector<Column> mColumns;
    const TableType* const mNext;
    inline static const TableType* sLast = nullptr;
};

/// The rows of a table whatever its type, as plain memory. A new row is all zeros: 0, false, missing texts.
class Rows {
public:
    size_t size() const { return mCount; }
    bool empty() const { return mCount == 0; }
    /// The file had no list at all.
    bool IsMissing() const { return mMissing; }
    /// The file had null in place of this row, which therefore is a new one.
    bool IsNull(size_t pIndex) const;

    const std::byte* Row(size_t pIndex) const { return mBytes.data() + pIndex * mRowSize; }

    /// Readers call it first. Adding rows moves those that are there.
    void Begin(size_t pExpectedRows, size_t pRowSize);
    std::byte* Add();
    void AddNull();
    Text Keep(std::string_view pText);

private:
    std::vector<std::byte> mBytes;
    size_t mCount = 0;
    size_t mRowSize = 0;
    bool mMissing = true;
    std::vector<size_t> mNulls;
    std::deque<std::vector<char>> mTexts;
};

template <class RowType>
class RowList : public Rows {
public:
    const RowType* begin() const { return reinterpret_cast<const RowType*>(Row(0)); }
    const RowType* end() const { return begin() + size(); }
    const RowType& operator[](size_t pIndex) const { return begin()[pIndex]; }
};

/// A loaded table of any type.
class Table {
public:
    virtual ~Table() = default;
    virtual const TableType& Type() const = 0;
    virtual Rows& List() = 0;
    const Rows& List() const { return const_cast<Table*>(this)->List(); }
};

/// Declares the row pNameItem with the given fields and the table pNameScheme with its list pNameList. Rows hold int,
/// float, bool and Text; their order is that of the binary form.
#define TABLE(pName, ...) \
    struct pName##Item {  \
        __VA_ARGS__       \
    };                    \
    TABLE_CLASS(pName, {#__VA_ARGS__})

/// A table with the columns of another one.
#define TABLE_LIKE(pName, pOther)         \
    struct pName##Item : pOther##Item {}; \
    TABLE_CLASS(pName, {"", &pOther##Scheme::OwnType})

/// … without the named ones, which stay at 0 or missing.
#define TABLE_WITHOUT(pName, pOther, ...) \
    struct pName##Item : pOther##Item {}; \
    TABLE_CLASS(pName, {"", &pOther##Scheme::OwnType, #__VA_ARGS__})

/// … with more columns after the one named pAfter.
#define TABLE_WITH(pName, pOther, pAfter, ...) \
    struct pName##Item : pOther##Item {        \
        __VA_ARGS__                            \
    };                                         \
    TABLE_CLASS(pName, {#__VA_ARGS__, &pOther##Scheme::OwnType, "", #pAfter})

#define TABLE_CLASS(pName, ...)                                                             \
    class pName##Scheme final : public Table {                                              \
    public:                                                                                 \
        RowList<pName##Item> pName##List;                                                   \
        static const TableType OwnType;                                                     \
        const TableType& Type() const override { return OwnType; }                          \
        using Table::List;                                                                  \
        Rows& List() override { return pName##List; }                                       \
    };                                                                                      \
    inline const TableType pName##Scheme::OwnType{#pName, __VA_ARGS__, sizeof(pName##Item), \
                                                  [] { return std::unique_ptr<Table>(new pName##Scheme); }};

}  // namespace ZelFramework::Scheme
