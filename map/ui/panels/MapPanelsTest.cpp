#include "app/view/options/RuntimeOptions.h"
#include "map/ui/panels/SliderScale.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "map/view/tools/IJQTool.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/WindowParts.h"

namespace {

constexpr const wchar_t* kRuler = L"Vesk.MapCommandButtonMeasure";
constexpr const wchar_t* kPlus = L"Vesk.ZoomSlider.Plus";
constexpr const wchar_t* kThumb = L"Vesk.ZoomSlider.Thumb";

struct Panels : MapWindowFixture {
    /// On the screen; empty when it does not show.
    RECT RectOfPart(std::wstring_view tag) const {
        WindowParts parts;
        SendMessageW(Map().Handle(), WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
        const auto part = std::ranges::find(parts, tag, &WindowPart::tag);
        if (part == parts.end())
            return {};
        MapWindowRect(Map().Handle(), nullptr, &part->rect);
        return part->rect;
    }

    POINT At(std::wstring_view tag) const { return jqMap::CentreOf(RectOfPart(tag)); }
    POINT Away() const { return jqMap::CentreOf(RectOf(Map().Handle())); }

    void PressAt(POINT point) {
        drive.Advance(GetDoubleClickTime() + 1);
        drive.MoveMouse(point);
        drive.PressButton();
        Idle();
    }

    void Release() {
        drive.ReleaseButton();
        Idle();
        Idle();
    }

    /// With an idle turn after each tick of the keyboard's rate.
    void Wait(int milliseconds) {
        for (constexpr int kTick = 33; milliseconds >= kTick; milliseconds -= kTick) {
            drive.Advance(kTick);
            Idle();
        }
    }
};

} // namespace

TEST(SliderScale, MapsTwoZonesLogarithmically) {
    const SliderScale scale{.mark = 63, .length = 161, .maxScale = 80'000};
    const std::pair<int, int> positions[] = {{250, 0},      {1400, 0},     {2646, 32},    {5000, 63},
                                             {20'000, 112}, {80'000, 161}, {900'000, 161}};
    for (const auto& [denominator, position] : positions)
        EXPECT_EQ(scale.PositionOf(denominator), position) << denominator;
    for (int position = 0; position <= scale.length; ++position)
        EXPECT_EQ(scale.PositionOf(scale.ScaleAt(position)), position);
}

TEST(SliderScale, AZoneWithoutScalesGivesItsStart) {
    for (const int maxScale : {0, 3000, 5000}) {
        const SliderScale scale{.mark = 63, .length = 161, .maxScale = maxScale};
        EXPECT_EQ(scale.PositionOf(6000), 63);
        EXPECT_EQ(scale.ScaleAt(100), 5000);
    }
}

TEST_F(Panels, AButtonActsOnlyWhenReleasedOverIt) {
    PressAt(At(kRuler));
    drive.MoveMouse(Away());
    Release();
    EXPECT_EQ(View().GetCurrentToolId(), jqMap::kToolIdentify);

    PressAt(At(kRuler));
    ReleaseCapture();
    Release();
    EXPECT_EQ(View().GetCurrentToolId(), jqMap::kToolIdentify);

    PressAt(At(kRuler));
    drive.MoveMouse(Away());
    drive.MoveMouse(At(kRuler));
    Release();
    EXPECT_EQ(View().GetCurrentToolId(), jqMap::kToolMeasure);
}

TEST_F(Panels, KeepTheMouseFromTheMapAndRepaintOnlyThemselves) {
    const RECT panel = Map().GetToolPanelRect();
    EXPECT_EQ((SIZE{Width(panel), Height(panel)}), (SIZE{4 * 26 + 3 * 2 + 8, 34}));

    SendMessageW(Map().Handle(), WM_MOUSEMOVE, 0, MAKELPARAM(panel.left + 10, panel.top + 10));
    RECT update{};
    GetUpdateRect(Map().Handle(), &update, FALSE);
    EXPECT_EQ(update, panel);

    Show(Centre(), 5000);
    const int scale = View().GetCurrentScale();
    drive.MoveMouse({RectOfPart(kRuler).left - 2, At(kRuler).y});
    drive.TurnWheel(1);
    EXPECT_EQ(View().GetCurrentScale(), scale);
    EXPECT_EQ(drive.ShownCursor(), LoadCursorW(nullptr, IDC_ARROW));

    Idle();
    Frame().OnFrameIdle();
    EXPECT_FALSE(GetUpdateRect(Map().Handle(), &update, FALSE));
}

TEST_F(Panels, HiddenOnesGiveTheirRoomToTheMap) {
    EXPECT_EQ(View().GetControlsRect().left, 10 + 35 + 2);
    EXPECT_EQ(View().GetControlsRect().top, 10 + 34 + 2);
    const POINT ruler = At(kRuler);

    RuntimeOptions& options = *context->GetRuntimeOptions();
    options.GetShowNavigationPanels()->Set(false);
    options.GetShowToolPanels()->Set(false);
    EXPECT_EQ(View().GetControlsRect().left, 12);
    EXPECT_EQ(View().GetControlsRect().top, 12);
    EXPECT_EQ(RectOfPart(kPlus), RECT{});
    drive.MoveMouse(ruler);
    EXPECT_NE(drive.ShownCursor(), LoadCursorW(nullptr, IDC_ARROW));

    options.GetShowNavigationPanels()->Set(true);
    options.GetShowToolPanels()->Set(true);
}

TEST_F(Panels, PlusStepsSevenPixelsAndOneAtEachRepeat) {
    const int bottom = At(kThumb).y;
    for (int click = 0; click < 2; ++click) {
        drive.Click(At(kPlus));
        Idle();
    }
    EXPECT_EQ(At(kThumb).y, bottom - 14) << "the second half of a double click counts too";

    PressAt(At(kPlus));
    Wait(495);
    EXPECT_EQ(At(kThumb).y, bottom - 14);
    Wait(3 * 33);
    EXPECT_EQ(At(kThumb).y, bottom - 17);

    drive.MoveMouse(Away());
    Wait(100);
    drive.MoveMouse(At(kPlus));
    Wait(33);
    Release();
    EXPECT_EQ(At(kThumb).y, bottom - 18) << "it rests while the pointer is away, and does not wait again";
    EXPECT_FALSE(Map().GetProject().SetFastDrawing(false));
}

TEST_F(Panels, ALostCaptureEndsThePressWithoutAStep) {
    drive.Click(At(kPlus));
    Idle();
    const int scale = View().GetCurrentScale();

    for (const POINT press : {At(kPlus), POINT{At(kPlus).x, At(kPlus).y + 40}}) {
        PressAt(press);
        ReleaseCapture();
        Wait(700);
        Release();
        EXPECT_EQ(View().GetCurrentScale(), scale);
    }
}
