#include "directory/transport/DirectoryTransport.h"

#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/Stations.h"
#include "core/file/UniqueHandle.h"
#include "core/system/PostponedExec.h"
#include "data/testing/TestCity.h"
#include "directory/TransportNames.h"
#include "directory/testing/DirectoryFixture.h"
#include "directory/transport/cells/CellCtlAdvert.h"
#include "directory/transport/cells/RouteNotices.h"
#include "directory/transport/trip/Trip.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/CarRoutePath.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "platform/sync/Sync.h"
#include "platform/windows/Input.h"
#include "platform/windows/Messages.h"

#include <regex>

using namespace VeskCore;
using namespace CityTransport::Routing;
using Handles = CityTransport::Network::Jqdat::HandleTranslatorShell;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// Rows of the sample town.
constexpr LONG kBus3 = 2;
constexpr LONG kClosedRing = 4;
constexpr LONG kEndlessRing = 5;
constexpr std::uint32_t kEndlessRingTrip = 8;
constexpr LONG kMinibusWithoutTripNames = 8;
constexpr LONG kMarketStation = 1;
constexpr std::uint32_t kVillageStation = 8;
constexpr std::uint32_t kCooperativeStation = 11;

constexpr const wchar_t* kNothingFound = L"ничего не найдено";

std::wstring TextOf(const std::wstring& html) {
    return std::regex_replace(html, std::wregex(L"<style>[^<]*|<[^>]*>"), L"");
}

class DirectoryTransportTest : public DirectoryFixture {
protected:
    /// The vehicle of the last search is remembered for the next view.
    ~DirectoryTransportTest() override { context->GetRuntimeOptions()->GetRouteTransportType()->Set(L"transport"); }

    /// The town once more, as if it had no such table.
    void OpenWithout(const std::string& table) {
        std::string bytes = Testing::ReadBytes(Testing::SampleTownPath());
        // In the list of parts, a name follows its length.
        const std::size_t entry = bytes.find(static_cast<char>(table.size()) + table);
        bytes.at(entry + 1) = '_';

        context.reset();
        context = std::make_unique<BaseViewThreadContext>(AnsiToWide(Testing::WriteScratchFile(table, bytes).string()));
        context->OpenView();
    }

    DirectoryTransport& Transport() const {
        return dynamic_cast<DirectoryTransport&>(
            *Directories().GetDirectory(DirectoryCollection::kTransportPageTag).Get());
    }
    RouteStopList& Stops() const { return context->GetRouteSearchState().GetStopList(); }
    std::shared_ptr<PublicTransportRoutePath> ShownPath() const {
        return context->GetMapView().GetTransportRoutePath(false, false, false);
    }
    jqMap::tagGeoPoint CentreOf(std::uint32_t station) const {
        return context->GetCity().GetStations().GetStationCentre(station);
    }

    CellControllers Cells(const Criteria& criteria) const {
        CellControllers cells;
        const auto cursor = Transport().Search(MakeCriteria(criteria));
        while (const auto cell = Ask(cursor, &IDirectorySearchCursor::Next))
            cells.push_back(cell);
        return cells;
    }

    /// Without the offer of feedback.
    std::vector<std::wstring> Cards(const Criteria& criteria) const {
        std::vector<std::wstring> cards;
        for (const auto& cell : Cells(criteria))
            cards.push_back(TextOf(ContentOf(cell)));
        std::erase(cards, L"Сообщить об ошибке");
        return cards;
    }

    /// As the user's search does it.
    void SearchBetween(jqMap::tagGeoPoint start, jqMap::tagGeoPoint end) {
        Stops().SetStart({.point = start, .name = L"<A&>", .title = L"<A&>"});
        Stops().SetFinish({.point = end, .name = L"B", .title = L"B"});
        context->GetRouteSearchState().RunRouteSearch();
        Idle();
    }

    void SearchAcrossTown() { SearchBetween(CentreOf(kVillageStation), CentreOf(kCooperativeStation)); }

