#include "ui/html/print/HTMLitePrinter.h"

#include "core/drawing/OffscreenDC.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/Metafiles.h"
#include "platform/drawing/pictures/Formats.h"
#include "ui/html/ImageMap.h"
#include "ui/html/print/print_helpers.h"
#include "ui/html/view/ElementHTMLite.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

/// Lengths that pass through hundredths of a millimetre unchanged are multiples of 24.
constexpr RECT kSheet{0, 0, 240, 96};
constexpr COLORREF kWhite = RGB(255, 255, 255);

std::wstring Block(int height, const std::wstring& attributes = L"") {
    return L"<div " + attributes + L" style='height:" + std::to_wstring(height) + L"px;background:red'></div>";
}

const std::wstring kTogether = L"vesk_full_h_print=1";

class HTMLitePrinterTest : public testing::Test {
protected:
    void Load(const std::wstring& body) { ASSERT_TRUE(printer.LoadHtml(L"<body style='margin:0'>" + body)); }

    /// The number of pixels drawn on each page.
    std::vector<int> Print(const RECT& page = kSheet) {
        std::vector<int> ink;
        used.clear();
        EXPECT_TRUE(printer.BeginPages(sheet, Width(page)));
        do {
            FillRect(sheet, &sheet.Rect(), static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
            used.push_back(printer.PrintPageRect(page));
            EXPECT_TRUE(printer.NextPage(sheet, true));
            ink.push_back(Ink(page));
        } while (printer.HasMorePages() && ink.size() < 50);
        printer.ResetPages();
        return ink;
    }

    int Ink(const RECT& area) const {
        int count = 0;
        for (int y = area.top; y < area.bottom; ++y) {
            for (int x = area.left; x < area.right; ++x)
                count += GetPixel(sheet, x, y) != kWhite;
        }
        return count;
    }

    std::vector<int> RowsOfBlocks() {
        std::vector<int> rows = Print();
        for (int& count : rows)
            count /= Width(kSheet);
        return rows;
    }

    OffscreenDC sheet{nullptr, {0, 0, 240, 480}};
    HTMLitePrinter printer;
    std::vector<int> used;
};

TEST_F(HTMLitePrinterTest, CutsPagesAndTellsWhatTheLastOneUses) {
    Load(Block(240));
    EXPECT_EQ(printer.ContentHeight(sheet, 240), 241);
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(96, 96, 48));
    EXPECT_THAT(used, ElementsAre(96, 96, 48));

    Load(L"<div style='margin-bottom:20px'>" + Block(90) + L"</div>");
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(90));
}

TEST_F(HTMLitePrinterTest, EachPassMayHaveOtherPages) {
    Load(Block(240));
    const auto printOn = [&](const std::vector<int>& heights) {
        std::vector<int> rows;
        printer.BeginPages(sheet, Width(kSheet));
        for (const int height : heights) {
            FillRect(sheet, &sheet.Rect(), static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
            printer.PrintPageRect({0, 0, Width(kSheet), height});
            printer.NextPage(sheet, true);
            rows.push_back(Ink(kSheet) / Width(kSheet));
        }
        EXPECT_FALSE(printer.HasMorePages());
        printer.ResetPages();
        return rows;
    };
    using Heights = std::vector<int>;
    for (const Heights& heights : {Heights{96, 96, 48}, {96, 48, 96}, {96, 48, 96}, {96, 96, 48}, {48, 96, 96}})
        EXPECT_EQ(printOn(heights), heights);
}

TEST(HtmlPrintDocument, KeptPagesAreNotCutAnew) {
    HtmlPrintDocument document("print");
    ASSERT_TRUE(document.Load("<body style='margin:0'><div style='height:1000px'>"));
    std::vector<UINT> asked;
    document.SetPageCallback([&](UINT index, int, UINT&) { asked.push_back(index); });
    EXPECT_EQ(document.Measure(100, {100, 100}), 10);
    asked.clear();
    EXPECT_EQ(document.Measure(100, {100, 250}, 4), 7);
    EXPECT_THAT(asked, ElementsAre(4, 5, 6));
}

TEST_F(HTMLitePrinterTest, NeedsOnlyTheWidthInWhichNothingOverflows) {
    Load(Block(10) + L"<div style='width:120px'></div>");
    EXPECT_EQ(printer.ContentWidth(sheet, 240), 121);
    EXPECT_EQ(printer.ContentWidth(sheet, 96), 96);

    Load(L"два слова");
    const int wrapped = printer.ContentWidth(sheet, 240);
    print_helpers::set_attrib(&printer, "width", L"max-intrinsic");
    const int whole = printer.ContentWidth(sheet, 240);
    EXPECT_GT(whole, wrapped);
    EXPECT_EQ(printer.ContentHeight(sheet, whole), printer.ContentHeight(sheet, 240));
}

TEST_F(HTMLitePrinterTest, DrawsFinerPicturesInTheSizeOfThePlainOnes) {
    const auto picture = [](int side) {
        return std::make_shared<MemoryRasterBuffer>(Platform::WritePng(fipWinImage(side, side, 24)));
    };
    const auto images = std::make_shared<ImageMap>();
    images->Add(L"a", picture(12));
    images->Add(L"paper/a", picture(75));
    images->Add(L"b", picture(24));
    printer.SetImages(images);

    Load(L"<img src=a style='display:block'><img src=b style='display:block'>");
    EXPECT_THAT(Print(), ElementsAre(12 * 12 + 24 * 24));
    EXPECT_EQ(printer.GetRootElement().SelectFirst("img").Attribute("src"), "paper/a");
}

TEST_F(HTMLitePrinterTest, KeepsMarkedElementsTogetherUnlessTheyFitNowhere) {
    Load(Block(20, kTogether) + Block(40) + Block(50, kTogether) + Block(10, kTogether));
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(60, 60));
    EXPECT_THAT(used, ElementsAre(96, 60));

    Load(Block(60) + L"<div style='margin-bottom:20px' " + kTogether + L">" + Block(30) + L"</div>" + Block(10));
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(90, 10));
    EXPECT_THAT(used, ElementsAre(96, 10));

    Load(Block(150, kTogether));
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(96, 54));

    Load(L"<div " + kTogether + L">" + Block(50) + L"<div " + kTogether + L">" + Block(30) + Block(30) + L"</div>" +
         Block(100) + L"</div>");
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(50, 96, 64));
}

