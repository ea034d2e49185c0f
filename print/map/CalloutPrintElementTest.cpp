#include "print/map/CalloutPrintElement.h"

#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "map/view/balloons/PlacedObject.h"
#include "platform/objects/Object.h"
#include "print/PrintContext.h"
#include "print/map/CoordConverterManager.h"
#include "print/map/PrintCalloutPlaces.h"
#include "print/map/testing/MapPrintFixture.h"

using Private::IPrintCalloutInt;

namespace {

/// Notes the tags of what is added.
class TestMenu final : public Object<VeskCore::IControlSet> {
public:
    std::vector<std::wstring> tags;

    HRESULT AddControl(IUnknown* control) override {
        tags.push_back(Ask(QueryAs<VeskCore::IControlAppearance>(control), &VeskCore::IControlAppearance::get_Tag));
        return S_OK;
    }
    HRESULT RemoveControl(IUnknown*) override { return E_NOTIMPL; }
};

class CalloutPrintElementTest : public MapPrintFixture {
protected:
    PrintElementPtr MakeElement(const jqMap::JQCallout& callout) const {
        const PrintElementPtr element =
            CreateCalloutPrintElement(context->GetPrintContext().GetElementSet(), Frame().Handle(), callout, true);
        dynamic_cast<IPrintCalloutInt&>(*element).PrepareContent(printer.get());
        return element;
    }

    /// The map on the whole page, in a window that is so many times smaller.
    static MapPrintElement::CoordConverterManager ViewOf(const jqMap::GeoRect& extent, int times) {
        MapPrintElement::CoordConverterManager view(2, 4);
        view.SetGeoRect(extent);
        view.SetPageRect({0, 0, 4000, 4000});
        view.SetWindowRect({0, 0, 4000 / times, 4000 / times});
        return view;
    }

