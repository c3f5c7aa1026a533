/*
 * Checks helper functions against real files, byte strings and small structs. Messages travel
 * through a length prefix and optional zlib in both directions, first in memory, then on disk and
 * through an asset loader. The tests that need a folder share a fixture that deletes it after each
 * test, so each of them writes what it later reads. The unpacking limit and the log belong to the
 * whole process, so the tests that touch them put them back before they end.
 */
#include "engine/core/Files.h"
#include "framework/util/Base64.h"
#include "framework/util/Checksums.h"
#include "framework/util/FileUtil.h"
#include "framework/util/MathUtil.h"
#include "framework/util/ObjectFiles.h"
#include "framework/util/Reflection.h"
#include "framework/util/RuntimeUtil.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>
#include <google/protobuf/wrappers.pb.h>

#include <filesystem>

namespace ZelFramework::Utility::RuntimeUtil {
namespace {

using google::protobuf::StringValue;
using testing::ElementsAre;

StringValue Text(std::string pText) {
    StringValue text;
    text.set_value(std::move(pText));
    return text;
}

TEST(MessageFile, HoldsTheLengthAndTheMessageInOneZlibStream) {
    // An empty message has no bytes, so only its length 0 is left. The expected string is built
    // with a count because a plain "\0" would convert to an empty string.
    EXPECT_EQ(SerializePB(StringValue(), false), std::string(1, '\0'));
    const std::string packed = SerializePB(Text("abc"), true);
    EXPECT_THAT(packed, testing::StartsWith("\x78\x01"));
    // 5 is the length of the message that follows: the field tag \n, the text length 3 and the
    // three letters.
    EXPECT_EQ(DecompressByZlib(packed), "\5\n\3abc");

    // The message is 300,004 bytes long, so its length prefix needs three varint bytes instead of
    // one.
    const std::string longText(300'000, 'x');
    for (const bool compressed : {false, true}) {
        EXPECT_EQ(DeserializePB<StringValue>(SerializePB(Text(longText), compressed), compressed).value(), longText);
    }
}

TEST(MessageFile, BytesAfterTheMessageAreNotRead) {
    // The prefix 5 ends the message after "abc"; the two \xff bytes lie beyond it and would not
    // parse as a field.
    EXPECT_EQ(DeserializePB<StringValue>(CompressByZlib("\5\n\3abc\xff\xff"), true).value(), "abc");
}

TEST(MessageFile, DamagedDataThrows) {
    const std::string packed = SerializePB(Text("abc"), true);
    // Read as plain data, the zlib header byte 0x78 is a length of 120, far more than the bytes
    // that follow.
    EXPECT_ANY_THROW(DeserializePB<StringValue>(packed, false));
    EXPECT_ANY_THROW(DeserializePB<StringValue>(packed.substr(0, packed.size() / 2), true));
    // The last four bytes of a zlib stream are its Adler-32 checksum. The message is complete
    // without them, so DeserializePB still succeeds, while DecompressByZlib insists on the proper
    // end of the stream.
    const std::string withoutEnd = packed.substr(0, packed.size() - 4);
    EXPECT_EQ(DeserializePB<StringValue>(withoutEnd, true).value(), "abc");
    EXPECT_ANY_THROW(DecompressByZlib(withoutEnd));
    // In turn: no length at all, a varint that breaks off, a length one too large, a length that
    // cuts the text short, and the length 0xFFFFFFFF, which would be -1 as a signed 32-bit number.
    for (const char* bytes : {"", "\x80", "\6\n\3abc", "\4\n\3abc", "\xff\xff\xff\xff\x0f\n"}) {
        EXPECT_ANY_THROW(DeserializePB<StringValue>(bytes, false)) << testing::PrintToString(bytes);
    }
}

// The constructor only names the folder. Creating it is left to the functions that write, and the
// destructor removes it with its contents, so the next test starts with nothing there.
class Files : public testing::Test {
protected:
    Files() : mFolder(std::filesystem::temp_directory_path() / "files") {}
    ~Files() override { std::filesystem::remove_all(mFolder); }

    std::string At(std::string_view pName) const { return mFolder / pName; }

    std::filesystem::path mFolder;
};

TEST_F(Files, OnlyTheLatestStay) {
    const auto now = std::filesystem::file_time_type::clock::now();
    for (int age = 0; age < 5; ++age) {
        SaveBinaryData(At(std::to_string(age)), "");
        // Each file is named after its age in hours. The times are set by hand because files
        // written in quick succession could carry equal ones.
        std::filesystem::last_write_time(At(std::to_string(age)), now - std::chrono::hours(age));
    }
    // 0 and 1 are the two newest. 3 stays because the predicate, which gets the bare file name,
    // spares it, so 2 and 4 are deleted.
    ZelFW::Util::FileUtil::KeepLatest(mFolder, 2, [](const std::string& pName) { return pName == "3"; });
    std::set<std::string> left;
    for (const auto& file : std::filesystem::directory_iterator(mFolder)) {
        left.insert(file.path().filename());
    }
    EXPECT_EQ(left, (std::set<std::string>{"0", "1", "3"}));
}

TEST_F(Files, HoldMessages) {
    EXPECT_TRUE(SerializePB2Local(At("a/b.bytes"), Text("abc"), true));
    EXPECT_EQ(DeserializePBFromLocal_FileStream<StringValue>(At("a/b.bytes"), true)->value(), "abc");
    EXPECT_FALSE(DeserializePBFromLocal_FileStream<StringValue>(At("missing"), true));
    // "a" became a folder when a/b.bytes was saved, so no file can take its name. The failure is
    // reported by the result and not by an exception.
    EXPECT_FALSE(SaveBinaryData(At("a"), "a folder is in the way"));
}

TEST(MessageFile, HasALimit) {
    const std::string packed = CompressByZlib(std::string(1001, 'x'));
    // The limit is a global, so its usual value is kept and restored at the end. 1001 bytes fail
    // at a limit of 1000 and pass at 1001: the limit itself is still allowed.
    const size_t usual = std::exchange(MaxUnpackedBytes, 1000);
    EXPECT_ANY_THROW(DecompressByZlib(packed));
    MaxUnpackedBytes = 1001;
    EXPECT_EQ(DecompressByZlib(packed).size(), 1001u);
    MaxUnpackedBytes = usual;
}

TEST(MessageFile, InAnAsset) {
    Engine::LogLines log;
    HLog::Setup({});
    const AssetLoader assets = [](const std::string& pAddress) {
        return pAddress == "good" ? std::optional(SerializePB(Text("abc"), true)) : std::nullopt;
    };
    EXPECT_EQ(DeserializePBFromLocal<StringValue>(assets, "good", true)->value(), "abc");
    EXPECT_FALSE(DeserializePBFromLocal<StringValue>(assets, "missing", true));
    // Exactly one line is expected, so the successful load of "good" must log nothing.
    EXPECT_THAT(log, ElementsAre(testing::StartsWith("DeserializePBFromLocal_Addressables error，Path is missing；")));
    HLog::Dispose();
}

TEST_F(Files, HoldTextsInTheirEncodings) {
    for (auto [encoding, bytes] : {std::pair("UTF-8", "\xEF\xBB\xBF\xC3\xA4"), std::pair("UTF-16BE", "\xFE\xFF\0\xE4"),
                                   std::pair("ISO-8859-1", "\xE4")}) {
        WriteStringToFile("ä", At("text"), encoding);
        // The UTF-16BE text holds a zero byte, where strlen would stop after the two bytes of the
        // byte order mark; its length is therefore given as 4.
        const std::string expected(bytes, std::string_view(encoding) == "UTF-16BE" ? 4 : std::strlen(bytes));
        EXPECT_EQ(Engine::ReadFile(At("text")), expected) << encoding;
    }
    // ASCII has no "ä". Such a character makes the call throw, just as an unknown encoding name
    // does.
    EXPECT_ANY_THROW(WriteStringToFile("ä", At("text"), "ASCII"));
    EXPECT_ANY_THROW(WriteStringToFile("ä", At("text"), "no such encoding"));
}

// Mixes text, numbers, a list, a map and a list of its own type, so that the formats have to cope
// with nesting. The tests below reach the members by the names given to FIELDS.
struct Shop {
    std::string Name;
    int Stock = 0;
    std::vector<float> Prices;
    std::map<std::string, bool> Open;
    std::vector<Shop> Branches;
    FIELDS(Name, Stock, Prices, Open, Branches)
};

TEST_F(Files, HoldObjectsOfTools) {
    // The values are awkward on purpose: the name is full of XML markup characters, a map key
    // contains a blank and so could not be an element name, and the second branch is an empty
    // Shop.
    const Shop shop = {"<\"A & B\">", -3, {0.1f, 1e9f}, {{"on sundays", false}}, {{"b"}, {}}};
    EXPECT_TRUE(ObjToXml(At("xml"), shop));
    EXPECT_TRUE(ObjToBinary(At("binary"), shop));
    // Shop has no operator==, so the objects are compared through their text form, which includes
    // the branches.
    const std::string text = Engine::DataFile::Of(shop).Text();
    EXPECT_EQ(Engine::DataFile::Of(*XmlToObjInEditor<Shop>(At("xml"))).Text(), text);
    EXPECT_EQ(Engine::DataFile::Of(*BinaryToObjInEditor<Shop>(At("binary"))).Text(), text);

    EXPECT_FALSE(XmlToObjInEditor<Shop>(At("binary")));
    EXPECT_FALSE(BinaryToObjInEditor<Shop>(At("xml")));
    EXPECT_FALSE(BinaryToObjInEditor<Shop>(At("missing")));
    // The parent of this path is a file, so no folder can be made there and saving returns false.
    EXPECT_FALSE(ObjToXml(At("xml/below a file"), shop));
}

TEST(Members, ByTheirNames) {
    Shop shop = {"a", 3};
    EXPECT_EQ(GetMemberValue<int>(shop, "Stock"), 3);
    // Reading an unknown member gives nullopt, whereas writing one throws, as the last check of
    // this test shows.
    EXPECT_EQ(GetMemberValue<int>(shop, "Stick"), std::nullopt);
    SetMemberValue(shop, "Name", std::string("b"));
    EXPECT_EQ(shop.Name, "b");
    EXPECT_EQ(shop.Stock, 3);
    // Text given for a number is parsed. The reverse is refused: the 5 for Name below throws.
    SetMemberValue(shop, "Stock", std::string("-7"));
    EXPECT_EQ(shop.Stock, -7);
    EXPECT_THROW(SetMemberValue(shop, "Stock", std::string("many")), Engine::DataError);
    // The text starts with a valid number but carries a second field behind it. It has to be
    // rejected as a whole, or setting Stock could also change Name.
    EXPECT_THROW(SetMemberValue(shop, "Stock", std::string("1, \"Name\": \"c\"")), Engine::DataError);
    EXPECT_THROW(SetMemberValue(shop, "Name", 5), Engine::DataError);
    EXPECT_THROW(SetMemberValue(shop, "Stick", 5), Engine::DataError);
}

struct Tool {
    virtual ~Tool() = default;
    virtual int Size() const = 0;
};
struct Ruler : Tool {
    int Size() const override { return 30; }
};

TEST(ClassObjects, AreMadeByTheNamesOfTheirTypes) {
    ClassObjects<Tool>::Register<Ruler>();
    // The name is taken from the registry because the bare "Ruler" is not the key, as the next
    // check shows: an unknown name gives nullptr.
    EXPECT_EQ(ClassObjects<Tool>::Create(ClassObjects<Tool>::Names().at(0))->Size(), 30);
    EXPECT_EQ(ClassObjects<Tool>::Create("Ruler"), nullptr);
}

TEST(ClassMethods, AreCalledByTheirNames) {
    struct Door {
        int Angle = 0;
        int Open(int pAngle) { return Angle += pAngle; }
        void Paint(const std::string& pColor) { Color = pColor; }
        std::string Color;
    } door;
    using Doors = ClassMethods<Door>;
    Doors::Register("Open", &Door::Open);
    Doors::Register("Paint", &Door::Paint);
    Doors::InvokeMethod(door, "Open", {30});
    // 30 from the call before and 10 now make 40, so both calls worked on the same door and not on
    // a copy.
    EXPECT_EQ(Doors::InvokeMethod(door, "Open", {10}).As<int>(), 40);
    // A void method gives back a value that counts as false.
    EXPECT_FALSE(Doors::InvokeMethod(door, "Paint", {"red"}));
    EXPECT_EQ(door.Color, "red");
    // Wrong argument type, missing argument and unregistered name each throw.
    EXPECT_ANY_THROW(Doors::InvokeMethod(door, "Open", {"wide"}));
    EXPECT_ANY_THROW(Doors::InvokeMethod(door, "Open", {}));
    EXPECT_ANY_THROW(Doors::InvokeMethod(door, "Close", {}));
}

TEST_F(Files, AreListedBeforeTheFoldersBesideThem) {
    for (const char* name : {"z.txt", "a/b.bytes", "a/c/D.TXT"}) {
        SaveBinaryData(At(name), name);
    }
    const std::vector<std::string> files = GetFilesInFolder(mFolder);
    EXPECT_THAT(files, ElementsAre(At("z.txt"), At("a/b.bytes"), At("a/c/D.TXT")));
    // The suffix must match in case, so D.TXT is left out, while FindFileInFolder ignores case and
    // also searches subfolders.
    EXPECT_THAT(FilterFileListBySuffix(files, ".txt"), ElementsAre(At("z.txt")));
    EXPECT_EQ(ZelFW::Util::FileUtil::FindFileInFolder("d.txt", mFolder), At("a/c/D.TXT"));
    EXPECT_EQ(ZelFW::Util::FileUtil::FindFileInFolder("d.txt", At("new")), std::nullopt);
    // The search just before created the missing folder, although it found nothing in it.
    EXPECT_TRUE(std::filesystem::is_directory(At("new")));
}

TEST_F(Files, MoveOnlyWhereNothingIs) {
    SaveBinaryData(At("a"), "a");
    SaveBinaryData(At("b"), "b");
    EXPECT_FALSE(ZelFW::Util::FileUtil::RenameFile(At("a"), At("b")));
    EXPECT_FALSE(ZelFW::Util::FileUtil::RenameFile(At("missing"), At("c")));
    // This works only if the refused rename above left "a" in its place.
    EXPECT_TRUE(ZelFW::Util::FileUtil::RenameFile(At("a"), At("c")));
    EXPECT_EQ(LoadBinaryData(At("c")), "a");
    EXPECT_EQ(LoadBinaryData(At("b")), "b");
}

TEST_F(Files, KeepTheirDigestBesideThem) {
    SaveBinaryData(At("empty"), "");
    EXPECT_EQ(MD5Util::GetMd5(At("empty")), "");
    EXPECT_TRUE(MD5Util::SaveMd5(At("empty")));
    // This is the MD5 of no bytes at all. GetMd5 gave "" before because it reads the digest stored
    // by SaveMd5 and does not compute one.
    EXPECT_EQ(MD5Util::GetMd5(At("empty")), "d41d8cd98f00b204e9800998ecf8427e");
    // 32 hex digits and three further bytes, which GetMd5 has to leave out of its result.
    EXPECT_EQ(std::filesystem::file_size(At("empty_md5.dat")), 35u);
    EXPECT_FALSE(MD5Util::SaveMd5(At("missing")));
}

TEST(Paths, TellNamesAndFolders) {
    using namespace ZelFW::Util::FileUtil;
    // Both kinds of slash separate folders, and the suffix is removed as often as it is repeated.
    EXPECT_EQ(GetFileName("a\\b/c.bytes.bytes", ".bytes"), "c");
    EXPECT_EQ(GetFileName("c.txt", ""), "c.txt");
    // A name that ends in a dot has no extension and therefore counts as a folder.
    EXPECT_TRUE(IsFolder("a/b."));
    EXPECT_FALSE(IsFolder("a/b.txt"));
    const std::string full = AssetPath2FullPath("Assets/Levels/a.bytes");
    EXPECT_EQ(full, Engine::Folders::Get().Data / "Levels/a.bytes");
    // The leading slash must be dropped before joining, since appending an absolute path with
    // operator/ would replace the data folder.
    EXPECT_EQ(AssetPath2FullPath("/Levels/a.bytes"), full);
    EXPECT_EQ(FullPath2AssetPath(full), "Assets/Levels/a.bytes");
    // A slash at the end, backslashes and doubled slashes all lead to the same parent folder,
    // written with forward slashes and one at the end.
    for (const char* path : {"a/b/c/", "a\\b\\c", "a//b/c"}) {
        EXPECT_EQ(FolderPathForward(path), "a/b/") << path;
    }
    EXPECT_EQ(FolderPathForward("abc"), "");
}

TEST(Numbers, InTexts) {
    for (const char* text : {"12", "-3.5", "+0.25"}) {
        EXPECT_TRUE(IsNumeric(text)) << text;
    }
    // Digits are needed on both sides of a point, and exponents are not accepted.
    for (const char* text : {"", "1.", ".5", "1e3"}) {
        EXPECT_FALSE(IsNumeric(text)) << text;
    }
}

TEST(Base64, MayStandBetweenBlanks) {
    EXPECT_EQ(FromBase64("\n" + ToBase64("gold") + "\n"), "gold");
}

TEST(Crc32, OfTexts) {
    // These are results of the CRC-32/MPEG-2 variant, which has no final inversion, so an empty
    // text returns the start value. The CRC of zlib gives 0xCBF43926 for the same digits and
    // cannot replace it.
    EXPECT_EQ(CRC32::GetCrc32(""), 0xFFFFFFFF);
    EXPECT_EQ(CRC32::GetCrc32("123456789"), 0x0376E6E7u);
}

TEST(Maths, GoesStraightOn) {
    EXPECT_EQ(Lerp(0.0f, 10.0f, 1.5f), 15);
    using Four = std::array<int, 4>;
    // The last argument divides the third: each number moves by 1/10,000 of its distance, and
    // 5/10,000 is cut to 0. A divisor of 0 returns the first array, and -1 goes backwards: 1 + 4 *
    // 1 / -1 = -3.
    EXPECT_EQ(Lerp(Four(), Four{10'000, 20'000, -10'000, 5}, 1, 10'000), (Four{1, 2, -1, 0}));
    EXPECT_EQ(Lerp(Four{1}, Four{5}, 1, 0), Four{1});
    EXPECT_EQ(Lerp(Four{1}, Four{5}, 1, -1), Four{-3});
    // Bits are counted from 1: 4 is binary 100, so its third bit is set, and bit 8 is worth 128.
    EXPECT_EQ(GetBit(4, 3), 1);
    EXPECT_EQ(GetBit(4, 2), 0);
    EXPECT_EQ(SetBit(0, 8, true), 128);
    EXPECT_EQ(SetBit(255, 1, false), 254);
    // The point is 2 away from the centre of a circle of radius 1. The tangents touch at x = 1 * 1
    // / 2 = 0.5 and y = ±sqrt(1 - 0.25), the negative side first.
    const auto [first, second] = CalculateCircleContactPoint({2, 0, 0}, {0, 0, 0}, 1);
    EXPECT_FLOAT_EQ(first.x, 0.5f);
    EXPECT_FLOAT_EQ(first.y, -std::sqrt(0.75f));
    EXPECT_FLOAT_EQ(second.y, std::sqrt(0.75f));
}

}  // namespace
}  // namespace ZelFramework::Utility::RuntimeUtil