TEST_F(HTMLitePrinterTest, AMarkedElementLeavesTheRestOfAUsedSheet) {
    Load(Block(90, kTogether));
    const int bottom = GetDeviceCaps(sheet, VERTRES) - 50;
    printer.BeginPages(sheet, 240);
    EXPECT_EQ(printer.PrintPageRect({0, bottom - 48, 240, bottom}), 48);
    printer.NextPage(sheet, false);
    EXPECT_NEAR(printer.PrintPageRect({0, 50, 240, bottom}), 90, 1);
}

TEST_F(HTMLitePrinterTest, EveryLineIsPrintedWholeAndOnce) {
    std::wstring lines;
    for (int count = 0; count < 20; ++count)
        lines += L"Йодуру<br>";
    const std::wstring staggered = L"<div style='float:right;width:60px;padding-top:7px'>" + lines + L"</div>" + lines;
    for (const auto& [body, columns] : {std::pair(lines, 1), {staggered, 2}}) {
        Load(L"Йодуру");
        const int lineInk = Print().at(0);
        Load(body);
        const std::vector<int> pages = Print();
        EXPECT_GT(pages.size(), 2u);
        EXPECT_EQ(std::reduce(pages.begin(), pages.end()), 20 * columns * lineInk);
        for (const int ink : pages)
            EXPECT_EQ(ink % lineInk, 0);
    }
}

TEST_F(HTMLitePrinterTest, LinesAreLevelAndKeepTheirDistanceAlsoBetweenPixels) {
    Load(L"<div style='line-height:20.25px'>I<br>I<div " + kTogether + L">I<br>I</div>");
    constexpr RECT kInch{0, 0, 2540, 2540};
    const HDC recording = CreateEnhMetaFileW(nullptr, &kInch);
    EXPECT_TRUE(printer.BeginPages(recording, 96));
    for (const int top : {0, 48}) {
        printer.PrintPageRect({0, top, 96, top + 48});
        EXPECT_TRUE(printer.NextPage(recording, true));
    }
    const HENHMETAFILE metafile = CloseEnhMetaFile(recording);

    constexpr RECT kFourTimes{0, 0, 384, 384};
    FillRect(sheet, &sheet.Rect(), static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    EXPECT_TRUE(PlayEnhMetaFile(sheet, metafile, &kFourTimes));
    DeleteEnhMetaFile(metafile);
    std::vector<int> tops;
    for (int y = 1; y < kFourTimes.bottom; ++y) {
        if (Ink({0, y, 40, y + 1}) > 0 && Ink({0, y - 1, 40, y}) == 0)
            tops.push_back(y);
    }
    EXPECT_THAT(tops, ElementsAre(22, 22 + 81, 22 + 192, 22 + 192 + 81));
}

TEST_F(HTMLitePrinterTest, PrintsAnElementWithoutWhatIsOnlyForTheScreen) {
    ElementHTMLite element("screen");
    element.SetContent(L"<style>body{margin:0} @media print{#screen{display:none}}</style>" + Block(5, L"id=screen") +
                       L"<div vesk_purpose=display-only>" + Block(7, L"vesk_purpose=display-only") + L"</div>" +
                       L"<div style='height:10px;overflow:hidden'>" + Block(30) + L"</div>");
    EXPECT_FALSE(printer.LoadElementHtml(nullptr));
    ASSERT_TRUE(printer.LoadElementHtml(&element));
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(10));
    print_helpers::remove_scrolls(&printer);
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(30));
    print_helpers::set_attrib(&printer, "width", L"120px");
    EXPECT_THAT(RowsOfBlocks(), ElementsAre(15));
}

TEST_F(HTMLitePrinterTest, RefusesCallsOutOfOrder) {
    EXPECT_FALSE(printer.BeginPages(sheet, 240));
    Load(Block(10));
    EXPECT_EQ(printer.PrintPageRect(kSheet), 0);
    EXPECT_FALSE(printer.BeginPages(nullptr, 240));
    ASSERT_TRUE(printer.BeginPages(sheet, 240));
    EXPECT_FALSE(printer.BeginPages(sheet, 100));
    EXPECT_FALSE(printer.LoadHtml(L"other"));
    EXPECT_EQ(printer.ContentHeight(sheet, 240), 0);
    EXPECT_EQ(printer.PrintPageRect({0, 0, 239, 96}), 0);
    EXPECT_FALSE(printer.NextPage(sheet, true));
    EXPECT_EQ(printer.PrintPageRect(kSheet), 10);
}

} // namespace
