#include "platform/windows/Clipboard.h"

#include "testing/VirtualDisplay.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

template <class Unit>
HGLOBAL MakeBlock(const Unit* text) {
    const std::size_t size = (std::char_traits<Unit>::length(text) + 1) * sizeof(Unit);
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, size);
    std::memcpy(GlobalLock(block), text, size);
    GlobalUnlock(block);
    return block;
}

std::u16string PastedText() {
    OpenClipboard(nullptr);
    const auto* units = static_cast<const char16_t*>(GlobalLock(GetClipboardData(CF_UNICODETEXT)));
    std::u16string text = units ? units : u"";
    CloseClipboard();
    return text;
}

TEST(Clipboard, BelongsToTheThreadThatOpenedIt) {
    const HGLOBAL block = MakeBlock(u"Текст");
    EXPECT_EQ(SetClipboardData(CF_UNICODETEXT, block), nullptr);
    ASSERT_TRUE(OpenClipboard(nullptr));
    std::jthread([] { EXPECT_FALSE(OpenClipboard(nullptr)); }).join();
    EXPECT_EQ(SetClipboardData(CF_UNICODETEXT, block), block);
    EXPECT_TRUE(CloseClipboard());
    EXPECT_EQ(PastedText(), u"Текст");

    OpenClipboard(nullptr);
    EmptyClipboard();
    CloseClipboard();
    EXPECT_EQ(PastedText(), u"");
    EXPECT_EQ(GlobalSize(block), 0u);
}

TEST(Clipboard, IsSharedWithOtherPrograms) {
    const auto display = Testing::VirtualDisplay::Enter();
    if (!display)
        return;
    OpenClipboard(nullptr);
    EmptyClipboard();
    SetClipboardData(RegisterClipboardFormatW(L"HTML Format"),
                     MakeBlock("Version:0.9\r\nStartHTML:00000051\r\nEndHTML:00000064\r\n<b>Дом</b>rest"));
    SetClipboardData(CF_UNICODETEXT, MakeBlock(u"Дом 🏠"));
    CloseClipboard();
    EXPECT_TRUE(Testing::Eventually([&] { return display->Run("xclip -o -selection clipboard") == "Дом 🏠"; }));
    EXPECT_THAT(display->Run("xclip -o -selection clipboard -t text/html"), testing::EndsWith("utf-8\"><b>Дом</b>"));

    display->Run("printf Улица | xclip -selection clipboard >/dev/null 2>&1");
    EXPECT_TRUE(Testing::Eventually([] { return PastedText() == u"Улица"; }));
}

} // namespace
