#include "update/packages/text/InfoLine.h"

#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

namespace UpdateServerLib {

TEST(InfoLineTest, OnlyALineFeedEndsALine) {
    const std::string body = "a\r\n\nb\nrest";
    EXPECT_EQ(SplitAnswerLines(body.data(), body.size()), (std::vector<std::string_view>{"a\r", "", "b"}));
    EXPECT_TRUE(SplitAnswerLines(nullptr, 0).empty());
}

TEST(InfoLineTest, PairsAreReadAsTheyStand) {
    const std::pair<std::string_view, InfoLineValues> cases[] = {
        {"", {}},
        {"<t word", {}},
        {"<t /> a=\"1\"", {}},
        {"<t a=\"1\"\tb=\"&quot;/>\" a=\"2\" />\r", {{"a", "1"}, {"b", "&quot;/>"}}},
        {"<t a=\"\" b=\"open", {{"a", ""}}},
        {"<tag a=\"1\"", {{"ag a", "1"}}},
        {"<t a = \"1\"", {{"a ", "\"1"}}},
        {"<t a=12 b=\"3\"", {{"a", "2 b=\"3"}}},
        {"<t \"=\"", {{"\"", ""}}}};
    for (const auto& [line, values] : cases)
        EXPECT_EQ(ParseInfoLine("t", line), values) << line;
}

TEST(InfoLineTest, AnotherTagAndAPairWithoutEqualsSignAreErrors) {
    EXPECT_EQ(Testing::ErrorOf([] { ParseInfoLine("rv_il", "<rv"); }),
              "Неправильный тэг начала инфо-строки: rv_il; в строке: <rv");
    EXPECT_EQ(Testing::ErrorOf([] { ParseInfoLine("t", "<t a\"1\" b=\"2\""); }),
              "Некорректная пара в инфо-строке: a\"1\"");
}

} // namespace UpdateServerLib
