#include "ui/html/view/HTMLMessageWindow.h"

#include "platform/windows/TestDrive.h"
#include "ui/html/view/ElementHTMLite.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT kHoldTimer = 3;

/// While the button is held, each tick of the hold timer asks for the next one: here it is only counted.
class CountingElement : public ElementHTMLite {
public:
    CountingElement() {
        HandleMouseMessage({0, 0, 10, 10}, WM_LBUTTONDOWN, 0, 0);
        ticks = 0;
    }

    int ticks = 0;

private:
    void OnSetTimer(UINT, UINT) override { ++ticks; }
};

TEST(HTMLMessageWindow, TimersFireOnceAndAtMost256Wait) {
    TestDrive drive;
    CountingElement element;
    HTMLMessageWindow* window = HTMLMessageWindow::Acquire();
    for (int count = 0; count < 300; ++count)
        window->SetTimer(&element, kHoldTimer, 15);
    window->SetTimer(&element, kHoldTimer, 14);
    window->SetTimer(&element, kHoldTimer, 1);
    drive.Settle();
    EXPECT_EQ(element.ticks, 2);
    drive.Advance(100);
    EXPECT_EQ(element.ticks, 2 + 256);

    window->SetTimer(&element, kHoldTimer, 1);
    window->SetTimer(&element, kHoldTimer, 20);
    window->Release(&element);
    drive.Advance(100);
    EXPECT_EQ(element.ticks, 2 + 256);
}

} // namespace
