#include "framework/util/RuntimeUtil.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/message_lite.h>
#include <zlib.h>

#include <array>
#include <stdexcept>

namespace ZelFramework::Utility::RuntimeUtil {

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
    static constexpr size_t limit = size_t{256} << 20;
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) {
        throw std::runtime_error("cannot decompress");
    }
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(pBytes.data()));
    stream.avail_in = static_cast<uInt>(pBytes.size());

    std::string bytes;
    std::array<char, 32768> chunk;
    int result = Z_OK;
    while (result == Z_OK && bytes.size() < limit) {
        stream.next_out = reinterpret_cast<Bytef*>(chunk.data());
        stream.avail_out = static_cast<uInt>(chunk.size());
        result = inflate(&stream, Z_NO_FLUSH);
        bytes.append(chunk.data(), chunk.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    if (result != Z_STREAM_END) {
        throw std::runtime_error(result == Z_OK ? "the data unpacks to more than is allowed"
                                                : "the data is no whole zlib stream");
    }
    return bytes;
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
    const std::string unpacked = pNeedDecompress ? DecompressByZlib(pBytes) : std::string();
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

}  // namespace ZelFramework::Utility::RuntimeUtil