    static Criteria RouteOf(const wchar_t* vehicle, jqMap::tagGeoPoint start, jqMap::tagGeoPoint end) {
        return {{L"vesk_vehicle_type", vehicle},
                {L"vesk_start_stop:point", VeskUtil::MakeMapPoint(start).Get()},
                {L"vesk_start_stop:name", L"<A&>"},
                {L"vesk_end_stop:point", VeskUtil::MakeMapPoint(end).Get()}};
    }

    static HRESULT Follow(const ComPtr<IDirectoryViewCellController>& cell, const wchar_t* link) {
        return cell.As<IDirectoryHTMLViewCellController>()->OnLink(Bstr(link).Get());
    }
};

TEST_F(DirectoryTransportTest, AnswersEachCriterionOnlyWhenItUnderstandsAll) {
    EXPECT_THAT(Cards({}), IsEmpty());
    EXPECT_THAT(Cards({{L"vesk_initial", true}}), ElementsAre(HasSubstr(L"Справочник транспорта")));
    EXPECT_THAT(Cards({{L"vesk_route:idx", kBus3}}), ElementsAre(L"3, Автобус"));
    EXPECT_THAT(Cards({{L"vesk_station:idx", kMarketStation}}), ElementsAre(L"5, Автобус", L"1, Троллейбус"));
    EXPECT_THAT(Cards({{L"vesk_name", L"автобус 3"}}), Contains(L"3, Автобус"));

    const Criteria unanswered[] = {
        {{L"vesk_initial", true}, {L"vesk_route:idx", kBus3}},
        {{L"vesk_route:idx", 1000}},
        {{L"vesk_station:idx", 1000}},
        {{L"vesk_station:bay_hash", 0}},
        {{L"vesk_name", L"автобус 3"}, {L"vesk_rub:idx", 1}},
    };
    for (const Criteria& criteria : unanswered)
        EXPECT_THAT(Cards(criteria), ElementsAre(HasSubstr(kNothingFound)));
}

TEST_F(DirectoryTransportTest, CallsOnlyRingsRingsAndMarksATripAllTheWayRound) {
    const auto expand = [&](LONG route) {
        const auto cell = Cells({{L"vesk_route:idx", route}}).at(0);
        EXPECT_FALSE(Ask(cell.As<IDirectoryPrintableViewCellController>(),
                         &IDirectoryPrintableViewCellController::get_CanPrint));
        EXPECT_EQ(Follow(cell, L"toggle_expand"), S_OK);
        return cell;
    };
    EXPECT_THAT(ContentOf(expand(kClosedRing)), HasSubstr(L"Кольцевой маршрут"));
    EXPECT_THAT(ContentOf(expand(kMinibusWithoutTripNames)), AllOf(HasSubstr(L">От "), Not(HasSubstr(L"Кольцевой"))));

    const auto ring = expand(kEndlessRing);
    EXPECT_THAT(ContentOf(ring), HasSubstr(L"Кольцевой маршрут"));
    for (const wchar_t* link :
         {L"vesk_expand_button:1", L"vesk_route_trip:1", L"vesk_route_trip:x", L"VESK_ROUTESTOP:1"})
        EXPECT_EQ(Follow(ring, link), S_FALSE) << link;
    EXPECT_EQ(Follow(ring, L"vesk_routestop:x"), S_OK);

    ASSERT_EQ(Follow(ring, L"vesk_route_trip:0"), S_OK);
    EXPECT_THAT(ShownPath()->GetStopPoints(false), IsEmpty());
    for (int index = 0; index < ShownPath()->GetLineCount(); ++index)
        EXPECT_TRUE(ShownPath()->GetLine(index).highlighted);
}

