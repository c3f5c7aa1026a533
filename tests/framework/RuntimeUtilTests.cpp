#include "framework/util/RuntimeUtil.h"

#include <gmock/gmock.h>
#include <google/protobuf/wrappers.pb.h>

namespace ZelFramework::Utility::RuntimeUtil {
namespace {

using google::protobuf::StringValue;

StringValue Text(std::string pText) {
    StringValue text;
    text.set_value(std::move(pText));
    return text;
}

TEST(MessageFile, HoldsTheLengthAndTheMessageInOneZlibStream) {
    EXPECT_EQ(SerializePB(StringValue(), false), std::string(1, '\0'));
    const std::string packed = SerializePB(Text("abc"), true);
    EXPECT_THAT(packed, testing::StartsWith("\x78\x01"));
    EXPECT_EQ(DecompressByZlib(packed), "\5\n\3abc");

    const std::string longText(300'000, 'x');
    for (const bool compressed : {false, true}) {
        EXPECT_EQ(DeserializePB<StringValue>(SerializePB(Text(longText), compressed), compressed).value(), longText);
    }
}

TEST(MessageFile, BytesAfterTheMessageAreNotRead) {
    EXPECT_EQ(DeserializePB<StringValue>(CompressByZlib("\5\n\3abc\xff\xff"), true).value(), "abc");
}

TEST(MessageFile, DamagedDataThrows) {
    const std::string packed = SerializePB(Text("abc"), true);
    EXPECT_ANY_THROW(DeserializePB<StringValue>(packed, false));
    EXPECT_ANY_THROW(DeserializePB<StringValue>(packed.substr(0, packed.size() - 5), true));
    for (const char* bytes : {"", "\x80", "\6\n\3abc", "\4\n\3abc", "\xff\xff\xff\xff\x0f\n"}) {
        EXPECT_ANY_THROW(DeserializePB<StringValue>(bytes, false)) << testing::PrintToString(bytes);
    }
}

}  // namespace
}  // namespace ZelFramework::Utility::RuntimeUtil
