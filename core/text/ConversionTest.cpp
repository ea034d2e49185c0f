#include "core/text/Conversion.h"

#include "core/Exceptions.h"
#include "core/text/Escaping.h"
#include "core/text/Hotkeys.h"
#include "core/text/LongNum.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "core/text/Utf8.h"
#include "strings/EngineText.h"

#include <gtest/gtest.h>

using namespace std::literals;

TEST(Utf8, ConvertsAllOrNothing) {
    const std::pair<std::wstring, std::string> both[] = {
        {L"Aя€", "Aя€"}, {L"\xD83D\xDE00", "\xF0\x9F\x98\x80"}, {L"\xDC00", "\xED\xB0\x80"}};
    for (const auto& [wide, bytes] : both) {
        EXPECT_EQ(WideToUtf8(wide), bytes);
        EXPECT_EQ(Utf8ToWide(bytes), wide);
    }
    EXPECT_EQ(Utf8ToWide("\xC0\x80"), L"\0"s);
    for (const wchar_t* broken : {L"a\xD83D", L"\xD83D-"})
        EXPECT_EQ(WideToUtf8(broken), "");
    for (const char* broken : {"a\xD1", "a\xFF", "a\x80", "\xD1-", "\xF4\x90\x80\x80", "\xF8\x80\x80\x80\x80"})
        EXPECT_EQ(Utf8ToWide(broken), L"");
}

TEST(Conversion, MarksNullsAndResources) {
    EXPECT_EQ(DecodeUtf8Text("\xEF\xBB\xBFя"), L"я");
    EXPECT_EQ(DecodeUtf8Text("\xEF\xBB\xBF"), L"\uFEFF");
    EXPECT_EQ(AnsiToWide(static_cast<const char*>(nullptr)), L"");
    EXPECT_STREQ(tstd::umsgexception(L"сбой").what(), "сбой");
    EXPECT_EQ(LoadStringResource(EngineText::kPhoneExtension), L"доп.");
    EXPECT_EQ(LoadStringResource(65535), L"");
    EXPECT_EQ(LoadStringResource(65536 + 824), L"");
}

TEST(Escaping, FollowsItsOrderOfSteps) {
    EXPECT_EQ(HtmlEscape(L"<a>&amp;\"'\r\n"), L"&lt;a&gt;&amp;amp;&quot;'<br>");
    EXPECT_EQ(XmlEscape(L"<a>&\"'\n"), L"&lt;a&gt;&amp;&quot;&apos;\n");
    EXPECT_EQ(XmlEscape(std::wstring{L'\0', L'\t', 0x1F, 0xD83D, 0xDE00, 0xDE00, L'b', 0xFFFE, 0xD83D}),
              (std::wstring{L'\t', 0xD83D, 0xDE00, L'b'}));
    EXPECT_EQ(HtmlUnescape(L"&lt;br&gt;<br>&quot;&amp;lt;&amp;nbsp;"), L"<br>\n\"&lt; ");
}

TEST(Replace, NeverSearchesAReplacement) {
    std::wstring text = L"aaaab";
    TextReplacer(text).Replace(L"aa", L"a").Replace(L"", L"x").Replace(L"b", L"bb");
    EXPECT_EQ(text, L"aabb");
}

TEST(Replace, TruncatesAtWordsAndWithinTheMaximum) {
    EXPECT_EQ(TruncateWithEllipsis(L"Hello big world", 12), L"Hello big...");
    EXPECT_EQ(TruncateWithEllipsis(L"Привет, мир мой", 13), L"Привет...");
    EXPECT_EQ(TruncateWithEllipsis(L"Привет", 6), L"Привет");
    EXPECT_EQ(TruncateWithEllipsis(L"-------", 6), L"...");
    for (std::size_t maximum = 0; maximum < 12; ++maximum)
        EXPECT_LE(TruncateWithEllipsis(L"а бв, где ж", maximum).size(), maximum);
}

TEST(Hotkeys, HaveTheseTexts) {
    const std::pair<std::uint32_t, std::wstring> cases[] = {
        {0x0D0046, L"Ctrl+Shift+F"}, {0x1D0087, L"Ctrl+Alt+Shift+F24"},
        {0x010069, L"NumPad9"},      {0x1100DC, L"Alt+\\"},
        {0x090007, L"Ctrl+Unknown"}, {0x0D0000, L""},
        {0x080161, L"Ctrl+a"},       {0x2B, L"+"}};
    for (const auto& [shortcut, text] : cases)
        EXPECT_EQ(HotkeyText(shortcut), text);
}

TEST(LongNum, ChangesBases) {
    using LangService::CLongNum;
    EXPECT_EQ(CLongNum(16, L"00FF").ToText(36), L"73");
    EXPECT_EQ(CLongNum(0xFFFFFFFF).ToText(36), L"1Z141Z3");
    EXPECT_EQ(CLongNum(16, L"100000000000000000").Convert(256).ToText(10), L"295147905179352825856");
    EXPECT_EQ(CLongNum(10, L"000").ToText(10), L"");
    unsigned remainder = 0;
    EXPECT_EQ(CLongNum(10, L"1000").Divide(7, &remainder).ToText(10), L"142");
    EXPECT_EQ(remainder, 6u);
    EXPECT_THROW(CLongNum(16, L"ff"), CLongNum::ErrInvalidTChar);
    EXPECT_THROW(CLongNum(8, L"19"), CLongNum::ErrInvalidTChar);
    EXPECT_THROW(CLongNum(1).ToText(37), CLongNum::ErrInvalidBase);
    EXPECT_THROW(CLongNum(1).Convert(257), CLongNum::ErrInvalidBase);
    EXPECT_THROW(CLongNum(1).Divide(0), CLongNum::ErrDivideByZero);
}
