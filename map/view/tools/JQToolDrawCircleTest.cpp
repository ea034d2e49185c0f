#include "map/view/tools/JQToolDrawCircle.h"

#include "map/engine/device/JQMapDevice.h"
#include "map/view/callouts/JQCallout.h"
#include "map/view/testing/MapViewFixture.h"
#include "map/view/testing/PlainCalloutHelper.h"
#include "platform/windows/Cursors.h"

using namespace jqMap;

namespace {

constexpr COLORREF kHandle = RGB(0, 255, 0);

class CircleTest : public MapViewFixture {
protected:
    CircleTest() { Open(); }

    ToolCircleGraphic& Circle() const {
        return dynamic_cast<JQToolDrawCircle&>(*View().GetToolByName(L"RADIUS")).GetGraphic();
    }

    double RadiusInPixels() const { return TransformOf(View())->MapLengthToDevice(Circle().GetRadius()); }
    RECT TitleBar() const { return View().FindGraphic("tool_radius_info")->GetBounds(); }

    /// Of 100 pixels, around the middle.
    void DrawCircle() {
        SelectTool(kToolCircle);
        Click(kMiddle);
        Click({kMiddle.x + 60, kMiddle.y + 80});
    }
};

TEST_F(CircleTest, TwoClicksDrawIt) {
    const ScreenPicture bare = Picture();
    SelectTool(kToolCircle);
    EXPECT_THAT(m_sink.Take(), testing::Contains("tool 11"));
    Click(kMiddle);
    m_drive.MoveMouse({600, 300});
    m_drive.MoveMouse({500, 300});
    EXPECT_TRUE(Circle().IsGrowing());
    EXPECT_EQ(TitleBar(), RECT{});
    EXPECT_TRUE(HasNoLeftovers());

    Click({500, 300});
    Click({200, 500});
    EXPECT_TRUE(Circle().IsEditable());
    EXPECT_NEAR(RadiusInPixels(), 100, 0.1);
    EXPECT_EQ(m_sink.lengths, std::pair(Circle().GetRadius(), 0.0));
    const ScreenPicture shown = Picture();
    for (const auto [x, y] : {kMiddle, {500, 300}, {300, 300}, {400, 200}, {400, 400}})
        EXPECT_EQ(shown.At(x, y), kHandle);
    ASSERT_EQ(bare.At(430, 250), TestMap::kGround);
    EXPECT_EQ(shown.At(430, 250), RGB(244, 201, 165)) << "orange at 60 of 255 over the ground";
    EXPECT_EQ(shown.At(480, 220), bare.At(480, 220));
}

TEST_F(CircleTest, HandlesMoveAndResizeItUnderAnyTool) {
    DrawCircle();
    SelectTool(kToolIdentify);
    const struct {
        POINT from, to;
        int cursor;
        double radius;
    } pulls[] = {{{500, 300}, {550, 300}, IDC_SIZEWE, 150}, {{250, 300}, {280, 300}, IDC_SIZEWE, 120},
                 {{400, 180}, {400, 220}, IDC_SIZENS, 80},  {{400, 380}, {400, 344}, IDC_SIZENS, 44},
                 {{444, 300}, {400, 300}, IDC_SIZEWE, 11},  {{400, 300}, {200, 400}, IDC_SIZEALL, 11}};
    for (const auto& pull : pulls) {
        StartDrag(pull.from, pull.to);
        EXPECT_EQ(m_drive.ShownCursor(), LoadCursorW(nullptr, pull.cursor));
        EXPECT_TRUE(HasNoLeftovers());
        m_drive.ReleaseButton();
        EXPECT_NEAR(RadiusInPixels(), pull.radius, 0.1);
        EXPECT_EQ(m_sink.lengths.first, Circle().GetRadius());
    }
    EXPECT_EQ(PixelOf(Circle().GetCentre()), (POINT{200, 400}));

    // The second of two quick presses
    Click({200, 400});
    m_drive.PressButton();
    m_drive.MoveMouse({300, 400});
    m_drive.ReleaseButton();
    EXPECT_EQ(PixelOf(Circle().GetCentre()), (POINT{300, 400}));
}

TEST_F(CircleTest, DraggingElsewherePansAndItStaysOnItsPlace) {
    DrawCircle();
    Drag({430, 250}, {470, 280});
    EXPECT_EQ(PixelOf(Circle().GetCentre()), (POINT{440, 330}));
    EXPECT_EQ(Picture().At(540, 330), kHandle);
    ToolTipInfo tip;
    ASSERT_TRUE(View().GetToolTip({441, 331}, tip));
    EXPECT_EQ(tip.text, L"Переместите, чтобы сдвинуть окружность поиска");
    EXPECT_EQ(tip.area, (RECT{436, 326, 444, 334}));
    ASSERT_TRUE(View().GetToolTip({540, 330}, tip));
    EXPECT_EQ(tip.text, L"Переместите, чтобы изменить окружность поиска");
}

TEST_F(CircleTest, AHandleIsDraggedAcrossACallout) {
    DrawCircle();
    Run([&] {
        auto callout = std::make_unique<JQCallout>();
        callout->SetDrawHelper(std::make_shared<PlainCalloutHelper>());
        callout->ShowAt(View(), PointAt({650, 400}), -90, -130, {150, 60}, "c", L"текст", kCalloutInfoStyle);
        View().AddGraphic(callout.release());
    });
    Drag({500, 300}, {600, 300});
    m_drive.MoveMouse({700, 550});
    EXPECT_NEAR(RadiusInPixels(), 200, 0.1);
}

TEST_F(CircleTest, EscapeStepsBack) {
    DrawCircle();
    m_drive.TapKey(VK_ESCAPE);
    EXPECT_TRUE(Circle().IsGrowing());
    m_drive.TapKey(VK_ESCAPE);
    EXPECT_EQ(Circle().GetRadius(), 0);
    EXPECT_EQ(View().GetCurrentToolId(), kToolCircle);
    m_drive.TapKey(VK_ESCAPE);
    EXPECT_EQ(View().GetCurrentToolId(), kToolIdentify);
}

TEST_F(CircleTest, TheTitlesLinkAndADoubleClickClearIt) {
    const ScreenPicture bare = Picture();
    DrawCircle();
    const POINT link{TitleBar().right - 30, CentreOf(TitleBar()).y};
    Click(link);
    EXPECT_EQ(m_sink.lengths.first, 0);
    EXPECT_EQ(Picture(), bare);

    DrawCircle();
    Click({100, 500});
    m_drive.Click({100, 500});
    EXPECT_EQ(Picture(), bare);
}

TEST_F(CircleTest, TheTitleIsTheWidestThatFitsItsBand) {
    DrawCircle();
    int previous = INT_MAX;
    for (const int width : {1000, 520, 380}) {
        m_drive.ResizeWindow(Window(), {width, 600});
        const RECT bar = TitleBar();
        EXPECT_LT(Width(bar), std::exchange(previous, Width(bar)));
        EXPECT_LE(Width(bar), width - 219);
        EXPECT_EQ(bar.left, 72 + (width - 219 - Width(bar)) / 2);
        EXPECT_EQ(bar.top, 10);
    }
}

TEST_F(CircleTest, IsPrintedWithoutItsTitle) {
    DrawCircle();
    Run([&] {
        const HDC screen = GetDC(Window());
        JQMapDevice paper(screen, &Project(), {0, 0, 400, 300});
        ReleaseDC(Window(), screen);
        paper.SetMapBounds(View().GetExtent());
        paper.Clear(nullptr, TestMap::kGround);
        View().DrawOnDevice(paper);
        EXPECT_EQ(GetPixel(paper.GetDC(), 250, 150), kHandle);
    });
}

} // namespace
