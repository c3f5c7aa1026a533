/*
 * Takes config tables from JSON text to packed bytes and back into typed rows, then checks the
 * bundles, the folder converter and the manager that build on this. Payload packs JSON, Read
 * unpacks it into a given table type, and Message turns an exception into text to compare. Several
 * tests pin bytes or patch them by position, so a change to a format has to be carried into them.
 * The converter tests use real files in the temp folder, while the manager tests get theirs from a
 * map.
 */
#include "config/BinaryDataReader.h"
#include "config/Json2BytesBundle.h"
#include "config/Json2BytesCompiler.h"
#include "config/SchemeMgr.h"
#include "config/TableWriter.h"
#include "config/tables/Activities.h"
#include "config/tables/Board.h"
#include "config/tables/Levels.h"
#include "engine/core/Files.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <set>

using namespace ZelFramework::Scheme;
using namespace Json2Bytes::Runtime;
using namespace Json2Bytes::Core;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using ZelFramework::Core::SchemeMgr;
using ZelFramework::HEnum::SchemeType;

namespace {

std::string Payload(const TableType& pType, std::string_view pJson, Keys pKeys = Keys::AnyCase) {
    return WritePayload(pType, ParseJson(pJson), pKeys);
}

template <class T>
std::unique_ptr<T> Read(std::string_view pJson) {
    // The downcast relies on T::OwnType describing T itself, and release hands the ownership on. A
    // payload for a null table gives an empty pointer here, which the caller must not dereference.
    return std::unique_ptr<T>(static_cast<T*>(Deserialize(T::OwnType, Payload(T::OwnType, pJson)).release()));
}

template <class T = std::exception>
std::string Message(const std::function<void()>& pCall) {
    // Without an exception the result is "no error", so a failure that did not happen shows up as
    // a mismatch in EXPECT_EQ. An exception that is not a T passes through.
    try {
        pCall();
    } catch (const T& error) {
        return error.what();
    }
    return "no error";
}

// Numbers the columns from 1 and reads each value back through the column's offset, so two int
// columns with swapped offsets would show each other's number.
TEST(Tables, EveryColumnOfEveryTableComesBackFromItsOwnPlace) {
    ASSERT_FALSE(TableType::All().empty());
    for (const TableType* type : TableType::All()) {
        std::string row;
        int value = 0;
        for (const Column& column : type->Columns()) {
            const std::string text = std::to_string(++value);
            // The number stays unquoted for Text columns too, because a JSON number is turned into
            // its text: column 3 comes back as "3".
            row += (value > 1 ? ", \"" : "\"") + std::string(column.Name) +
                   "\": " + (column.Type == ColumnType::Bool ? "true" : text);
        }
        const auto table =
            Deserialize(*type, Payload(*type, "{\"" + type->ListName() + "\": [{" + row + "}, {" + row + "}]}"));
        ASSERT_EQ(table->List().size(), 2u);

        // The second row is read because it also depends on the size of a row; the first would
        // look right even with a wrong one.
        const std::byte* second = table->List().Row(1);
        value = 0;
        for (const Column& column : type->Columns()) {
            ++value;
            const std::byte* at = second + column.Offset;
            // Copies the bytes out instead of casting the address, so alignment does not matter.
            // The argument picks the type and serves as the buffer.
            const auto as = [&]<class T>(T pValue) {
                std::memcpy(&pValue, at, sizeof pValue);
                return pValue;
            };
            switch (column.Type) {
                case ColumnType::Int: EXPECT_EQ(as(0), value); break;
                case ColumnType::Float: EXPECT_EQ(as(0.f), static_cast<float>(value)); break;
                case ColumnType::Bool: EXPECT_TRUE(as(false)); break;
                case ColumnType::Text: EXPECT_EQ(as(Text()), std::to_string(value)) << type->Name << "." << column.Name;
            }
        }
    }
}

// Columns are written without their names, so their order is part of the format. After a move,
// bytes converted earlier would load into the wrong columns.
TEST(Tables, VariantsKeepTheOrderOfTheirFiles) {
    const auto names = [](const TableType& pType, size_t pFrom, size_t pCount) {
        std::vector<std::string_view> names;
        for (size_t i = pFrom; i < pFrom + pCount; ++i)
            names.push_back(pType.Columns()[i].Name);
        return names;
    };
    EXPECT_THAT(names(Level4Scheme::OwnType, 20, 4),
                ElementsAre("Is3003Unlimited", "Is3004Unlimited", "Is3005Unlimited", "LevelScene"));
    EXPECT_THAT(names(MiniLevelInGmaeScheme::OwnType, 1, 3), ElementsAre("BG", "Stage1Target", "Stage1Tool"));

    // Is3004Unlimited is left out, and the 5 must still reach Is3005Unlimited instead of moving up
    // one column.
    const auto levels = Read<Level4Scheme>(
        R"({"Level4List": [{"Is3003Unlimited": 3, "Is3005Unlimited": 5, "LevelScene": "2|5", "CoinExpectation": 9}]})");
    const Level4Item& level = levels->Level4List[0];
    EXPECT_EQ(level.Is3003Unlimited, 3);
    EXPECT_EQ(level.Is3005Unlimited, 5);
    EXPECT_EQ(level.LevelScene, "2|5");
    EXPECT_EQ(level.CoinExpectation, 9);
}

// A payload starts with a byte for the table, 0 for null and 1 for present, followed by the row
// count as four bytes, lowest first, or -1 for a missing list. Each row has its own presence byte
// and then its columns in order. A text is a four-byte length and its bytes, with -1 for null and
// 0 for empty.
TEST(Payload, IsExactlyThisSequenceOfBytes) {
    const auto bytes = [](std::string_view pJson) { return Payload(LevelStepAniScheme::OwnType, pJson); };
    EXPECT_EQ(bytes("null"), "\0"s);
    EXPECT_EQ(bytes(R"({"LevelStepAniList": null})"), "\1\xFF\xFF\xFF\xFF"s);
    EXPECT_EQ(bytes(R"({"LevelStepAniList": []})"), "\1\0\0\0\0"s);
    // The null row is a single 0. The second has -2 as FE FF FF FF, then the length 3 and abc. The
    // last two lack an Id, which is written as 0, and differ only in the length of Duration: -1
    // for null, 0 for empty.
    EXPECT_EQ(
        bytes(R"({"LevelStepAniList": [null, {"Id": -2, "Duration": "abc"}, {"Duration": null}, {"Duration": ""}]})"),
        "\1\4\0\0\0"
        "\0"
        "\1\xFE\xFF\xFF\xFF\3\0\0\0abc"
        "\1\0\0\0\0\xFF\xFF\xFF\xFF"
        "\1\0\0\0\0\0\0\0\0"s);
}

TEST(Payload, TellsMissingRowsAndTextsFromEmptyOnes) {
    EXPECT_EQ(Deserialize(WellDoneScheme::OwnType, "\0"s), nullptr);
    EXPECT_TRUE(Read<WellDoneScheme>("{}")->WellDoneList.IsMissing());
    EXPECT_FALSE(Read<WellDoneScheme>(R"({"WellDoneList": []})")->WellDoneList.IsMissing());

    const auto table = Read<WellDoneScheme>(R"({"WellDoneList": [null, {"Id": 7, "Key": ""}]})");
    const auto& rows = table->WellDoneList;
    ASSERT_EQ(rows.size(), 2u);
    // A null row keeps its place in the list and can still be read, with a text whose data is
    // null. The empty Key of the next row has a pointer, so the pointer is what tells null from
    // empty.
    EXPECT_TRUE(rows.IsNull(0));
    EXPECT_EQ(rows[0].Key.data(), nullptr);
    EXPECT_EQ(rows[1].Id, 7);
    EXPECT_NE(rows[1].Key.data(), nullptr);
}

TEST(Payload, DamagedBytesCostNeitherMemoryNorTheProcess) {
    const std::string whole = Payload(LevelSceneScheme::OwnType,
                                      R"({"LevelSceneList": [{"Id": 1, "Bg": "beach", "Board": 2}, {"Bg": "reef"}]})");
    for (size_t length = 0; length < whole.size(); ++length)
        EXPECT_THROW(Deserialize(LevelSceneScheme::OwnType, whole.substr(0, length)), EndOfStream) << length;
    // The largest int32 as a row count, with no rows behind it. Counts have to be held against the
    // bytes that are left before room is made for them; the next line does the same with the
    // length of a text.
    EXPECT_THROW(Deserialize(LevelSceneScheme::OwnType, "\1\xFF\xFF\xFF\x7F"s), EndOfStream);
    EXPECT_THROW(Deserialize(LevelSceneScheme::OwnType, "\1\1\0\0\0\1\0\0\0\0\xFF\xFF\xFF\x7F"s), EndOfStream);

    std::istringstream stream(whole + "##");
    BinaryDataReader reader(stream);
    EXPECT_TRUE(reader.ReadBoolean());
    EXPECT_EQ(reader.ReadInt32(), 2);
    EXPECT_EQ(reader.Remaining(), whole.size() + 2 - 5);

    // Starts at offset 4 and gives no count. The two characters behind the last row are ignored,
    // since the row count says where the table ends.
    const std::string padded = "####" + whole + "##";
    EXPECT_EQ(Deserialize(LevelSceneScheme::OwnType, padded, 4)->List().size(), 2u);
    for (const auto& [index, count] : {std::pair(-1, 4), {4, 10000}, {10000, -1}})
        EXPECT_EQ(Message([&] { Deserialize(LevelSceneScheme::OwnType, padded, index, count); }),
                  "读取范围超出字节数组边界。");
}

TEST(Payload, ConvertsEachValueForItsColumn) {
    // Folds three columns into one number, so that one comparison also shows that the others
    // stayed zero: IntVal 12 gives 12000, FloatVal 15 gives 150 and BoolVal true gives 1.
    const auto read = [](const char* pColumn, const std::string& pValue) {
        const auto table = Read<GlobalConfigDataScheme>("{\"GlobalConfigDataList\": [{\"" + std::string(pColumn) +
                                                        "\": " + pValue + "}]}");
        return table->GlobalConfigDataList[0].IntVal * 1000 +
               static_cast<int>(table->GlobalConfigDataList[0].FloatVal * 10) + table->GlobalConfigDataList[0].BoolVal;
    };
    EXPECT_EQ(read("IntVal", "12"), 12000);
    // Text is trimmed and may carry a plus sign. In an int column, text that is no number and a
    // plain true become 0, whereas the fraction and the number above 2147483647 further down
    // throw.
    EXPECT_EQ(read("IntVal", "\" +12 \""), 12000);
    EXPECT_EQ(read("IntVal", "\"abc\""), 0);
    EXPECT_EQ(read("IntVal", "true"), 0);
    EXPECT_EQ(read("intval", "12"), 12000);
    EXPECT_EQ(read("Unknown", "12"), 0);
    EXPECT_EQ(read("FloatVal", "1.5e1"), 150);
    EXPECT_EQ(read("FloatVal", "\"1,234.5\""), 12345);
    EXPECT_EQ(read("BoolVal", "\" TRUE \""), 1);
    EXPECT_EQ(read("BoolVal", "null"), 0);

    const std::string row = "GlobalConfigDataScheme.GlobalConfigDataList[0].";
    EXPECT_EQ(Message([&] { read("IntVal", "1.5"); }), row + "IntVal 无法转换为 int。");
    EXPECT_EQ(Message([&] { read("IntVal", "3000000000"); }), row + "IntVal 无法转换为 int。");
    EXPECT_EQ(Message([&] { read("FloatVal", "\"abc\""); }), row + "FloatVal 无法转换为 double。");
    EXPECT_EQ(Message([&] { read("BoolVal", "1"); }), row + "BoolVal 无法转换为 bool。");
    EXPECT_EQ(Message([&] { read("StringVal", "[]"); }), row + "StringVal 无法转换为 string。");

    // A number keeps its spelling in a text column, so it must not pass through a float, which
    // would lose the last zero of 12.50. The two escapes of the emoji are a surrogate pair and
    // have to join into one character.
    const auto texts = Read<GlobalConfigDataScheme>(
        R"({"GlobalConfigDataList": [{"StringVal": 12.50, "Name": true}, {"StringVal": "\u00e9\ud83d\ude00\n"}]})");
    EXPECT_EQ(texts->GlobalConfigDataList[0].StringVal, "12.50");
    EXPECT_EQ(texts->GlobalConfigDataList[0].Name, "true");
    EXPECT_EQ(texts->GlobalConfigDataList[1].StringVal, "é😀\n");
}

TEST(Json, TellsWhatIsWrongAndWhere) {
    // Positions count characters from 0, not bytes. In the case with é the closing brace is
    // character 7, although é takes two bytes and makes it byte 8.
    const std::pair<std::string, const char*> cases[] = {
        {"", "意外结束。 位置: 0"},
        {"1 2", "发现多余内容。 位置: 2"},
        {"[1,]", "无法识别的值起始字符。 位置: 3"},
        {R"({"é":1,})", "JSON 格式不正确。 位置: 7"},
        {"nul", "JSON 格式不正确。 位置: 3"},
        {"1.", "数字格式不正确。 位置: 2"},
        {"-x", "数字格式不正确。 位置: 1"},
        {R"("\x")", "不支持的转义字符。 位置: 3"},
        {R"("\u12)", "Unicode 转义长度不足。 位置: 3"},
        {R"("ab)", "字符串没有正常结束。 位置: 3"},
        {std::string(100000, '['), "JSON 格式不正确。 位置: 100"},
    };
    // The last case opens 100000 arrays, and the parser gives up at position 100, so deep nesting
    // cannot use up the stack.
    for (const auto& [text, message] : cases)
        EXPECT_EQ(Message([&] { ParseJson(text); }), message);
    // The byte order mark, the wide space and the no-break space are skipped. Of two properties
    // with the same name the later one counts.
    EXPECT_EQ(ParseJson("\uFEFF{\"a\": 1,\u3000\"a\": 1.50e+3\u00A0}").TryGetProperty("a")->Text, "1.50e+3");
}

TEST(Bundle, GivesBackWhatWasAddedAndRefusesDamage) {
    const auto file = std::filesystem::temp_directory_path() / "bundle.bytes";
    Json2BytesBundle bundle;
    EXPECT_EQ(Message([&] { bundle.SaveToFile(file); }), "Bundle 中没有任何条目，无法保存。");
    bundle.AddEntry("Cash", "to be replaced");
    // Start 2 and count 9 pick "long name" out of the text. The Cash added next replaces the first
    // one but keeps its place, so two entries are loaded with Cash in front.
    bundle.AddEntry(std::string(200, 'n'), "a long name", "Type", 2, 9);
    bundle.AddEntry("Cash", Payload(CashScheme::OwnType, R"({"CashList": [{"StepEarn": 3}]})"));
    bundle.SaveToFile(file);

    const std::string bytes = *Engine::ReadFile(file);
    const Json2BytesBundle loaded = Json2BytesBundle::LoadFromFile(file);
    ASSERT_EQ(loaded.Entries().size(), 2u);
    EXPECT_EQ(loaded.Entries()[0].Name, "Cash");
    const auto& named = loaded.Entries()[1];
    EXPECT_EQ(named.TypeName, "Type");
    EXPECT_EQ(named.Payload->substr(static_cast<size_t>(named.Start)), "long name");
    EXPECT_THAT(loaded.GetEntryNames(), ElementsAre("Cash", std::string(200, 'n')));
    const auto cash = loaded.Deserialize("Cash", CashScheme::OwnType);
    EXPECT_EQ(static_cast<const CashScheme&>(*cash).CashList[0].StepEarn, 3);
    EXPECT_EQ(Message([&] { loaded.Deserialize("cash", CashScheme::OwnType); }), "Bundle 中不存在条目: cash");

    // Overwrites bytes in a copy of the saved file without changing its length, and returns what
    // Load complains about.
    const auto load = [&](size_t pAt, std::string_view pBytes) {
        return Message([&] { Json2BytesBundle::Load(std::string(bytes).replace(pAt, pBytes.size(), pBytes)); });
    };
    EXPECT_EQ(load(1, "j"), "无效的 Json2Bytes bundle 文件头。");
    EXPECT_EQ(load(9, "\2"), "不支持的 Json2Bytes bundle 版本: 2");
    // Finds the payload length of the first entry: 9 bytes of header, 4 of version, 4 of entry
    // count, 5 for Cash with its length byte and 1 for the empty type name make 23. The value
    // written there is -16, which must not pass as a length.
    const size_t length = 9 + 4 + 4 + 5 + 1;
    EXPECT_EQ(load(length, "\xF0\xFF\xFF\xFF"), "解析 Json2Bytes bundle 时发生错误，条目索引: 0");
    EXPECT_EQ(load(13, "\3"), "解析 Json2Bytes bundle 时发生错误，条目索引: 2");

    // Without its last byte the bundle still loads and Cash can be read. The entry that reaches
    // past the end throws once it is asked for.
    const Json2BytesBundle cut = Json2BytesBundle::Load(bytes.substr(0, bytes.size() - 1));
    EXPECT_EQ(cut.Deserialize("Cash", CashScheme::OwnType)->List().size(), 1u);
    EXPECT_THROW(cut.Deserialize(std::string(200, 'n'), CashScheme::OwnType), std::out_of_range);
}

// Sets up one folder with different outcomes: Cash and WellDone convert, Broken has no table type,
// and Item has a fraction in an int column while an older Item.bytes waits in the output.
class Converter : public testing::Test {
protected:
    const std::filesystem::path mFolder = std::filesystem::temp_directory_path() / "converter";
    const std::filesystem::path mSources = mFolder / "json", mOut = mFolder / "out", mBackup = mFolder / "backup";

