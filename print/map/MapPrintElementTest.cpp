#include "core/text/Conversion.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/view/IJQGraphic.h"
#include "print/map/testing/MapPrintFixture.h"

using Private::IPrintCalloutInt;

namespace {

/// A red square about a place of the map, only on pictures of it.
class Mark final : public jqMap::IJQGraphic {
public:
    explicit Mark(jqMap::tagGeoPoint place) : m_place(place) {}

private:
    bool ProcessMessage(UINT, WPARAM, LPARAM) override { return false; }
    void Draw(jqMap::IJQDevice&) override {}
    void DrawOnOutputDevice(jqMap::IJQDevice& device) override {
        const POINT centre = jqMap::MapToDevice(*device.GetTransform(), m_place);
        const RECT square = jqMap::Grown({centre.x, centre.y, centre.x, centre.y}, 12);
        const jqMap::GdiObject red(CreateSolidBrush(RGB(255, 0, 0)));
        FillRect(jqMap::DeviceContextOf(device), &square, static_cast<HBRUSH>(red.get()));
    }
    std::string GetName() const override { return "mark"; }
    int GetZOrder() const override { return 0; }
    bool IsOwnedElsewhere() const override { return false; }

    jqMap::tagGeoPoint m_place;
};

class MapPrintElementTest : public MapPrintFixture {
protected:
    Private::IPrintElementMapInt& MapInt() const { return dynamic_cast<Private::IPrintElementMapInt&>(*map); }
    Private::IPreviewActiveElementInt& Active() const { return dynamic_cast<Private::IPreviewActiveElementInt&>(*map); }

    /// In tenths of a millimetre.
    static RECT Tenths(const RECT& rect) {
        const auto convert = [](int dots) { return MulDiv(dots, 254, kDotsPerInch); };
        return {convert(rect.left), convert(rect.top), convert(rect.right), convert(rect.bottom)};
    }

    const PrintElementPtr map = CreateMapPrintElement(*context);
};

TEST_F(MapPrintElementTest, ShowsWhatTheWindowShowsOrFillsItsArea) {
    Show(kPlace, 5000);
    const jqMap::GeoRect extent = Map().GetVisibleExtent();
    const double proportion = double(extent.SpanY()) / double(extent.SpanX());
    const RECT square = Tenths(Measure(map, Area(180, 180)));
    EXPECT_EQ(square.left, 6);
    EXPECT_EQ(square.top, 6);
    EXPECT_NEAR(Width(square), 1788, 2);
    EXPECT_NEAR(Height(square), 1788 * proportion, 2);

    const RECT large = Tenths(Measure(map, Area(400, 1000)));
    EXPECT_EQ(large.left, 506);
    EXPECT_NEAR(Width(large), 2988, 2);

    MapInt().SetFullPage(true);
    const RECT full = Tenths(Measure(map, Area(180, 180)));
    EXPECT_NEAR(Width(full), 1788, 2);
    EXPECT_NEAR(Height(full), 1788, 2);
    const RECT visible = Tenths(MapInt().GetVisibleFrame());
    EXPECT_NEAR(Width(visible), Width(square), 2);
    EXPECT_NEAR(visible.top + visible.bottom, full.top + full.bottom, 2);
}

TEST_F(MapPrintElementTest, CalloutsPointAtTheirPlaces) {
    View().AddGraphic(new Mark({kPlace.x - 3000, kPlace.y + 2000}));
    OpenCallout(-3000, 2000, {}, L"Здесь");

    for (const bool fullPage : {false, true}) {
        MapInt().SetFullPage(fullPage);
        RECT used{};
        const auto picture =
            Picture(Area(180, 240), [&](HDC dc) { used = map->CreatePrintJob(dc)->PrintPart(dc, Area(180, 240)); });
        const POINT mark = jqMap::CentreOf(Bounds(*picture, [](COLORREF colour) { return colour == RGB(255, 0, 0); }));

        Active().DrawPreviewOverlay(*picture, Shrunk(used), used, 1, 0);
        const RECT callout = Callout(map, 0).GetBounds();
        EXPECT_NEAR(callout.left + 2, mark.x, 1);
        EXPECT_NEAR(callout.bottom - 2, mark.y, 1);
    }
}

TEST_F(MapPrintElementTest, ACalloutPointsAtItsHouseAlsoWhereThatIsFlatOnPaper) {
    jqMap::IJQMapLayer& houses = *Map().GetProject().GetLayerByName(MapView::m_cstrLayNameHouse);
    std::uint32_t highest = 0;
    houses.QueryObjects(Map().GetFullExtent(), [&, height = 0](const jqMap::GeoObject& house) mutable {
        if (house.GetParts().front().GetHeight() > height) {
            height = house.GetParts().front().GetHeight();
            highest = house.GetObjectId();
        }
    });
    const jqMap::GeoObject house = *houses.GetObject(highest);
    const jqMap::tagGeoPoint ground = ObjectRepresentativePoint(house);
    const jqMap::tagGeoPoint roof = RaisedPoint(Map().GetProject(), ground, house.GetParts().front().GetHeight());
    ASSERT_FALSE(house.IsPointInArea(roof));
    Show(ground, 1400);
    jqMap::JQCallout& callout = OpenCallout(roof.x - kPlace.x, roof.y - kPlace.y, {}, L"Дом");
    callout.SetName("i_" + std::to_string(highest) + WideToAnsi(ProjectLayerTag(houses)));

    for (const bool raised : {true, false, true}) {
        Map().SetHouses3D(raised);
        Measure(map, Area(180, 180));
        EXPECT_EQ(Callout(map, 0).GetAnchor(), raised ? roof : ground);
    }
}

TEST_F(MapPrintElementTest, NumbersTheCalloutsThatArePrintedAsNumbers) {
    for (const int x : {-9000, -4000, 1000, 6000})
        OpenCallout(x, 0, {}, L"Дом");
    Measure(map, Area(180, 180));
    ASSERT_EQ(Container(map).GetElementCount(), 4);
    for (int index = 0; index < 3; ++index)
        Callout(map, index).SetViewMode(IPrintCalloutInt::Simple);
    Container(map).SetElementVisible(1, false);

    Active().SetPrinting(true);
    EXPECT_EQ(Print(map, Area(180, 180)).Text(), "Дом 2 1");

    // One that leaves the printed map comes back as it was.
    const PrintElementPtr first = Container(map).GetElement(0);
    Show({kPlace.x + 12000, kPlace.y}, 2000);
    EXPECT_EQ(Print(map, Area(180, 180)).Text(), "Дом 1");
    Show(kPlace, 2000);
    EXPECT_EQ(Print(map, Area(180, 180)).Text(), "2 Дом 1");
    EXPECT_EQ(Container(map).GetElementCount(), 4);
    EXPECT_EQ(Container(map).GetElement(3), first);
}

TEST_F(MapPrintElementTest, PrintsACalloutThatHasClosedMeanwhile) {
    jqMap::JQCallout& callout = OpenCallout(0, 0, L"Дом", L"Вход со двора");
    Measure(map, Area(180, 180));
    callout.Close();
    EXPECT_FALSE(Callout(map, 0).GetCallout());

    Active().SetPrinting(true);
    EXPECT_EQ(Print(map, Area(180, 180)).Text(), "Дом Вход со двора");
}

} // namespace
