#include "plugins/layers/text/TypedText.h"

#include <gtest/gtest.h>

namespace LumoLayer {
namespace {

TEST(TypedText, ShowsAsItWasTyped) {
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"Код 12\n  2-й этаж", L"Код 12\n  2-й этаж"},
        {L"a<b", L"a&lt;b"},
        {L"a<b и c>d", L"a&lt;b и c>d"},
        {L"если a <b and c> d", L"если a &lt;b and c> d"},
        {L"<имя> <me@host.ru> <http://host.ru>", L"&lt;имя> &lt;me@host.ru> &lt;http://host.ru>"},
        {L"Рога & копыта, AT&T; 5 < 6", L"Рога &amp; копыта, AT&T; 5 &lt; 6"},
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

} // namespace
} // namespace LumoLayer
