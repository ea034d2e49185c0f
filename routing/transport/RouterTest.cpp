#include "routing/transport/Router.h"

#include "data/testing/TestCity.h"
#include "routing/transport/JqdatNetworkShell.h"
#include "testing/Damage.h"

#include <gmock/gmock.h>

#include <random>
#include <sstream>

namespace CityTransport::Routing {
namespace {

using Network::Jqdat::JqdatNetworkShell;
using Rows = Network::Jqdat::HandleTranslatorShell;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(BoardingOptionList, ExpectsTheFirstVehicleOfTheBestOptionsOfEachKey) {
    const struct {
        std::vector<BoardingOption> options;
        std::uint32_t waiting, total, flags;
    } cases[] = {
        {{{1, 0, 0, 5, 7}}, 5, 12, 0x0800},
        {{{1, 0, 0, 5, 4}, {2, 0, 0, 5, 8}}, 3, 9, 0x0800},
        {{{1, 0, 0, 1, 1}, {1, 0, 0, 9, 1, true}}, 9, 10, 0x0900},
        {{{1, 0, 0, 300, 600}, {2, 0, 0, 600, 900, false, true}}, 250, 925, 0x3800},
        {{{1, 0, 0, 5, 7}, {2, 0, 0, 0, 7}}, 0, 0, 0x0800},
    };
    for (const auto& [options, waiting, total, flags] : cases) {
        BoardingOptionList list;
        for (const BoardingOption& option : options)
            list.Add(option);
        const RouteWeight weight = list.GetCombinedWeight();
        EXPECT_EQ(std::tuple(weight.waiting, weight.total, weight.flags), std::tuple(waiting, total, flags));
    }
}

/// Stations are capitals. Each has two stop points: the capital's and the small letter's.
class TransportRouter : public testing::Test {
protected:
    TransportRouter() {
        for (char name = 'A'; name <= 'H'; ++name) {
            const std::uint32_t station = city.Table("ctr_station").add_row({{"name", std::wstring(1, name)}});
            city.Table("ctr_st_stop").add_row({{"station", station}});
            city.Table("ctr_st_stop").add_row({{"station", station}});
        }
    }

    static std::uint32_t Stop(char name) { return (std::toupper(name) - 'A') * 2 + (std::islower(name) ? 2 : 1); }
    static char NameOf(std::uint32_t stop) { return stop == 0 ? '.' : (stop % 2 ? 'A' : 'a') + (stop - 1) / 2; }
    static StopList Station(char name) { return {{Rows::StationHandle(name - 'A' + 1), 0}}; }
    static StopList Near(char stop, std::uint32_t seconds) { return {{Rows::StopHandle(Stop(stop)), seconds}}; }

    /// A route of one trip, with the same time between all stops.
    void AddLine(std::string_view stops, int seconds, int meanWait, int type = 0) {
        const std::uint32_t route = city.Table("ctr_route").add_row({});
        const std::uint32_t trip = city.Table("ctr_route_trip").add_row({{"route", route}, {"type", type}});
        for (const char stop : stops)
            city.Table("ctr_rt_stop")
                .add_row({{"rt_trip", trip}, {"st_stop", Stop(stop)}, {"weight", seconds}, {"brd_weight", meanWait}});
    }

    /// In the order of their first stop points.
    void AddCrossing(char from, char to, int seconds) {
        city.Table("ctr_crossing").add_row({{"from", Stop(from)}, {"to", Stop(to)}, {"weight", seconds}});
    }

    std::vector<RoutePath> Paths(const StopList& start, const StopList& end) {
        city.Reopen();
        const auto cursor = Router(std::make_shared<JqdatNetworkShell>(city.File())).FindRoutes(start, end);
        std::vector<RoutePath> paths;
        while (const auto path = cursor->Next())
            paths.push_back(*path);
        return paths;
    }

    /// "130: .~A A=B": the total, then walks and rides, the latter with a sign for each line.
    std::vector<std::string> Ways(const StopList& start, const StopList& end) {
        std::vector<std::string> ways;
        for (const RoutePath& path : Paths(start, end)) {
            std::ostringstream way;
            way << path.weight.total << ':';
            for (const RoutePath::Step& step : path.steps)
                way << ' ' << NameOf(step.from)
                    << (step.alternatives.empty() ? "~" : std::string(step.alternatives.size(), '='))
                    << NameOf(step.to);
            ways.push_back(way.str());
        }
        return ways;
    }

