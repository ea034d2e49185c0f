#include "print/preview/VeskPrintPreviewView.h"

#include "core/file/Bytes.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/pictures/Formats.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Skin.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "print/elements/HTMLPrintJob.h"
#include "print/printer/PrinterJob.h"
#include "print/testing/PreviewFixture.h"
#include "testing/TestFiles.h"
#include "ui/html/print/HTMLitePrinter.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Notes = std::vector<std::string>;

class VeskPrintPreviewViewTest : public PreviewFixture {
protected:
    static constexpr SIZE kA4{210, 297};

    /// The millimetres of the sheet that enclose all dark pixels of its picture.
    static RECT FindInk(SIZE picture, const std::function<bool(int x, int y)>& isDark) {
        RECT ink{picture.cx, picture.cy, 0, 0};
        for (int y = 0; y < picture.cy; ++y)
            for (int x = 0; x < picture.cx; ++x)
                if (isDark(x, y)) {
                    const RECT pixel{x, y, x + 1, y + 1};
                    UnionRect(&ink, &ink, &pixel);
                }
        return {ink.left * kA4.cx / picture.cx, ink.top * kA4.cy / picture.cy, ink.right * kA4.cx / picture.cx,
                ink.bottom * kA4.cy / picture.cy};
    }

    RECT InkOfPreview() {
        const ScreenPicture window = CaptureWindow(View().Handle());
        const RECT sheet = View().GetPageRectOnScreen();
        return FindInk({Width(sheet), Height(sheet)},
                       [&](int x, int y) { return GetGValue(window.At(sheet.left + x, sheet.top + y)) < kDark; });
    }

    static RECT InkOfPaper(const std::filesystem::path& png) {
        const fipWinImage page = Platform::ReadPng(Tesvil::as_bytes(Testing::ReadBytes(png)));
        return FindInk(page.getSize(),
                       [&](int x, int y) { return page.getPixelColor(x, page.getHeight() - 1 - y).rgbGreen < kDark; });
    }

    void Scroll(int request) {
        SendMessageW(View().Handle(), WM_VSCROLL, request, 0);
        drive.Settle();
    }

    int ThumbPosition() const { return GetScrollPos(View().Handle(), SB_VERT); }

private:
    static constexpr int kDark = 160;
};

void PrintHtml(HDC dc, const RECT& area, const std::wstring& html) {
    const auto printer = std::make_shared<HTMLitePrinter>();
    printer->LoadHtml(html);
    CreateHTMLPrintJob(printer, false)->PrintPart(dc, area);
}

TEST_F(VeskPrintPreviewViewTest, APageLiesAsOnPaper) {
    document->draw = [](HDC dc, int page, const RECT& area) {
        switch (page) {
        case 1:
            return PrintHtml(dc, {area.left, area.top + 3000, area.right, area.bottom},
                             L"<p style='text-align:right;font-size:14px'>Ёлка<br>и пальма</p>");
        case 2: return PrintHtml(dc, area, L"<div style='border:1px solid black;margin:70mm 20mm'>&nbsp;</div>");
        case 3: PatBlt(dc, area.left + 999, area.bottom - 500, 3000, 500, BLACKNESS);
        }
    };
    PrinterJob(PrinterSettings::Instance().GetDevMode(), Drawer(), L"Test").StartRange(1, 3, 1, false);
    server.Job(1).SavePictures(Testing::ScratchFolder() / "paper");

    for (int page = 1; page <= 3; ++page) {
        View().SetPage(page);
        drive.Settle();
        SavePicture("page-" + std::to_string(page) + ".png");
        const RECT shown = InkOfPreview();
        const RECT printed = InkOfPaper(Testing::ScratchFolder() / ("paper-" + std::to_string(page) + ".png"));
        SCOPED_TRACE(page);
        EXPECT_FALSE(IsRectEmpty(&printed));
        EXPECT_NEAR(shown.left, printed.left, 1);
        EXPECT_NEAR(shown.top, printed.top, 1);
        EXPECT_NEAR(shown.right, printed.right, 1);
        EXPECT_NEAR(shown.bottom, printed.bottom, 1);
    }
}

