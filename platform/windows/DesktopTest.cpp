#include "platform/windows/Desktop.h"
#include "platform/windows/Menus.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/testing/NotingWindow.h"

#include <gtest/gtest.h>

namespace {

/// Beside the main monitor, which has a panel at its right, lies a smaller one.
class TwoMonitors : public testing::Test {
protected:
    static constexpr RECT kLeft{0, 0, 1850, 1080}, kRight{1920, 200, 3200, 968};

    TwoMonitors() {
        Platform::TheDisplay().SetMonitors({{{0, 0, 1920, 1080}, kLeft}, {{1920, 200, 3200, 968}, kRight}});
        thread.Run([&] { window.Show({2000, 300, 2800, 900}); });
    }
    ~TwoMonitors() override { Platform::TheDisplay().SetMonitors(m_before); }

    static RECT RectOf(const wchar_t* className) {
        RECT rect{};
        GetWindowRect(FindWindowW(className, nullptr), &rect);
        return rect;
    }

    TestDrive drive;
    Testing::NotingWindow window;
    WindowThread thread;

private:
    const std::vector<Platform::Monitor> m_before = Platform::TheDisplay().Monitors();
};

TEST_F(TwoMonitors, APlaceBelongsToTheOneThatHasOrIsNearestToItsUpperEdge) {
    const std::pair<RECT, RECT> cases[] = {
        {{100, 100, 300, 2000}, kLeft},     {{1900, 500, 1900, 500}, kLeft}, // on the panel, nearer to the other's area
        {{1800, 500, 2100, 600}, kRight},   {{1700, 500, 2000, 600}, kLeft},  {{2500, 1000, 2600, 1050}, kRight},
        {{9000, 9000, 9100, 9100}, kRight}, {{-500, -500, -400, -400}, kLeft}};
    for (const auto& [place, area] : cases)
        EXPECT_EQ(WorkAreaOf(place), area) << place.left;
}

TEST_F(TwoMonitors, AMenuStaysOnItsOwn) {
    const HMENU menu = CreatePopupMenu();
    for (int item = 1; item <= 10; ++item)
        AppendMenuW(menu, MF_STRING, item, L"item");
    for (const auto& [point, area] :
         {std::pair{POINT{2100, 960}, kRight}, {{1925, 960}, kRight}, {{1910, 1070}, kLeft}}) {
        thread.Start([&] { TrackPopupMenu(menu, TPM_RETURNCMD, point.x, point.y, 0, window.Handle(), nullptr); });
        const RECT rect = RectOf(WC_MENU);
        EXPECT_FALSE(IsRectEmpty(&rect));
        EXPECT_EQ(MoveInto(area, rect), rect) << point.x;
        drive.TapKey(VK_ESCAPE);
    }
    DestroyMenu(menu);
}

TEST_F(TwoMonitors, WhatHasNoOwnerOpensWhereTheProgramIs) {
    // The user works in the window, though one that it owns lies elsewhere and above.
    Testing::NotingWindow tool;
    thread.Run([&] {
        tool.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 200, 200}, .parent = window.Handle()});
    });
    thread.Start([] { MessageBoxW(nullptr, L"Текст", L"Vesk", MB_OK); });
    const RECT box = RectOf(WC_DIALOG);
    EXPECT_NEAR((box.left + box.right) / 2, (kRight.left + kRight.right) / 2, 1);
    EXPECT_NEAR((box.top + box.bottom) / 2, (kRight.top + kRight.bottom) / 2, 1);
    drive.TapKey(VK_RETURN);
    thread.Run([&] { tool.Destroy(); });
}

TEST_F(TwoMonitors, AWindowFillsItsOwn) {
    thread.Run([&] { ShowWindow(window.Handle(), SW_SHOWMAXIMIZED); });
    RECT rect{};
    GetWindowRect(window.Handle(), &rect);
    EXPECT_EQ(rect, kRight);
}

} // namespace
