/*
 * Turns terms into a binary pack and back. A pack of the written version has a head of magic,
 * version, compression and two lengths, then a payload that starts with its mode: either all texts
 * of each term, or only the slots of one or two languages. Writer and Reader mirror each other, so
 * the order and width of the fields must change in both together. Deserialize also takes versions
 * 1 and 2, whose heads or payloads are shorter. Malformed data that the checks find ends in
 * InvalidData, and no partial list is returned.
 */
#include "lua_ui/localization/QsLanguageTermPackSerializer.h"

#include "framework/util/Format.h"
#include "framework/util/RuntimeUtil.h"

#include <zlib.h>

#include <algorithm>
#include <memory>

using ZelFramework::Format;
using ZelFramework::Utility::RuntimeUtil::CompressByGzip;

namespace Tolvar {
namespace {

using InvalidData = QsLanguageTermPackSerializer::InvalidData;
using Text = std::optional<std::string>;

// Int writes the lowest byte first, so the file begins with these letters in this order.
constexpr int32_t Magic = 0x50544C51;  // "QLTP"
constexpr int32_t Version = 3;
// The numbers of this enum and the next two are the bytes stored in packs; a changed order would
// misread existing ones.
enum class CompressionType : uint8_t { None, GZip };
enum class PayloadMode : uint8_t { FullTerms, SparseLanguageTerms };
enum class TextState : uint8_t { Missing, Empty, Present };

// Packs come over the air, so a small one must not ask for any amount of memory.
constexpr size_t MaxPayload = 64 << 20;
// Counted in slots, not in bytes: a few bytes in a sparse pack can ask for very many slots.
constexpr int64_t MaxTexts = 4'000'000;

std::string Decompress(std::string_view pPacked) {
    z_stream stream{};
    inflateInit2(&stream, 15 + 16);  // 16: gzip
    // Frees zlib's state on every way out, also when an exception is thrown.
    const std::unique_ptr<z_stream, int (*)(z_streamp)> end(&stream, inflateEnd);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(pPacked.data()));
    stream.avail_in = static_cast<uInt>(pPacked.size());
    std::string payload;
    for (int result = Z_OK; result == Z_OK;) {
        char part[1 << 14];
        stream.next_out = reinterpret_cast<Bytef*>(part);
        stream.avail_out = sizeof part;
        // Input that stops before the end of the stream makes no more progress; inflate then
        // returns Z_BUF_ERROR, which is refused below instead of looping on.
        result = inflate(&stream, Z_NO_FLUSH);
        payload.append(part, sizeof part - stream.avail_out);
        // Tested after each part, so the payload passes the limit by no more than one part of 16
        // KiB before this throws.
        if ((result != Z_OK && result != Z_STREAM_END) || payload.size() > MaxPayload) {
            throw InvalidData("The payload of the language term pack cannot be decompressed.");
        }
    }
    return payload;
}

class Writer {
public:
    std::string Bytes;

    template <class T>
    void Byte(T pValue) {
        Bytes += static_cast<char>(pValue);
    }
    // Writes the low 32 bits, lowest byte first: 300 becomes 2C 01 00 00. A negative TermType
    // keeps its bits and comes back negative from Reader::Int.
    void Int(size_t pValue) {
        for (int shift = 0; shift < 32; shift += 8) {
            Byte(pValue >> shift);
        }
    }
    // One byte of state, and for a present text its length in groups of seven bits, lowest first,
    // where the top bit means that more follow. A length of 300 becomes AC 02.
    void String(const Text& pText) {
        Byte(!pText ? TextState::Missing : pText->empty() ? TextState::Empty : TextState::Present);
        if (pText && !pText->empty()) {
            size_t length = pText->size();
            for (; length >= 0x80; length >>= 7) {
                Byte(length | 0x80);
            }
            Byte(length);
            Bytes += *pText;
        }
    }
    void Head(const TermData& pTerm) {
        String(pTerm.Term);
        Int(static_cast<size_t>(pTerm.TermType));
    }
};

// Holds a view, so the bytes have to outlive it. All reads go through Take, which makes its check
// the one bound for all of them.
class Reader {
public:
    explicit Reader(std::string_view pBytes) : mBytes(pBytes) {}

