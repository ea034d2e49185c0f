#include "app/view/BaseViewThreadContext.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Conversion.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"
#include "testing/VirtualDisplay.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/search/VeskMainSearchRibbonGroup.h"
#include "ui/search/fields/RibbonSearchControl.h"

#include <gtest/gtest.h>

namespace {

using Testing::Eventually;

constexpr UINT kWhatId = 32830;

/// The sample town's frame under a window manager, with the keyboard in the what field.
class SearchFieldOnADisplay : public testing::Test {
protected:
    ~SearchFieldOnADisplay() override {
        thread.Run([&] { context.reset(); });
    }

    /// False in the process that has only started the real test.
    bool Start() {
        display = Testing::VirtualDisplay::Enter();
        if (!display)
            return false;

        display->StartWindowManager();
        thread.Run([&] {
            context = std::make_unique<BaseViewThreadContext>(AnsiToWide(Testing::SampleTownPath().string()));
            context->OpenView();
            context->GetFrame()->ActivateFrame();
            field = &dynamic_cast<RibbonSearchControl&>(*context->GetMainSearchGroup()->FindControl(kWhatId));
        });
        EXPECT_TRUE(
            Eventually([&] { return display->Run("xdotool getactivewindow getwindowname 2>&1").ends_with("Velm\n"); }));
        thread.Run([&] { field->SetFocused(true); });
        return true;
    }

    bool Soon(const std::function<bool()>& condition) {
        return Eventually([&] {
            bool holds = false;
            thread.Run([&] { holds = condition(); });
            return holds;
        });
    }

    VeskPopupCtrl& Popup() const { return field->GetPopupCtrl(); }

    /// The list is open on the screen, and its first row stands for that text.
    bool Offers(const std::wstring& text) {
        return Soon([&] { return Popup().IsPopupVisible() && Popup().GetItem(0)->GetText() == text; }) &&
               Eventually([&] { return display->PixelAt(EndOfFirstRow().x, EndOfFirstRow().y) == 0xF9E5B6; });
    }

    POINT EndOfFirstRow() const {
        const RECT list = WindowRectOf(Popup().GetWindows().list);
        return {list.right - 8, list.top + 4};
    }

    std::unique_ptr<Testing::VirtualDisplay> display;
    std::unique_ptr<BaseViewThreadContext> context;
    RibbonSearchControl* field = nullptr;
    WindowThread thread;
};

TEST_F(SearchFieldOnADisplay, NoLetterIsLostWhileTheListIsOpenAndARowTakesAClick) {
    if (!Start())
        return;
    display->Run("xdotool type qz");
    ASSERT_TRUE(Offers(L"qz"));

    // Quickly, and then so slowly that the list is shown anew between the keys.
    display->Run("xdotool type --delay 2 abcdefghijklmnop; xdotool type --delay 620 rst");
    ASSERT_TRUE(Offers(L"qzabcdefghijklmnoprst"));

    const POINT row = EndOfFirstRow();
    display->Run("xdotool mousemove " + std::to_string(row.x) + " " + std::to_string(row.y) + " click 1");
    EXPECT_TRUE(Soon([&] { return !Popup().IsPopupVisible() && Popup().GetSelectedIndex() == 0; }));
    thread.Run([&] {
        EXPECT_EQ(Popup().GetText(), L"qzabcdefghijklmnoprst");
        EXPECT_FALSE(field->GetBehavior()->IsAutoCompleted()) << "the field lost the focus instead of taking the click";
    });
}

/// As a desktop does for its shortcuts, such as the one that switches the layout.
constexpr const char* kGrabKeyboard = "python3 -c \"import ctypes as c; x = c.CDLL('libX11.so.6');"
                                      "x.XOpenDisplay.restype = c.c_void_p; d = c.c_void_p(x.XOpenDisplay(None));"
                                      "x.XGrabKeyboard(d, c.c_ulong(x.XDefaultRootWindow(d)), 0, 1, 1, c.c_ulong(0));"
                                      "__import__('time').sleep(0.2); x.XCloseDisplay(d)\"";

TEST_F(SearchFieldOnADisplay, AShortcutOfTheDesktopDoesNotEndTheTyping) {
    if (!Start())
        return;
    display->Run("xdotool type qz");
    ASSERT_TRUE(Offers(L"qz"));

    display->Run(kGrabKeyboard);
    display->Run("xdotool type w");
    ASSERT_TRUE(Soon([&] { return Popup().GetText().ends_with(L"w"); }));
    thread.Run([&] { EXPECT_EQ(Popup().GetText(), L"qzw"); });
}

TEST_F(SearchFieldOnADisplay, AnotherProgramClosesTheListAndTheTypingGoesOnAfterwards) {
    if (!Start())
        return;
    display->Run("xdotool type qz");
    ASSERT_TRUE(Offers(L"qz"));

    display->Run("xev >/dev/null 2>&1 & xdotool search --sync --onlyvisible --name 'Event Tester' windowactivate");
    ASSERT_TRUE(Soon([&] { return !Popup().IsPopupVisible(); }));

    // Alt+Tab moves the focus while the window manager has the keyboard.
    display->RunUntilDone("xdotool search --onlyvisible --name Velm windowactivate --sync");
    ASSERT_TRUE(Soon([&] { return Popup().IsEditFocused(); }));
    display->Run("xdotool type zq");
    ASSERT_TRUE(Offers(L"qzzq"));
    display->Run("xdotool key alt+Tab");
    EXPECT_TRUE(Soon([&] { return !Popup().IsPopupVisible(); }));
}

} // namespace
