#include "feedback/editors/CriteriaCtrl.h"

#include "core/drawing/WindowPainting.h"
#include "platform/Rect.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/ToolTips.h"

#include <gtest/gtest.h>

TEST(CriteriaCtrl, TellsTheWholeTextUnderThePointer) {
    TestDrive drive;
    WindowObject window;
    window.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 300, 100}});
    const HWND control = CreateWindowExW(0, WC_STATIC, L"Вы искали: рубрика…", WS_CHILD | WS_VISIBLE, 20, 20, 200, 16,
                                         window.Handle(), nullptr, nullptr, nullptr);
    Feedback::CriteriaCtrl criteria;
    EXPECT_TRUE(criteria.SubclassWindow(control));
    EXPECT_FALSE(criteria.SubclassWindow(control));

    const auto showsTip = [&] {
        drive.MoveMouse({5, 5});
        drive.MoveMouse({30, 25});
        drive.Advance(1000);
        return IsWindowVisible(FindWindowW(TOOLTIPS_CLASS, nullptr)) != FALSE;
    };
    EXPECT_FALSE(showsTip());
    criteria.SetTooltipText(L"рубрика \"Аптеки\" рядом с домом");
    EXPECT_TRUE(showsTip());
    EXPECT_LE(Width(WindowRectOf(FindWindowW(TOOLTIPS_CLASS, nullptr))), 150) << "half of the dialog";
    if (const char* folder = std::getenv("VESK_PICTURES"))
        CaptureWindow(window.Handle()).SavePng(std::string(folder) + "/criteria.png");
}
