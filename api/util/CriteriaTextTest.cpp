#include "api/util/CriteriaText.h"

#include "testing/TestFiles.h"

#include <gmock/gmock.h>

TEST(CriteriaText, JoinsCaptionPhrasesAndCriteria) {
    const struct {
        const char* xml;
        const wchar_t *html, *caption, *plain;
    } cases[] = {
        {"<caption>Поиск &amp; выбор</caption>", L"Поиск &amp; выбор. ", L"Поиск & выбор", L">"},
        {"<criterion>a&lt;b</criterion><criterion/><Criterion>x</Criterion><criterion>c</criterion>"
         "<caption>T</caption><description>d</description><caption>U</caption>",
         L"T. <b>a&lt;b</b>, <b>c</b> d", L"T", L">  a<b\n  c\nd"},
        {"<description>d</description><description>e</description><criterion>c</criterion>", L"d e <b>c</b>", L"old",
         L">d\ne\n  c"},
        {"<criterion>a</caption>", L"old", L"old", L">"},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.xml);
        std::wstring html = L"old", caption = L"old", plain = L">";
        const bool parses = html != expected.html;
        EXPECT_EQ(FormatCriteriaXml(expected.xml, nullptr, nullptr, nullptr), parses);
        EXPECT_EQ(FormatCriteriaXml(expected.xml, &html, &caption, &plain), parses);
        EXPECT_EQ(html, expected.html);
        EXPECT_EQ(caption, expected.caption);
        EXPECT_EQ(plain, expected.plain);
    }
}

TEST(CriteriaText, ReadsTheExampleForPluginWriters) {
    const std::string xml = "<caption>Аптеки</caption><description>Вы искали</description>"
                            "<criterion>аптеки</criterion><criterion>рядом</criterion>";
    std::wstring html;
    EXPECT_TRUE(FormatCriteriaXml(xml, &html, nullptr, nullptr));
    EXPECT_EQ(html, L"Аптеки. Вы искали <b>аптеки</b>, <b>рядом</b>");

    const std::string page = Testing::ReadBytes(Testing::SourcePath("plugins/README.md"));
    EXPECT_THAT(page, testing::HasSubstr("    " + xml + "\n"));
    EXPECT_THAT(page, testing::HasSubstr("\"Аптеки. Вы искали **аптеки**, **рядом**\""));
}

TEST(CriteriaText, ABottomlessDescriptionIsRefused) {
    std::string xml;
    while (xml.size() < 1'000'000)
        xml += "<a>";
    EXPECT_FALSE(FormatCriteriaXml(xml, nullptr, nullptr, nullptr));
    EXPECT_FALSE(IsWellFormedXml(std::wstring(xml.begin(), xml.end())));
}
