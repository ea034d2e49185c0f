#include "api/idl/Database.h"
#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/kml/TextValues.h"

using namespace VeskCore;

namespace LumoLayer {

static TMapPointRec CentreOf(const ComPtr<IFeature>& feature) {
    return MapPointFromIntf(Ask(feature, &IFeature::get_CenterPoint).Get());
}

std::vector<TMapPointRec> TUIMapObject::MapPoints() const {
    std::vector<TMapPointRec> points;
    points.reserve(FPoints.size());
    for (const TMapPointRec& point : FPoints)
        points.push_back(Map().GeoToLocal(point));
    return points;
}

void TUIMapObject::SetPositionFromMap(const TMapPointRec& point) {
    const TMapPointRec place = Map().LocalToGeo(point);
    FLongitude = place.X;
    FLatitude = place.Y;
    TakeFirstPoint();
}

void TUIMapObject::TakeFirstPoint() {
    if (FPoints.empty())
        FPoints.emplace_back();
    FPoints.front() = {FLongitude, FLatitude};
}

bool TUIMapObject::CheckInsideMap() {
    CheckInsideMap(MapPoints());
    return FOutsideMap;
}

void TUIMapObject::CheckInsideMap(const std::vector<TMapPointRec>& points) {
    FOutsideMap = !points.empty() && !Map().Reaches(MapRectOfPoints(points));
    SetVisible(!FOutsideMap && !FHidden);
}

TMapRectRec TUIMapObject::GetExtent() const {
    return BoundsOfPoints(MapPoints());
}

void TUIMapObject::Locate() {
    if (!GetVisible())
        return;
    const auto show = [this](const TMapPointRec& point) {
        constexpr LONG kHouse = 500;
        Map().ShowPosition(point, kHouse, false, true);
    };
    if (const auto building = FByAddress ? BuildingOfAddress() : nullptr) {
        show(CentreOf(building));
    } else if (!FPoints.empty()) {
        if (FKind == TUIKind::Point)
            show(Map().GeoToLocal(FPoints.front()));
        else
            Map().ShowArea(GetExtent(), 0.3);
    }
}

void TUIMapObject::ResetPresentation() {
    FNeedsLookup = std::exchange(FBuilding, nullptr) || FNeedsLookup;
}

ComPtr<IFeature> TUIMapObject::BuildingOfAddress() const {
    return Map().FindBuilding(FCity, FStreet, FHouse, FHadBuilding && !FPoints.empty() ? &FPoints.front() : nullptr);
}

void TUIMapObject::FindBuilding() {
    FBuildingIndex = {};
    FBuilding = BuildingOfAddress();
    if (!FBuilding)
        return;
    FHadBuilding = true;
    if (const auto row = FBuilding.As<IDataRow>())
        FBuildingIndex = IntToHex(Ask(row, &IDataRow::get_Index));
    const TMapPointRec place = Map().LocalToGeo(CentreOf(FBuilding));
    FLongitude = place.X;
    FLatitude = place.Y;
}

std::vector<TMapPointRec> TUIMapObject::FindPlace() {
    if (FByAddress && FNeedsLookup)
        FindBuilding();
    TakeFirstPoint();
    std::vector<TMapPointRec> points = MapPoints();
    CheckInsideMap(points);
    return points;
}

void TUIMapObject::UpdatePresentation() {
    FindPlace();
}

} // namespace LumoLayer
