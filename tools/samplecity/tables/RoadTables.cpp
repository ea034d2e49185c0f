#include "tools/samplecity/tables/Tables.h"

#include "tools/samplecity/words/Grammar.h"

#include <map>

// The numbers of `Vehicle`, `Period` and `RoadKind` are rows of their tables; the first of each, 0, means no row.

namespace SampleCity {
namespace {

constexpr std::uint32_t kEndOfLine = 32767;

struct ClassRow {
    std::wstring_view name;
    std::wstring_view code;
    /// Kilometres an hour; a lorry's is `kLorryPercent` of it.
    std::uint32_t speed;
    /// 0 where the rush hours change nothing.
    std::uint32_t rushSpeed;
};

constexpr std::uint32_t kLorryPercent = 80;

/// In the order of `RoadClass`.
constexpr ClassRow kClasses[] = {
    {L"Шоссе", L"highway", 90, 0}, {L"Проспект", L"avenue", 60, 45}, {L"Главная улица", L"main", 50, 40},
    {L"Улица", L"street", 40, 0},  {L"Переулок", L"lane", 25, 0},    {L"Внутриквартальный проезд", L"driveway", 15, 0},
};

std::wstring Windows(std::wstring_view days,
                     std::initializer_list<std::pair<std::wstring_view, std::wstring_view>> times) {
    std::wstring xml;
    for (const std::wstring_view day : days.empty() ? WordList{days} : Words(days)) {
        const std::wstring code = day.empty() ? L"" : Concat({L" Code=\"", day, L"\""});
        for (const auto& [start, finish] : times)
            xml += Concat({L"<WEEKDAY", code, L" Start=\"", start, L"\" Finish=\"", finish, L"\"/>"});
    }
    return Concat({L"<SCHEDULE>", xml, L"</SCHEDULE>"});
}

/// In the order of `Period`. A window cannot cross midnight, so the night is two.
void FillTimeTables(Tables& tables) {
    const std::wstring schedules[] = {
        Windows(L"mon, tue, wed, thu, fri", {{L"8:00", L"9:59"}, {L"17:00", L"19:29"}}),
        Windows(L"", {{L"23:00", L"23:59"}, {L"0:00", L"4:59"}}),
        Windows(L"sat, sun", {{L"10:00", L"21:59"}}),
        LR"(<SCHEDULE StartDay="1" StartMonth="6" FinishDay="31" FinishMonth="8"/>)",
        Windows(L"odd", {{L"9:00", L"17:59"}}),
    };
    for (const std::wstring& schedule : schedules)
        tables.table("route_time_table").add_row({{"data", Concat({L"<RESTSCHEDULE>", schedule, L"</RESTSCHEDULE>"})}});
}

void FillTypes(Tables& tables) {
    tables.table("route_tr_type").add_row({{"name", L"На легковом автомобиле"}, {"code", L"car"}});
    tables.table("route_tr_type").add_row({{"name", L"На грузовом автомобиле"}, {"code", L"truck"}});
    tables.table("route_edge_type").add_row({{"name", L"Круговое движение"}, {"code", L"circle"}});
    tables.table("route_edge_type").add_row({{"name", L"Съезд"}, {"code", L"link"}});
}

void FillClasses(Tables& tables) {
    for (Index index = 0; index < std::size(kClasses); ++index) {
        const ClassRow& road = kClasses[index];
        tables.table("route_road_class")
            .add_row({{"name", road.name}, {"code", road.code}, {"priority", std::size(kClasses) - index}});
        for (const Vehicle vehicle : {Vehicle::Car, Vehicle::Lorry}) {
            const auto add = [&](std::uint32_t speed, Period period) {
                tables.table("route_def_speed")
                    .add_row({{"class", RowOf(index)},
                              {"tr_type", vehicle},
                              {"speed", vehicle == Vehicle::Car ? speed : speed * kLorryPercent / 100},
                              {"time", period}});
            };
            if (road.rushSpeed != 0)
                add(road.rushSpeed, Period::RushHours);
            add(road.speed, Period::Always);
        }
    }
}

void FillEdges(Tables& tables, const City& city) {
    for (const Edge& edge : city.traffic.edges) {
        const Road& road = city.roads[edge.road];
        const std::uint32_t row = tables.table("route_edge")
                                      .add_row({{"map_oid", road.oid},
                                                {"from", RowOf(edge.from)},
                                                {"to", RowOf(edge.to)},
                                                {"street", RowOf(road.street)},
                                                {"length", edge.length},
                                                {"class", RowOf(static_cast<Index>(road.roadClass))},
                                                {"component_idx", 0},
                                                {"start_geom", 0},
                                                {"end_geom", kEndOfLine},
                                                {"direct", edge.direct},
                                                {"type", road.kind},
                                                {"turn_to", RowOf(edge.reverse)}});
        const auto bridge = std::ranges::find(city.bridges, road.street, &Bridge::street);
        if (road.bridge && bridge != city.bridges.end())
            tables.index("edge_to_road_name").add(row, RowOf(bridge - city.bridges.begin()));
    }
}

void FillRules(Tables& tables, const Traffic& traffic) {
    std::map<std::tuple<std::uint32_t, Vehicle, Period>, std::uint32_t> speedRows;
    for (const SpeedLimit& limit : traffic.limits) {
        std::uint32_t& speed = speedRows[{limit.speed, limit.vehicle, limit.period}];
        if (speed == 0)
            speed = tables.table("route_speed")
                        .add_row({{"speed", limit.speed}, {"tr_type", limit.vehicle}, {"time", limit.period}});
        tables.table("route_edge_speed").add_row({{"edge", RowOf(limit.edge)}, {"speed", speed}});
    }
    for (const TurnBan& ban : traffic.bans) {
        tables.table("route_turn_restriction")
            .add_row(
                {{"from", RowOf(ban.from)}, {"to", RowOf(ban.to)}, {"tr_type", ban.vehicle}, {"time", ban.period}});
    }
    for (const Maneuver& maneuver : traffic.maneuvers) {
        tables.table("route_maneuver_desc")
            .add_row({{"route_edge_to", RowOf(maneuver.to)},
                      {"route_edge_from", RowOf(maneuver.from)},
                      {"description", maneuver.description}});
    }
}

} // namespace

void FillRoadTables(Tables& tables, const City& city) {
    FillTimeTables(tables);
    FillTypes(tables);
    FillClasses(tables);
    FillEdges(tables, city);
    FillRules(tables, city.traffic);
}

} // namespace SampleCity
