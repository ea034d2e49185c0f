#include "plugins/layers/text/TypedText.h"

#include <gtest/gtest.h>

#include <chrono>

namespace LumoLayer {
namespace {

TEST(TypedText, ShowsAsItWasTyped) {
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"Код 12\n  2-й\r\nэтаж", L"Код 12<br>  2-й<br/>этаж"},
        {L"a<b", L"a&#60;b"},
        {L"a<b и c>d", L"a&#60;b и c>d"},
        {L"если a <b and c> d", L"если a &#60;b and c> d"},
        {L"<имя> <me@host.ru> <http://host.ru>", L"&#60;имя> &#60;me@host.ru> &#60;http://host.ru>"},
        {L"Рога & копыта, AT&T; 5 < 6", L"Рога &#38; копыта, AT&T; 5 &#60; 6"},
        {L"&laquo;Дом&raquo;", L"&laquo;Дом&raquo;"}};
    for (const auto& [typed, shown] : cases)
        EXPECT_EQ(ShownDescription(typed), L"<div style=\"white-space: pre-wrap\">" + std::wstring(shown) + L"</div>")
            << typed;
}

TEST(TypedText, LeavesMarkupAlone) {
    for (const wchar_t* html : {L"", L"<b>a</b>\nb", L"a<br>b", L"a<BR/>b", L"a</p>", L"<a href=http://host.ru>x",
                                L"<img src='a.png' width = \"5\" />", L"1 < 2 <hr >", L"<!-- a -->b"})
        EXPECT_EQ(ShownDescription(html), html);
}

/// A stranger's file may have one; it would take minutes.
TEST(TypedText, ALongRowOfBrokenTagsIsReadAtOnce) {
    for (const wchar_t* start : {L"<a x=", L"<a x=\"", L"<a x='<b y=\"", L"<a x "}) {
        std::wstring text;
        for (int count = 0; count < 50'000; ++count)
            text += start;
        const auto begin = std::chrono::steady_clock::now();
        EXPECT_EQ(TypedDescription(ShownDescription(text)), text);
        EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(20));
    }
}

TEST(TypedText, IsHtmlForOthersOnlyWhereTheyWouldMisreadIt) {
    for (const wchar_t* text : {L"", L"Код 12", L"&laquo;Дом&raquo;", L"<b>a</b>\n&b", L"a&#60;b < c"})
        EXPECT_EQ(DescriptionForOthers(text), text);
    for (const std::wstring text : {L"a<b", L"Рога & копыта", L"1\n2\r\n3\r", L"&amp; & &lt; <"}) {
        EXPECT_EQ(DescriptionForOthers(text), ShownDescription(text));
        EXPECT_EQ(TypedDescription(ShownDescription(text)), text);
    }
    const std::wstring changed = L"<div style=\"white-space: pre-wrap\">a&#60;b <i>c</i></div>";
    EXPECT_EQ(TypedDescription(changed), changed);
}

} // namespace
} // namespace LumoLayer
