#pragma once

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

std::string CompressByZlib(std::string_view pBytes);
/// Refuses what would unpack to more than 256 MB.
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

/// With its parents.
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
