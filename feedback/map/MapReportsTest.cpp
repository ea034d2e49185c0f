#include "api/util/values/CriteriaSet.h"
#include "api/util/values/Geometry.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "feedback/map/MapErrorHandlerRegistry.h"
#include "feedback/map/MapErrorMarkerHolder.h"
#include "feedback/map/NotOptimalRouteHandlers.h"
#include "feedback/map/RouteErrorHandlers.h"
#include "map/ui/routes/RouteSettingsCOMObject.h"
#include "map/ui/testing/MapWindowFixture.h"
#include "routing/transport/JqdatNetworkShell.h"

namespace {

using namespace Feedback;
using namespace VeskRouting;
using CityTransport::Routing::RoutePath;
using Handles = CityTransport::Network::Jqdat::HandleTranslatorShell;
using jqMap::tagGeoPoint;

/// Whole reports, as the server gets them.
class MapReportsTest : public MapWindowFixture {
protected:
    /// On "проспект Стрельцова, 37".
    static constexpr tagGeoPoint kHouse{549000, 574300};
    static constexpr const wchar_t* kTyped = L"<b>&\"'\r\n";

    template <class Handler = IMapErrorHandler>
    std::shared_ptr<Handler> Get(MapErrorType type) const {
        return std::dynamic_pointer_cast<Handler>(context->GetFeedbackRepository()->GetMapErrorHandlers().Get(type));
    }
    MapErrorMarkerHolder& Markers() const { return context->GetFeedbackRepository()->GetMarkerHolder(); }

