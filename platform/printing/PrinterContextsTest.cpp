#include "platform/printing/PrinterContexts.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/Metafiles.h"
#include "platform/drawing/testing/TestPicture.h"
#include "platform/html/HtmlPrintDocument.h"
#include "testing/PrintServer.h"

#include <gmock/gmock.h>

using namespace Testing;
using testing::ContainsRegex;
using testing::ElementsAre;
using testing::FieldsAre;
using testing::Gt;
using testing::UnorderedElementsAre;

namespace {

class Printing : public testing::Test {
protected:
    Printing() { server.Start(); }
    ~Printing() override { DeleteDC(dc); }

    void BeginPage(const DEVMODEW* mode = nullptr) {
        DeleteDC(std::exchange(dc, CreateDCW(L"Office", mode)));
        const DOCINFOW document{L"Ёлка"};
        ASSERT_GT(StartDocW(dc, &document), 0);
        ASSERT_GT(StartPage(dc), 0);
    }

    bool Finish() { return EndPage(dc) > 0 && EndDoc(dc) > 0; }

    PrintServer server;
    HDC dc = nullptr;
};

TEST_F(Printing, PapersHaveTheirStandardNamesAndSizes) {
    EXPECT_THAT(EnumPrintersW().value(), ElementsAre(L"Office", L"Photo"));
    EXPECT_EQ(OpenPrinterW(L"Nowhere"), nullptr);

    const HANDLE printer = OpenPrinterW(GetDefaultPrinterW());
    EXPECT_EQ(GetPrinterW(printer).value().pDevMode.dmPaperSize, DMPAPER_A4);
    ClosePrinter(printer);
    const WORD postcard = DeviceCapabilitiesW(L"Photo").at(0).id;
    EXPECT_THAT(postcard, Gt(DMPAPER_USER));
    EXPECT_THAT(DeviceCapabilitiesW(L"Office"),
                UnorderedElementsAre(FieldsAre(DMPAPER_A4, L"A4", SIZE{2100, 2970}),
                                     FieldsAre(DMPAPER_A3, L"A3", SIZE{2970, 4200}),
                                     FieldsAre(postcard, L"Postcard", SIZE{1000, 1480})));

    server.Start(PrintServer::Queues::OnlyPhoto);
    EXPECT_EQ(GetDefaultPrinterW(), L"Photo");
    server.Stop();
    EXPECT_EQ(GetDefaultPrinterW(), L"");
    EXPECT_EQ(EnumPrintersW(), std::nullopt);
    EXPECT_EQ(DeviceCapabilitiesW(L"Office").size(), 3u);
}

TEST_F(Printing, TextStaysSearchableAndLiesWhereItWasDrawn) {
    BeginPage();
    const RECT frame{0, 0, 10000, 5000};
    const HDC recording = CreateEnhMetaFileW(dc, &frame);
    HtmlPrintDocument html("print");
    html.Load("<body><p>Съешь ещё этих <b>мягких</b> булок, office</p></body>");
    ASSERT_EQ(html.Measure(378, {2362, 1181}), 1);
    html.Render(recording, {}, 0);
    const HENHMETAFILE metafile = CloseEnhMetaFile(recording);
    const RECT place{0, 2000, 2362, 3181};
    PlayEnhMetaFile(dc, metafile, &place);
    DeleteEnhMetaFile(metafile);

    const LOGFONTW description{.lfHeight = -100, .lfFaceName = L"Tahoma"};
    const HFONT font = CreateFontIndirectW(&description);
    SelectObject(dc, font);
    TextOutW(dc, 482, 482, L"стр. 1", 6);
    DeleteObject(font);
    StretchBlt(dc, 0, 4000, 600, 300, TestPicture(200, 100), 0, 0, 200, 100, SRCCOPY);
    ASSERT_TRUE(Finish());

    const PrintedJob job = server.Job(1);
    EXPECT_EQ(job.Text(), "Съешь ещё этих мягких булок, office стр. 1");
    EXPECT_THAT(job.Read("pdffonts"), ContainsRegex("yes +yes +yes"));
    EXPECT_THAT(job.Read("pdfimages -list"), ContainsRegex("image +200 +100 .* 200 +200 "));
    // The printable area begins 118 pixels in, so this is an inch from the sheet's edge.
    EXPECT_THAT(job.Read("pdftotext -bbox", "-"), ContainsRegex("xMin=\"72\\.0[^>]*>стр"));
}

TEST_F(Printing, TheJobHasPaperOrientationAndCopies) {
    const DEVMODEW mode{L"Office", DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES, DMORIENT_LANDSCAPE, DMPAPER_A3, 3};
    BeginPage(&mode);
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), 9921);
    EXPECT_EQ(GetDeviceCaps(dc, PHYSICALOFFSETY), 118);
    EXPECT_EQ(GetDeviceCaps(dc, VERTSIZE), 287);
    ASSERT_TRUE(Finish());

    const PrintedJob job = server.Job(1);
    EXPECT_THAT(job.Read("pdfinfo"), ContainsRegex("1190\\.[0-9]+ x 841\\.[0-9]+ pts"));
    EXPECT_EQ(job.Attribute("job-name"), "Ёлка");
    EXPECT_EQ(job.Attribute("media"), "iso_a3_297x420mm");
    EXPECT_EQ(job.Attribute("print-scaling"), "none");
    EXPECT_EQ(job.Attribute("copies"), "3");
}

TEST_F(Printing, OnlyAnAcceptedDocumentSucceeds) {
    BeginPage();
    EXPECT_GT(AbortDoc(dc), 0);
    EXPECT_EQ(EndDoc(dc), 0);

    BeginPage();
    server.Start(PrintServer::Queues::Rejecting);
    EXPECT_FALSE(Finish());

    BeginPage();
    server.Stop();
    EXPECT_FALSE(Finish());

    BeginPage();
    server.Start();
    EXPECT_TRUE(Finish());
    EXPECT_EQ(server.JobCount(), 1);
}

} // namespace