TEST_F(DirectoryTransportTest, TellsAWayWithItsTransfersWalksAndLines) {
    auto& routeStops = *context->GetCity().GetQueryCache().ctr_rt_stop_query();
    const auto stationAt = [&](std::uint32_t row) {
        return context->GetCity().GetQueryCache().ctr_st_stop_query()->key_of(routeStops.st_stop(row));
    };
    const auto ride = [](std::uint32_t from, std::uint32_t to) {
        return RoutePath::Segment{{{Handles::RouteStopHandle(from), Handles::RouteStopHandle(to)}}};
    };
    const auto name = [&](std::uint32_t row) { return GetStationDisplayName(stationAt(row), context->GetCity()); };
    const RoutePath::Segment walk{{}, true};

    // Bus 5, a walk to the ring, round its end, and on foot to the station that was asked for.
    const std::uint32_t ringFirst = routeStops.first_row_of(kEndlessRingTrip);
    const std::uint32_t ringLast = routeStops.last_row_of(kEndlessRingTrip);
    RoutePath path;
    path.vertices = {{}};
    for (const std::uint32_t row : {19u, 21u, ringLast, ringFirst})
        path.vertices.push_back(Handles::StationHandle(stationAt(row)));
    path.vertices.push_back(Handles::StationHandle(kVillageStation));
    path.segments = {walk, ride(19, 21), walk, ride(ringLast, ringFirst), walk};

    RoutePointCriteria start;
    start.position = CentreOf(kMarketStation);
    start.title = L"<A&>";
    RoutePointCriteria end = start;
    end.title = L"B";
    end.station = kVillageStation;
    const Trip trip(*context, start, end, path);

    EXPECT_EQ(trip.GetSummary(), L"1 пересадка, 1 переход");
    EXPECT_EQ(trip.WriteParts(true, RoutePartOutput::ClipboardText),
              L"<A&>\r\nОт Малиновая улица\r\n  Автобус\r\n    5\r\nпересадка Смородиновая улица\r\n  перейти на " +
                  name(ringLast) + L"\r\n  Автобус\r\n    Б\r\nДо " + name(ringFirst) + L"\r\nB\r\n");
    EXPECT_THAT(trip.WriteParts(false, RoutePartOutput::ClipboardHtml),
                AllOf(HasSubstr(L"&lt;A&amp;&gt;"), Not(HasSubstr(L"Автобус")), Not(HasSubstr(L"href"))));
    // Texts right in a <div> run together in a spreadsheet.
    EXPECT_THAT(WideToAnsi(trip.WriteParts(true, RoutePartOutput::ClipboardHtml)),
                AllOf(HasSubstr("Автобус"), Not(testing::ContainsRegex("<div[^>]*>[^<]"))));

    PublicTransportRoutePath drawn(context->GetCity(), context->GetRouteSearchState());
    trip.AddToRoutePath(drawn);
    EXPECT_EQ(drawn.GetStopPoints(false).size(), 5u);
}

TEST_F(DirectoryTransportTest, TellsWhyThereIsNoRoute) {
    const jqMap::tagGeoPoint stop = CentreOf(kMarketStation);
    const jqMap::tagGeoPoint nextDoor{stop.x + 1000, stop.y};
    const jqMap::tagGeoPoint nowhere{stop.x + 5'000'000, stop.y};

    EXPECT_THAT(Cards(RouteOf(L"transport", stop, nextDoor)),
                ElementsAre(AllOf(HasSubstr(L"пешком"), HasSubstr(L"&lt;A&amp;&gt;"), HasSubstr(L"1&nbsp;мин"))));
    EXPECT_THAT(
        Cards(RouteOf(L"transport", stop, nowhere)),
        ElementsAre(AllOf(HasSubstr(L"не найден"), HasSubstr(L"на легковом"), Not(HasSubstr(L"на городском")))));
    EXPECT_THAT(Cards(RouteOf(L"car", stop, nowhere)),
                ElementsAre(AllOf(HasSubstr(L"не найден"), HasSubstr(L"на грузовом"), Not(HasSubstr(L"на легковом")))));

    for (const wchar_t* vehicle : {L"transport", L"car"}) {
        EXPECT_THAT(Cards({{L"vesk_vehicle_type", vehicle}}), ElementsAre(HasSubstr(L"Справочник транспорта")));
        EXPECT_THAT(Cards({{L"vesk_vehicle_type", vehicle},
                           {L"vesk_end_stop:point", VeskUtil::MakeMapPoint(stop).Get()},
                           {L"vesk_end_stop:title", L"<B>"}}),
                    ElementsAre(AllOf(HasSubstr(L"вторую точку"), HasSubstr(L"&lt;B&gt;"))));
    }
    // A line break must not part a house number from its street.
    EXPECT_THAT(ContentOf(CreateTryWalkCell(Transport(), L"transport", L"Школьная улица, 1", L"", 10)),
                HasSubstr(L"улица,&nbsp;1"));
}

