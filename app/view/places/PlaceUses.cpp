#include "app/view/places/PlaceUses.h"

#include "api/util/values/SearchKeywords.h"
#include "search/PlaceKinds.h"
#include "strings/SearchFieldText.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr PlaceUse kPlaceUses[] = {
    {.table = "city",
     .criterion = SearchKeywords::searchkwd_city_id_,
     .caption = SearchFieldText::kCityCaption,
     .isOnlyOnMap = true,
     .layer = "UMLRCITY",
     .extent = PlaceExtent::Area,
     .size = 9,
     .isZoomedTo = false,
     .icon = L"city.png"},
    {.table = "street",
     .criterion = SearchKeywords::searchkwd_addr_street_id_,
     .caption = SearchFieldText::kStreetCaption,
     .ownWords = SearchFieldText::kStreetWords,
     .isOnlyOnMap = true,
     .isToldApart = true,
     .layer = "UMLRULIC",
     .extent = PlaceExtent::Line,
     .size = 4,
     .icon = L"street.png"},
    {.table = "address_elem",
     .criterion = SearchKeywords::searchkwd_addr_id_,
     .caption = SearchFieldText::kAddressCaption,
     .isOnlyOnMap = true,
     .layer = "UMLRHOUS",
     .extent = PlaceExtent::Point,
     .size = 2,
     .icon = L"addr.png"},
    {.table = "district",
     .criterion = SearchKeywords::searchkwd_district_id_,
     .caption = SearchFieldText::kDistrictCaption,
     .ownWords = SearchFieldText::kDistrictWords,
     .layer = "UMLRADM0",
     .extent = PlaceExtent::Area,
     .size = 7,
     .isZoomedTo = false,
     .icon = L"district.png"},
    {.table = "larial",
     .criterion = SearchKeywords::searchkwd_microdistrict_id_,
     .caption = SearchFieldText::kMicrodistrictCaption,
     .ownWords = SearchFieldText::kMicrodistrictWords,
     .layer = "UMLRLREG",
     .extent = PlaceExtent::Area,
     .size = 6,
     .isZoomedTo = false,
     .icon = L"larial.png"},
    {.table = "territory",
     .criterion = SearchKeywords::searchkwd_territory_id_,
     .caption = SearchFieldText::kTerritoryCaption,
     .layer = "UMLRPLCS",
     .extent = PlaceExtent::Area,
     .size = 5,
     .icon = L"territory.png"},
    {.table = "ctr_station",
     .criterion = SearchKeywords::searchkwd_station_id_,
     .caption = SearchFieldText::kStopCaption,
     .isToldApart = true,
     .isInAdvancedSearch = false,
     .layer = "UMLROSTP",
     .secondLayer = "UMLRJDST",
     .extent = PlaceExtent::Point,
     .size = 3,
     .icon = L"station.png"},
    {.table = "ctr_route", .criterion = SearchKeywords::searchkwd_route_id_, .caption = SearchFieldText::kRouteCaption},
    {.table = "road_name",
     .criterion = SearchKeywords::searchkwd_road_name_id_,
     .caption = SearchFieldText::kRoadCaption,
     .isInAdvancedSearch = false,
     .extent = PlaceExtent::Line,
     .size = 9,
     .icon = L"street.png"},
    {.table = "rub3", .criterion = SearchKeywords::searchkwd_rub_id_, .caption = SearchFieldText::kRubricCaption},
    {.table = "org", .criterion = SearchKeywords::searchkwd_org_id_, .caption = SearchFieldText::kOrganisationCaption},
    {.table = "sight",
     .criterion = SearchKeywords::searchkwd_sight_id_,
     .caption = SearchFieldText::kSightCaption,
     .isToldApart = true,
     .isInAdvancedSearch = false,
     .layer = "UMLRPOIS",
     .extent = PlaceExtent::Point,
     .size = 1,
     .icon = L"sight.png"},
};

} // namespace

const PlaceUse& UseOf(const PlaceKind& kind) {
    const auto* found = std::ranges::find(kPlaceUses, kind.table, &PlaceUse::table);
    if (found == std::end(kPlaceUses))
        throw std::logic_error("PlaceUses.cpp has no row for " + std::string(kind.table));
    return *found;
}

std::vector<std::string_view> LayersOfPoints() {
    std::vector<std::string_view> layers;
    for (const PlaceKind& kind : PlaceKinds())
        if (const PlaceUse& use = UseOf(kind); kind.isPlace && use.extent == PlaceExtent::Point)
            for (const std::string_view layer : {use.layer, use.secondLayer})
                if (!layer.empty())
                    layers.push_back(layer);
    return layers;
}
