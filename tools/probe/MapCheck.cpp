#include "tools/probe/MapCheck.h"

#include "core/text/Utf8.h"
#include "data/storage/field_reader.h"
#include "data/storage/srv_idx_impl.h"
#include "data/storage/table_set.h"
#include "map/engine/data/JQDatabase.h"

#include <stdexcept>

namespace Probe {
namespace {

using namespace VeskData;

struct ColumnReference {
    std::string_view table, column, layer;
};

constexpr ColumnReference kColumns[] = {
    {"city", "map_oid", "UMLRCITY"},         {"district", "map_oid", "UMLRADM0"}, {"larial", "map_oid", "UMLRLREG"},
    {"territory", "map_oid", "UMLRPLCS"},    {"jdstan", "map_oid", "UMLRJDST"},   {"sight", "map_oid", "UMLRPOIS"},
    {"sight", "map_oid_bld", "UMLRHOUS"},    {"bld_info", "map_oid", "UMLRHOUS"}, {"route_edge", "map_oid", "UMLRROAD"},
    {"address_elem", "map_oid", "UMLRHOUS"},
};

/// These name the layer in each row.
constexpr std::string_view kTablesWithLayer[] = {"ctr_st_stop", "ctr_segment"};

struct IndexReference {
    std::string_view index, layer;
    bool isInValues = false; ///< else in the keys
};

constexpr IndexReference kIndexes[] = {
    {"map_to_street", "UMLRULIC"},
    {"map_to_road_name", "UMLRULIC"},
    {"map_to_district", "UMLRADM0"},
    {"map_to_sight", "UMLRPOIS"},
    {"map_bld_to_sight", "UMLRHOUS"},
    {"map_to_city", "UMLRCITY"},
    {"map_to_territory", "UMLRPLCS"},
    {"map_to_building", "UMLRHOUS"},
    {"map_to_addrelem", "UMLRHOUS"},
    {"map_to_org", "UMLRHOUS"},
    {"logo_to_fil", "LOGO"},
    {"logoar_to_fil", "LOGOALLR"},
    {"street_to_map", "UMLRULIC", true},
    {"road_name_to_map", "UMLRULIC", true},
};

class ReferenceCheck {
public:
    ReferenceCheck(const table_set& directory, const jqMap::jqcmp::JQDatabase& map)
        : m_directory(directory), m_map(map) {}

    void Check(const ColumnReference& reference) const {
        if (!m_directory.is_available(reference.table))
            return;
        const auto table = m_directory.open<table_base>(reference.table);
        number_reader objects(*table, reference.column);
        for (std::uint32_t row = kFirstRow; objects.seek(row); ++row)
            Require(reference.table, reference.layer, objects.value());
    }

    void CheckWithLayer(std::string_view name) const {
        if (!m_directory.is_available(name) || !m_directory.is_available("map_layer"))
            return;
        const auto table = m_directory.open<table_base>(name), layerTable = m_directory.open<table_base>("map_layer");
        number_reader objects(*table, "oid"), layers(*table, "layer");
        text_reader codes(*layerTable, "code");
        for (std::uint32_t row = kFirstRow; objects.seek(row); ++row)
            Require(name, WideToUtf8(codes.at(layers.at(row))), objects.value());
    }

    void Check(const IndexReference& reference) const {
        if (!m_directory.is_available(reference.index))
            return;
        const auto index = m_directory.open<srv_idx_impl>(reference.index);
        srv_idx_impl::cursor entries = index->make_cursor();
        for (bool found = entries.seek_at_least(0); found; found = entries.seek_at_least(entries.key() + 1)) {
            const std::uint32_t key = entries.key();
            const auto values = index->lookup(key);
            for (const std::uint32_t object : reference.isInValues&& values ? std::span(*values) : std::span(&key, 1))
                Require(reference.index, reference.layer, object);
        }
    }

private:
    /// 0 stands for no object.
    void Require(std::string_view user, std::string_view layer, std::uint32_t object) const {
        jqMap::jqcmp::JQDBTable* table = m_map.FindTable(layer);
        if (object != 0 && !(table && table->Locate(object)))
            throw std::runtime_error(std::string(user) + ": " + std::string(layer) + " has no object " +
                                     std::to_string(object));
    }

    const table_set& m_directory;
    const jqMap::jqcmp::JQDatabase& m_map;
};

} // namespace

std::uint32_t CheckObjectNumbers(jqMap::jqcmp::JQDBTable& table) {
    table.Open();
    for (std::uint32_t number = 1; number <= table.GetRecordCount(); ++number)
        if (!table.Locate(number))
            throw std::runtime_error("no object has the number " + std::to_string(number));
    return table.GetRecordCount();
}

void CheckMapReferences(const table_set& directory, const jqMap::jqcmp::JQDatabase& map) {
    const ReferenceCheck check(directory, map);
    for (const ColumnReference& reference : kColumns)
        check.Check(reference);
    for (const std::string_view table : kTablesWithLayer)
        check.CheckWithLayer(table);
    for (const IndexReference& reference : kIndexes)
        check.Check(reference);
}

} // namespace Probe
