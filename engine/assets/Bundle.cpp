/*
 * Packs assets into a single file and reads them back one at a time. Write compresses each asset
 * and puts an index of sizes before the data; Open reads only the head and that index, checks the
 * sizes against the file's length and works out where each asset begins. Read then opens the file
 * anew for each asset, so a Bundle holds no open file and gives nothing once its file has gone.
 */
#include "engine/assets/Bundle.h"

#include "engine/core/Files.h"

#include <zlib.h>

#include <nlohmann/json.hpp>

#include <fstream>

namespace Engine {
namespace {

// The file: this mark, the size of the index in 8 bytes (lowest first), the index as JSON, the packed assets.
constexpr std::string_view Mark = "BUNDLE1\n";
constexpr uint64_t HeadSize = Mark.size() + 8;
// No asset can be packed tighter, so a size above that is a damaged one.
constexpr uint64_t MostPacked = 1032;

}  // namespace

std::optional<Bundle> Bundle::Open(const std::filesystem::path& pFile) {
    std::ifstream file(pFile, std::ios::binary);
    std::string head(HeadSize, '\0');
    std::error_code error;
    uint64_t fileSize = std::filesystem::file_size(pFile, error);
    if (error || !file.read(head.data(), HeadSize) || !head.starts_with(Mark)) {
        return std::nullopt;
    }
    uint64_t indexSize = 0;
    for (size_t i = 0; i < 8; ++i) {
        // The lowest byte comes first: 44, 1 and six zeros give 44 + 256 = 300. The inner cast
        // keeps bytes above 127 from turning negative.
        indexSize |= static_cast<uint64_t>(static_cast<unsigned char>(head[Mark.size() + i])) << (8 * i);
    }
    // The head was read in full, so fileSize is at least HeadSize and the difference cannot wrap
    // around.
    if (indexSize > fileSize - HeadSize) {
        return std::nullopt;
    }
    std::string text(indexSize, '\0');
    file.read(text.data(), static_cast<std::streamsize>(indexSize));
    auto index = nlohmann::json::parse(text, nullptr, false);
    uint64_t begin = HeadSize + indexSize;
    Bundle bundle;
    bundle.mFile = pFile;
    try {
        for (const auto& [address, sizes] : index.items()) {
            // The index holds no positions, they follow from the order. JSON objects and the map
            // in Write both sort by address, so the sums agree: with an index of 84 bytes and
            // packed sizes 30 and 50, the assets begin at 100 and 130.
            Entry entry = {begin, sizes.at(0).get<uint64_t>(), sizes.at(1).get<uint64_t>()};
            // Checked before any memory is taken for the asset. It also keeps begin within the
            // file, so the next difference cannot wrap around either.
            if (entry.PackedSize > fileSize - begin || entry.Size > entry.PackedSize * MostPacked) {
                return std::nullopt;
            }
            begin += entry.PackedSize;
            bundle.mEntries.emplace(address, entry);
        }
    } catch (const nlohmann::json::exception&) {
        return std::nullopt;
    }
    return bundle;
}

std::optional<std::string> Bundle::Read(std::string_view pAddress) const {
    auto found = mEntries.find(pAddress);
    if (found == mEntries.end()) {
        return std::nullopt;
    }
    const Entry& entry = found->second;
    std::ifstream file(mFile, std::ios::binary);
    std::string packed(entry.PackedSize, '\0');
    file.seekg(static_cast<std::streamoff>(entry.Begin));
    std::string bytes(entry.Size, '\0');
    // Goes in as the room there is and comes out as the bytes written; fewer than the index says
    // counts as damage.
    uLongf size = bytes.size();
    if (!file.read(packed.data(), static_cast<std::streamsize>(packed.size())) ||
        uncompress(reinterpret_cast<Bytef*>(bytes.data()), &size, reinterpret_cast<const Bytef*>(packed.data()),
                   packed.size()) != Z_OK ||
        size != entry.Size) {
        return std::nullopt;
    }
    return bytes;
}

bool Bundle::Write(const std::filesystem::path& pFile, const std::map<std::string, std::string>& pAssets) {
    auto index = nlohmann::json::object();
    std::string data;
    for (const auto& [address, bytes] : pAssets) {
        // First the most that zlib may need, then, after compress, what it used; only that much is
        // appended.
        uLongf size = compressBound(bytes.size());
        std::string packed(size, '\0');
        compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(bytes.data()),
                 bytes.size());
        data.append(packed, 0, size);
        index[address] = {size, bytes.size()};
    }
    std::string text = index.dump();
    std::string file(Mark);
    for (size_t i = 0; i < 8; ++i) {
        file += static_cast<char>(text.size() >> (8 * i) & 255);
    }
    return WriteFile(pFile, file + text + data);
}

}  // namespace Engine
