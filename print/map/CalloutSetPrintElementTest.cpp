#include "print/PrintContext.h"
#include "print/map/testing/MapPrintFixture.h"
#include "ui/html/ImageMap.h"
#include "ui/html/view/ElementHTMLite.h"

using Private::IPrintCalloutInt;

namespace {

/// Counts how often documents ask for a picture that it hasn't.
class CountingImages final : public IImageMap {
public:
    int requests = 0;

    std::shared_ptr<IJQRasterBuffer> Get(const std::wstring&) override {
        ++requests;
        return nullptr;
    }
};

class CalloutSetPrintElementTest : public MapPrintFixture {
protected:
    void Place(const RECT& area) const {
        dynamic_cast<Private::IPrintElementLayoutManagerInt&>(*cards).Place(printer.get(), area, {});
    }

    const PrintElementPtr map = CreateMapPrintElement(*context);
    const PrintElementPtr cards = CreateCalloutSetPrintElement(context->GetPrintContext().GetElementSet(), map);
};

TEST_F(CalloutSetPrintElementTest, PrintsTheCardsOfNumbersAndARule) {
    const RECT area = Area(180, 200);
    OpenCallout(-4000, 0, L"Дом 1", L"целиком на карте");
    OpenCallout(1000, 0, L"Дом 2", L"не печатается");
    OpenCallout(6000, 0, L"Дом 3", L"карточка");
    Measure(map, area);
    Place(area);
    EXPECT_EQ(Height(Measure(cards, area)), 0);

    Callout(map, 1).SetViewMode(IPrintCalloutInt::Simple);
    Callout(map, 2).SetViewMode(IPrintCalloutInt::Simple);
    Container(cards).SetElementVisible(1, false);
    Measure(map, area);
    Place(area);
    EXPECT_EQ(Print(cards, area).Text(), "Дом 3 1 карточка");
}

TEST_F(CalloutSetPrintElementTest, TheRuleClosesTheLastPage) {
    const RECT area = Area(180, 60);
    std::wstring page;
    for (int line = 0; line < 30; ++line)
        page += L"Строка<br>";
    OpenCallout(0, 0, {}, page);
    Measure(map, area);
    Place(area);

    const auto drawn = [&](int page, bool draw) {
        RECT used{};
        const auto picture = Picture(area, [&](HDC dc) {
            const auto job = cards->CreatePrintJob(dc);
            for (int earlier = 1; earlier < page; ++earlier)
                job->MeasurePart(dc, area);
            used = draw ? job->PrintPart(dc, area) : job->MeasurePart(dc, area);
        });
        return std::pair(Shrunk(used), Bounds(*picture, [](COLORREF colour) { return colour != RGB(255, 255, 255); }));
    };
    const int pages = dynamic_cast<Private::IPrintElementLayoutManagerInt&>(*cards).GetPageCount();
    ASSERT_GT(pages, 1);
    for (int number = 1; number <= pages; ++number) {
        const auto [used, ink] = drawn(number, true);
        EXPECT_EQ(ink.right == Shrunk(area).right, number == pages);
        EXPECT_LE(ink.bottom, used.bottom);
        EXPECT_EQ(drawn(number, false), std::pair(used, RECT{}));
    }
}

TEST_F(CalloutSetPrintElementTest, ALongCardIsReadOnceForAllItsPages) {
    const RECT area = Area(180, 60);
    std::wstring page = L"<img src=photo>";
    for (int line = 0; line < 300; ++line)
        page += L"Строка<br>";
    const jqMap::JQCallout& callout = OpenCallout(0, 0, {}, page);
    const auto images = std::make_shared<CountingImages>();
    callout.GetTab(callout.GetActiveTab())->GetElement().SetImages(images);
    Measure(map, area);

    images->requests = 0;
    Place(area);
    const int pages = dynamic_cast<Private::IPrintElementLayoutManagerInt&>(*cards).GetPageCount();
    const auto job = cards->CreatePrintJob(printer.get());
    for (int number = 1; number <= pages; ++number)
        job->PrintPart(printer.get(), area);
    EXPECT_GT(pages, 10);
    EXPECT_LT(images->requests, 10);
}

} // namespace