TEST_F(DirectoryTransportTest, OffersOnlyTheNetworksThatTheCityHas) {
    const jqMap::tagGeoPoint start = CentreOf(kVillageStation);
    const jqMap::tagGeoPoint end = CentreOf(kCooperativeStation);

    OpenWithout("route_edge");
    EXPECT_THAT(Cards(RouteOf(L"car", start, end)), ElementsAre(HasSubstr(kNothingFound)));
    EXPECT_THAT(Cards(RouteOf(L"transport", start, end)),
                AllOf(Contains(HasSubstr(L"пересадка")), Not(Contains(HasSubstr(L"автомобиле")))));

    for (const char* table : {"ctr_route", "ctr_rt_stop", "ctr_st_stop"}) {
        OpenWithout(table);
        EXPECT_THAT(Cards(RouteOf(L"transport", start, end)), ElementsAre(HasSubstr(L"на легковом"))) << table;
        EXPECT_THAT(Cards({{L"vesk_station:idx", kMarketStation}}), ElementsAre(HasSubstr(kNothingFound))) << table;
        EXPECT_THAT(Cards(RouteOf(L"car", start, end)), Contains(HasSubstr(L"Расстояние"))) << table;
    }
}

TEST_F(DirectoryTransportTest, ShowsEachEarlierRouteAgainWithoutSearching) {
    SearchAcrossTown();
    const auto stopsOfWay = ShownPath()->GetStopPoints(false);
    ASSERT_THAT(stopsOfWay, Not(IsEmpty()));

    ClickLink(L"search_alternate:car");
    const auto carRoute = context->GetMapView().GetCarRoutePath(false, false)->GetDirections();
    Search({{L"vesk_name", L"аптека"}});
    SearchBetween(CentreOf(kMarketStation), CentreOf(kVillageStation));

    Transport().SetRouteFinder({});
    Directories().GetPane().GetSearch().Move(-1);
    Directories().GetPane().GetSearch().Move(-1);
    EXPECT_EQ(context->GetMapView().GetCarRoutePath(false, false)->GetDirections(), carRoute);
    EXPECT_EQ(Stops().GetEntry(0).point, CentreOf(kVillageStation));

    Directories().GetPane().GetSearch().Move(-1);
    Idle();
    EXPECT_TRUE(Stops().IsPublicTransport());
    EXPECT_EQ(ShownPath()->GetStopPoints(false), stopsOfWay);
    EXPECT_EQ(ShownPath()->GetPointCount(), 2);
}

