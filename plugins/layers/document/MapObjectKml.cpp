#include "plugins/layers/document/StyleParts.h"
#include "plugins/layers/document/TUIDocument.h"
#include "plugins/layers/kml/TextValues.h"

using namespace VeskCore;

namespace LumoLayer {

/// Stands for the number of a building that the city no longer has.
static const std::wstring kGone = L"0";

void TUIMapObject::LoadFromKML(TKMLDocument* document, TKMLParser& parser, bool readOnly, TKMLGeometry* geometry,
                               TKMLFeature& feature) {
    TUIObject::LoadFromKML(document, parser, readOnly, geometry, feature);
    const auto& placemark = dynamic_cast<TKMLPlaceMark&>(feature);
    auto* shape = dynamic_cast<TKMLPoint*>(geometry ? geometry : placemark.geometry.get());
    FPoints.clear();
    if (const TKMLCoordinates* coordinates = shape ? shape->CurrentCoordinates() : nullptr) {
        FPoints.reserve(coordinates->tuples.size());
        for (const TKMLCoordinate& tuple : coordinates->tuples)
            FPoints.push_back({tuple.longitude, tuple.latitude});
    }
    if (parser.isOurExport && FKind == TUIKind::Polygon && FPoints.size() > 1 && FPoints.front() == FPoints.back())
        FPoints.pop_back();
    if (!FPoints.empty()) {
        FLongitude = FPoints.front().X;
        FLatitude = FPoints.front().Y;
    }
    if (FKind == TUIKind::Point && placemark.address)
        LoadAddress(*placemark.address);
    if (FByAddress && parser.IsUserPart() && !FDocument.FDistrustIndices)
        TakeTrustedBuilding();
    // Others write addresses in any form, and mean the coordinates.
    const bool isOurs = parser.IsUserPart() || (document && !document->mapName.empty());
    const bool mayBeForeign = FByAddress && !isOurs && !FPoints.empty();
    if (mayBeForeign && !FBuilding && !BuildingOfAddress())
        FByAddress = FNeedsLookup = false;
}

void TUIMapObject::LoadAddress(const TKMLAddress& address) {
    constexpr std::size_t kLongest = 1000;    // thousands of objects may have it, and the city is asked for each
    constexpr std::size_t kLongestNumber = 8; // in hexadecimal digits
    const auto& [country, city, street, house] = address.parts;
    if (city.empty() || street.empty() || house.empty() || address.text.size() > kLongest)
        return;
    FByAddress = FNeedsLookup = true;
    FCountry = country;
    FCity = city;
    FStreet = street;
    FHouse = house;
    FHadBuilding = !address.id.empty();
    if (address.id.size() <= kLongestNumber && address.id != kGone)
        FBuildingIndex = address.id;
}

void TUIMapObject::TakeTrustedBuilding() {
    constexpr double kSamePlace = 1e-5; // degrees, about a metre
    const LONG number = HexToInt(FBuildingIndex);
    if (number <= 0) {
        FBuildingIndex = {};
        return;
    }
    ApiCall([&] { // The next presentation looks for the address when there is no such building.
        const auto database = FDocument.surroundings.view.GetDatabase();
        const auto buildings = Ask(database, &IDatabase::get_Table, L"vesk_map_building");
        const auto building = Ask(buildings, &ITable::GetRecord, number).As<IFeature>();
        if (!building)
            return;
        const auto place = Map().LocalToGeo(MapPointFromIntf(Ask(building, &IFeature::get_CenterPoint).Get()));
        if (std::hypot(place.X - FLongitude, place.Y - FLatitude) > kSamePlace)
            return; // an old copy of the file has come back, with the numbers of another issue
        FBuilding = building;
        FNeedsLookup = false;
    });
}

void TUIMapObject::SaveToKML(TKMLContainer& container, TKMLParser& parser) {
    TKMLPlaceMark& placemark = container.AddPlacemark();
    SaveCommonValues(placemark, parser);
    const std::wstring& id = FHadBuilding && FBuildingIndex.empty() ? kGone : FBuildingIndex.Get();
    if (FByAddress)
        placemark.address = std::make_unique<TKMLAddress>(TKMLAddress{id, {FCountry, FCity, FStreet, FHouse}, {}});

    TKMLPoint& shape = FKind == TUIKind::Point  ? placemark.MakePoint()
                       : FKind == TUIKind::Line ? placemark.MakeLineString()
                                                : static_cast<TKMLPoint&>(placemark.MakePolygon());
    if (FPoints.empty())
        return;
    auto& tuples = shape.GetCoordinates().tuples;
    tuples.reserve(FPoints.size());
    for (const TMapPointRec& point : FPoints)
        tuples.push_back({point.X, point.Y});
    // Others want the first corner again at the end.
    if (parser.form == TKMLForm::Standard && FKind == TUIKind::Polygon && FPoints.front() != FPoints.back())
        tuples.push_back({FPoints.front().X, FPoints.front().Y});
}

void TUIPoint::SaveToKML(TKMLContainer& container, TKMLParser& parser) {
    TUILayerObject::SaveToKML(container, parser);
    if (FInfoBlock && !FInfoBlock->VisibleState)
        container.features.back()->visibility = L"0";
}

void TUIPoint::InheritLook(const TFolderLook& look) {
    static_cast<TLabelLook&>(*this) = look;
    static_cast<TIconLook&>(*this) = look;
}

void TUIPoint::LoadLook(const TKMLStyle& style, TKMLParser& parser) {
    LoadLabel(style, *this, FHideLabel);
    LoadIcon(style, *this, true, parser);
}

bool TUIPoint::TakeWebPictures(const FindWebPicture& find) {
    const bool hasTreeIcon = TUIObject::TakeWebPictures(find);
    return TakeWebPicture(*this, find) || hasTreeIcon;
}

void TUIPoint::SaveLook(TKMLStyle& style, TKMLParser& parser) const {
    SaveIcon(style, *this, parser);
    SaveLabel(style, *this, FHideLabel);
}

void TUILine::InheritLook(const TFolderLook& look) {
    static_cast<TLabelLook&>(*this) = look;
    static_cast<TLineLook&>(*this) = look;
}

void TUILine::LoadLook(const TKMLStyle& style, TKMLParser&) {
    LoadLabel(style, *this, FHideLabel);
    LoadLine(style, *this);
}

void TUILine::SaveLook(TKMLStyle& style, TKMLParser& parser) const {
    SaveLabel(style, *this, FHideLabel);
    SaveLine(style, *this, parser);
}

void TUIPolygon::InheritLook(const TFolderLook& look) {
    static_cast<TLabelLook&>(*this) = look;
    static_cast<TLineLook&>(*this) = look;
    static_cast<TFillLook&>(*this) = look;
}

void TUIPolygon::LoadLook(const TKMLStyle& style, TKMLParser& parser) {
    LoadLabel(style, *this, FHideLabel);
    LoadLine(style, *this);
    LoadFill(style, *this, parser);
}

void TUIPolygon::SaveLook(TKMLStyle& style, TKMLParser& parser) const {
    SaveLabel(style, *this, FHideLabel);
    SaveLine(style, *this, parser);
    SaveFill(style, *this);
}

} // namespace LumoLayer