    // The result is a view into the same bytes, not a copy. The negative case is tested first, as
    // the cast would turn it into a huge number.
    std::string_view Take(int64_t pCount) {
        if (pCount < 0 || static_cast<uint64_t>(pCount) > mBytes.size()) {
            throw InvalidData("The language term pack ends early.");
        }
        const std::string_view taken = mBytes.substr(0, static_cast<size_t>(pCount));
        mBytes.remove_prefix(taken.size());
        return taken;
    }
    size_t Left() const { return mBytes.size(); }
    uint8_t Byte() { return static_cast<uint8_t>(Take(1)[0]); }
    int32_t Int() {
        uint32_t value = 0;
        for (int shift = 0; shift < 32; shift += 8) {
            value |= static_cast<uint32_t>(Byte()) << shift;
        }
        return static_cast<int32_t>(value);
    }
    int32_t Count() {
        const int32_t count = Int();
        return count < 0 ? throw InvalidData("A count in the language term pack is negative.") : count;
    }
    Text String(int32_t pVersion) {
        const uint8_t state = Byte();
        if (state == static_cast<uint8_t>(TextState::Missing)) {
            return std::nullopt;
        }
        // In version 1 the byte tells only whether a text is missing: anything but 0 is followed
        // by a length, which may be 0.
        if (pVersion > 1 && state == static_cast<uint8_t>(TextState::Empty)) {
            return "";
        }
        if (pVersion > 1 && state != static_cast<uint8_t>(TextState::Present)) {
            throw InvalidData(Format("Invalid string state in language term pack: {0}.", static_cast<int>(state)));
        }
        uint64_t length = 0;
        for (int shift = 0;; shift += 7) {
            const uint8_t part = Byte();
            length |= static_cast<uint64_t>(part & 0x7f) << shift;
            if (!(part & 0x80)) {
                break;
            }
            // A fifth byte that still asks for more is refused. Five groups make at most 35 bits,
            // which fit the signed count of Take, and Take refuses what exceeds the rest.
            if (shift >= 28) {
                throw InvalidData("The length of a text in the language term pack is too large.");
            }
        }
        return std::string(Take(static_cast<int64_t>(length)));
    }
    TermData Head(int32_t pVersion) {
        TermData term;
        // A missing name becomes an empty one, and the loader skips such terms.
        term.Term = String(pVersion).value_or("");
        term.TermType = Int();
        return term;
    }

private:
    std::string_view mBytes;
};

void CheckTexts(int64_t pTexts) {
    if (pTexts > MaxTexts) {
        throw InvalidData("The language term pack has too many texts.");
    }
}

QsLanguageTermPackSerializer::Terms ReadFullPayload(Reader& pReader, int32_t pVersion) {
    QsLanguageTermPackSerializer::Terms terms;
    int64_t texts = 0;
    for (int32_t left = pReader.Count(); left > 0; --left) {
        TermData& term = terms.emplace_back(pReader.Head(pVersion));
        // Nothing is reserved for the count. Each text takes at least one byte, so a count that is
        // too high runs into the end of the data.
        for (int32_t count = pReader.Count(); count > 0; --count) {
            term.Languages.push_back(pReader.String(pVersion));
        }
        // A count beyond the rest is cut to it: 10 flags with 4 bytes left are read as 4. If
        // another term should follow, its first read throws.
        const auto flags = std::min<int64_t>(pReader.Count(), static_cast<int64_t>(pReader.Left()));
        const std::string_view bytes = pReader.Take(flags);
        term.Flags.assign(bytes.begin(), bytes.end());
        // Validate makes both lists as long as the longer one, so that length is counted, and
        // before the lists grow: 2 texts and 3 flags count as 3.
        CheckTexts(texts += static_cast<int64_t>(std::max(term.Languages.size(), term.Flags.size())));
        term.Validate();
    }
    return terms;
}

QsLanguageTermPackSerializer::Terms ReadSparsePayload(Reader& pReader) {
    const int32_t languages = pReader.Count();
    const int32_t count = pReader.Count();
    // Comes before any slot is allocated, and in 64 bits so that the product cannot overflow. 12
    // languages and 400,000 terms would be 4,800,000 texts and are refused.
    CheckTexts(static_cast<int64_t>(languages) * count);
    QsLanguageTermPackSerializer::Terms terms;
    for (int32_t left = count; left > 0; --left) {
        TermData& term = terms.emplace_back(pReader.Head(Version));
        // Each term gets a slot for every language, so an index means the same as in a full pack.
        // Slots the pack does not name stay missing, with a flag of 0.
        term.Languages.resize(static_cast<size_t>(languages));
        term.Validate();
        // A count of 0 or less means no slots. If an index comes twice, the later slot wins.
        for (int32_t slots = pReader.Int(); slots > 0; --slots) {
            const int32_t index = pReader.Int();
            Text text = pReader.String(Version);
            const uint8_t flag = pReader.Byte();
            if (index < 0 || index >= languages) {
                throw InvalidData(Format("Invalid sparse language slot index: {0}.", index));
            }
            term.Languages[static_cast<size_t>(index)] = std::move(text);
            term.Flags[static_cast<size_t>(index)] = flag;
        }
    }
    return terms;
}

// The first length is that of the payload as it was, the second that of the bytes that follow;
// without compression they are equal.
std::string WritePack(const std::string& pPayload, bool pCompress) {
    const std::string stored = pCompress ? CompressByGzip(pPayload) : pPayload;
    Writer pack;
    pack.Int(Magic);
    pack.Int(Version);
    pack.Byte(pCompress ? CompressionType::GZip : CompressionType::None);
    pack.Int(pPayload.size());
    pack.Int(stored.size());
    return pack.Bytes + stored;
}

}  // namespace

