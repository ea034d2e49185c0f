#pragma once

#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "map/engine/device/GraphLib.h"

// All inline, so that the tests of the folders above can use it too.
namespace jqMap {

/// A map of eight kilometres square in centimetres, starting at 1:5000: streets every 200 m in both directions, two
/// houses, and whatever a test adds.
struct TestMap {
    enum LayerId { kStreets = 1, kHouses, kFirstFreeLayer };
    static constexpr int kSide = 800000;
    static constexpr tagGeoPoint kCentre{kSide / 2, kSide / 2};
    /// Points inside the houses, which measure 60 by 40 metres and have the field "Адрес".
    static constexpr tagGeoPoint kHouse{410000, 410000}, kFarHouse{90000, 690000};
    static constexpr std::uint32_t kHouseId = 7, kFarHouseId = 8;
    static constexpr COLORREF kGround = RGB(0xF0, 0xE8, 0xD8), kRoof = RGB(200, 170, 140);

    /// An object of one part.
    static GeoObject Shape(int layerId, GeoPartType type, std::vector<tagGeoPoint> points);
    static GeoObject House(tagGeoPoint centre);
    static std::vector<std::uint8_t> MakeSymbols();
    /// The container; call it once.
    std::vector<std::uint8_t> Write();

    std::string axes = R"(xAsis="2" yAsis="4")";
    std::string moreLayers;        ///< XML, after the streets and the houses
    jqcmp::JQDatabaseWriter extra; ///< their tables and entries
};

inline std::vector<std::uint8_t> TestMap::MakeSymbols() {
    GraphLib library;
    library.Add(TGraphObject::MakeLine(1, "street", {PS_SOLID, 30, RGB(255, 255, 255), {4, RGB(150, 150, 150)}}));
    library.Add(TGraphObject::MakeArea(1, "house", EdgedAreaSymbol::Solid(kRoof, 0)));
    library.Add(TGraphObject::MakeText(1, "name", {L"Arial", 32, RGB(40, 40, 90)}));
    return library.Save();
}

inline GeoObject TestMap::House(tagGeoPoint centre) {
    const int left = centre.x - 3000, right = centre.x + 3000, top = centre.y - 2000, bottom = centre.y + 2000;
    return Shape(kHouses, kPartRing, {{left, top}, {right, top}, {right, bottom}, {left, bottom}});
}

inline GeoObject TestMap::Shape(int layerId, GeoPartType type, std::vector<tagGeoPoint> points) {
    GeoObject object(GeoComplex(type, std::move(points), type == kPartRing ? kOuterRing : 0));
    object.SetLayerCode(layerId);
    return object;
}

inline std::vector<std::uint8_t> TestMap::Write() {
    using namespace jqcmp;
    constexpr char kLayers[] = R"(
  <table code="UMLRHOUS"><fields><field name="name" visible="true"/></fields></table>
  <layer id="1" code="UMLRULIC" labelfield="name" line="1" text="1"/>
  <layer id="2" code="UMLRHOUS" area="1" pseudo3dmaxscale="8000"/>)";
    const std::vector<JQFieldDescription> fields{
        {"OID", kFieldOid}, {"name", kFieldString, L"Адрес"}, {"shape", kFieldShape}};
    JQTableWriter streets("UMLRULIC", fields), houses("UMLRHOUS", fields);
    for (int index = 0, at = 0; at <= kSide; ++index, at += 20000) {
        const std::wstring number = std::to_wstring(index + 1);
        streets.AddRow({100 + index, number + L"-я улица", Shape(kStreets, kPartPolyline, {{0, at}, {kSide, at}})});
        streets.AddRow({200 + index, number + L"-й проезд", Shape(kStreets, kPartPolyline, {{at, 0}, {at, kSide}})});
    }
    houses.AddRow({int{kHouseId}, L"Садовая, 12", House(kHouse)});
    houses.AddRow({int{kFarHouseId}, L"Дальняя, 1", House(kFarHouse)});
    extra.AddTable(streets);
    extra.AddTable(houses);
    extra.AddEntry("_PROJECT", R"(<project StartScale="5000" background="F0E8D8" )" + axes + ">" + kLayers +
                                   moreLayers + "</project>");
    extra.AddEntry("_GRAPHLIB", MakeSymbols());
    return extra.Finish();
}

} // namespace jqMap
