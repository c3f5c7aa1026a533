#include "platform/SDKMgr.h"

#include <gmock/gmock.h>

namespace Tolvar {
namespace {

TEST(Analytics, FieldsOfScriptsBecomeJson) {
    using namespace std::string_literals;
    EXPECT_EQ(SDKMgr::BuildJson("level\1win\1scene",
                                "12\1"
                                "1\1Ha\"ll",
                                "nbs"),
              R"({"level":12,"win":true,"scene":"Ha\"ll"})");
    EXPECT_EQ(SDKMgr::BuildJson("", "", ""), "{}");
    EXPECT_EQ(SDKMgr::BuildJson("a\1b", "\1", "ss"), R"({"a":"","b":""})");
    EXPECT_THROW(SDKMgr::BuildJson("a", "1", "ss"), std::out_of_range);
}

TEST(Analytics, TheTrackerHasNamesOfItsOwn) {
    const std::pair<const char*, const char*> cases[] = {{"ReGengXin", "re_geng_xin"}, {"ABTest", "a_b_test"},
                                                         {"Level_Up", "level__up"},    {"lv2Win", "lv2_win"},
                                                         {"plain", "plain"},           {"", ""}};
    for (const auto& [name, expected] : cases) {
        EXPECT_EQ(SDKMgr::CamelCaseToSnakeCase(name), expected);
    }
}

}  // namespace
}  // namespace Tolvar
