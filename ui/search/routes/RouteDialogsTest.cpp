#include "core/system/PostponedExec.h"
#include "map/ui/RouteSearchState.h"
#include "platform/windows/DateTimePicker.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Swipe.h"
#include "ui/frame/testing/FrameFixture.h"
#include "ui/search/routes/RouteCustomizeSearchDlg.h"

namespace {

// Of the first row
constexpr int kRemove = 1102;
constexpr int kUp = 1106;
constexpr int kDown = 1110;
constexpr int kField = 1140;

constexpr int kVehicle = 1086;
constexpr int kReverse = 1088;
constexpr int kScrollBar = 1094;
constexpr int kAddStop = 1114;
constexpr int kClear = 1132;

constexpr int kNow = 1126;
constexpr int kAtMoment = 1125;
constexpr int kTime = 1101;
constexpr int kQuickest = 1084;
constexpr int kShortest = 1070;

struct RouteDialogs : FrameFixture {
    RouteSearchState& State() const { return context->GetRouteSearchState(); }
    RouteStopList& List() const { return State().GetStopList(); }

    /// With a car route whose points are named by these letters.
    void OpenWith(std::wstring_view names) {
        State().SelectTransportType(1);
        for (int index = 0; index < std::ssize(names); ++index) {
            if (index >= List().GetCount())
                List().AppendStop({});
            const std::wstring name(1, names[index]);
            List().SetStopPoint(index, {510813 + index, 525412}, name, name);
        }

        State().ShowSettingsDialog();
        dialog = FindWindowW(WC_DIALOG, L"Как проехать?");
        Idle();
    }

    HWND Item(int id) const { return GetDlgItem(dialog, id); }
    HWND Edit(int row) const { return GetWindow(Item(kField + row), GW_CHILD); }

    /// The texts of the rows in sight, with "_" for an empty one.
    std::wstring Rows() const {
        std::wstring rows;
        for (int row = 0; row < 4 && IsWindowVisible(Item(kField + row)); ++row)
            rows += GetWindowTextW(Edit(row)).empty() ? L"_" : GetWindowTextW(Edit(row));
        return rows;
    }

    void Press(int id) {
        SendMessageW(dialog, WM_COMMAND, id, 0);
        Idle();
    }

    void TurnWheelOver(int id, int delta) {
        const RECT rect = RectOf(Item(id));
        SendMessageW(Item(id), WM_MOUSEWHEEL, MAKEWPARAM(0, delta), MAKELPARAM(rect.left + 2, rect.top + 2));
    }

    void Tab() {
        MSG message{};
        message.hwnd = GetFocus();
        message.message = WM_KEYDOWN;
        message.wParam = VK_TAB;
        context->GetMessageLoopImitation().PreTranslateMessage(&message);
        Idle();
    }

    /// The steps run inside the dialog's loop, which the button then ends.
    void RunOptions(int button, std::function<void()> steps) {
        context->GetPostponedExec()->Post([&] {
            dialog = FindWindowW(WC_DIALOG, L"Параметры поиска проезда");
            steps();
            SendMessageW(dialog, WM_COMMAND, button, 0);
        });
        RouteCustomizeSearchDlg(List(), Frame().Handle()).DoModal();
    }

    void Check(int id) const { SendMessageW(Item(id), BM_CLICK, 0, 0); }

    HWND dialog = nullptr;
};

} // namespace

TEST_F(RouteDialogs, ANewRouteHasTwoRowsAndNothingToDo) {
    OpenWith(L"");

    EXPECT_EQ(Rows(), L"__");
    EXPECT_FALSE(IsWindowVisible(Item(kUp)) || IsWindowVisible(Item(kDown + 1)));
    EXPECT_EQ(RectOf(Item(kDown)).left, RectOf(Item(kUp + 1)).left);
    for (const int id : {IDOK, kReverse, kClear, kScrollBar})
        EXPECT_FALSE(IsWindowEnabled(Item(id))) << id;

    Press(IDCANCEL);
    EXPECT_TRUE(IsWindow(dialog));
    EXPECT_FALSE(IsWindowVisible(dialog));
}

