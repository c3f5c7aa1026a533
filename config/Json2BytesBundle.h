#pragma once

#include "config/BinaryDataReader.h"

#include <filesystem>

namespace Json2Bytes::Runtime {

/// Many payloads in one file. The entries of a loaded bundle share the bytes of the file.
class Json2BytesBundle {
public:
    struct Entry {
        std::string Name, TypeName;
        std::shared_ptr<const std::string> Payload;
        int64_t Start;  ///< where the entry begins in Payload
        int32_t Length;
    };

    static Json2BytesBundle Load(std::string pBytes);
    static Json2BytesBundle LoadFromFile(const std::filesystem::path& pFile);

    /// The entries in the order in which they were added; one that replaces another takes its place.
    const std::vector<Entry>& Entries() const { return mEntries; }
    /// Sorted.
    std::vector<std::string> GetEntryNames() const;
    const Entry* TryGetEntry(std::string_view pName) const;
    const Entry& GetRequiredEntry(std::string_view pName) const;
    std::unique_ptr<ZelFramework::Scheme::Table> Deserialize(std::string_view pName,
                                                             const ZelFramework::Scheme::TableType& pType) const;

    /// The payload is all of pPayload, or pLength bytes from pStart on.
    Json2BytesBundle& AddEntry(std::string_view pName, std::string pPayload, std::string pTypeName = "",
                               int64_t pStart = 0, int32_t pLength = -1);
    void SaveToFile(const std::filesystem::path& pFile) const;

private:
    void Put(Entry pEntry);

    std::vector<Entry> mEntries;
};

}  // namespace Json2Bytes::Runtime
