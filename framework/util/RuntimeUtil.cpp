#include "framework/util/RuntimeUtil.h"

#include "engine/core/Files.h"
#include "framework/logging/HLog.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/message_lite.h>
#include <iconv.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <stdexcept>

namespace fs = std::filesystem;

namespace ZelFramework::Utility::RuntimeUtil {
namespace {

std::string Inflate(std::string_view pBytes, bool pNeedsEnd) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) {
        throw std::runtime_error("cannot decompress");
    }
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(pBytes.data()));
    stream.avail_in = static_cast<uInt>(pBytes.size());

    std::string bytes;
    std::array<char, 32768> chunk;
    int result = Z_OK;
    while (result == Z_OK && bytes.size() <= MaxUnpackedBytes) {
        stream.next_out = reinterpret_cast<Bytef*>(chunk.data());
        stream.avail_out = static_cast<uInt>(chunk.size());
        result = inflate(&stream, Z_NO_FLUSH);
        bytes.append(chunk.data(), chunk.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    if (bytes.size() > MaxUnpackedBytes) {
        throw std::runtime_error("the data unpacks to more than is allowed");
    }
    if (result != Z_STREAM_END && (pNeedsEnd || result != Z_BUF_ERROR)) {
        throw std::runtime_error("the data is no whole zlib stream");
    }
    return bytes;
}

}  // namespace

std::string CompressByGzip(std::string_view pBytes) {
    constexpr int gzipFormat = 15 + 16;
    z_stream stream{};
    if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, gzipFormat, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
        throw std::runtime_error("cannot compress");
    }
    std::string packed(deflateBound(&stream, pBytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(pBytes.data()));
    stream.avail_in = static_cast<uInt>(pBytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);  // the whole of it fits
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string CompressByZlib(std::string_view pBytes) {
    uLongf size = compressBound(pBytes.size());
    std::string packed(size, '\0');
    if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(pBytes.data()),
                  pBytes.size(), Z_BEST_SPEED) != Z_OK) {
        throw std::runtime_error("cannot compress");
    }
    packed.resize(size);
    return packed;
}

std::string DecompressByZlib(std::string_view pBytes) {
    return Inflate(pBytes, true);
}

std::string SerializePB(const google::protobuf::MessageLite& pData, bool pNeedCompress) {
    const std::string message = pData.SerializePartialAsString();
    std::string bytes;
    for (size_t rest = message.size();; rest >>= 7) {
        if (rest < 0x80) {
            bytes += static_cast<char>(rest);
            break;
        }
        bytes += static_cast<char>(rest | 0x80);
    }
    bytes += message;
    return pNeedCompress ? CompressByZlib(bytes) : bytes;
}

void DeserializePB(std::string_view pBytes, bool pNeedDecompress, google::protobuf::MessageLite& pData) {
    // The message tells its length, so that it needs no end of the stream.
    const std::string unpacked = pNeedDecompress ? Inflate(pBytes, false) : std::string();
    const std::string_view bytes = pNeedDecompress ? unpacked : pBytes;
    google::protobuf::io::CodedInputStream stream(reinterpret_cast<const uint8_t*>(bytes.data()),
                                                  static_cast<int>(bytes.size()));
    uint32_t size = 0;
    if (!stream.ReadVarint32(&size) || size > bytes.size() - static_cast<size_t>(stream.CurrentPosition())) {
        throw std::runtime_error("the message is cut short");
    }
    stream.PushLimit(static_cast<int>(size));
    if (!pData.MergePartialFromCodedStream(&stream) || !stream.ConsumedEntireMessage()) {
        throw std::runtime_error("the message is damaged");
    }
}

std::optional<std::string> LoadBinaryData(const std::string& pPath) {
    // What is loaded here is saved again later: a file that would refuse that is no better than a missing one.
    if (access(pPath.c_str(), R_OK | W_OK) == 0) {
        if (std::optional<std::string> bytes = Engine::ReadFile(pPath)) {
            return bytes;
        }
    }
    HLog::Error("LoadBinaryData error! path : {0} Error：{1}", pPath, std::strerror(errno));
    return std::nullopt;
}

bool SaveBinaryData(const std::string& pPath, std::string_view pBytes) {
    if (Engine::WriteFile(pPath, pBytes)) {
        return true;
    }
    HLog::Error("SerializePB2Local error! path : {0} Error：{1}", pPath, std::strerror(errno));
    return false;
}

