#include "platform/windows/Clipboard.h"

#include "platform/windows/ClipboardText.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/testing/NotingWindow.h"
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

TEST(Clipboard, ASilentOwnerHoldsUpNoWindow) {
    const auto display = Testing::VirtualDisplay::Enter();
    if (!display)
        return;
    EXPECT_FALSE(IsClipboardFormatAvailable(CF_UNICODETEXT));
    const std::string owner =
        display->Run("printf Улица | xclip -quiet -selection clipboard >/dev/null 2>&1 & echo $!");
    ASSERT_TRUE(Testing::Eventually([] { return PastedText() == u"Улица"; }));
    display->Run("kill -STOP " + owner);
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_UNICODETEXT));

    constexpr UINT kPaste = WM_USER + 1, kOther = WM_USER + 2;
    std::atomic<bool> isOver = false, livedMeanwhile = false;
    std::wstring pasted;
    Testing::NotingWindow window;
    window.On(kPaste, [&] {
        pasted = ReadClipboardText(window.Handle());
        isOver = true;
    });
    window.On(kOther, [&] { livedMeanwhile = !isOver; });
    WindowThread thread;
    thread.Run([&] { window.Show({0, 0, 100, 100}); });
    PostMessageW(window.Handle(), kPaste, 0, 0);
    PostMessageW(window.Handle(), kOther, 0, 0);
    EXPECT_TRUE(Testing::Eventually([&] { return isOver.load(); }));
    EXPECT_TRUE(livedMeanwhile);
    EXPECT_EQ(pasted, L"");

    display->Run("kill -CONT " + owner);
    EXPECT_TRUE(Testing::Eventually([] { return PastedText() == u"Улица"; }));
    thread.Run([&] { window.Destroy(); });
}

} // namespace
