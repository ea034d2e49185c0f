#include "app/view/busy/BusyIndicator.h"

#include "app/view/busy/ScopedBusyIndicator.h"
#include "app/view/busy/SplashScreen.h"
#include "platform/windows/TestDrive.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr DWORD kGraceTime = 100;
constexpr DWORD kFramePeriod = 67;

struct BusyIndicatorTest : testing::Test {
    /// Null when it does not show.
    HWND Shown(DWORD after = 0) {
        drive.Advance(after);
        const HWND window = FindWindowW(SplashScreen::kClassName, nullptr);
        return IsWindowVisible(window) ? window : nullptr;
    }

    TestDrive drive;
    BusyIndicator indicator;
};

TEST_F(BusyIndicatorTest, TheOutermostGuardPlacesItAndShortWorkShowsNothing) {
    std::optional<ScopedBusyIndicator> outer(std::in_place, indicator, POINT{10, 10});
    EXPECT_FALSE(Shown(kGraceTime - 1));
    outer.reset();
    EXPECT_FALSE(Shown(kGraceTime));

    outer.emplace(indicator, POINT{500, 300});
    {
        const ScopedBusyIndicator inner(indicator, {900, 900});
        EXPECT_EQ(GetWindowCentre(Shown(kGraceTime)), (POINT{500, 300}));
    }
    EXPECT_TRUE(Shown());
    outer.reset();
    EXPECT_FALSE(Shown());
}

TEST_F(BusyIndicatorTest, APauseHidesItWhicheverBeganFirst) {
    std::optional<ScopedBusyIndicatorPause> pause(std::in_place, indicator);
    const ScopedBusyIndicator busy(indicator, {500, 300});
    EXPECT_FALSE(Shown(kGraceTime + kFramePeriod));
    pause.reset();
    EXPECT_TRUE(Shown());

    pause.emplace(indicator);
    { const ScopedBusyIndicatorPause inner(indicator); }
    EXPECT_FALSE(Shown(kFramePeriod));
    pause.reset();
    EXPECT_TRUE(Shown());
}

TEST_F(BusyIndicatorTest, ItTurnsWhileTheUiThreadSleepsAndTakesNeitherMouseNorFocus) {
    WindowObject frame;
    frame.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 600, 400}});
    SetForegroundWindow(frame.Handle());
    const ScopedBusyIndicator busy(indicator, GetWindowCentre(frame.Handle()));
    const HWND window = Shown(kGraceTime + kFramePeriod / 2);

    std::vector<decltype(ScreenPicture::pixels)> pictures;
    for (int tick = 0; tick <= 20; ++tick, Sleep(kFramePeriod))
        pictures.push_back(CaptureWindow(window).pixels);
    EXPECT_EQ(std::set(pictures.begin(), pictures.end()).size(), 20u);
    EXPECT_TRUE(pictures.front() == pictures.back());

    EXPECT_EQ(GetForegroundWindow(), frame.Handle());
    EXPECT_EQ(WindowFromPoint(GetWindowCentre(window)), frame.Handle());
}

} // namespace
