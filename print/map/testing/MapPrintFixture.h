#pragma once

#include "core/drawing/OffscreenDC.h"
#include "core/drawing/OwnedDC.h"
#include "core/drawing/OwnedMetafile.h"
#include "map/ui/callouts/VeskCalloutDrawHelper.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/drawing/Drawing.h"
#include "platform/printing/PrinterContexts.h"
#include "print/elements/PrintElements.h"
#include "print/layout/PaperLengths.h"
#include "print/map/IPrintCalloutInt.h"
#include "testing/PrintServer.h"

/// The sample town's map with callouts of the test's own, and a printer of 600 dots per inch.
class MapPrintFixture : public MapWindowFixture {
protected:
    static constexpr jqMap::tagGeoPoint kPlace{549000, 574300};
    static constexpr int kDotsPerInch = 600;

    MapPrintFixture() {
        server.Start();
        printer.reset(CreateICW(GetDefaultPrinterW(), nullptr));
        Map().GetProject().SetParam(jqMap::kParamAnimatedNavigation, false);
        Show(kPlace, 2000);
    }

    /// It lies to the upper right of its anchor, which counts from kPlace.
    jqMap::JQCallout& OpenCallout(int x, int y, const std::wstring& title, const std::wstring& page) const {
        auto* callout = new jqMap::JQCallout;
        callout->SetDrawHelper(std::make_shared<VeskCalloutDrawHelper>(*context));
        callout->SetTitle(title);
        callout->ShowAt(View(), {kPlace.x + x, kPlace.y + y}, 30, -90, {80, 40}, "test", page, 0);
        View().AddGraphic(callout);
        return *callout;
    }

    /// From the printable area's corner, in millimetres.
    static RECT Area(int width, int height) {
        return {0, 0, HundredthsToDots(width * 100, kDotsPerInch), HundredthsToDots(height * 100, kDotsPerInch)};
    }

    RECT Measure(const PrintElementPtr& element, const RECT& area) const {
        return element->CreatePrintJob(printer.get())->MeasurePart(printer.get(), area);
    }

    /// The element's first part, alone on a page.
    Testing::PrintedJob Print(const PrintElementPtr& element, const RECT& area) const {
        const OwnedDC dc(CreateDCW(GetDefaultPrinterW(), nullptr));
        const DOCINFOW document{L"test"};
        StartDocW(dc.get(), &document);
        StartPage(dc.get());
        element->CreatePrintJob(dc.get())->PrintPart(dc.get(), area);
        EndPage(dc.get());
        EndDoc(dc.get());
        return server.Job(server.JobCount());
    }

    static constexpr int kTimesSmaller = 5;

    static constexpr RECT Shrunk(const RECT& rect, int times = kTimesSmaller) {
        return {rect.left / times, rect.top / times, rect.right / times, rect.bottom / times};
    }

    /// A small picture of an area of the page with what is drawn on it.
    std::unique_ptr<OffscreenDC> Picture(const RECT& area, const std::function<void(HDC)>& draw,
                                         int timesSmaller = kTimesSmaller) const {
        const RECT frame{0, 0, DotsToHundredths(area.right, kDotsPerInch), DotsToHundredths(area.bottom, kDotsPerInch)};
        const HDC recording = CreateEnhMetaFileW(printer.get(), &frame);
        draw(recording);
        const OwnedMetafile page(CloseEnhMetaFile(recording));

        const RECT place = Shrunk(area, timesSmaller);
        auto picture = std::make_unique<OffscreenDC>(nullptr, place);
        FillRect(*picture, &place, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
        PlayEnhMetaFile(*picture, page.get(), &place);
        return picture;
    }

    /// What the pixels of such colours cover.
    static RECT Bounds(const OffscreenDC& picture, const std::function<bool(COLORREF)>& counts) {
        RECT bounds{};
        for (LONG y = 0; y < picture.Rect().bottom; ++y)
            for (LONG x = 0; x < picture.Rect().right; ++x)
                if (counts(GetPixel(picture, x, y)))
                    bounds = jqMap::Joined(bounds, {x, y, x + 1, y + 1});
        return bounds;
    }

    static Private::IPrintElementContainerInt& Container(const PrintElementPtr& element) {
        return dynamic_cast<Private::IPrintElementContainerInt&>(*element);
    }
    static Private::IPrintCalloutInt& Callout(const PrintElementPtr& map, int index) {
        return dynamic_cast<Private::IPrintCalloutInt&>(*Container(map).GetElement(index));
    }

    Testing::PrintServer server;
    OwnedDC printer;
};