TEST_F(VeskPrintPreviewViewTest, APageGetsSharperWithTheScreen) {
    // A document may leave out what the screen is too coarse for.
    document->draw = [this](HDC dc, int, const RECT& area) {
        PrintHtml(dc, area, L"<p>Ёлка и пальма: " + std::to_wstring(View().GetScreen().cx) + L"</p>");
    };
    const auto turnTo = [&](int page) {
        View().SetPage(page);
        drive.Settle();
        return CaptureWindow(View().Handle()).pixels;
    };
    turnTo(2);
    turnTo(1);
    const auto setScale = [&](double scale) {
        const SIZE screen{GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
        Platform::ReportFineness(Platform::Fineness(scale), screen);
        drive.Settle();
    };
    setScale(2);
    const auto followed = CaptureWindow(View().Handle()).pixels;
    turnTo(2);
    EXPECT_TRUE(followed == turnTo(1));
    setScale(1);
}

TEST_F(VeskPrintPreviewViewTest, BarAndWheelTurnPages) {
    const int height = RectOf(View().Handle()).bottom - RectOf(View().Handle()).top;
    constexpr std::pair<int, int> kRequests[] = {{SB_LINEUP, 1}, {SB_PAGEDOWN, 2}, {SB_LINEDOWN, 3}, {SB_PAGEDOWN, 3},
                                                 {SB_PAGEUP, 2}, {SB_TOP, 1},      {SB_BOTTOM, 3}};
    for (const auto& [request, page] : kRequests) {
        Scroll(request);
        EXPECT_EQ(View().GetCurrentPage(), page) << "request " << request;
        EXPECT_EQ(ThumbPosition(), height * (page - 1)) << "request " << request;
    }

    drive.MoveMouse(OnScreen(0.5, 0.5));
    SendMessageW(View().Handle(), WM_MOUSEWHEEL, MAKEWPARAM(0, 5 * WHEEL_DELTA), 0);
    EXPECT_EQ(View().GetCurrentPage(), 2);

    drive.ResizeWindow(Frame().Handle(), {900, 600});
    EXPECT_EQ(View().GetCurrentPage(), 2);
    EXPECT_EQ(ThumbPosition(), RectOf(View().Handle()).bottom - RectOf(View().Handle()).top);
}

TEST_F(VeskPrintPreviewViewTest, ASinglePageHasADisabledBar) {
    const RECT window = RectOf(View().Handle());
    const auto colourAtEnd = [&] { return CaptureScreen().At(window.right - 5, window.bottom - 20); };
    EXPECT_EQ(colourAtEnd(), GetControlColours().window);
    document->pageCount = 1;
    Drawer().ResetLayout();
    View().Refresh();
    drive.Settle();
    EXPECT_EQ(colourAtEnd(), GetControlColours().line);
}

TEST_F(VeskPrintPreviewViewTest, ADragOfTheThumbTellsItsPage) {
    const RECT window = RectOf(View().Handle());
    const LONG bar = window.right - 5, third = Height(window) / 3;
    const auto tipColour = [&](LONG y) { return CaptureScreen().At(window.right - 40, y - 8); };
    const COLORREF empty = tipColour(window.top + third);

    drive.MoveMouse({bar, window.top + third / 2});
    drive.PressButton();
    drive.MoveMouse({bar, window.top + third});
    EXPECT_EQ(View().GetCurrentPage(), 2);
    EXPECT_NE(tipColour(window.top + third), empty);
    drive.MoveMouse({bar, window.top + third * 5 / 2});
    EXPECT_EQ(View().GetCurrentPage(), 3);
    SavePicture("tip.png");

    drive.ReleaseButton();
    EXPECT_EQ(View().GetCurrentPage(), 3);
    EXPECT_EQ(tipColour(window.top + third), empty);
}

TEST_F(VeskPrintPreviewViewTest, ChangesAreShownOnceAtTheNextIdleMoment) {
    Scroll(SB_BOTTOM);
    document->TakeNotes();
    document->pageCount = 2;
    Drawer().ResetLayout();
    View().MarkForRefresh();
    View().MarkForRefresh();
    Idle();
    Idle();
    EXPECT_THAT(document->TakeNotes(), ElementsAre("place", "print 2", "overlay"));
    EXPECT_EQ(View().GetCurrentPage(), 2);

    PrinterSettings::Instance().SetMargins(kWideMargins.margins);
    PrinterSettings::Instance().SetOrientation(DMORIENT_LANDSCAPE);
    EXPECT_EQ(document->TakeNotes(), (Notes{"place", "print 2", "place", "print 2"}));
    const RECT sheet = View().GetPageRectOnScreen();
    EXPECT_GT(Width(sheet), Height(sheet));
    PrinterSettings::Instance().SetMargins(kNarrowMargins.margins);
}

TEST_F(VeskPrintPreviewViewTest, TheDocumentGetsTheMouseOnItsPage) {
    document->TakeNotes();
    drive.Click(OnScreen(0.5, 0.5));
    drive.Click(OnScreen(0.5, 0.5), MouseButton::Right);
    drive.Click(OnScreen(-0.1, 0.5), MouseButton::Right);
    EXPECT_THAT(document->TakeNotes(), ElementsAre("press", "menu 1"));
    EXPECT_EQ(SendMessageW(View().Handle(), WM_MOUSEMOVE, 0, 0), 0);
    document->takesMouse = true;
    EXPECT_EQ(SendMessageW(View().Handle(), WM_MOUSEMOVE, 0, 0), 1);

    const RECT place{100, 200, 3000, 4000}, there = View().ClientToPage(View().PageToClient(place));
    EXPECT_NEAR(there.left, place.left, 10);
    EXPECT_NEAR(there.bottom, place.bottom, 10);
}

TEST_F(VeskPrintPreviewViewTest, AnElementsErrorLeavesThePreviewAlive) {
    for (const char* fault : {"place", "print 2", "overlay", "press", "menu 2"}) {
        SCOPED_TRACE(fault);
        document->fault = fault;
        Drawer().ResetLayout();
        View().SetPage(2);
        drive.Click(OnScreen(0.5, 0.5));
        drive.Click(OnScreen(0.5, 0.5), MouseButton::Right);

        document->fault.clear();
        View().SetPage(2);
        EXPECT_EQ(View().GetCurrentPage(), 2);
    }
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    EXPECT_EQ(View().GetCurrentPage(), 0);
    document->TakeNotes();
    View().MarkForRefresh();
    Idle();
    EXPECT_THAT(document->notes, IsEmpty());
}

} // namespace