TEST_F(RouteDialogs, TheRowsFollowEveryEdit) {
    OpenWith(L"abcde");
    const std::pair<int, const wchar_t*> steps[] = {
        {kAddStop, L"cde_"}, {kUp + 3, L"bcd_"}, {kDown + 3, L"cde_"},  {kRemove, L"bde_"},
        {kReverse, L"edba"}, {kDown, L"deba"},   {kRemove + 3, L"deb"}, {kClear, L"__"},
    };
    for (const auto& [button, rows] : steps) {
        Press(button);
        EXPECT_EQ(Rows(), rows) << button;
    }
}

TEST_F(RouteDialogs, PublicTransportShowsOnlyTheEnds) {
    OpenWith(L"abcde");
    const int height = Height(RectOf(dialog));

    State().SelectTransportType(0);
    Idle();
    EXPECT_EQ(Rows(), L"ae");
    EXPECT_EQ(GetWindowTextW(Item(kVehicle)), L"Городской транспорт");
    EXPECT_LT(Height(RectOf(dialog)), height);
    EXPECT_FALSE(IsWindowEnabled(Item(kAddStop)) || IsWindowEnabled(Item(kScrollBar)));

    Press(kDown);
    EXPECT_EQ(Rows(), L"ea");
    Press(kRemove + 1);
    EXPECT_EQ(Rows(), L"e_");
    EXPECT_EQ(List().GetCount(), 5);
}

TEST_F(RouteDialogs, ScrollsByWheelAndBar) {
    OpenWith(L"abcdefg");

    TurnWheelOver(kField, -60);
    EXPECT_EQ(Rows(), L"abcd");
    TurnWheelOver(kField, -240);
    EXPECT_EQ(Rows(), L"cdef");
    TurnWheelOver(IDOK, 240);
    EXPECT_EQ(Rows(), L"bcde");

    SendMessageW(dialog, WM_VSCROLL, SB_PAGEDOWN, 0);
    EXPECT_EQ(GetScrollPos(Item(kScrollBar), SB_CTL), 2);

    const int most = Height(RectOf(Item(kField))) * 3 / 4;
    for (const wchar_t* rows : {L"cdef", L"bcde"}) {
        EXPECT_TRUE(SendMessageW(Item(kField), WM_SWIPE, MAKEWPARAM(0, most), 0));
        EXPECT_EQ(Rows(), rows);
    }
}

TEST_F(RouteDialogs, TabVisitsHiddenPointsAndKeepsWhatWasTyped) {
    OpenWith(L"abcde");

    SetFocus(Edit(3));
    drive.TypeText(L"Брусничный проезд 7");
    Tab();
    drive.Advance(1000);
    EXPECT_EQ(GetFocus(), Edit(3));
    EXPECT_THAT(List().GetStopTitle(3), testing::HasSubstr(L"Брусничный"));

    Tab();
    EXPECT_EQ(GetFocus(), Item(IDOK));
    EXPECT_EQ(List().GetStopTitle(4), L"e");

    drive.PressKey(VK_SHIFT);
    for (int times = 0; times < 5; ++times)
        Tab();
    drive.ReleaseKey(VK_SHIFT);
    EXPECT_EQ(GetFocus(), Edit(0));
    EXPECT_EQ(GetWindowTextW(Edit(0)), L"a");
}

TEST_F(RouteDialogs, OnlyOkStoresTheOptions) {
    constexpr double kSecond = 1.0 / 86400;
    constexpr double kHalfPastSix = 40000 + 23400 * kSecond;
    State().SelectTransportType(1);
    List().SetRoadStateTime(kHalfPastSix + 20 * kSecond);

    RunOptions(IDOK, [&] {
        EXPECT_TRUE(IsDlgButtonChecked(dialog, kAtMoment) && IsWindowEnabled(Item(kTime)));
        Check(kShortest);
    });
    EXPECT_NEAR(List().GetRoadStateTime(), kHalfPastSix, kSecond / 10);
    EXPECT_EQ(List().GetRouteCriterion(), RouteStopList::kShortestRoute);

    RunOptions(IDCANCEL, [&] {
        Check(kNow);
        Check(kQuickest);
    });
    EXPECT_NE(List().GetRoadStateTime(), 0);

    State().SelectTransportType(0);
    RunOptions(IDOK, [&] {
        Check(kNow);
        EXPECT_FALSE(IsWindowEnabled(Item(kTime)) || IsWindowEnabled(Item(kQuickest)));
    });
    EXPECT_EQ(List().GetRoadStateTime(), 0);
    EXPECT_EQ(List().GetRouteCriterion(), RouteStopList::kShortestRoute);
}
