#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/data/JQDatabase.h"
#include "tools/probe/Verb.h"
#include "tools/probe/check/AdvertCheck.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/DictionaryCheck.h"
#include "tools/probe/check/DirectoryCheck.h"
#include "tools/probe/check/Findings.h"
#include "tools/probe/check/HeaderCheck.h"
#include "tools/probe/check/IndexCheck.h"
#include "tools/probe/check/LookCheck.h"
#include "tools/probe/check/MapCheck.h"
#include "tools/probe/check/NameCheck.h"
#include "tools/probe/check/NeighbourCheck.h"
#include "tools/probe/check/RoadCheck.h"
#include "tools/probe/check/TableCheck.h"
#include "tools/probe/check/TextCheck.h"
#include "tools/probe/check/TransportCheck.h"
#include "tools/probe/check/ValueCheck.h"

#include <sstream>

namespace Probe {
namespace {

using namespace VeskData;

class CityCheck {
public:
    CityCheck(vesk_data_file& file, std::ostream& out, Findings& findings)
        : m_file(file), m_out(out), m_findings(findings) {}

    void Run() {
        CheckHeader(m_file, m_findings);
        m_findings.Try("tables", [&] { CheckTables(m_file.get_tables()); });
        if (m_file.has_quickdata())
            m_findings.Try("quick tables", [&] { CheckTables(m_file.get_quick_tables()); });
        m_findings.Try("tables", [&] { CheckMeaning(); });
    }

private:
    void CheckTables(const table_set& tables) {
        TableCheck check(m_file.get_tables(), m_findings);
        for (const auto& entry : tables.parts().entries()) {
            const std::string& name = entry.first;
            m_findings.Try(name, [&] {
                const std::uint32_t size = check.CheckPart(tables, name);
                m_out << (find_table_schema(name) ? "table\t" : "index\t") << name << '\t' << size << '\n';
            });
        }
    }

    void CheckMeaning() {
        CityTables city(m_file.get_tables());
        CheckDirectory(city, m_findings);
        CheckTexts(city, m_findings);
        CheckValues(city, m_findings);
        CheckAdverts(m_file, city, m_findings);
        CheckIndexes(city, m_findings);
        CheckDictionary(m_file, city, m_findings);
        m_findings.Try("map", [&] { CheckMap(city); });
    }

    void CheckMap(CityTables& city) {
        jqMap::jqcmp::JQDatabase map;
        map.OpenFromView(m_file.get_map_part());
        for (const auto& table : map.GetTables())
            m_findings.Try(table->GetName(), [&] {
                const std::uint32_t size = CheckObjectNumbers(*table);
                m_out << "map\t" << table->GetName() << '\t' << size << '\n';
            });
        m_findings.Try("map", [&] { CheckLook(city, map, m_findings); });
        CheckMapReferences(city, map, m_findings);
        CheckNames(city, map, m_findings);
        CheckNeighbours(city, map, m_findings);
        m_findings.Try("route_edge", [&] { CheckRoads(city, map, m_findings); });
        m_findings.Try("route_edge", [&] { CheckRoundabouts(city, map, m_file.get_options().rotr, m_findings); });
        CheckTransport(city, map, m_findings);
    }

    vesk_data_file& m_file;
    std::ostream& m_out;
    Findings& m_findings;
};

/// Prints "table NAME ROWS", "index NAME KEYS" or "map NAME OBJECTS", with tabs between, for each part of the file, and
/// then "fault SUBJECT TEXT" for each mistake. The last line is "ok" when there is none; else the verb fails.
void CheckCity(const Arguments& arguments, std::ostream& out) {
    std::ostringstream faults;
    Findings findings(faults);
    findings.Try("blocks", [&] {
        vesk_data_file file(Utf8ToWide(arguments.City()), false);
        CityCheck(file, out, findings).Run();
    });
    out << faults.str();
    if (findings.Count() != 0)
        throw std::runtime_error("faults: " + std::to_string(findings.Count()));
    out << "ok\n";
}

const Verb kCheck("check", "", CheckCity);

} // namespace
} // namespace Probe
