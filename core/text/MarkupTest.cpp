#include "core/text/Markup.h"

#include "core/text/Hyphenation.h"

#include <algorithm>
#include <gtest/gtest.h>

TEST(Markup, BecomesHtmlAndPlainText) {
    const struct {
        std::wstring markup, html, plain;
    } cases[] = {
        {L"", L"<b></b>", L""},
        {L"a\\pb/pc", L"<b>a</b>b<b>c</b>", L"abc"},
        {L"\\ix\\uy/iz", L"<b><i>x<u>y</b></u></i><u><b>z</b>", L"xyz"},
        {L"\\i\\u\\px/u", L"<b><i><u></u></i></b><i><u>x</i></u><i></b>", L"x"},
        {L"1\\/i a\\\\ib/", L"<b>1&#47;i a&#92;ib/</b>", L"1/i a\\ib/"},
        {L"Пн-Пт\\n9\\_<18>/n", L"<b>Пн-Пт<br>9&nbsp;&lt;18&gt;/n</b>", L"Пн-Пт\r\n9 <18>/n"},
    };
    for (const auto& [markup, html, plain] : cases) {
        EXPECT_EQ(MarkupToHtml(markup), html);
        EXPECT_EQ(MarkupToPlain(markup), plain);
    }
}

TEST(Markup, ComesBackFromHtml) {
    EXPECT_EQ(HtmlToMarkup(MarkupToHtml(L"a\\_\\ub/u\\/\\\\<\n")), L"/pa\\_\\ub\\p/u/p\\/\\\\<\\n\\p");
    EXPECT_EQ(HtmlToMarkup(L"<i>\\</i></p>"), L"\\i\\\\/i<\\/p>");
    EXPECT_EQ(MarkupNoBreakSpaces(L"a b"), L"a\\_b");
}

TEST(Hyphenation, MarksSyllablesOfRussianWords) {
    // "|" is an optional hyphen, "~" a break after a hyphen.
    for (const std::wstring expected : {L"мо|ло|ко", L"БОЛЬ|ШОЙ", L"окно", L"рай|он", L"май|ка", L"кто-~то",
                                        L"ли|ния дом", L"те|атр", L"кое-~что", L"pa-pa", L"я"}) {
        std::wstring word = expected;
        std::erase_if(word, [](wchar_t character) { return character == L'|' || character == L'~'; });
        std::wstring marked = HyphenateRu(word);
        std::ranges::replace(marked, kOptionalHyphen, L'|');
        std::ranges::replace(marked, kBreakAfterHyphen, L'~');
        EXPECT_EQ(marked, expected);
    }
}