std::string QsLanguageTermPackSerializer::Serialize(const Terms& pTerms, bool pCompress) {
    Writer payload;
    payload.Byte(PayloadMode::FullTerms);
    payload.Int(pTerms.size());
    for (const TermData& term : pTerms) {
        payload.Head(term);
        payload.Int(term.Languages.size());
        for (const Text& text : term.Languages) {
            payload.String(text);
        }
        // Texts and flags have counts of their own and may differ in length; reading evens them
        // out.
        payload.Int(term.Flags.size());
        payload.Bytes.append(term.Flags.begin(), term.Flags.end());
    }
    return WritePack(payload.Bytes, pCompress);
}

std::string QsLanguageTermPackSerializer::SerializeForLanguage(const Terms& pTerms, int pLanguageIndex,
                                                               int pFallbackLanguageIndex, bool pCompress) {
    if (pLanguageIndex < 0) {
        throw std::out_of_range("languageIndex");
    }
    std::vector<size_t> written = {static_cast<size_t>(pLanguageIndex)};
    if (pFallbackLanguageIndex >= 0 && pFallbackLanguageIndex != pLanguageIndex) {
        written.push_back(static_cast<size_t>(pFallbackLanguageIndex));
    }
    // Large enough for the chosen indices and for the longest term, so each written slot passes
    // the reader's range check. Language 2 with lists of 5 gives 5; language 6 gives 7.
    size_t languages = std::ranges::max(written) + 1;
    for (const TermData& term : pTerms) {
        languages = std::max(languages, term.Languages.size());
    }

    Writer payload;
    payload.Byte(PayloadMode::SparseLanguageTerms);
    payload.Int(languages);
    payload.Int(pTerms.size());
    for (const TermData& term : pTerms) {
        // The slots are collected apart, because their count stands before them and is known only
        // afterwards.
        Writer slots;
        size_t count = 0;
        for (const size_t language : written) {
            const Text text = language < term.Languages.size() ? term.Languages[language] : std::nullopt;
            const uint8_t flag = language < term.Flags.size() ? term.Flags[language] : uint8_t{0};
            // An empty text without a flag is left out like a missing one, and comes back as
            // missing. A flag alone is enough to keep the slot.
            if ((text && !text->empty()) || flag != 0) {
                ++count;
                slots.Int(language);
                slots.String(text);
                slots.Byte(flag);
            }
        }
        payload.Head(term);
        payload.Int(count);
        payload.Bytes += slots.Bytes;
    }
    return WritePack(payload.Bytes, pCompress);
}

QsLanguageTermPackSerializer::Terms QsLanguageTermPackSerializer::Deserialize(std::string_view pBytes) {
    // No bytes at all mean no terms, not an error.
    if (pBytes.empty()) {
        return {};
    }
    Reader pack(pBytes);
    if (pack.Int() != Magic) {
        throw InvalidData("Invalid language term pack magic.");
    }
    const int32_t version = pack.Int();
    // Version 1 has neither compression, lengths nor mode: the terms follow the version at once.
    if (version == 1) {
        return ReadFullPayload(pack, version);
    }
    if (version != 2 && version != Version) {
        throw InvalidData(Format("Unsupported language term pack version: {0}.", version));
    }
    const uint8_t compression = pack.Byte();
    const int32_t rawLength = pack.Int();
    const int32_t storedLength = pack.Int();
    if (rawLength < 0 || storedLength < 0 || static_cast<size_t>(storedLength) > pack.Left()) {
        throw InvalidData("Invalid language term pack payload length.");
    }
    if (compression > static_cast<uint8_t>(CompressionType::GZip)) {
        throw InvalidData(Format("Unsupported language term pack compression: {0}.", static_cast<int>(compression)));
    }
    std::string_view payload = pack.Take(storedLength);
    // Declared out here because payload and the reader below look into it until the last term is
    // read.
    std::string decompressed;
    if (compression == static_cast<uint8_t>(CompressionType::GZip)) {
        payload = decompressed = Decompress(payload);
    }
    Reader reader(payload);
    // Version 2 has the full head but no mode byte; its payload begins with the count of terms.
    if (version == 2) {
        return ReadFullPayload(reader, version);
    }
    switch (const uint8_t mode = reader.Byte(); static_cast<PayloadMode>(mode)) {
        case PayloadMode::FullTerms: return ReadFullPayload(reader, version);
        case PayloadMode::SparseLanguageTerms: return ReadSparsePayload(reader);
        default: throw InvalidData(Format("Unsupported language term pack payload mode: {0}.", static_cast<int>(mode)));
    }
}

}  // namespace Tolvar
