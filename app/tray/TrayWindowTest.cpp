#include "app/tray/TrayWindow.h"

#include "platform/windows/TestDrive.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/queue/DisplayEvents.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class TrayWindowTest : public testing::Test {
protected:
    TrayWindowTest() {
        tray.Create();
        tray.SetIcon(nullptr, 128);
        tray.ShowIcon();
    }

    TrayWindow::Action Note(const std::string& event) {
        return [this, event] { events.push_back(event); };
    }

    void ClickIcon(std::initializer_list<UINT> clicks) {
        for (const UINT click : clicks)
            Platform::ReportTrayClick({tray.Handle(), 0}, click, {});
        drive.Settle();
    }

    void ShowBalloon(const std::string& name) {
        tray.ShowBalloon(
            {L"Доступны обновления",
             L"Вышли новые выпуски справочников: Ольховец, Заречье и Белогорск. Нажмите, чтобы установить.",
             Note(name + " clicked"), Note(name + " timed out"), 10'000});
        drive.Settle();
    }

    /// A point of the balloon, which stands in the screen's lower right corner.
    static constexpr POINT kInBalloon{1800, 1050};
    static bool IsBalloonShown() { return WindowFromPoint(kInBalloon); }

    TestDrive drive;
    std::vector<std::string> events;
    TrayWindow tray{L"Vesk", Note("menu"), Note("double click"), Note("close")};
};

TEST_F(TrayWindowTest, ASingleClickOpensTheMenuOnlyWhenNoSecondFollows) {
    ClickIcon({WM_LBUTTONDOWN, WM_LBUTTONDOWN, WM_LBUTTONDBLCLK});
    drive.Advance(5000);
    ClickIcon({WM_LBUTTONDOWN});
    drive.Advance(2 * GetDoubleClickTime() - 1);
    EXPECT_THAT(events, ElementsAre("double click"));

    drive.Advance(5000);
    ClickIcon({WM_CONTEXTMENU});
    drive.CloseWindow(tray.Handle());
    EXPECT_THAT(events, ElementsAre("double click", "menu", "menu", "close"));
}

TEST_F(TrayWindowTest, BalloonsComeOneAfterTheOtherWhileTheIconIsShown) {
    for (const char* name : {"first", "second", "third", "fourth"})
        ShowBalloon(name);
    drive.Click(kInBalloon);
    drive.Advance(10'000);

    tray.HideIcon();
    drive.Advance(20'000);
    EXPECT_FALSE(IsBalloonShown());
    tray.ShowIcon();
    EXPECT_TRUE(IsBalloonShown());

    drive.Advance(10'000);
    EXPECT_FALSE(IsBalloonShown());
    EXPECT_THAT(events, ElementsAre("first clicked", "second timed out", "fourth timed out"));
}

TEST_F(TrayWindowTest, ABalloonIsMissedOnlyWhenItRunsOutWhereNoIconStands) {
    const auto show = [&] {
        tray.ShowBalloon({L"Доступны обновления", L"Ольховец", {}, Note("told"), 10'000, Note("missed")});
        drive.Settle();
    };
    show();
    drive.Advance(10'000);
    Platform::ReportTrayDocking({tray.Handle(), 0}, true);
    show();
    drive.Advance(10'000);
    EXPECT_THAT(events, ElementsAre("missed", "told"));
}

TEST_F(TrayWindowTest, BalloonsWaitForAUserWhoIsAwayAndDontRepeatThemselves) {
    Platform::TheDisplay().SetTellsIdleTime(true);
    drive.MoveMouse({1, 1});
    ShowBalloon("first");
    drive.Advance(60'000);
    for (const char* name : {"second", "third"})
        ShowBalloon(name);
    drive.Advance(3'600'000);
    EXPECT_FALSE(IsBalloonShown());

    drive.MoveMouse({1, 1});
    drive.Advance(20'000);
    EXPECT_TRUE(IsBalloonShown());
    drive.Advance(10'000);
    EXPECT_FALSE(IsBalloonShown());
    EXPECT_THAT(events, ElementsAre("first timed out", "third timed out"));
    Platform::TheDisplay().SetTellsIdleTime(false);
}

} // namespace
