#include "map/ui/testing/MapWindowFixture.h"
#include "map/view/ILrdNotification.h"
#include "map/view/tools/JQToolMeaser.h"
#include "platform/windows/Dialogs.h"
#include "ui/frame/ribbon/ISearchingGroup.h"

namespace {

constexpr int kNodesBox = 1069;
constexpr int kSearchLink = 1072;

struct MeasureDialog : MapWindowFixture {
    HWND Open(int tool) {
        View().SetCurrentTool(tool);
        Idle();
        return FindWindowW(WC_DIALOG, nullptr);
    }
};

} // namespace

TEST_F(MeasureDialog, TheLinkShowsTheMainSearchAndTintsItsGroupForAMoment) {
    const auto* group = Ribbon().TabByTag(VeskMainRibbonBar::kSearchTabTag)->GroupByTag(ISearchingGroup::kMainGroupTag);
    Ribbon().SelectTab(Ribbon().AddTab(L"Другая", L"Other", L"9000"));
    const HWND link = GetDlgItem(Open(jqMap::kToolCircle), kSearchLink);
    EXPECT_FALSE(IsWindowVisible(link));

    View().GetNotificationSink()->OnMeasurementChanged(50'000, 0, 0.01);
    Idle();
    drive.Click({RectOf(link).left + 20, RectOf(link).top + 6});
    EXPECT_EQ(Ribbon().GetCurrentTab(), Ribbon().TabByTag(VeskMainRibbonBar::kSearchTabTag));
    EXPECT_EQ(Ribbon().GetHighlightedGroup(), group);

    drive.Advance(1201);
    EXPECT_EQ(Ribbon().GetHighlightedGroup(), nullptr);
}

TEST_F(MeasureDialog, TheBoxSwitchesTheLabelsOfTheNodes) {
    drive.Click(jqMap::CentreOf(RectOf(GetDlgItem(Open(jqMap::kToolMeasure), kNodesBox))));
    EXPECT_FALSE(
        dynamic_cast<jqMap::JQToolMeaser*>(View().GetTool(jqMap::kToolMeasure))->GetGraphic().GetShowAllLabels());
}

TEST_F(MeasureDialog, KeepsItsDistanceFromTheMapWithinTheScreenAndHidesWithTheFrame) {
    const HWND dialog = Open(jqMap::kToolMeasure);
    EXPECT_GT(RectOf(dialog).top, RectOf(Map().Handle()).top + Map().GetToolPanelRect().bottom);
    EXPECT_NE(GetActiveWindow(), dialog);

    SetWindowPos(dialog, nullptr, 700, 400, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    MoveWindow(Frame().Handle(), 50, 20, 1024, 768, TRUE);
    Open(jqMap::kToolCircle);
    EXPECT_EQ((POINT{RectOf(dialog).left, RectOf(dialog).top}), (POINT{750, 420}));

    MoveWindow(Frame().Handle(), 890, 20, 1024, 768, TRUE);
    Map().RepositionMeasureDialog();
    EXPECT_EQ(RectOf(dialog).right, 1920);

    ShowWindow(Frame().Handle(), SW_HIDE);
    EXPECT_FALSE(IsWindowVisible(dialog));
    ShowWindow(Frame().Handle(), SW_SHOW);
    EXPECT_TRUE(IsWindowVisible(dialog));
}
