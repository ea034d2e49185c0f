#include "city/Opening.h"

#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "data/format/opening_dates.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/roads/road_graph_tables.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"

#include <new>
#include <stdexcept>

namespace {

using namespace VeskData;

void Require(bool condition, const std::string& fault) {
    if (!condition)
        throw std::runtime_error(fault);
}

template <class Step>
void Read(const std::string& part, Step step) try {
    step();
} catch (const std::bad_alloc&) {
    throw; // which is no fault of the file
} catch (const std::exception& error) {
    throw std::runtime_error(part + " can't be read: " + error.what());
}

void ReadMap(vesk_data_file& file) {
    const auto map = jqMap::CreateMapProject();
    jqMap::JQObjectFactory factory(nullptr);
    Require(map->OpenFromHandle(file.get_map_part(), factory) == 0, map->GetOpenError());
}

/// The search fields ask whether addresses begin with the city's name.
void ReadCities(const table_set& tables) {
    if (const auto* cities = tables.get<tbl_city>())
        cities->default_city_row();
}

/// The fields of a route offer them.
void ReadVehicles(const table_set& tables) {
    const auto* vehicles = tables.get<tbl_route_tr_type>();
    const auto query = vehicles ? vehicles->open_query_scan_tr_types() : nullptr;
    for (bool found = query && query->first(); found; found = query->next()) {
        query->code();
        query->name();
    }
}

std::string DateText(double date) {
    return std::to_string(static_cast<long long>(date));
}

void CheckHeader(const data_file_header& header) {
    Require(header.arch & kArchSupported, "header: \"arch\" must be 2");
    Require(!header.name.empty(), "header: \"name\" is empty: it is the city's");
    Require(header.bd >= kMinBaseDate,
            "header: \"bd\" is " + DateText(header.bd) + ": write the issue's date as days since 1899-12-30");
    Require(header.bvd >= kMinVersionDate, "header: \"bvd\" is " + DateText(header.bvd) + ", and no file below " +
                                               DateText(kMinVersionDate) + " opens");
    Require(header.mpd <= kProgramIssueDate, "header: \"mpd\" is " + DateText(header.mpd) + ": above " +
                                                 DateText(kProgramIssueDate) +
                                                 " readers are told to get a newer program, which doesn't exist");
}

} // namespace

void OpenCity(City& city) {
    vesk_data_file& file = city.GetDataFile();
    Read("the header block", [&] { file.get_header(); });
    Read("the main block or the aligned data", [&] { file.ensure_data_opened(); });
    if (file.has_quickdata())
        Read("the quick-data block", [&] { file.open_quickdata(); });
    const table_set& tables = file.get_tables();
    Read("the part \"opt\"", [&] { file.get_options(); });
    Read("the search dictionary, `rub3`, `rub3_alias` or `rub3_keyword`", [&] { city.GetUniSearchData(); });
    Read("the table `city`, or the column `city` of `street`,", [&] { ReadCities(tables); });
    if (city.HasRoadNetwork())
        Read("the table `route_tr_type`", [&] { ReadVehicles(tables); });
}

void CheckOpening(const std::wstring& path) {
    City city(path, true);
    Read("the header block", [&] { city.GetDataFile().get_header(); });
    CheckHeader(city.GetDataFile().get_header());
    OpenCity(city);
    Read("the part \"map\"", [&] { ReadMap(city.GetDataFile()); });
}