TEST_F(DirectoryTransportTest, LosesNoPointWhenEscIsPressedWhileTheRouterWorks) {
    const Tesvil::unique_handle goOn(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    const auto onUiThread = context->GetPostponedExec();
    HWND progress = nullptr;
    bool staysOpen = false;

    const auto pressEsc = [&] {
        progress = GetActiveWindow();
        EXPECT_FALSE(IsWindowEnabled(Frame().Handle()));
        PostMessageW(GetFocus(), WM_KEYDOWN, VK_ESCAPE, 0);
        PostMessageW(GetFocus(), WM_KEYUP, VK_ESCAPE, 0);
        onUiThread->Post([&] {
            staysOpen = IsWindowVisible(progress);
            SetEvent(goOn.get());
        });
    };
    Transport().SetRouteFinder([&](const Router&, const StopList&, const StopList&) {
        onUiThread->Post(pressEsc);
        WaitForSingleObject(goOn.get(), INFINITE);

        // It has a hundred ways, of which only the first is taken.
        struct RepeatingCursor : IRouteCursor {
            std::shared_ptr<const RoutePath> Next() override { return ++count <= 100 ? path : nullptr; }
            std::shared_ptr<const RoutePath> path;
            int count = 0;
        };
        auto cursor = std::make_unique<RepeatingCursor>();
        cursor->path = Router(context->GetCity().GetTransportNetwork())
                           .FindRoutes({{Handles::StationHandle(kVillageStation), 0}},
                                       {{Handles::StationHandle(kCooperativeStation), 0}})
                           ->Next();
        return cursor;
    });
    SearchAcrossTown();

    EXPECT_TRUE(staysOpen);
    EXPECT_FALSE(IsWindow(progress));
    EXPECT_TRUE(IsWindowEnabled(Frame().Handle()));
    EXPECT_EQ(ActivePage().GetCount(), 1);
    EXPECT_EQ(Stops().GetEntry(0).point, CentreOf(kVillageStation));
    EXPECT_EQ(Stops().GetEntry(1).point, CentreOf(kCooperativeStation));
    EXPECT_EQ(ShownPath()->GetPointCount(), 2);
}

TEST_F(DirectoryTransportTest, FindsNoRouteWhenTheRouterFails) {
    Transport().SetRouteFinder([](const auto&...) -> std::unique_ptr<IRouteCursor> { throw std::bad_alloc(); });
    EXPECT_THAT(Cards(RouteOf(L"transport", CentreOf(kVillageStation), CentreOf(kCooperativeStation))),
                ElementsAre(HasSubstr(L"не найден")));
}

TEST_F(DirectoryTransportTest, ShowsTheAdvertsOfEachTypeInTurn) {
    std::vector<std::wstring> shown;
    for (int search = 0; search < 4; ++search) {
        shown.push_back(ContentOf(CreateTransportAdvertCell(Transport(), TransportAdvertType::PublicTransport)));
        CreateTransportAdvertCell(Transport(), TransportAdvertType::Car);
    }
    EXPECT_EQ(std::set(shown.begin(), shown.end()).size(), 3u);
    EXPECT_EQ(shown.front(), shown.back());

    const auto advert = CreateTransportAdvertCell(Transport(), TransportAdvertType::Car);
    EXPECT_EQ(Follow(advert, L"show_tr_adv_org:x"), E_FAIL);
    EXPECT_EQ(Follow(advert, L"show_tr_adv_org:99999"), S_OK);
    EXPECT_EQ(Follow(advert, L"show_tr_adv_org:224"), S_OK);
    EXPECT_THAT(Directories().MakeSearchDescriptionText(false), HasSubstr(L"Рога & \"Копыта\" <Люкс>"));
}

TEST_F(DirectoryTransportTest, MakesLetteredAndTintedPicturesOnce) {
    const auto get = [&](const wchar_t* name) { return Ask(Transport().GetImages(), &IRasterSet::get_Raster, name); };
    for (const wchar_t* name : {L"vesk:small_bubbleA", L"vesk:bubbleAB", L"vesk:bubbleC$", L"vesk:transport_type:1$"}) {
        EXPECT_EQ(get(name).Get(), get(name).Get());
        EXPECT_NE(VeskUtil::ReadRaster(get(name)), VeskUtil::ReadRaster(get(L"vesk:bubble")));
    }
    EXPECT_NE(VeskUtil::ReadRaster(get(L"vesk:bubbleC$")), VeskUtil::ReadRaster(get(L"vesk:bubbleC")));

    ComPtr<IRaster> none;
    for (const wchar_t* name : {L"", L"$", L"vesk:other", L"vesk:other$", L"vesk:transport_type:99"})
        EXPECT_EQ(Transport().GetImages()->get_Raster(Bstr(name).Get(), none.Receive()), E_FAIL) << name;
    EXPECT_EQ(Transport().GetImages()->get_Raster(nullptr, none.Receive()), E_INVALIDARG);
}

TEST(TransportNames, AreOursOnlyInACityThatNamesNoTypes) {
    City town(AnsiToWide(Testing::SampleTownPath().string()));
    EXPECT_EQ(GetTransportTypeName(1, town), L"Автобус");
    EXPECT_EQ(GetTransportTypeName(99, town), L"");

    City bare(VeskData::ScratchDataFile(VeskData::encode_data_file({})));
    EXPECT_EQ(GetTransportTypeName(5, bare), L"метро");
    EXPECT_EQ(GetTransportTypeName(6, bare), L"");
}

} // namespace
