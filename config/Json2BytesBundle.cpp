/*
 * Reads and writes bundles: a magic text, a version and a count, then for each entry its name,
 * type name, length and payload. Load leaves the payloads undecoded and lets entries point into
 * the shared bytes; Deserialize decodes one table when asked. Entries from Load and AddEntry both
 * pass through Put, which keeps names unique.
 */
#include "config/Json2BytesBundle.h"

#include "engine/core/Files.h"

#include <algorithm>

namespace Json2Bytes::Runtime {

namespace {

constexpr std::string_view Magic = "J2BUNDLE";
constexpr int32_t Version = 1;

/// The length in groups of 7 bits, the lowest first, then the characters.
std::string ReadShortText(BinaryDataReader& pReader) {
    uint32_t length = 0;
    for (int shift = 0;; shift += 7) {
        const auto group = static_cast<uint8_t>(pReader.Take(1)[0]);
        // The fifth group has room for the top 4 bits of 32 only. The test also refuses its
        // continuation bit, so the loop ends here at the latest.
        if (shift == 28 && group > 0x0F) {
            throw std::runtime_error("Too many bytes in what should have been a 7-bit encoded integer.");
        }
        // The bytes AC 02 give 0x2C + (2 << 7) = 44 + 256 = 300.
        length |= (group & 0x7Fu) << shift;
        if (group < 0x80) {
            break;
        }
    }
    return {pReader.Take(length), length};
}

void WriteShortText(std::string& pOut, std::string_view pText) {
    auto length = static_cast<uint32_t>(pText.size());
    for (; length >= 0x80; length >>= 7) {
        // The cast keeps the low 8 bits: 300 | 0x80 is 0x1AC, so AC is written, and 300 >> 7
        // leaves 2 for the last byte.
        pOut += static_cast<char>(length | 0x80);
    }
    pOut += static_cast<char>(length);
    pOut += pText;
}

void WriteInt(std::string& pOut, int32_t pValue) {
    pOut.append(reinterpret_cast<const char*>(&pValue), sizeof pValue);
}

}  // namespace

Json2BytesBundle Json2BytesBundle::Load(std::string pBytes) {
    // Shared, so that the entries can keep the bytes alive after Load returns.
    const auto bytes = std::make_shared<const std::string>(std::move(pBytes));
    BinaryDataReader reader(*bytes);
    if (ReadShortText(reader) != Magic) {
        throw std::runtime_error("无效的 Json2Bytes bundle 文件头。");
    }
    if (const int32_t version = reader.ReadInt32(); version != Version) {
        throw std::runtime_error("不支持的 Json2Bytes bundle 版本: " + std::to_string(version));
    }

    Json2BytesBundle bundle;
    const int32_t count = reader.ReadInt32();
    for (int32_t i = 0; i < count; ++i) {
        try {
            // Braces evaluate from left to right, which the order in the file relies on: name,
            // type name, length.
            Entry entry{ReadShortText(reader), ReadShortText(reader), bytes, 0, reader.ReadInt32()};
            if (entry.Length < 0) {
                throw std::out_of_range("negative length");
            }
            // What has been read so far is the size less the rest, so this is the first byte after
            // the length.
            entry.Start = static_cast<int64_t>(bytes->size() - reader.Remaining());
            // A payload cut short is told when its table is read: the tables before it are sound.
            reader.Take(std::min(static_cast<size_t>(entry.Length), reader.Remaining()));
            bundle.Put(std::move(entry));
        } catch (const std::exception&) {
            // The outer error tells the index of the entry, the nested one the cause.
            std::throw_with_nested(
                std::runtime_error("解析 Json2Bytes bundle 时发生错误，条目索引: " + std::to_string(i)));
        }
    }
    return bundle;
}

Json2BytesBundle Json2BytesBundle::LoadFromFile(const std::filesystem::path& pFile) {
    std::optional<std::string> bytes = Engine::ReadFile(pFile);
    if (!bytes) {
        throw std::runtime_error("Cannot read " + pFile.string());
    }
    return Load(*std::move(bytes));
}

std::vector<std::string> Json2BytesBundle::GetEntryNames() const {
    std::vector<std::string> names;
    for (const Entry& entry : mEntries) {
        names.push_back(entry.Name);
    }
    std::ranges::sort(names);
    return names;
}

// The pointer leads into mEntries, so it must not be kept across a later AddEntry.
const Json2BytesBundle::Entry* Json2BytesBundle::TryGetEntry(std::string_view pName) const {
    const auto at = std::ranges::find(mEntries, pName, &Entry::Name);
    return at == mEntries.end() ? nullptr : &*at;
}

const Json2BytesBundle::Entry& Json2BytesBundle::GetRequiredEntry(std::string_view pName) const {
    if (const Entry* entry = TryGetEntry(pName)) {
        return *entry;
    }
    throw std::out_of_range("Bundle 中不存在条目: " + std::string(pName));
}

std::unique_ptr<ZelFramework::Scheme::Table> Json2BytesBundle::Deserialize(
    std::string_view pName, const ZelFramework::Scheme::TableType& pType) const {
    const Entry& entry = GetRequiredEntry(pName);
    // A payload cut short reaches past the end of the bytes, and the reader's range check throws
    // here.
    return Runtime::Deserialize(pType, *entry.Payload, entry.Start, entry.Length);
}

// A known name keeps its place in the order and gets the new content.
void Json2BytesBundle::Put(Entry pEntry) {
    const auto at = std::ranges::find(mEntries, pEntry.Name, &Entry::Name);
    if (at == mEntries.end()) {
        mEntries.push_back(std::move(pEntry));
    } else {
        *at = std::move(pEntry);
    }
}

Json2BytesBundle& Json2BytesBundle::AddEntry(std::string_view pName, std::string pPayload, std::string pTypeName,
                                             int64_t pStart, int32_t pLength) {
    if (pName.find_first_not_of(" \t\r\n") == std::string_view::npos) {
        throw std::invalid_argument("Entry name cannot be null or whitespace.");
    }
    const auto size = static_cast<int64_t>(pPayload.size());
    // A negative length stands for the whole payload and so goes only with a start of 0: for 10
    // bytes and a start of 3, the sum 13 is refused below.
    if (pLength < 0) {
        pLength = static_cast<int32_t>(size);
    }
    if (pStart < 0 || pStart + pLength > size) {
        throw std::out_of_range("The payload has no such part.");
    }
    Put({std::string(pName), std::move(pTypeName), std::make_shared<const std::string>(std::move(pPayload)), pStart,
         pLength});
    return *this;
}

void Json2BytesBundle::SaveToFile(const std::filesystem::path& pFile) const {
    if (mEntries.empty()) {
        throw std::logic_error("Bundle 中没有任何条目，无法保存。");
    }
    std::string bytes;
    WriteShortText(bytes, Magic);
    WriteInt(bytes, Version);
    WriteInt(bytes, static_cast<int32_t>(mEntries.size()));
    for (const Entry& entry : mEntries) {
        WriteShortText(bytes, entry.Name);
        WriteShortText(bytes, entry.TypeName);
        WriteInt(bytes, entry.Length);
        // Only the entry's own part is written, since Payload may be the whole file that a bundle
        // was loaded from.
        bytes.append(*entry.Payload, static_cast<size_t>(entry.Start), static_cast<size_t>(entry.Length));
    }
    if (!Engine::WriteFile(pFile, bytes)) {
        throw std::runtime_error("Cannot write " + pFile.string());
    }
}

}  // namespace Json2Bytes::Runtime