    Converter() {
        std::filesystem::remove_all(mFolder);
        Engine::WriteFile(mSources / "Cash.json", R"({"CashList": [{"StepEarn": 3}]})");
        Engine::WriteFile(mSources / "more" / "WellDone.json", R"({"WellDoneList": null})");
        Engine::WriteFile(mSources / "Broken.json", "{}");
        Engine::WriteFile(mOut / "Item.bytes", "of an older source");
        Engine::WriteFile(mSources / "Item.json", R"({"ItemList": [{"Worth": 1.5}]})");
    }
    ~Converter() override { std::filesystem::remove_all(mFolder); }
};

TEST_F(Converter, AFailedTableDoesNotHoldUpTheOthers) {
    const Engine::LogLines log(Engine::LogLevel::Warning);
    const auto results = CompileAllJsonFiles(mSources, {.BytesOutputRootDirectory = mOut});
    std::map<std::string, std::string> messages;
    for (const CompilationResult& result : results)
        messages[result.JsonFilePath.stem()] = result.Success ? "done" : result.ErrorMessage;
    EXPECT_THAT(
        messages,
        ElementsAre(std::pair("Broken", "未找到对应 schema 类，已跳过: BrokenScheme"), std::pair("Cash", "done"),
                    std::pair("Item", "ItemScheme.ItemList[0].Worth 无法转换为 int。"), std::pair("WellDone", "done")));
    EXPECT_EQ(*Engine::ReadFile(mOut / "more" / "WellDone.bytes"), "\1\xFF\xFF\xFF\xFF"s);
    // A failed conversion also removes the earlier output; otherwise old data would be loaded as
    // if it were current.
    EXPECT_FALSE(std::filesystem::exists(mOut / "Item.bytes"));
    EXPECT_THAT(log, testing::ElementsAre(HasSubstr("CashScheme.CashList[0].Level, Image, ")));
}

TEST_F(Converter, MakesABundleButNeverDeletesSources) {
    const auto sources = [&] { return std::filesystem::exists(mSources / "Cash.json"); };
    EXPECT_THROW(CompileAllJsonFiles(mSources, {.BytesOutputRootDirectory = mSources, .BuildToBundle = true}),
                 std::invalid_argument);
    EXPECT_TRUE(sources());

    // The converted sources leave their folder for the backup. Broken and Item fail, so the bundle
    // has two entries and two files are restored.
    CompileAllJsonFiles(
        mSources, {.BytesOutputRootDirectory = mOut, .SourceJsonBackupRootDirectory = mBackup, .BuildToBundle = true});
    const auto bundle = Json2BytesBundle::Load(*Engine::ReadFile(mOut / "bundle.bytes"));
    EXPECT_EQ(bundle.Entries().size(), 2u);
    EXPECT_FALSE(sources());
    EXPECT_EQ(RestoreBackupJsonFiles(mBackup, mSources, true), 2);
    EXPECT_TRUE(sources());
}

TEST(SchemeMgr, ABadTableStaysAwayAndTheOthersLoad) {
    const std::string folder = "Assets/GameData/Scheme/Json/";
    const std::string cells = R"({"CellList": [{"Id": 1080001, "TemplateName": "Rocket"}]})";
    // One pass reads JSON, the other bytes. Cash is broken in both: the JSON leaves a brace open,
    // and the bytes announce a row and end there.
    for (const bool compressed : {false, true}) {
        std::vector<std::string> asked;
        const std::map<std::string, std::string> files = {
            {folder + "Cell.json", cells},
            {folder + "Cell.bytes", Payload(CellScheme::OwnType, cells)},
            {folder + "Cash.json", "{\"CashList\": [{]}"},
            {folder + "ExchangeReward.json", R"({"ExchangeRewardList": [{"Title": "shells"}]})"},
            {folder + "ExchangeReward.bytes",
             Payload(ExchangeRewardScheme::OwnType, R"({"ExchangeRewardList": [{"Title": "shells"}]})")},
            {folder + "Cash.bytes", "\1\1\0\0\0\1"s},
        };
        // An empty optional means that there is no such file. The keys are kept in asked, where a
        // repeated request would make the list longer than its set.
        SchemeMgr tables(
            [&](const std::string& pKey) {
                asked.push_back(pKey);
                const auto at = files.find(pKey);
                return at == files.end() ? std::nullopt : std::optional(at->second);
            },
            compressed);
        const Engine::LogLines log(Engine::LogLevel::Warning);
        // Before Init a request quietly gives null, while after it the missing Cash is also
        // logged.
        EXPECT_EQ(tables.GetScheme<CellScheme>(SchemeType::Cell), nullptr);
        EXPECT_THAT(log, testing::IsEmpty());

        tables.Init();
        tables.Init();
        EXPECT_EQ(std::set<std::string>(asked.begin(), asked.end()).size(), asked.size()) << "each once";
        EXPECT_TRUE(tables.InitDone);
        EXPECT_EQ(tables.GetScheme<CellScheme>(SchemeType::Cell)->CellList[0].TemplateName, "Rocket");
        EXPECT_THROW(tables.GetScheme<CashScheme>(SchemeType::Cell), std::bad_cast);
        EXPECT_THAT(log, testing::Contains(HasSubstr("反序列化配置表 Cash 出错；\nError：")));
        EXPECT_THAT(log, testing::Contains("加载配置表出错！配置表（Item）不存在，\nKey：" + folder + "Item." +
                                           (compressed ? "bytes" : "json")));
        EXPECT_EQ(tables.GetScheme<CashScheme>(SchemeType::Cash), nullptr);
        EXPECT_EQ(log.back(), "GetScheme error! 尚未加载配置表：Cash");

        const auto* others = dynamic_cast<const ExchangeRewardScheme*>(tables.FindScheme("ExchangeReward"));
        ASSERT_TRUE(others) << "it is loaded when somebody asks for it";
        EXPECT_EQ(others->ExchangeRewardList[0].Title, "shells");
        EXPECT_EQ(tables.FindScheme("ExchangeReward"), others);
        EXPECT_EQ(tables.FindScheme("Nobody"), nullptr);

        tables.Dispose();
        EXPECT_EQ(tables.GetScheme<CellScheme>(SchemeType::Cell), nullptr);
    }
}

TEST(SchemeMgr, UnpacksListsInTexts) {
    // Comma and semicolon both separate, even in one text. A trailing separator yields an empty
    // last element, which is fine for strings, but an empty element cannot become an int.
    EXPECT_THAT(SchemeMgr::Trans2ArrayT<int>("1,2;3"), ElementsAre(1, 2, 3));
    EXPECT_THAT(SchemeMgr::Trans2ArrayT<std::string>("a;b;"), ElementsAre("a", "b", ""));
    EXPECT_THROW(SchemeMgr::Trans2ArrayT<int>("1,,2"), std::invalid_argument);
}

}  // namespace