    VeskData::TestCity city;
};

TEST_F(TransportRouter, OffersASlowerWayOnlyForFewerRides) {
    AddLine("ABCD", 300, 100);
    AddLine("AE", 100, 10);
    AddLine("eD", 100, 10);
    AddLine("AF", 100, 10);
    AddLine("FG", 100, 10);
    AddLine("GD", 100, 10);
    AddCrossing('E', 'e', 20);
    EXPECT_THAT(Ways(Near('A', 5), Near('D', 7)), ElementsAre("252: .~A A=E E~e e=D D~.", "1012: .~A A=D D~."));
    EXPECT_THAT(Ways(Station('D'), Station('A')), IsEmpty());

    const RoutePath path = Paths(Near('A', 5), Station('D')).front();
    EXPECT_THAT(path.vertices,
                ElementsAre(Network::Handle{}, Rows::StationHandle(1), Rows::StationHandle(5), Rows::StationHandle(4)));
    ASSERT_EQ(path.segments.size(), 3u);
    EXPECT_TRUE(path.segments[0].mark && !path.segments[1].mark && !path.segments[2].mark);
    EXPECT_THAT(path.segments[2].alternatives,
                ElementsAre(std::pair(Rows::RouteStopHandle(7), Rows::RouteStopHandle(8))));
    EXPECT_EQ(std::pair(int{path.weight.rides}, path.weight.waiting), std::pair(2, 20u));
}

TEST_F(TransportRouter, ARideTakesOnlyTheLinesThatItPaysToWaitFor) {
    AddLine("AB", 600, 300);
    AddLine("AB", 5000, 60);
    AddLine("AB", 600, 300);
    EXPECT_THAT(Ways(Station('A'), Station('B')), ElementsAre("800: A==B"));
}

TEST_F(TransportRouter, BusyCorridorsAreNoDamage) {
    for (int line = 0; line < 900; ++line)
        AddLine(line % 2 == 0 ? "ABCDEF" : "FEDCBA", 60 + line % 7, 300 + line % 11);
    std::string rounds;
    for (int round = 0; round < 41; ++round)
        rounds += "GHghG";
    AddLine(rounds, 10, 100);
    EXPECT_THAT(Ways(Station('A'), Station('F')).front(), testing::StartsWith("3"));
    EXPECT_THAT(Ways(Station('G'), Station('H')), ElementsAre("110: G=H"));
    EXPECT_EQ(Network::Timetable(city.File().get_tables()).OptionsFrom(Stop('G')).size(), 2u * 41);
}

TEST_F(TransportRouter, OnlyARingThatGoesOnIsRiddenPastItsEnd) {
    AddLine("ABCA", 100, 0, 1);
    AddLine("DEF", 100, 0, 2);
    EXPECT_THAT(Ways(Station('C'), Station('B')), ElementsAre("202: C=A A=B"));
    EXPECT_THAT(Ways(Station('F'), Station('E')), ElementsAre("201: F=E"));
}

TEST_F(TransportRouter, KeepsToTheBansOnBoardingAndAlighting) {
    AddLine("ABCD", 100, 10);
    city.Table("ctr_rt_stop").set(2, {"brd_flags", 1});
    city.Table("ctr_rt_stop").set(3, {"lnd_flags", 3});
    EXPECT_THAT(Ways(Station('B'), Station('D')), IsEmpty());
    EXPECT_THAT(Ways(Station('A'), Station('C')), IsEmpty());
    EXPECT_THAT(Ways(Station('A'), Station('B')), ElementsAre("110: A=B"));
}

TEST_F(TransportRouter, ACrossingLiesOnlyBesideAStationOrBetweenRidesAndNeverAfterAnother) {
    AddLine("BC", 100, 10);
    AddCrossing('A', 'B', 1);
    AddCrossing('C', 'D', 2);
    AddCrossing('D', 'E', 3);
    EXPECT_THAT(Ways(Station('A'), Station('D')), ElementsAre("113: A~B B=C C~D"));
    EXPECT_THAT(Ways(Near('A', 0), Station('D')), IsEmpty());
    EXPECT_THAT(Ways(Station('A'), Near('D', 0)), IsEmpty());
    EXPECT_THAT(Ways(Station('A'), Station('E')), IsEmpty());

    EXPECT_THAT(Ways(Station('C'), Near('D', 5)), ElementsAre("7: C~D D~."));
    EXPECT_THAT(Ways(Near('C', 5), Station('D')), ElementsAre("7: .~C C~D"));
    EXPECT_THAT(Ways(Near('C', 5), Near('D', 5)), IsEmpty());
    EXPECT_THAT(Ways(Station('C'), Station('C')), ElementsAre("0:"));
    EXPECT_THAT(Ways({{Rows::StopHandle(99), 0}}, {}), IsEmpty());
}

TEST_F(TransportRouter, DamagedTablesRaiseAnError) {
    AddLine("AB", 100, 10);
    AddCrossing('A', 'B', 1);
    const std::tuple<const char*, const char*, std::uint32_t> damages[] = {
        {"ctr_rt_stop", "st_stop", 0},           {"ctr_rt_stop", "st_stop", 17}, {"ctr_rt_stop", "weight", UINT32_MAX},
        {"ctr_rt_stop", "brd_weight", 1u << 31}, {"ctr_route_trip", "route", 2}, {"ctr_crossing", "to", 17},
        {"ctr_crossing", "weight", UINT32_MAX},
    };
    const VeskData::data_file_content sound = city.content;
    for (const auto& [table, column, value] : damages) {
        city.content = sound;
        city.Table(table).set(1, {column, value});
        EXPECT_EQ(VeskData::ErrorOf([&] { Paths({}, {}); }), "the tables of public transport are damaged") << column;
    }
}

TEST_F(TransportRouter, DamagedCitiesGiveAnErrorOrWays) {
    AddLine("ABCA", 100, 10, 1);
    AddLine("cDEF", 200, 20);
    AddCrossing('C', 'c', 5);
    const std::string sound(Tesvil::as_text(encode_data_file(city.content)));
    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
        const std::string bytes = Testing::Damaged(sound, seed);
        const std::wstring path = VeskData::ScratchDataFile({bytes.begin(), bytes.end()});
        VeskData::ErrorOf([&] {
            VeskData::vesk_data_file file(path, false);
            const auto cursor =
                Router(std::make_shared<JqdatNetworkShell>(file)).FindRoutes(Station('B'), Near('F', seed % 9));
            while (cursor->Next()) {
            }
        });
    }
}

/// The least total for each number of rides, without any pruning.
std::vector<std::uint32_t> PlainTotals(const JqdatNetworkShell& network, std::uint32_t from, std::uint32_t to,
                                       bool atStations) {
    constexpr std::uint32_t kFar = 1 << 30;
    const auto follow = [&](const std::vector<std::uint32_t>& times, auto links, std::vector<std::uint32_t> result) {
        for (std::uint32_t stop = 1; stop < times.size(); ++stop)
            for (const auto& link : (network.*links)(stop))
                result[link.to] = std::min(result[link.to], times[stop] + link.seconds);
        return result;
    };
    const std::vector<std::uint32_t> nowhere(network.GetStopCount() + 1, kFar);
    std::vector<std::uint32_t> arrivals = nowhere, totals;
    arrivals[from] = arrivals[from + atStations] = 0;
    for (int rides = 0; rides < 12; ++rides) {
        const auto crossed = follow(arrivals, &JqdatNetworkShell::GetCrossings, arrivals);
        const std::uint32_t total = atStations ? std::min(crossed[to], crossed[to + 1]) : arrivals[to];
        if (total < (totals.empty() ? kFar : totals.front()))
            totals.insert(totals.begin(), total);
        arrivals = follow(rides > 0 || atStations ? crossed : arrivals, &JqdatNetworkShell::GetRides, nowhere);
    }
    return totals;
}

TEST_F(TransportRouter, AgreesWithAPlainSearchOnRandomNetworks) {
    const VeskData::data_file_content bare = city.content;
    std::mt19937 random;
    const auto anyStop = [&] { return NameOf(1 + random() % 16); };
    for (int round = 0; round < 40; ++round) {
        city.content = bare;
        for (int line = 0; line < 8; ++line)
            AddLine(std::string{anyStop(), anyStop(), anyStop()}, 10 + random() % 300, random() % 200, random() % 3);
        for (std::uint32_t stop = 1; stop <= 16; stop += 1 + random() % 2)
            AddCrossing(NameOf(stop), anyStop(), random() % 300);
        city.Reopen();
        const auto network = std::make_shared<JqdatNetworkShell>(city.File());

        for (int question = 0; question < 128; ++question) {
            const char from = 'A' + question % 8, to = 'A' + question / 8 % 8;
            const bool atStations = question >= 64;
            const auto cursor = Router(network).FindRoutes(atStations ? Station(from) : Near(from, 0),
                                                           atStations ? Station(to) : Near(to, 0));
            std::vector<std::uint32_t> totals;
            while (const auto path = cursor->Next())
                totals.push_back(path->weight.total);
            ASSERT_EQ(totals, PlainTotals(*network, Stop(from), Stop(to), atStations)) << round << ' ' << question;
        }
    }
}

} // namespace
} // namespace CityTransport::Routing
