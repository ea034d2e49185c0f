#include "core/system/HtmlClipboard.h"

#include "platform/windows/Clipboard.h"
#include "testing/VirtualDisplay.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

/// Empty when the clipboard lacks the format.
template <class Character>
std::basic_string<Character> Pasted(UINT format) {
    OpenClipboard(nullptr);
    std::basic_string<Character> text;
    if (const HANDLE block = GetClipboardData(format)) {
        text = static_cast<const Character*>(GlobalLock(block));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text;
}

TEST(HtmlClipboard, OffsetsCountBytes) {
    EXPECT_EQ(
        MakeClipboardHtml(L"Город"),
        "Version:0.9\r\nStartHTML:00000097\r\nEndHTML:00000182\r\nStartFragment:00000134\r\nEndFragment:00000146\r\n"
        "<html><body>\r\n<!--StartFragment -->\r\nГород\r\n<!--EndFragment-->\r\n</body>\r\n</html>");
}

TEST(HtmlClipboard, SetsWhatItCanAndTellsOfTheRest) {
    const UINT html = RegisterClipboardFormatW(L"HTML Format");
    EXPECT_TRUE(CopyHtmlToClipboard(L"<b>Дом</b>", L""));
    EXPECT_EQ(Pasted<char>(html), MakeClipboardHtml(L"<b>Дом</b>"));
    EXPECT_EQ(Pasted<char16_t>(CF_UNICODETEXT), u"");

    EXPECT_FALSE(CopyHtmlToClipboard(L"half a pair \xD83D", L"Дом"));
    EXPECT_EQ(Pasted<char>(html), "");
    EXPECT_EQ(Pasted<char16_t>(CF_UNICODETEXT), u"Дом");

    OpenClipboard(nullptr);
    std::jthread([] { EXPECT_FALSE(CopyHtmlToClipboard(L"", L"busy")); }).join();
    CloseClipboard();
}

TEST(HtmlClipboard, AnotherProgramCanPasteTheFragment) {
    const auto display = Testing::VirtualDisplay::Enter();
    if (!display)
        return;
    ASSERT_TRUE(CopyHtmlToClipboard(L"<b>Дом</b>", L"Дом"));
    EXPECT_TRUE(
        Testing::Eventually([&] { return display->Run("xclip -o -selection clipboard 2>/dev/null") == "Дом"; }));
    EXPECT_THAT(display->Run("xclip -o -selection clipboard -t text/html"),
                testing::AllOf(testing::HasSubstr("<b>Дом</b>"), testing::Not(testing::HasSubstr("Version:"))));
}

} // namespace
