#include "city/NamedLayerList.h"

#include "city/City.h"
#include "core/text/Conversion.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/tbl_map_layer.h"
#include "map/engine/project/JQMapProjectImpl.h"

NamedLayerList::NamedLayerList(City& city) : m_project(city.GetMapProject()) {
    const auto* table = city.GetDataFile().get_tables().get<VeskData::tbl_map_layer>();
    if (!table)
        return;
    const auto query = table->open_query_map_layer();
    for (std::uint32_t row = 1; row <= table->size(); ++row)
        m_entries.push_back({WideToAnsi(query->code(row)), query->mul(row), query->add(row)});
}

const NamedLayerList::Entry* NamedLayerList::FindEntry(int number) const {
    return number >= 1 && number <= GetCount() ? &m_entries[number - 1] : nullptr;
}

jqMap::IJQMapLayer* NamedLayerList::GetLayer(int number) const {
    const Entry* entry = FindEntry(number);
    return entry ? m_project.GetLayerByName(entry->name, false) : nullptr;
}

int NamedLayerList::GetObjectId(int number, int key) const {
    const Entry* entry = FindEntry(number);
    return entry ? static_cast<int>(entry->factor * key + entry->offset) : 0;
}

int NamedLayerList::GetObjectIdByName(std::string_view layerName, int key) const {
    const auto found = std::ranges::find(m_entries, layerName, &Entry::name);
    return GetObjectId(static_cast<int>(found - m_entries.begin()) + 1, key);
}
