#pragma once

#include <string>
#include <string_view>

namespace google::protobuf {
class MessageLite;
}

/// Data as it lies in files. A message file is the length of one protocol-buffer message and the message; mostly packed
/// as one zlib stream. Whatever cannot be read throws std::runtime_error.
namespace ZelFramework::Utility::RuntimeUtil {

std::string CompressByZlib(std::string_view pBytes);
/// Refuses what would unpack to more than 256 MB.
std::string DecompressByZlib(std::string_view pBytes);

std::string SerializePB(const google::protobuf::MessageLite& pData, bool pNeedCompress);
/// Missing required fields are accepted, bytes after the message are not read.
void DeserializePB(std::string_view pBytes, bool pNeedDecompress, google::protobuf::MessageLite& pData);

template <class T>
T DeserializePB(std::string_view pBytes, bool pNeedDecompress) {
    T data;
    DeserializePB(pBytes, pNeedDecompress, data);
    return data;
}

}  // namespace ZelFramework::Utility::RuntimeUtil
