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

void TKMLCoordinates::Map(TKMLMapping& xml) {
    xml.Content(tuples);
}

void TKMLPoint::Map(TKMLMapping& xml) {
    xml.Texts({{L"extrude", extrude}, {L"altitudeMode", altitudeMode}});
    MapExtra(xml);
    xml.Object(coordinates);
}

void TKMLLineString::MapExtra(TKMLMapping& xml) {
    xml.Text(L"tessellate", tessellate);
}

void TKMLLinearRing::MapExtra(TKMLMapping& xml) {
    xml.Text(L"tessellate", tessellate);
}

void TKMLPolygon::Map(TKMLMapping& xml) {
    xml.Texts({{L"extrude", extrude}, {L"altitudeMode", altitudeMode}, {L"tessellate", tessellate}});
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
