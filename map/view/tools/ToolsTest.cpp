#include "map/engine/project/MapPicture.h"
#include "map/view/testing/MapViewFixture.h"
#include "map/view/tools/JQToolMeaser.h"
#include "map/view/tools/JQToolPrint.h"
#include "map/view/tools/JQToolShift.h"
#include "map/view/tools/ToolResources.h"
#include "platform/windows/Cursors.h"

namespace jqMap {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// The number of pixels of `after` that differ from the pixel of `before` that should have moved there.
int CountUnmoved(const ScreenPicture& before, const ScreenPicture& after, POINT move) {
    int count = 0;
    for (int y = std::max(move.y, 0); y < after.height + std::min(move.y, 0); ++y)
        for (int x = std::max(move.x, 0); x < after.width + std::min(move.x, 0); ++x)
            count += after.At(x, y) != before.At(x - move.x, y - move.y);
    return count;
}

class Tools : public MapViewFixture {
protected:
    Tools() { Open(); }

    int Scale() const { return View().GetCurrentScale(); }
    /// How far the map has moved from its start.
    POINT Moved() const { return {PixelOf(TestMap::kCentre).x - kMiddle.x, PixelOf(TestMap::kCentre).y - kMiddle.y}; }
};

TEST_F(Tools, ADragMovesThePictureWithItsNamesByExactlyItsPixels) {
    for (const char* axes : {R"(xAsis="2" yAsis="4")", R"(xAsis="2" yAsis="1")", R"(xAsis="1" yAsis="2")"})
        for (const MouseButton button : {MouseButton::Left, MouseButton::Right, MouseButton::Middle})
            for (const bool bitmap : {false, true}) {
                SCOPED_TRACE(testing::Message() << axes << " button " << int(button) << " bitmap " << bitmap);
                Open({.axes = axes}, {501, 399});
                Project().SetParam(kParamBitmapPanning, bitmap);
                Run([&] { View().SetAntialiasing(button == MouseButton::Left); });
                const ScreenPicture before = Picture();
                Drag({100, 300}, {237, 209}, button);
                EXPECT_EQ(CountUnmoved(before, Picture(), {137, -91}), 0);
                EXPECT_TRUE(HasNoLeftovers());
            }
}

TEST_F(Tools, TheMapFollowsALiveDragAndTheWholeDragIsOneStepBack) {
    StartDrag({100, 100}, {180, 140});
    m_drive.Advance(kTick);
    EXPECT_EQ(Moved(), (POINT{80, 40}));
    EXPECT_TRUE(ShowsCursor(kCursorPan));
    EXPECT_THAT(m_sink.Take(), IsEmpty());
    // The fine picture waits until the pointer has rested.
    m_drive.Advance(3 * kTick);
    EXPECT_THAT(m_sink.Take(), IsEmpty());
    m_drive.Advance(kTick);
    EXPECT_THAT(m_sink.Take(), ElementsAre("extent"));

    m_drive.MoveMouse({900, 700});
    m_drive.ReleaseButton();
    EXPECT_EQ(Moved(), (POINT{800, 600}));
    EXPECT_FALSE(Project().IsFastDrawing());
    Run([&] { View().NavigateHistory(true); });
    EXPECT_EQ(Moved(), POINT{});
    EXPECT_FALSE(View().CanNavigateHistory(true));
}

TEST_F(Tools, TheFirstStepOfADragIsDrawnAtOnce) {
    m_drive.MoveMouse({100, 100});
    m_drive.PressButton();
    m_drive.MoveMouse({110, 105});
    EXPECT_EQ(Moved(), (POINT{10, 5}));
    m_drive.MoveMouse({120, 110});
    EXPECT_EQ(Moved(), (POINT{10, 5}));
    m_drive.Advance(kTick);
    EXPECT_EQ(Moved(), (POINT{20, 10}));
    m_drive.ReleaseButton();
}

TEST_F(Tools, EscapeStopsALiveDragAndUndoesABitmapDrag) {
    const ScreenPicture before = Picture();
    Project().SetParam(kParamBitmapPanning, 1);
    StartDrag({100, 100}, {180, 140});
    EXPECT_EQ(CountUnmoved(before, Picture(), {80, 40}), 0);
    EXPECT_EQ(Picture().At(79, 300), RGB(255, 255, 255));
    m_drive.TapKey(VK_ESCAPE);
    m_drive.ReleaseButton();
    EXPECT_TRUE(Picture() == before);

    Project().SetParam(kParamBitmapPanning, 0);
    StartDrag({100, 100}, {180, 140});
    m_drive.Advance(kTick);
    m_drive.TapKey(VK_ESCAPE);
    m_drive.MoveMouse({300, 300});
    m_drive.Advance(kTick);
    m_drive.ReleaseButton();
    EXPECT_EQ(Moved(), (POINT{80, 40}));
}

TEST_F(Tools, TheWindowMayCloseDuringADrag) {
    for (const int tool : {kToolIdentify, kToolZoomIn, kToolPrint, kToolMeasure}) {
        Open();
        SelectTool(tool);
        StartDrag({100, 100}, {180, 140});
        m_drive.CloseWindow(Window());
        m_drive.ReleaseButton();
        EXPECT_EQ(Window(), nullptr);
    }
}

TEST_F(Tools, ThreePixelsAreAClickAndFourADrag) {
    m_sink.showsInfo = true;
    const POINT house = PixelOf(TestMap::kHouse);
    Drag(house, {house.x + 3, house.y - 3});
    EXPECT_THAT(m_sink.Take(), ElementsAre("identified"));
    EXPECT_EQ(Moved(), POINT{});
    Drag({100, 100}, {100, 104});
    EXPECT_THAT(m_sink.Take(), ElementsAre("extent"));
    EXPECT_EQ(Moved(), (POINT{0, 4}));
    Click({100, 100}, MouseButton::Right);
    m_drive.MoveMouse({200, 200});
    EXPECT_EQ(Moved(), (POINT{0, 4}));
}

TEST_F(Tools, TheWindowsBorderPansInSteps) {
    const std::pair<POINT, const wchar_t*> zones[] = {
        {{5, 5}, L"PANLT"},   {{10, 5}, L"PANLT"},     {{20, 5}, L"PANT"},    {{790, 3}, L"PANRT"},
        {{7, 300}, L"PANL"},  {{8, 300}, L"IDENTIFY"}, {{793, 300}, L"PANR"}, {{792, 300}, L"IDENTIFY"},
        {{3, 590}, L"PANLB"}, {{300, 593}, L"PANB"},   {{790, 590}, L"PANRB"}};
    for (const auto& [point, name] : zones) {
        m_drive.MoveMouse(point);
        EXPECT_EQ(View().GetTool(0)->GetName(), name);
        EXPECT_EQ(View().GetCurrentToolId(), kToolIdentify);
    }
    EXPECT_TRUE(ShowsCursor(kCursorPanRightBottom));
    m_drive.PressButton();
    m_drive.Advance(3 * kTick);
    EXPECT_EQ(Moved(), (POINT{-90, -90}));
    m_drive.ReleaseButton();

    Run([&] { View().ShiftBy(TestMap::kSide, TestMap::kSide, false); });
    const POINT atTheEnd = Moved();
    Drag({790, 590}, {790, 590});
    EXPECT_EQ(Moved(), atTheEnd);
}

TEST_F(Tools, ToolsAreFoundByNameAndByTheKeysHeld) {
    EXPECT_EQ(View().GetToolByName(L"measure"), View().GetTool(kToolMeasure));
    EXPECT_EQ(JQToolShift(View(), 77).GetName(), L"PAN_UNKNOWN");
    m_drive.MoveMouse(kMiddle);
    const std::tuple<int, int, WORD> cases[] = {{kToolIdentify, VK_SHIFT, kCursorZoomIn},
                                                {kToolIdentify, VK_CONTROL, kCursorPan},
                                                {kToolZoomOut, VK_SHIFT, kCursorIdentify},
                                                {kToolMeasure, VK_CONTROL, kCursorMeasure}};
    for (const auto& [tool, key, cursor] : cases) {
        SelectTool(tool);
        m_drive.PressKey(key);
        EXPECT_TRUE(ShowsCursor(cursor)) << cursor;
        m_drive.ReleaseKey(key);
    }

    Run([&] {
        const int number = View().AddTool(std::make_unique<JQToolShift>(View(), kUnnumberedTool));
        EXPECT_GT(number, 100);
        EXPECT_EQ(View().SetCurrentTool(number), kToolMeasure);
        EXPECT_NE(View().RemoveTool(View().GetTool(0)), nullptr);
        EXPECT_EQ(View().GetTool(number), nullptr);
    });
    EXPECT_EQ(View().GetCurrentToolId(), kToolIdentify);
}

TEST_F(Tools, FramesAndClicksZoom) {
    struct Case {
        int tool;
        bool fromCentre;
        POINT to; ///< from (300, 200)
        int scale;
        POINT centre;
    };
    const Case cases[] = {
        {kToolZoomIn, false, {500, 260}, 2500, {400, 230}},   {kToolZoomIn, false, {200, 500}, 5000, {250, 350}},
        {kToolZoomIn, false, {500, 200}, 2500, {400, 200}},   {kToolZoomIn, true, {300, 350}, 5000, {300, 200}},
        {kToolZoomIn, false, {320, 210}, 5000, {300, 200}},   {kToolZoomIn, false, {322, 210}, 1400, {311, 205}},
        {kToolZoomOut, false, {320, 210}, 20000, {300, 200}}, {kToolZoomOut, false, {700, 300}, 20000, {500, 250}}};
    for (const Case& test : cases) {
        SCOPED_TRACE(testing::PrintToString(test.to));
        Show(TestMap::kCentre, 10000);
        Project().SetParam(kParamFreeZoomRect, !test.fromCentre);
        const tagGeoPoint centre = PointAt(test.centre);
        SelectTool(test.tool);
        Drag({300, 200}, test.to);
        EXPECT_NEAR(Scale(), test.scale, 1);
        EXPECT_NEAR(PixelOf(centre).x, kMiddle.x, 1);
        EXPECT_NEAR(PixelOf(centre).y, kMiddle.y, 1);
        EXPECT_EQ(View().GetCurrentToolId(), kToolIdentify);
    }

    SelectTool(kToolZoomOut);
    Drag({100, 100}, {130, 110});
    EXPECT_NEAR(Scale(), View().GetMaxScale(), 1);
}

TEST_F(Tools, AFrameLeavesNothingBehindAndCanBeCancelled) {
    const ScreenPicture before = Picture();
    const std::function<void()> cancellations[] = {[&] { m_drive.TapKey(VK_ESCAPE); },
                                                   [&] {
                                                       m_drive.Click({250, 150}, MouseButton::Right);
                                                   }};
    for (const auto& cancel : cancellations) {
        m_drive.PressKey(VK_SHIFT);
        StartDrag({300, 200}, {600, 500});
        m_drive.MoveMouse({250, 150});
        EXPECT_EQ(CountUnmoved(before, Picture(), {}), 4 * 50);
        cancel();
        m_drive.ReleaseButton();
        m_drive.ReleaseKey(VK_SHIFT);
        EXPECT_TRUE(Picture() == before);
    }
}

class Measuring : public Tools {
protected:
    Measuring() {
        SelectTool(kToolMeasure);
        for (const POINT point : {POINT{100, 100}, {400, 500}, {600, 500}})
            Click(point);
    }

