#include "plugins/layers/kml/TKMLGeometry.h"

#include "plugins/layers/kml/TKMLMapping.h"

namespace LumoLayer {

void TKMLOrientation::Map(TKMLMapping& xml) {
    xml.Texts({{L"heading", heading}, {L"tilt", tilt}, {L"roll", roll}});
}

void TKMLLocation::Map(TKMLMapping& xml) {
    xml.Texts({{L"longitude", longitude}, {L"latitude", latitude}, {L"altitude", altitude}});
}

void TKMLScale::Map(TKMLMapping& xml) {
    xml.Texts({{L"x", x}, {L"y", y}, {L"z", z}});
}

void TKMLPoint::Map(TKMLMapping& xml) {
    xml.RareText(L"extrude", extrude);
    xml.RareText(L"altitudeMode", altitudeMode);
    MapExtra(xml);
    constexpr std::wstring_view kCoordinates = L"coordinates";
    if (xml.IsLoading())
        coordinates = xml.FindChild(kCoordinates) ? std::optional<TKMLCoordinates>(std::in_place) : std::nullopt;
    if (coordinates)
        xml.Group(
            kCoordinates, [this](TKMLMapping& element) { element.Content(coordinates->tuples); }, true);
}

void TKMLLineString::MapExtra(TKMLMapping& xml) {
    xml.Text(L"tessellate", tessellate);
}

void TKMLLinearRing::MapExtra(TKMLMapping& xml) {
    xml.Text(L"tessellate", tessellate);
}

void TKMLPolygon::Map(TKMLMapping& xml) {
    xml.RareText(L"extrude", extrude);
    xml.RareText(L"altitudeMode", altitudeMode);
    xml.Text(L"tessellate", tessellate);
    xml.Group(L"outerBoundaryIs", [this](TKMLMapping& boundary) { boundary.Object(outerRing); });
    xml.Group(L"innerBoundaryIs", [this](TKMLMapping& boundary) { boundary.Object(innerRing); });
}

void TKMLModel::Map(TKMLMapping& xml) {
    xml.Text(L"altitudeMode", altitudeMode);
    xml.Object(Location);
    xml.Object(Orientation);
    xml.Object(Scale);
    xml.Object(Link);
}

void TKMLMultiGeometry::Map(TKMLMapping& xml) {
    xml.List<TKMLPoint, TKMLLineString, TKMLLinearRing, TKMLPolygon, TKMLModel, TKMLMultiGeometry>(geometries);
}

} // namespace LumoLayer
