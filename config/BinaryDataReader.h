#pragma once

#include "config/Table.h"

#include <cstdint>
#include <iosfwd>
#include <stdexcept>
#include <string_view>

namespace Json2Bytes::Runtime {

struct EndOfStream : std::runtime_error {
    EndOfStream() : std::runtime_error("Unable to read beyond the end of the stream.") {}
};

/// Takes one value after another out of a range of bytes, numbers little-endian. A read that needs more bytes than are
/// left throws EndOfStream. The bytes must outlive the reader and the texts that it gives.
class BinaryDataReader {
public:
    /// A negative pCount means up to the end.
    BinaryDataReader(std::string_view pBytes, int64_t pIndex = 0, int64_t pCount = -1);
    /// Reads what is left in the stream, and keeps it.
    explicit BinaryDataReader(std::istream& pStream);

    bool ReadBoolean() { return *Take(1) != 0; }
    int32_t ReadInt32() { return Read<int32_t>(); }
    int64_t ReadInt64() { return Read<int64_t>(); }
    float ReadSingle() { return Read<float>(); }
    double ReadDouble() { return Read<double>(); }
    /// A length, then the characters; a negative length is the missing text.
    ZelFramework::Scheme::Text ReadString();

    const char* Take(size_t pCount);
    size_t Remaining() const { return mBytes.size(); }

private:
    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof value), sizeof value);
        return value;
    }

    std::shared_ptr<const std::string> mKept;
    std::string_view mBytes;  // what is left
};

/// The table in a payload: null when the payload says so. Bytes after the table are ignored.
std::unique_ptr<ZelFramework::Scheme::Table> Deserialize(const ZelFramework::Scheme::TableType& pType,
                                                         std::string_view pBytes, int64_t pIndex = 0,
                                                         int64_t pCount = -1);

}  // namespace Json2Bytes::Runtime