    ToolMeaserGraphic& Line() const { return static_cast<JQToolMeaser*>(View().GetTool(kToolMeasure))->GetGraphic(); }
    double Pixels(double length) const { return TransformOf(View())->MapLengthToDevice(length); }
};

TEST_F(Measuring, ClicksAddUpAndTheLineStaysOnTheMap) {
    EXPECT_THAT(m_sink.Take(), ElementsAre("tool 5"));
    EXPECT_NEAR(Pixels(m_sink.lengths.first), 700, 0.1);
    for (const POINT point : {POINT{700, 100}, {50, 550}, {333, 77}, {600, 400}})
        m_drive.MoveMouse(point);
    EXPECT_TRUE(HasNoLeftovers());
    double segment;
    Line().TotalLength(segment);
    EXPECT_NEAR(Pixels(segment), 100, 0.1);
    EXPECT_NE(m_drive.ShownCursor(), nullptr);
    EXPECT_FALSE(ShowsCursor(kCursorMeasure));

    Drag({700, 300}, {700, 250});
    SelectTool(kToolIdentify);
    EXPECT_THAT(m_sink.Take(), ElementsAre("extent", "tool off"));
    EXPECT_EQ(Line().GetVertices().size(), 3u);
    EXPECT_EQ(Picture().At(500, 450), 0x0029D259u);
}

TEST_F(Measuring, TheDeleteMarkAndEscapeTakeOneVertexEachAndADoubleClickAll) {
    Click({602, 500});
    // The mark of the vertex before comes to lie under the release.
    Click(CentreOf(Line().GetPainter().GetDeleteMarkRect()));
    EXPECT_EQ(Line().GetVertices().size(), 3u);
    EXPECT_EQ(m_drive.ShownCursor(), LoadCursorW(nullptr, IDC_HAND));
    m_drive.TapKey(VK_ESCAPE);
    EXPECT_NEAR(Pixels(m_sink.lengths.first), 500, 0.1);

    Click(kMiddle);
    m_drive.Click(kMiddle);
    EXPECT_THAT(Line().GetVertices(), IsEmpty());
    EXPECT_EQ(View().GetCurrentToolId(), kToolMeasure);
    m_drive.TapKey(VK_ESCAPE);
    EXPECT_EQ(View().GetCurrentToolId(), kToolIdentify);
}

TEST_F(Measuring, WithoutAllLabelsOnlyTheLastVertexHasOne) {
    const auto hasLabel = [&](POINT vertex) { return Picture().At(vertex.x - 10, vertex.y - 20) == 0xFFFFFFu; };
    EXPECT_TRUE(hasLabel({100, 100}) && hasLabel({400, 500}) && hasLabel({600, 500}));
    Run([&] { Line().SetShowAllLabels(false); });
    EXPECT_FALSE(hasLabel({100, 100}) || hasLabel({400, 500}));
    EXPECT_TRUE(hasLabel({600, 500}));
}

TEST_F(Measuring, TheLineIsPrintedWithTheMap) {
    MapPicture page(Project(), kWindow);
    page.Show(TestMap::kCentre, 5000);
    page.GetDevice().Clear(nullptr, TestMap::kGround);
    Run([&] { EXPECT_TRUE(View().DrawOnDevice(page.GetDevice())); });
    EXPECT_EQ(GetPixel(page.GetDC(), 500, 500), 0x0029D259u);
    EXPECT_EQ(GetPixel(page.GetDC(), PixelOf(TestMap::kHouse).x, PixelOf(TestMap::kHouse).y), TestMap::kRoof);
}

TEST(FormatDistance, ChangesToKilometresByTheUnroundedMetres) {
    const std::pair<double, const wchar_t*> cases[] = {
        {0, L"=0 м"}, {99940, L"=999 м"}, {99950, L"=1000 м"}, {100000, L"=1.00 км"}, {1204600, L"=12.05 км"}};
    for (const auto& [length, text] : cases)
        EXPECT_EQ(FormatDistance(L"=", length), text);
}

TEST_F(Tools, ThePrintFrameKeepsItsProportionsWhileItIsDrawnMovedAndSized) {
    auto& tool = static_cast<JQToolPrint&>(*View().GetTool(kToolPrint));
    const auto frame = [&] { return MapRectToDevice(*TransformOf(View()), tool.GetFrameRect()); };
    SelectTool(kToolPrint);
    // Without a printer the page is A4.
    EXPECT_NEAR(tool.GetAspectRatio(), 210.0 / 297, 0.08);

    tool.SetFixedRatio(0.5);
    Drag(kMiddle, {410, 400});
    EXPECT_EQ(frame(), (RECT{350, 200, 450, 400}));
    StartDrag(kMiddle, {300, 250});
    EXPECT_TRUE(HasNoLeftovers());
    m_drive.ReleaseButton();
    EXPECT_EQ(frame(), (RECT{250, 150, 350, 350}));
    Drag({350, 350}, {360, 450});
    EXPECT_EQ(frame(), (RECT{250, 150, 400, 450}));

    RECT fitted{1, 2, 3, 4};
    tool.FitFrameRect(fitted, 0, 0, 0, 0);
    EXPECT_EQ(fitted, (RECT{1, 2, 3, 4}));
    tool.FitFrameRect(fitted, 0, 0, 5, 0);
    EXPECT_EQ(fitted, (RECT{0, 0, 10, 20}));
}

} // namespace
} // namespace jqMap
