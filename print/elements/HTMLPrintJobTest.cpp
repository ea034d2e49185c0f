#include "print/elements/HTMLPrintJob.h"

#include "core/drawing/OwnedDC.h"
#include "platform/Rect.h"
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
    static std::wstring Block(int millimetres) {
        return L"<div style='height:" + std::to_wstring(millimetres) + L"mm'></div>";
    }

    /// In millimetres, both what is offered and what is used.
    int Measure(VeskHidden::IElementPrintJob& job, int height) {
        const RECT used =
            job.MeasurePart(dc.get(), {100, 200, 4100, 200 + HundredthsToDots(100 * height, kDotsPerInch)});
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

    const auto urgent = MakeJob(Block(40));
    urgent->BeginAnywhere();
    EXPECT_EQ(Measure(*urgent, 25), 25);
    EXPECT_EQ(Measure(*urgent, 25), 15);
    EXPECT_FALSE(urgent->HasMore());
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
