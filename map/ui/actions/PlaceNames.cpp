#include "map/ui/actions/PlaceNames.h"

#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "data/tables/places/place_dictionaries.h"
#include "map/ui/MapView.h"

using namespace VeskData;

namespace {

template <class Index, class Table>
std::wstring NameOfMapObject(const table_set& tables, std::uint32_t mapObject) {
    const std::uint32_t row = FirstInIndex<Index>(tables, mapObject);
    const Table* table = row != 0 ? tables.get<Table>() : nullptr;
    return table ? table->get_name(row) : std::wstring();
}

const table_set& Required(const table_set* tables) {
    if (!tables)
        throw std::runtime_error("");
    return *tables;
}

} // namespace

bool IsDistrictNameEmpty(const table_set* tables, std::uint32_t mapObject) {
    return NameOfMapObject<idx_map_to_district, tbl_district>(Required(tables), mapObject).empty();
}

bool IsSightNameEmpty(const table_set* tables, std::uint32_t mapObject) {
    return NameOfMapObject<idx_map_to_sight, tbl_sight>(Required(tables), mapObject).empty();
}

std::wstring StreetNameOfObject(vesk_data_file& file, std::uint32_t mapObject) {
    if (file.get_options().rnprj != MapView::m_cstrLayNameStreet)
        return {};
    return NameOfMapObject<idx_map_to_road_name, tbl_road_name>(file.get_tables(), mapObject);
}
