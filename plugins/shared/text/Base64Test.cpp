#include "plugins/shared/text/Base64.h"

#include <gtest/gtest.h>

TEST(Base64, TextsGoBothWays) {
    constexpr std::pair<std::string_view, std::string_view> kCases[] = {
        {"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"\xFB\xF0\xFF?", "+/D/Pw=="}};
    for (const auto& [bytes, text] : kCases) {
        EXPECT_EQ(EncodeBase64(bytes), text);
        EXPECT_EQ(DecodeBase64(text), bytes);
    }
}

TEST(Base64, OddTextsAreDecodedAllTheSame) {
    EXPECT_EQ(DecodeBase64("YWJ"), "");
    EXPECT_EQ(DecodeBase64("YWJjYQ"), "");
    EXPECT_EQ(DecodeBase64("A==="), "");
    EXPECT_EQ(DecodeBase64("===="), "");
    EXPECT_EQ(DecodeBase64("YW\nj"), DecodeBase64("YW9j"));
}
