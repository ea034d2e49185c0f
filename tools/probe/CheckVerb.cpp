#include "app/view/BaseQueryCache.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/organisations/WorkTimeWeek.h"
#include "map/engine/data/JQDatabase.h"
#include "tools/probe/MapCheck.h"
#include "tools/probe/TableCheck.h"
#include "tools/probe/Verb.h"

#include <functional>
#include <stdexcept>

namespace Probe {
namespace {

using namespace VeskData;

void CheckBlocks(const std::wstring& path) {
    vesk_data_file file(path, true);
    file.get_header();
    file.ensure_data_opened();
    if (file.has_quickdata())
        file.open_quickdata();
    if (!file.is_fully_verified(false))
        throw std::runtime_error("the file is cut short");
}

void CheckSchedules(BaseQueryCache& queries) {
    tbl_wrk_time::i_query* schedules = queries.wrk_time_query();
    for (std::uint32_t row = kFirstRow; schedules && schedules->schedule(row); ++row)
        if (!WorkTimeWeek::Parse(schedules->schedule(row)))
            throw std::runtime_error("row " + std::to_string(row) + " is no XML");
}

class CityCheck {
public:
    CityCheck(const std::wstring& path, std::ostream& out) : m_context(path), m_out(out) {}

    /// Returns the number of faults.
    int Run() {
        vesk_data_file& file = m_context.GetDataFile();
        Try("blocks", [&] { CheckBlocks(file.path()); });
        Try("options", [&] { file.get_options(); });
        Try("tables", [&] { CheckTables(file.get_tables()); });
        if (file.has_quickdata())
            Try("quick tables", [&] { CheckTables(file.get_quick_tables()); });
        Try("schedules", [&] { CheckSchedules(m_context.GetQueryCache()); });
        CheckRequiredQueries();
        Try("map", [&] { CheckMap(file); });
        return m_faults;
    }

private:
    void Try(std::string_view subject, const std::function<void()>& check) {
        try {
            check();
        } catch (const std::exception& error) {
            m_out << "fault\t" << subject << '\t' << error.what() << '\n';
            ++m_faults;
        }
    }

    void CheckTables(const table_set& tables) {
        TableCheck check(m_context.GetDataFile().get_tables());
        for (const auto& entry : tables.parts().entries()) {
            const std::string& name = entry.first;
            Try(name, [&] {
                const std::uint32_t size = check.CheckPart(tables, name);
                m_out << (find_table_schema(name) ? "table\t" : "index\t") << name << '\t' << size << '\n';
            });
        }
    }

    void CheckMap(vesk_data_file& file) {
        jqMap::jqcmp::JQDatabase map;
        map.OpenFromView(file.get_map_part());
        for (const auto& table : map.GetTables())
            Try(table->GetName(), [&] {
                const std::uint32_t size = CheckObjectNumbers(*table);
                m_out << "map\t" << table->GetName() << '\t' << size << '\n';
            });
        CheckMapReferences(file.get_tables(), map);
    }

    template <class... Getters>
    void TryQueries(Getters... getters) {
        (Try("queries", std::bind(getters, &m_context.GetQueryCache())), ...);
    }

    /// One getter for each table that the program cannot do without.
    void CheckRequiredQueries() {
        using Cache = BaseQueryCache;
        TryQueries(&Cache::rub1_query_name, &Cache::rub2_query_name, &Cache::rub3_query_name, &Cache::org_by_id,
                   &Cache::org_query_cardscan, &Cache::fil_query_cardscan, &Cache::fil_rub_query, &Cache::contact_query,
                   &Cache::city_query, &Cache::street_query, &Cache::address_query, &Cache::district_query,
                   &Cache::larial_query, &Cache::station_name_query, &Cache::station_type_query,
                   &Cache::ctr_route_query, &Cache::ctr_route_trip_query, &Cache::ctr_rt_stop_query,
                   &Cache::ctr_segment_query, &Cache::ctr_st_stop_query, &Cache::road_name_query,
                   &Cache::building_query);
    }

    BaseViewThreadContext m_context;
    std::ostream& m_out;
    int m_faults = 0;
};

/// Prints "table NAME ROWS", "index NAME KEYS", "map NAME OBJECTS" or "fault SUBJECT TEXT", with tabs between, for each
/// part of the file. The last line is "ok" when there is no fault; else the verb fails.
void CheckCity(const Arguments& arguments, std::ostream& out) {
    if (const int faults = CityCheck(Utf8ToWide(arguments.City()), out).Run(); faults != 0)
        throw std::runtime_error("faults: " + std::to_string(faults));
    out << "ok\n";
}

const Verb kCheck("check", "", CheckCity);

} // namespace
} // namespace Probe
