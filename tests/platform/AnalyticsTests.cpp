/*
 * Checks how analytics events are put together: fields from scripts become JSON, hot update steps
 * become records, and names are rewritten for the tracker. The functions are static and the
 * records outlive a test, so counts are compared with an earlier count and not with a fixed
 * number.
 */
#include "platform/SDKMgr.h"

#include <gmock/gmock.h>

namespace Tolvar {
namespace {

TEST(Analytics, FieldsOfScriptsBecomeJson) {
    using namespace std::string_literals;
    // Names and values are split at \1, and each letter gives the type of one field: n number, b
    // truth, s text. The literal is broken after "12\1" because \11 would be read as a single
    // character.
    EXPECT_EQ(SDKMgr::BuildJson("level\1win\1scene",
                                "12\1"
                                "1\1Ha\"ll",
                                "nbs"),
              R"({"level":12,"win":true,"scene":"Ha\"ll"})");
    EXPECT_EQ(SDKMgr::BuildJson("", "", ""), "{}");
    EXPECT_EQ(SDKMgr::BuildJson("a\1b", "\1", "ss"), R"({"a":"","b":""})");
    // Two types but one value: the missing one throws instead of being left empty.
    EXPECT_THROW(SDKMgr::BuildJson("a", "1", "ss"), std::out_of_range);
}

TEST(Analytics, NumbersThatAreNoneStayValidJson) {
    // JSON knows neither a leading plus nor nan. So " +1.5 " is written anew as 1.5, and what is
    // no number is quoted as it came.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"12", "n", R"({"a":12})"},     {" +1.5 ", "n", R"({"a":1.5})"}, {"abc", "n", R"({"a":"abc"})"},
        {"+-1", "n", R"({"a":"+-1"})"}, {"nan", "n", R"({"a":"nan"})"},  {"12", "s", R"({"a":"12"})"}};
    for (const auto& [value, type, expected] : cases) {
        EXPECT_EQ(SDKMgr::BuildJson("a", value, type), expected);
    }
}

TEST(Analytics, TellsHowTheHotUpdateGoes) {
    SDKMgr::HotRecord("4,3");
    const size_t count = SDKMgr::Recorded().size();
    EXPECT_EQ(SDKMgr::Recorded().back().Name, "ReGengXin");
    EXPECT_EQ(SDKMgr::Recorded().back().Fields.At("StepResult").ToText(), "3");
    // Exactly two numbers are needed; anything else is dropped without a record.
    for (const char* wrong : {"4", "4,3,2", "a,b", ""}) {
        SDKMgr::HotRecord(wrong);
    }
    EXPECT_EQ(SDKMgr::Recorded().size(), count);
}

TEST(Analytics, TheTrackerHasNamesOfItsOwn) {
    // A capital gets an underscore before it except at the start, even after an underscore, hence
    // the two in "level__up". Digits do not split.
    const std::pair<const char*, const char*> cases[] = {{"ReGengXin", "re_geng_xin"}, {"ABTest", "a_b_test"},
                                                         {"Level_Up", "level__up"},    {"lv2Win", "lv2_win"},
                                                         {"plain", "plain"},           {"", ""}};
    for (const auto& [name, expected] : cases) {
        EXPECT_EQ(SDKMgr::CamelCaseToSnakeCase(name), expected);
    }
}

}  // namespace
}  // namespace Tolvar
