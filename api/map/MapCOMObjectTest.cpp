#include "api/map/MapCOMObject.h"

#include "api/idl/BaseView.h"
#include "api/idl/Menus.h"
#include "api/idl/Rasters.h"
#include "api/rows/Features.h"
#include "api/util/values/Geometry.h"
#include "map/ui/testing/MapWindowFixture.h"

namespace {

using namespace VeskCore;
using namespace VeskUtil;

class MapCOMObjectTest : public MapWindowFixture {
protected:
    ComPtr<ILayer> Find(const wchar_t* tag) const { return Ask(layers, &ILayerCollection::FindLayer, tag); }

    const ComPtr<IMap> map = Ask(context->GetBaseViewThread(std::make_shared<COMClientInternal>()).As<IBaseViewFrame>(),
                                 &IBaseViewFrame::get_Map);
    const ComPtr<ILayerCollection> layers = Ask(map, &IMap::get_Layers);
};

TEST_F(MapCOMObjectTest, MovesTheMap) {
    const jqMap::GeoRect full = ReadMapRect(Ask(map, &IMap::get_FullExtent));
    const jqMap::tagGeoPoint middle = jqMap::CentreOf(full);

    Tell(map, &IMap::ShowPos, MakeMapPoint(middle), 3000, VARIANT_FALSE, VARIANT_FALSE);
    Tell(map, &IMap::ShowPos, MakeMapPoint(middle.x + 5000.9, middle.y), 0, VARIANT_FALSE, VARIANT_TRUE);
    EXPECT_NEAR(View().GetCurrentScale(), 3000, 2);
    EXPECT_NEAR(Centre().x, middle.x + 5000, 2);

    const jqMap::GeoRect wanted(middle, jqMap::PointAdd(middle, {80000, 10000}));
    Tell(map, &IMap::SetMapVisibleRect, MakeMapRect(wanted), VARIANT_TRUE);
    const ComPtr<IMapRect> visible = Ask(map, &IMap::GetMapVisibleRect);
    EXPECT_NEAR(Ask(visible, &IMapRect::get_Width), 80000, 2);
    EXPECT_EQ(visible->put_MinX(0), E_NOTIMPL);

    Tell(map, &IMap::ShowFullExtent);
    EXPECT_NEAR(Map().GetVisibleExtent().SpanY(), full.SpanY(), 2);
}

TEST_F(MapCOMObjectTest, CopiesAPartOfThePicture) {
    Map().ShowWholeMap();
    const HDC window = GetDC(Map().Handle());
    const HDC copy = CreateCompatibleDC(window);
    const HBITMAP bitmap = CreateCompatibleBitmap(window, 120, 120);
    SelectObject(copy, bitmap);

    Tell(map, &IMap::CopyMap, MakeDevRect(300, 250, 400, 350), copy, MakeDevPoint(10, 20));
    for (int step = 0; step < 100; step += 9)
        EXPECT_EQ(GetPixel(copy, 10 + step, 20 + step), GetPixel(window, 300 + step, 250 + step)) << step;
    EXPECT_EQ(map->CopyMap(nullptr, copy, nullptr), E_FAIL);

    DeleteDC(copy);
    DeleteObject(bitmap);
    ReleaseDC(Map().Handle(), window);
}

TEST_F(MapCOMObjectTest, ALayerHasOneObjectHoweverItIsReached) {
    const ComPtr<ILayer> houses = Find(L"Vesk_Map_UMLRHOUS");
    ASSERT_TRUE(houses);
    EXPECT_EQ(Find(L"VESK_MAP_UMLRHOUS"), houses);

    const int nestedId = Layer("UMLRHOUS").GetSubLayers().front()->GetId();
    EXPECT_EQ(Ask(map.As<VeskHidden::IMapPriv>(), &VeskHidden::IMapPriv::GetLayerById, nestedId), houses);
    EXPECT_EQ(Ask(CreateMapFeature(context->GetCOMDatabase(), Layer("UMLRHOUS").GetId(), 1), &IFeature::get_Layer),
              houses);

    for (const wchar_t* tag : {L"Vesk_Map_", L"Vesk_Map_umlrhous", L"UMLRHOUS"})
        EXPECT_FALSE(Find(tag)) << tag;
    ComPtr<ILayer> none;
    EXPECT_EQ(layers->FindLayer(nullptr, none.Receive()), E_INVALIDARG);
}

TEST_F(MapCOMObjectTest, ALayerTellsOfItselfAndCannotBeSwitched) {
    const ComPtr<ILayer> houses = Find(L"Vesk_Map_UMLRHOUS");
    EXPECT_EQ(Ask(houses.As<IControlAppearance>(), &IControlAppearance::get_Caption), L"Здания");
    EXPECT_EQ(Ask(Ask(houses.As<IVeskLayer>(), &IVeskLayer::get_Table), &ITable::get_Type), L"vesk_map_building");
    EXPECT_EQ(houses->put_VisibleState(VARIANT_FALSE), S_FALSE);
    EXPECT_EQ(houses->put_VisibleState(VARIANT_TRUE), S_OK);

    const ComPtr<ILayer> fountains = Find(L"Vesk_Map_Fountain");
    EXPECT_FALSE(Ask(fountains.As<IVeskLayer>(), &IVeskLayer::get_Table));
    EXPECT_TRUE(Ask(fountains, &ILayer::CheckVisible, 5000, DeviceTypePrinter));
    EXPECT_FALSE(Ask(fountains, &ILayer::CheckVisible, 50000, DeviceTypeWindow));
    VARIANT_BOOL visible{};
    EXPECT_EQ(fountains->CheckVisible(5000, DeviceType(3), &visible), E_INVALIDARG);
}

TEST_F(MapCOMObjectTest, WhatOutlivesTheWindowFails) {
    const ComPtr<ILayer> houses = Find(L"Vesk_Map_UMLRHOUS");
    const ComPtr<IPopupMenu> menu = Ask(map, &IMap::get_ContextMenu);
    const auto transformation = Ask(map, &IMap::get_CoordinateTransformation).As<IMapCoordinateTransformationUTM>();
    context.reset();

    VARIANT_BOOL visible{};
    ComPtr<ITable> table;
    EXPECT_EQ(houses->get_VisibleState(&visible), E_FAIL);
    EXPECT_EQ(houses.As<IVeskLayer>()->get_Table(table.Receive()), E_FAIL);
    EXPECT_EQ(menu->Show(MakeDevPoint(1, 1).Get(), nullptr, nullptr), E_FAIL);
    EXPECT_EQ(map->ShowFullExtent(), E_FAIL);
    EXPECT_EQ(map->get_Layers(nullptr), E_FAIL);
    EXPECT_EQ(map->get_HWindow(nullptr), E_POINTER);
    EXPECT_EQ(map->ShowPos(nullptr, 0, VARIANT_FALSE, VARIANT_FALSE), E_INVALIDARG);
    EXPECT_NE(Ask(transformation, &IMapCoordinateTransformationUTM::get_Zone), L"") << "it needs no window";
}

} // namespace
