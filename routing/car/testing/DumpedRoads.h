#pragma once

#include <cmath>
#include <cstdint>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

/// A second opinion on routes, from the rows that the sample city writes as text. It shares no code with the router.
/// All inline, so that the benchmark can use it too.
namespace Reference {

/// A table's rows; the number of a row is its index plus one.
class DumpedTable {
public:
    DumpedTable(const std::filesystem::path& folder, const std::string& name) {
        std::ifstream file(folder / (name + ".tsv"));
        if (!file)
            throw std::runtime_error("no dump of " + name);
        for (std::string line; std::getline(file, line);) {
            std::istringstream cells(line);
            std::vector<std::string>& row = m_columns.empty() ? m_columns : m_rows.emplace_back();
            for (std::string cell; std::getline(cells, cell, '\t');)
                row.push_back(cell);
        }
    }

    int Size() const { return static_cast<int>(m_rows.size()); }
    const std::string& Text(int index, std::string_view column) const {
        return m_rows.at(index).at(std::ranges::find(m_columns, column) - m_columns.begin());
    }
    int Number(int index, std::string_view column) const { return std::stoi(Text(index, column)); }

private:
    std::vector<std::string> m_columns;
    std::vector<std::vector<std::string>> m_rows;
};

/// Understands the two kinds of schedule that the sample city has: windows on days, and dates within any year.
inline bool IsScheduleActive(const std::string& xml, const std::tm& time) {
    const auto within = [](const std::smatch& found, int major, int minor, int value) {
        const auto at = [&](int offset) {
            return std::stoi(found[major + offset]) * 100 + std::stoi(found[minor + offset]);
        };
        return at(0) <= value && value <= at(2);
    };
    const std::regex dates(R"re(StartDay="(\d+)" StartMonth="(\d+)" FinishDay="(\d+)" FinishMonth="(\d+)")re");
    if (std::smatch found; std::regex_search(xml, found, dates))
        return within(found, 2, 1, (time.tm_mon + 1) * 100 + time.tm_mday);

    const std::set<std::string> today{"", std::string("sunmontuewedthufrisat").substr(3 * time.tm_wday, 3),
                                      time.tm_mday % 2 ? "odd" : "evn"};
    const std::regex window(R"re(<WEEKDAY(?: Code="(\w+)")? Start="(\d+):(\d+)" Finish="(\d+):(\d+)")re");
    return std::any_of(std::sregex_iterator(xml.begin(), xml.end(), window), {}, [&](const std::smatch& found) {
        return today.contains(found[1]) && within(found, 2, 3, time.tm_hour * 100 + time.tm_min);
    });
}

struct Settings {
    bool isFastest;
    /// A row of route_tr_type.
    int vehicle;
    std::tm time;
};

/// The edge-to-edge graph for one set of settings.
struct TurnGraph {
    struct Edge {
        bool isDirect;
        bool isOpen;
        std::uint32_t cost;
        /// The open edges into which one may turn.
        std::vector<int> next;
    };

    std::vector<Edge> edges;
    std::map<int, std::vector<int>> openEdgesOfRoad;
};

class DumpedRoads {
public:
    explicit DumpedRoads(const std::filesystem::path& folder)
        : m_edges(folder, "route_edge"), m_speeds(folder, "route_speed"), m_edgeSpeeds(folder, "route_edge_speed"),
          m_usualSpeeds(folder, "route_def_speed"), m_bans(folder, "route_turn_restriction"),
          m_schedules(folder, "route_time_table") {}

    TurnGraph GraphFor(const Settings& settings) const {
        const Rules rules = RulesFor(settings);
        TurnGraph graph;
        std::map<int, std::vector<int>> leaving;
        for (int edge = 0; edge < m_edges.Size(); ++edge) {
            const auto own = rules.edgeSpeeds.find(edge);
            const int speed =
                own != rules.edgeSpeeds.end() ? own->second : rules.classSpeeds.at(m_edges.Number(edge, "class"));
            const std::uint32_t length = m_edges.Number(edge, "length");
            const auto seconds =
                speed == 0 ? 0 : static_cast<std::uint32_t>(std::floor(length / (speed * 27.77777777777778) + 0.5));
            graph.edges.push_back(
                {m_edges.Number(edge, "direct") != 0, speed != 0, settings.isFastest ? seconds : length, {}});
            if (speed != 0) {
                leaving[m_edges.Number(edge, "from")].push_back(edge);
                graph.openEdgesOfRoad[m_edges.Number(edge, "map_oid")].push_back(edge);
            }
        }
        for (int edge = 0; edge < m_edges.Size(); ++edge) {
            std::ranges::copy_if(leaving[m_edges.Number(edge, "to")], std::back_inserter(graph.edges[edge].next),
                                 [&](int next) {
                                     return !rules.bans.contains({edge, next});
                                 });
        }
        return graph;
    }

private:
    /// Those that hold; of several speeds, the first.
    struct Rules {
        std::map<int, int> edgeSpeeds;
        std::map<int, int> classSpeeds;
        std::set<std::pair<int, int>> bans;
    };

    Rules RulesFor(const Settings& settings) const {
        std::vector<bool> isActive{true};
        for (int schedule = 0; schedule < m_schedules.Size(); ++schedule)
            isActive.push_back(IsScheduleActive(m_schedules.Text(schedule, "data"), settings.time));
        const auto holds = [&](const DumpedTable& table, int index) {
            const int vehicle = table.Number(index, "tr_type");
            return (vehicle == 0 || vehicle == settings.vehicle) && isActive.at(table.Number(index, "time"));
        };

        Rules rules;
        for (int link = 0; link < m_edgeSpeeds.Size(); ++link) {
            if (const int speed = m_edgeSpeeds.Number(link, "speed") - 1; holds(m_speeds, speed))
                rules.edgeSpeeds.emplace(m_edgeSpeeds.Number(link, "edge") - 1, m_speeds.Number(speed, "speed"));
        }
        for (int usual = 0; usual < m_usualSpeeds.Size(); ++usual) {
            if (holds(m_usualSpeeds, usual))
                rules.classSpeeds.emplace(m_usualSpeeds.Number(usual, "class"), m_usualSpeeds.Number(usual, "speed"));
        }
        for (int ban = 0; ban < m_bans.Size(); ++ban) {
            if (holds(m_bans, ban))
                rules.bans.emplace(m_bans.Number(ban, "from") - 1, m_bans.Number(ban, "to") - 1);
        }
        return rules;
    }

    DumpedTable m_edges;
    DumpedTable m_speeds;
    DumpedTable m_edgeSpeeds;
    DumpedTable m_usualSpeeds;
    DumpedTable m_bans;
    DumpedTable m_schedules;
};

} // namespace Reference
