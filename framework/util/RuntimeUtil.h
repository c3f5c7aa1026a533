#pragma once

#include <exception>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace google::protobuf {
class MessageLite;
}

/// Data as it lies in files, and the files. A message file is the length of one protocol-buffer message and the
/// message; mostly packed as one zlib stream. Bytes that make no sense throw std::runtime_error.
namespace ZelFramework::Utility::RuntimeUtil {

/// Packed data that would need more room is refused.
inline size_t MaxUnpackedBytes = size_t{256} << 20;

std::string CompressByZlib(std::string_view pBytes);
std::string DecompressByZlib(std::string_view pBytes);
std::string CompressByGzip(std::string_view pBytes);

std::string SerializePB(const google::protobuf::MessageLite& pData, bool pNeedCompress);
/// Missing required fields are accepted, bytes after the message are not read.
void DeserializePB(std::string_view pBytes, bool pNeedDecompress, google::protobuf::MessageLite& pData);

template <class T>
T DeserializePB(std::string_view pBytes, bool pNeedDecompress) {
    T data;
    DeserializePB(pBytes, pNeedDecompress, data);
    return data;
}

/// Files as a whole. A failure is in the log; writing leaves the old file alone then.
std::optional<std::string> LoadBinaryData(const std::string& pPath);
bool SaveBinaryData(const std::string& pPath, std::string_view pBytes);

bool SerializePB2Local(const std::string& pPath, const google::protobuf::MessageLite& pData, bool pNeedCompress);
/// Nothing for a file that cannot be read.
template <class T>
std::optional<T> DeserializePBFromLocal_FileStream(const std::string& pPath, bool pNeedDecompress) {
    const std::optional<std::string> bytes = LoadBinaryData(pPath);
    return bytes ? std::optional(DeserializePB<T>(*bytes, pNeedDecompress)) : std::nullopt;
}

/// Where the bytes of assets come from; nothing for an address that has none.
using AssetLoader = std::function<std::optional<std::string>(const std::string& pAddress)>;
std::string LoadAssetOrThrow(const AssetLoader& pLoad, const std::string& pAddress);
void LogAssetFailure(const std::string& pAddress, const std::exception& pError);

/// What pRead makes of an asset's bytes; nothing, and a line in the log, when it cannot.
template <class Read>
auto ReadAsset(const AssetLoader& pLoad, const std::string& pAddress, const Read& pRead)
    -> std::optional<std::invoke_result_t<Read, const std::string&>> {
    try {
        return pRead(LoadAssetOrThrow(pLoad, pAddress));
    } catch (const std::exception& error) {
        LogAssetFailure(pAddress, error);
        return std::nullopt;
    }
}
/// The message in an asset.
template <class T>
std::optional<T> DeserializePBFromLocal(const AssetLoader& pLoad, const std::string& pAddress, bool pNeedDecompress) {
    return ReadAsset(pLoad, pAddress,
                     [&](const std::string& pBytes) { return DeserializePB<T>(pBytes, pNeedDecompress); });
}

/// Writes a text as "UTF-8", "UTF-16LE", "GB18030" or in another encoding that the system knows, with the mark that
/// Unicode files begin with. Throws when that fails.
void WriteStringToFile(std::string_view pContent, const std::string& pFilePath, const std::string& pEncoding = "UTF-8");

/// Makes the folder with its parents.
void CheckOrCreateFolder(const std::string& pFolderPath);
/// The files of the folder first, then those of the folders in it, each in the order of their names.
std::vector<std::string> GetFilesInFolder(const std::string& pFolderPath);
std::vector<std::string> FilterFileListBySuffix(const std::vector<std::string>& pPaths, std::string_view pSuffix);

/// The last part of a path with either kind of slash, without the suffix wherever it stands in it.
std::string GetFileName(std::string_view pPath, std::string_view pSuffix);
/// Whether it ends without a suffix; nobody looks at the disk.
bool IsFolder(std::string_view pPath);
/// "12", "-3.5", "+0.25"
bool IsNumeric(std::string_view pText);

}  // namespace ZelFramework::Utility::RuntimeUtil