    static std::vector<std::wstring> CommandsOf(IPrintCalloutInt& callout) {
        const auto menu = MakeObject<TestMenu>();
        callout.AddPreviewCommands(*menu.Get());
        return menu->tags;
    }
};

TEST_F(CalloutPrintElementTest, TheTitleIsPrintedAsItIs) {
    const PrintElementPtr element =
        MakeElement(OpenCallout(0, 0, L"Ёлка <b> & К°", L"<p>Вход со двора</p><p vesk_purpose=display-only>Ещё</p>"));
    EXPECT_FALSE(element->CreatePrintJob(printer.get()));

    auto& callout = dynamic_cast<IPrintCalloutInt&>(*element);
    callout.SetLabel(L"7");
    callout.SetViewMode(IPrintCalloutInt::Simple);
    EXPECT_EQ(Print(element, Area(100, 100)).Text(), "Ёлка <b> & К° 7 Вход со двора");
}

TEST_F(CalloutPrintElementTest, ALargeOneBecomesANumberForGood) {
    const jqMap::JQCallout& callout = OpenCallout(0, 0, {}, L"<div style='padding: 30mm 80mm 0 0'>Дом</div>");
    const struct {
        int width, height;
        IPrintCalloutInt::ViewMode mode;
    } cases[] = {
        {180, 140, IPrintCalloutInt::Full}, {160, 140, IPrintCalloutInt::Simple}, {180, 120, IPrintCalloutInt::Simple}};
    for (const auto& [width, height, mode] : cases) {
        const PrintElementPtr element = MakeElement(callout);
        auto& printed = dynamic_cast<IPrintCalloutInt&>(*element);
        printed.FitToPage(printer.get(), Area(width, height));
        EXPECT_EQ(printed.GetViewMode(), mode);
        std::vector<std::wstring> commands{L"Vesk.PrintCalloutViewMode", L"Vesk.PrintCalloutPrinting"};
        if (mode == IPrintCalloutInt::Simple)
            commands.erase(commands.begin());
        EXPECT_EQ(CommandsOf(printed), commands);
    }
}

TEST_F(CalloutPrintElementTest, StandsInASmallWindowWhereItDoesOnPaper) {
    const PrintElementPtr element = MakeElement(OpenCallout(0, 0, {}, L"Дом"));
    auto& callout = dynamic_cast<IPrintCalloutInt&>(*element);
    const OffscreenDC dc(nullptr, {0, 0, 800, 800});
    for (const int times : {5, 7, 9, 11, 13, 16, 19}) {
        const auto view = ViewOf(Map().GetVisibleExtent(), times);
        callout.Paint(dc, view);
        const RECT shown = callout.GetRect(),
                   printed = jqMap::RectAround(callout.GetPlace(view).centre, callout.GetPlace(view).size);
        const double pixel = double(Width(view.GetPageRect())) / Width(view.GetWindowRect());
        for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
            EXPECT_NEAR(shown.*side, printed.*side / pixel, 0.7) << times;
    }
}

TEST_F(CalloutPrintElementTest, ItsFrameIsAsWideOnPaperAsTheMaps) {
    const PrintElementPtr element = MakeElement(OpenCallout(0, 0, {}, L"Дом"));
    auto& callout = dynamic_cast<IPrintCalloutInt&>(*element);
    const auto page = ViewOf(Map().GetVisibleExtent(), 1);
    const auto picture = Picture(
        page.GetPageRect(), [&](HDC dc) { callout.Paint(dc, page); }, 1);
    const PrintCalloutPlace place = callout.GetPlace(page);
    const LONG left = jqMap::RectAround(place.centre, place.size).left;
    int dots = 0;
    for (LONG x = left - 20; x < left + 20; ++x)
        dots += GetPixel(*picture, x, place.centre.y) == RGB(0, 0, 0);
    EXPECT_EQ(dots, HundredthsToDots(30, kDotsPerInch));
}

TEST_F(CalloutPrintElementTest, IsDraggedAndKeepsItsPlaceOnThePage) {
    const PrintElementPtr element = MakeElement(OpenCallout(0, 0, {}, L"Дом"));
    auto& callout = dynamic_cast<IPrintCalloutInt&>(*element);
    const auto view = ViewOf(Map().GetVisibleExtent(), 5);
    const OffscreenDC dc(nullptr, {0, 0, 800, 800});
    const auto centre = [&] { return jqMap::CentreOf(callout.GetRect()); };
    const auto send = [&](UINT message, POINT point) {
        return callout.HandleMouse(message, 0, MAKELPARAM(point.x, point.y), view);
    };

    callout.Paint(dc, view);
    const POINT start = centre();
    EXPECT_FALSE(send(WM_LBUTTONDOWN, {5, 5}));
    EXPECT_FALSE(send(WM_MOUSEMOVE, start));
    EXPECT_TRUE(send(WM_LBUTTONDOWN, {start.x - 4, start.y + 3}));
    EXPECT_TRUE(send(WM_MOUSEMOVE, {start.x - 104, start.y + 153}));
    EXPECT_TRUE(send(WM_LBUTTONUP, {}));
    EXPECT_FALSE(send(WM_MOUSEMOVE, start));
    callout.Paint(dc, view);
    EXPECT_EQ(centre(), (POINT{start.x - 100, start.y + 150}));

    const POINT anchor = view.GeoToWindow(kPlace);
    const POINT offset{centre().x - anchor.x, centre().y - anchor.y};
    callout.Paint(dc, ViewOf(Map().GetVisibleExtent(), 10));
    EXPECT_NEAR(centre().x, (anchor.x + offset.x) / 2, 1);
    EXPECT_NEAR(centre().y, (anchor.y + offset.y) / 2, 1);

    // Another window may take the mouse amid a drag.
    callout.Paint(dc, view);
    EXPECT_TRUE(send(WM_LBUTTONDOWN, centre()));
    ReleaseCapture();
    EXPECT_FALSE(send(WM_MOUSEMOVE, start));

    // It stays on the map.
    EXPECT_TRUE(send(WM_LBUTTONDOWN, centre()));
    EXPECT_TRUE(send(WM_MOUSEMOVE, {-500, 5000}));
    EXPECT_EQ(callout.GetRect().left, 0);
    EXPECT_EQ(callout.GetRect().bottom, 800);
}

} // namespace
