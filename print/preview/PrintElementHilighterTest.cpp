#include "print/preview/PrintElementHilighter.h"

#include "print/testing/PreviewFixture.h"

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255);
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kGreen = RGB(104, 128, 55);

class PrintElementHilighterTest : public PreviewFixture {
protected:
    /// What shows at the upper left corner of a place on the page.
    COLORREF ColourAt(const RECT& place) {
        drive.Settle();
        const POINT corner = View().PageToClient(POINT{place.left, place.top});
        return CaptureWindow(View().Handle()).At(corner.x, corner.y);
    }

    void Highlight() {
        View().GetHighlighter().Highlight(document, document.get(), kRed);
        View().GetHighlighter().StartTimer();
    }

    const RECT whole = PrinterSettings::Instance().GetPrintableRect();
};

TEST_F(PrintElementHilighterTest, AnOutlineFadesWithinTwoSecondsAndStartsAnew) {
    Highlight();
    drive.Advance(100);
    const COLORREF first = ColourAt(whole);
    EXPECT_GT(GetRValue(first), 250);
    EXPECT_LT(GetGValue(first), 30);
    SavePicture("highlight.png");

    drive.Advance(1400);
    const COLORREF faded = ColourAt(whole);
    EXPECT_GT(GetGValue(faded), 150);
    Highlight();
    drive.Advance(100);
    EXPECT_EQ(ColourAt(whole), first) << "one outline, not two";

    drive.Advance(2100);
    EXPECT_EQ(ColourAt(whole), kWhite);
    Sleep(1000);
    MSG message{};
    EXPECT_FALSE(PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE)) << "the timer still runs";
}

TEST_F(PrintElementHilighterTest, TheNextPreviewStartsWithoutOutlines) {
    Highlight();
    SwitchTo(VeskCore::BaseFrameViewModeStandard);
    SwitchTo(VeskCore::BaseFrameViewModePrintPreview);
    ShowDocument();
    EXPECT_EQ(ColourAt(whole), kWhite);
}

TEST_F(PrintElementHilighterTest, ItShowsOnThePagesOfItsElementOnly) {
    constexpr const VeskHidden::IPrintElement* kOfNoPage = nullptr;
    View().GetHighlighter().Highlight(document, kOfNoPage, kRed);
    EXPECT_EQ(ColourAt(whole), kWhite);

    const RECT part{whole.left + 1000, whole.top + 1000, whole.right - 1000, whole.top + 2000};
    View().GetHighlighter().HighlightRect(document, document.get(), part, kGreen);
    InvalidateRect(View().Handle(), nullptr, TRUE);
    EXPECT_EQ(ColourAt(part), kGreen);
    View().GetHighlighter().RemoveRect(document.get(), whole);
    InvalidateRect(View().Handle(), nullptr, TRUE);
    EXPECT_EQ(ColourAt(part), kGreen);
    View().GetHighlighter().RemoveRect(document.get(), part);
    InvalidateRect(View().Handle(), nullptr, TRUE);
    EXPECT_EQ(ColourAt(part), kWhite);
}

} // namespace
