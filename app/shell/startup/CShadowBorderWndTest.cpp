#include "app/shell/startup/CShadowBorderWnd.h"

#include "core/drawing/WinImage.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>

namespace {

TEST(CShadowBorderWndTest, FollowsItsTargetInThePicturesSize) {
    TestDrive drive;
    WindowObject target;
    target.Create({.style = WS_POPUP, .rect = {10, 10, 110, 110}});
    std::optional<CShadowBorderWnd> border(std::in_place, target.Handle(), fipWinImage(FIT_BITMAP, 40, 30, 32));
    const auto overlay = [] { return FindWindowW(CShadowBorderWnd::kClassName, nullptr); };
    const auto shownAfter = [&](int command) {
        ShowWindow(target.Handle(), command);
        drive.Settle();
        RECT rect{};
        if (IsWindowVisible(overlay()))
            GetWindowRect(overlay(), &rect);
        return rect;
    };

    EXPECT_FALSE(IsWindowVisible(overlay()));
    EXPECT_EQ(shownAfter(SW_SHOW), (RECT{10, 10, 50, 40}));
    EXPECT_EQ(WindowFromPoint({20, 20}), target.Handle());
    EXPECT_EQ(shownAfter(SW_MINIMIZE), RECT{});
    MoveWindow(target.Handle(), 200, 100, 300, 300, TRUE);
    EXPECT_EQ(shownAfter(SW_RESTORE), (RECT{200, 100, 240, 130}));
    EXPECT_EQ(shownAfter(SW_HIDE), RECT{});

    border.reset();
    EXPECT_FALSE(overlay());
    border.emplace(target.Handle(), fipWinImage(FIT_BITMAP, 40, 30, 32));
    target.Destroy();
    EXPECT_FALSE(overlay());
}

} // namespace
