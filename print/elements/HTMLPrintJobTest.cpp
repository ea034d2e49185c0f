#include "print/elements/HTMLPrintJob.h"

#include "core/drawing/OwnedDC.h"
#include "platform/Rect.h"
#include "platform/drawing/DeviceContexts.h"
#include "platform/printing/PrinterContexts.h"
#include "print/layout/PaperLengths.h"
#include "testing/PrintServer.h"
#include "ui/html/print/HTMLitePrinter.h"

#include <gtest/gtest.h>

namespace {

constexpr int kDotsPerInch = 600;

class HTMLPrintJobTest : public testing::Test {
protected:
    HTMLPrintJobTest() {
        server.Start();
        dc.reset(CreateDCW(L"Office", nullptr));
    }

    auto MakeJob(const std::wstring& body, bool restartEachCall = false) {
        const auto printer = std::make_shared<HTMLitePrinter>();
        printer->LoadHtml(L"<body style='margin:0'>" + body);
        return CreateHTMLPrintJob(printer, restartEachCall);
    }
    static std::wstring Block(int millimetres, const std::wstring& attributes = {}) {
        return L"<div " + attributes + L" style='height:" + std::to_wstring(millimetres) + L"mm'></div>";
    }

    /// At the foot of the page. In millimetres, both what is offered and what is used.
    int Measure(VeskHidden::IElementPrintJob& job, int height) {
        const int foot = GetDeviceCaps(dc.get(), VERTRES);
        const RECT used =
            job.MeasurePart(dc.get(), {100, foot - HundredthsToDots(100 * height, kDotsPerInch), 4100, foot});
        return (DotsToHundredths(Height(used), kDotsPerInch) + 50) / 100;
    }

    Testing::PrintServer server;
    OwnedDC dc;
};

TEST_F(HTMLPrintJobTest, AHighDocumentDoesNotBeginInALowStrip) {
    const auto high = MakeJob(Block(40));
    EXPECT_EQ(Measure(*high, 25), 0);
    EXPECT_TRUE(high->HasMore());
    EXPECT_EQ(Measure(*high, 200), 40);
    EXPECT_FALSE(high->HasMore());
    EXPECT_EQ(Measure(*high, 200), 0);

    EXPECT_EQ(Measure(*MakeJob(Block(20)), 25), 20);
    EXPECT_EQ(Measure(*MakeJob(Block(20)), 15), 0);

    const auto urgent = MakeJob(Block(40));
    urgent->BeginAnywhere();
    EXPECT_EQ(Measure(*urgent, 25), 25);
    EXPECT_EQ(Measure(*urgent, 25), 15);
    EXPECT_FALSE(urgent->HasMore());
}

TEST_F(HTMLPrintJobTest, ADocumentWaitsForRoomForWhatItBeginsWith) {
    const std::wstring body = Block(60, L"vesk_full_h_print=1") + Block(40);
    const auto job = MakeJob(body);
    EXPECT_EQ(Measure(*job, 50), 0);
    EXPECT_EQ(Measure(*job, 50), 0);
    EXPECT_TRUE(job->HasMore());
    EXPECT_EQ(Measure(*job, 70), 70);
    EXPECT_EQ(Measure(*job, 70), 30);
    EXPECT_FALSE(job->HasMore());

    const auto urgent = MakeJob(body);
    urgent->BeginAnywhere();
    EXPECT_EQ(Measure(*urgent, 50), 50);
    EXPECT_EQ(Measure(*urgent, 60), 50);
    EXPECT_FALSE(urgent->HasMore());
}

TEST_F(HTMLPrintJobTest, NoSheetHoldsOnlyTheGapAboveWhatMovesOn) {
    const auto job = MakeJob(Block(100) + Block(2) + Block(99, L"vesk_full_h_print=1"));
    EXPECT_EQ(Measure(*job, 100), 100);
    EXPECT_EQ(Measure(*job, 100), 99);
    EXPECT_FALSE(job->HasMore());
}

TEST_F(HTMLPrintJobTest, ADocumentFlowsOnOrBeginsAnew) {
    std::wstring lines;
    for (int line = 1; line <= 20; ++line)
        lines += L"<div style='height:10mm'>" + std::to_wstring(line) + L"</div>";
    const auto flowing = MakeJob(lines);
    const auto repeating = MakeJob(L"Купон", true);

    const RECT nineLines{0, 0, 2000, 2100};
    const RECT foot{0, 3000, 2000, 3500};
    const DOCINFOW document{L"lines"};
    StartDocW(dc.get(), &document);
    for (flowing->MeasurePart(dc.get(), nineLines); flowing->HasMore(); EndPage(dc.get())) {
        StartPage(dc.get());
        flowing->PrintPart(dc.get(), nineLines);
        repeating->PrintPart(dc.get(), foot);
    }
    EndDoc(dc.get());
    EXPECT_EQ(server.Job(1).Text(1), "10 11 12 13 14 15 16 17 18 Купон");
    EXPECT_EQ(server.Job(1).Text(2), "19 20 Купон");
}

} // namespace