bool SerializePB2Local(const std::string& pPath, const google::protobuf::MessageLite& pData, bool pNeedCompress) {
    return SaveBinaryData(pPath, SerializePB(pData, pNeedCompress));
}

std::string LoadAssetOrThrow(const AssetLoader& pLoad, const std::string& pAddress) {
    std::optional<std::string> bytes = pLoad(pAddress);
    return bytes ? *std::move(bytes) : throw std::runtime_error("there is no such file");
}

void LogAssetFailure(const std::string& pAddress, const std::exception& pError) {
    HLog::Error("DeserializePBFromLocal_Addressables error，Path is {0}；Error：{1}", pAddress, pError.what());
}

void WriteStringToFile(std::string_view pContent, const std::string& pFilePath, const std::string& pEncoding) {
    const auto require = [](bool pGood) {
        if (!pGood) {
            throw std::runtime_error(std::strerror(errno));
        }
    };
    const bool hasMark = pEncoding == "UTF-8" || pEncoding.ends_with("LE") || pEncoding.ends_with("BE");
    std::string text = hasMark ? "\xEF\xBB\xBF" : "";
    text += pContent;
    std::string bytes(4 * (text.size() + 1), '\0');  // enough for every encoding and its mark
    const iconv_t converter = iconv_open(pEncoding.c_str(), "UTF-8");
    require(converter != iconv_t(-1));
    char* from = text.data();
    char* to = bytes.data();
    size_t fromSize = text.size(), toSize = bytes.size();
    const bool good = iconv(converter, &from, &fromSize, &to, &toSize) != size_t(-1);
    const int reason = errno;
    iconv_close(converter);
    errno = reason;
    require(good);
    bytes.resize(bytes.size() - toSize);
    require(Engine::WriteFile(pFilePath, bytes));
}

void CheckOrCreateFolder(const std::string& pFolderPath) {
    fs::create_directories(pFolderPath);
}

std::vector<std::string> GetFilesInFolder(const std::string& pFolderPath) {
    std::vector<fs::path> entries(fs::directory_iterator(pFolderPath), {});
    std::sort(entries.begin(), entries.end());
    const auto folders = std::stable_partition(entries.begin(), entries.end(),
                                               [](const fs::path& pEntry) { return !fs::is_directory(pEntry); });
    std::vector<std::string> files(entries.begin(), folders);
    for (auto folder = folders; folder != entries.end(); ++folder) {
        const std::vector<std::string> below = GetFilesInFolder(*folder);
        files.insert(files.end(), below.begin(), below.end());
    }
    return files;
}

std::vector<std::string> FilterFileListBySuffix(const std::vector<std::string>& pPaths, std::string_view pSuffix) {
    std::vector<std::string> found;
    std::copy_if(pPaths.begin(), pPaths.end(), std::back_inserter(found),
                 [&](const std::string& pPath) { return pPath.ends_with(pSuffix); });
    return found;
}

std::string GetFileName(std::string_view pPath, std::string_view pSuffix) {
    std::string name(pPath.substr(pPath.find_last_of("/\\") + 1));
    for (size_t at = 0; !pSuffix.empty() && (at = name.find(pSuffix, at)) != std::string::npos;) {
        name.erase(at, pSuffix.size());
    }
    return name;
}

bool IsFolder(std::string_view pPath) {
    size_t suffix = pPath.size();
    while (suffix > 0 && (std::isalnum(static_cast<uint8_t>(pPath[suffix - 1])) || pPath[suffix - 1] == '_')) {
        --suffix;
    }
    return suffix == 0 || suffix == pPath.size() || pPath[suffix - 1] != '.';
}

bool IsNumeric(std::string_view pText) {
    const auto takeDigits = [&pText] {
        const size_t count = std::min(pText.find_first_not_of("0123456789"), pText.size());
        pText.remove_prefix(count);
        return count > 0;
    };
    if (pText.starts_with('+') || pText.starts_with('-')) {
        pText.remove_prefix(1);
    }
    bool good = takeDigits();
    if (pText.starts_with('.')) {
        pText.remove_prefix(1);
        good = takeDigits() && good;
    }
    return good && pText.empty();
}

}  // namespace ZelFramework::Utility::RuntimeUtil