    static ComPtr<VeskCore::ICriteriaSet> Criteria(const std::map<std::wstring, Variant>& values) {
        const auto criteria = VeskUtil::CreateCriteriaSet();
        for (const auto& [name, value] : values)
            Tell(criteria, &VeskCore::ICriteriaSet::put_Criterion, name, value);
        return criteria;
    }
};

TEST_F(MapReportsTest, TellWhatIsWrongAtAPlace) {
    Show(kHouse, 4000);
    const std::wstring house = LR"(<position long="38.57180728" lat="59.12686270"/><feature layer_code="UMLRHOUS"/>)"
                               L"<feature_name>проспект Стрельцова, 37</feature_name>";
    const std::wstring comment = L"<comment>&lt;b&gt;&amp;&quot;&apos;\r\n</comment></map_error>";
    const struct {
        MapErrorType type;
        std::wstring report;
    } cases[] = {
        {MapErrorType::NoObject, LR"(<map_error type="no_object"><wrong_data>)" + house + L"</wrong_data>"},
        {MapErrorType::WrongObject, LR"(<map_error type="wrong_object"><wrong_data>)" + house + L"</wrong_data>"},
        {MapErrorType::WrongCaption, LR"(<map_error type="wrong_descr"><wrong_data>)" + house + L"</wrong_data>"},
        {MapErrorType::OtherError, LR"(<map_error type="other"><wrong_data>)" + house + L"</wrong_data>"},
        {MapErrorType::WrongPlace, LR"(<map_error type="wrong_place"><wrong_data>)" + house + L"</wrong_data>" +
                                       LR"(<user_data><position long="38.57198198" lat="59.12686327"/></user_data>)"},
    };
    for (const auto& [type, report] : cases) {
        const auto handler = Get(type);
        Markers().SetPosition(kHouse);
        handler->Activate(false);
        if (type == MapErrorType::WrongPlace)
            Markers().GetRightPlaceMarker().SetPosition({kHouse.x + 1000, kHouse.y});
        EXPECT_EQ(handler->MakeXml(kTyped), report + comment);
        EXPECT_EQ(handler->MakeXml({}), report + L"</map_error>");
        handler->Deactivate();
    }
}

TEST_F(MapReportsTest, TellOfRoutesThatTheUserNames) {
    const auto wrong = Get<MapErrorHandlerRoute>(MapErrorType::RouteError);
    EXPECT_NE(Get(MapErrorType::RouteError), wrong);
    wrong->GetDialog(Frame().Handle());
    EXPECT_FALSE(wrong->IsComplete());
    wrong->SetRouteFields(L"5<А>", L"Паром & \"Ко\"");
    EXPECT_TRUE(wrong->IsComplete());
    EXPECT_EQ(wrong->MakeXml({}), L"<public_route_error><route_number>5&lt;А&gt;</route_number><route_type>Паром &amp; "
                                  L"&quot;Ко&quot;</route_type><comment></comment></public_route_error>");

    const auto missing = Get<MapErrorHandlerAddRoute>(MapErrorType::MissingRoute);
    missing->SetStationName(L"Рынок & Ко");
    missing->GetDialog(Frame().Handle());
    EXPECT_EQ(missing->MakeXml(kTyped),
              L"<add_public_route_error><route_number></route_number><route_type></route_type>"
              L"<station_name>Рынок &amp; Ко</station_name><comment>&lt;b&gt;&amp;&quot;&apos;\r\n</comment>"
              L"</add_public_route_error>");
}

TEST_F(MapReportsTest, TellOfACarsRouteWithItsViaPoints) {
    const PrioritiesPtr priorities = CreateRoutePriorities();
    priorities->UpdateStops({1, 2, 3});
    const LinkedPointPtr via = CreateTaggedLinkedPoint(4);
    via->SetSourcePoint(kHouse);
    via->SetName(L"мост <A>");
    priorities->InsertPriority({.leg = 1}, via);

    std::tm departure{};
    departure.tm_year = 110;
    departure.tm_mon = 2;
    departure.tm_mday = 5;
    const DirectionsPtr route = CreateDrivingDirection(departure);
    const DirectionItemPtr turn = CreateDirectionItem();
    turn->SetInstruction(std::make_shared<ManeuverCodeInstruction>(RoadNameRef{}, L"Под знак <А&Б>"));
    turn->SetGeometry(jqMap::GeoObject(jqMap::GeoComplex(jqMap::kPartPolyline, {kHouse, {kHouse.x + 1000, kHouse.y}})));
    route->AddItem(turn);

    const auto handler = Get<MapErrorHandlerNotOptimalCarRoute>(MapErrorType::NotOptimalCarRoute);
    EXPECT_FALSE(handler->Fill(Criteria({}), route));
    EXPECT_FALSE(handler->GetDialog(Frame().Handle()));
    Variant count(LONG{1});
    count.vt = VT_INT;
    ASSERT_TRUE(
        handler->Fill(Criteria({{L"vesk_vehicle_type", L"car&"},
                                {L"vesk_middle_stops_count", count},
                                {L"vesk_routing_settings",
                                 VeskUtil::CreateRouteSettings(1, 0, CreateRoutePrioritiesObject(priorities)).Get()},
                                {L"vesk_start_stop:point", VeskUtil::MakeMapPoint(kHouse).Get()},
                                {L"vesk_start_stop:title", L"A & B"},
                                {L"vesk_middle_stop0:title", L"C"}}),
                      route));
    EXPECT_EQ(
        handler->MakeXml(L"&"),
        LR"(<not_optimal_car_route transport_code="car&amp;"><search_criteria><stops>)"
        LR"(<stop><position long="38.57180728" lat="59.12686270"/><title>A &amp; B</title></stop>)"
        LR"(<stop><title>C</title></stop>)"
        LR"(<priority><position long="38.57180728" lat="59.12686270"/><title>мост &lt;A&gt;</title></priority>)"
        LR"(<stop><title></title></stop></stops><optimize_type>RouteOptimizeTypeTime</optimize_type></search_criteria>)"
        LR"(<search_result><date>2010.03.05</date><route_itemes><item type="RouteItemTypeUnknown">)"
        LR"(<text>Под знак &lt;А&amp;Б&gt;</text><cost_time>0</cost_time><geometry><complex>)"
        LR"(<position long="38.57180728" lat="59.12686270"/><position long="38.57198198" lat="59.12686327"/>)"
        LR"(</complex></geometry></item></route_itemes></search_result><comment>&amp;</comment></not_optimal_car_route>)");
}

TEST_F(MapReportsTest, TellOfTripsWithTheirChangesWalksAndLines) {
    auto& routeStops = *context->GetCity().GetQueryCache().ctr_rt_stop_query();
    const auto ride = [](std::uint32_t from, std::uint32_t to) {
        return RoutePath::Segment{{{Handles::RouteStopHandle(from), Handles::RouteStopHandle(to)}}};
    };
    const RoutePath::Segment walk{{}, true};

    // Bus 5, a walk to the ring, round its end, and on foot to the village.
    constexpr std::uint32_t kRingTrip = 8, kVillage = 8;
    const std::uint32_t ringFirst = routeStops.first_row_of(kRingTrip), ringLast = routeStops.last_row_of(kRingTrip);
    const auto way = std::make_shared<RoutePath>();
    way->vertices = {{}};
    for (const std::uint32_t row : {19u, 21u, ringLast, ringFirst})
        way->vertices.push_back(Handles::StationHandle(
            context->GetCity().GetQueryCache().ctr_st_stop_query()->key_of(routeStops.st_stop(row))));
    way->vertices.push_back(Handles::StationHandle(kVillage));
    way->segments = {walk, ride(19, 21), walk, ride(ringLast, ringFirst), walk};

    // The same ride alone, between two points of the map.
    const auto shorter = std::make_shared<RoutePath>();
    shorter->vertices = {{}, way->vertices[1], way->vertices[2], {}};
    shorter->segments = {walk, ride(19, 21), walk};

    const auto handler =
        Get<MapErrorHandlerNotOptimalPublicTransportRoute>(MapErrorType::NotOptimalPublicTransportRoute);
    ASSERT_TRUE(handler->Fill(Criteria({{L"vesk_vehicle_type", L"transport"}}), {way, shorter}));
    const std::wstring malinovaya =
        LR"(<item type="station_type_first"><name>Малиновая улица</name>)"
        LR"(<route_numbers route_type="route_type_bus" route_type_index="1"><route_number>5</route_number>)"
        L"</route_numbers></item>";
    EXPECT_EQ(handler->MakeXml({}),
              L"<not_optimal_public_transport_route><search_criteria><stops><stop><title></title></stop><stop><title>"
              L"</title></stop></stops></search_criteria><search_result><route_items>" +
                  malinovaya +
                  LR"(<item type="station_type_change_out"><name>Смородиновая улица</name></item>)"
                  LR"(<item type="station_type_change_in"><name>Овражная улица</name>)"
                  LR"(<route_numbers route_type="route_type_bus" route_type_index="1"><route_number>Б</route_number>)"
                  LR"(</route_numbers></item>)"
                  LR"(<item type="station_type_change_out"><name>Проспект Победы</name></item>)"
                  LR"(<item type="station_type_last"><name>Проспект Свободы (Заозёрный)</name></item>)"
                  L"</route_items><route_items>" +
                  malinovaya +
                  LR"(<item type="station_type_last"><name>Смородиновая улица</name></item>)"
                  L"</route_items></search_result><comment></comment></not_optimal_public_transport_route>");

    ASSERT_TRUE(handler->Fill(Criteria({{L"vesk_vehicle_type", L"transport"}}), {}));
    EXPECT_EQ(handler->MakeXml({}),
              L"<not_optimal_public_transport_route><search_criteria><stops><stop><title></title></stop><stop><title>"
              L"</title></stop></stops></search_criteria><comment></comment></not_optimal_public_transport_route>");
}

} // namespace
