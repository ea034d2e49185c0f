#pragma once

#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/alias_tables.h"
#include "data/tables/organisations/tbl_org.h"
#include "data/tables/places/place_dictionaries.h"
#include "data/tables/places/tbl_address_elem.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/places/tbl_street.h"
#include "data/tables/rubrics/rubric_tables.h"
#include "data/tables/transport/network_tables.h"
#include "data/tables/transport/tbl_ctr_route.h"
#include "data/tables/transport/tbl_ctr_station.h"
#include "search/PlaceKinds.h"
#include "search/interpreter/ITableTranslator.h"
#include "search/interpreter/MetadataShell.h"
#include "search/interpreter/RubricSynonyms.h"
#include "search/structural/IMainSearch.h"

#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>

namespace UniSearch::Interpreter {

/// "street, building", or the one of them that there is.
std::wstring AddressTitle(const std::wstring& street, const std::wstring& building);

WrittenAddresses ReadAddresses(const VeskData::tbl_address_elem& addresses);

/// What the translators of all tables share.
template <class Table>
class TableTranslator : public ITableTranslator {
public:
    /// Throws missing_part "table is absent" unless both the data base and the dictionary have the kind's table.
    TableTranslator(VeskData::vesk_data_file& data, const MetadataShell& metadata, const PlaceKind& kind, int weight)
        : m_table(data.get_tables().get<Table>(kind.table)), m_title(LoadStringResource(kind.title)), m_weight(weight) {
        if (!m_table || !metadata.GetTable(MakeResultKindKey(kind.table)))
            throw VeskData::missing_part("table is absent");
        if (const auto* aliases = data.get_tables().get<VeskData::srv_alias_table_impl>(kind.aliases))
            m_aliases = aliases->open_query();
    }

    int GetWeight() const override { return m_weight; }
    std::wstring GetDescription(std::uint32_t) override { return m_title; }

    std::wstring GetSynonym(std::uint32_t row, std::uint32_t alias) override {
        bool isFound = m_aliases && alias != 0 && m_aliases->find(row);
        while (isFound && --alias != 0)
            isFound = m_aliases->next();
        return isFound ? m_aliases->alias() : L"";
    }

protected:
    const Table& Rows() const { return *m_table; }

    /// A query on another table; null when the data base lacks that.
    template <class Other, class Query>
    std::unique_ptr<Query> OpenIfPresent() const {
        const Other* other = m_table->tables().template get<Other>();
        return other ? std::make_unique<Query>(*other) : nullptr;
    }

    /// The row's type, or the kind's title for a null or empty one.
    std::wstring TypeOrTitle(const wchar_t* type) const { return type && *type ? type : m_title; }

private:
    const Table* m_table;
    std::wstring m_title;
    int m_weight;
    std::unique_ptr<VeskData::srv_alias_table_impl::query> m_aliases;
};

/// For the tables whose titles are just their names.
template <class Table = VeskData::srv_map_dictionary_impl>
class TableTranslatorDictionary : public TableTranslator<Table> {
public:
    using TableTranslator<Table>::TableTranslator;

    std::wstring GetTitle(std::uint32_t row) override { return m_names.at(row); }

private:
    VeskData::text_reader m_names{this->Rows(), "name"};
};

/// For the places that are named along with their city, unless that is the default one.
template <class Table>
class TableTranslatorPlace : public TableTranslator<Table> {
public:
    using TableTranslator<Table>::TableTranslator;

    std::wstring GetTitle(std::uint32_t row) override { return m_places.get(row).full_name(); }

private:
    VeskData::place_name_query m_places{this->Rows()};
};

using TableTranslatorStreet = TableTranslatorPlace<VeskData::tbl_street>;
using TableTranslatorDistrict = TableTranslatorPlace<VeskData::tbl_district>;
using TableTranslatorRoadName = TableTranslatorDictionary<VeskData::tbl_road_name>;
using TableTranslatorOrg = TableTranslatorDictionary<VeskData::tbl_org>;

class TableTranslatorRub3 final : public TableTranslatorDictionary<VeskData::tbl_rub3> {
public:
    using TableTranslatorDictionary::TableTranslatorDictionary;

    std::wstring GetSynonym(std::uint32_t row, std::uint32_t alias) override;

private:
    std::optional<RubricSynonyms> m_synonyms; ///< Read with the first use.
};

class TableTranslatorAddress final : public TableTranslator<VeskData::tbl_address_elem> {
public:
    using TableTranslator::TableTranslator;

    std::wstring GetTitle(std::uint32_t row) override;

private:
    VeskData::tbl_address_elem::query_address m_addresses{Rows()};
};

class TableTranslatorSight final : public TableTranslatorDictionary<VeskData::tbl_sight> {
public:
    using TableTranslatorDictionary::TableTranslatorDictionary;

    std::wstring GetDescription(std::uint32_t row) override { return TypeOrTitle(m_types.get(row).c_str()); }

private:
    VeskData::tbl_sight::query_sight_type m_types{Rows()};
};

class TableTranslatorCity final : public TableTranslatorDictionary<VeskData::tbl_city> {
public:
    using TableTranslatorDictionary::TableTranslatorDictionary;

    std::wstring GetDescription(std::uint32_t row) override;

private:
    using TypeQuery = VeskData::tbl_city_type::query_city_type;

    VeskData::tbl_city::query_city m_cities{Rows()};
    std::unique_ptr<TypeQuery> m_types = OpenIfPresent<VeskData::tbl_city_type, TypeQuery>();
};

class TableTranslatorStation final : public TableTranslator<VeskData::tbl_ctr_station> {
public:
    using TableTranslator::TableTranslator;

    std::wstring GetTitle(std::uint32_t row) override { return m_stations.full_name(row).full_name(); }
    std::wstring GetDescription(std::uint32_t row) override;

private:
    using TypeQuery = VeskData::tbl_station_type::query_info;

    VeskData::tbl_ctr_station::query_station m_stations{Rows()};
    std::unique_ptr<TypeQuery> m_types = OpenIfPresent<VeskData::tbl_station_type, TypeQuery>();
};

class TableTranslatorCtrRoute final : public TableTranslator<VeskData::tbl_ctr_route> {
public:
    using TableTranslator::TableTranslator;

    std::wstring GetTitle(std::uint32_t row) override { return VeskData::route_display_name(m_routes.info(row)); }
    std::wstring GetDescription(std::uint32_t row) override;

private:
    using TypeQuery = VeskData::tbl_tr_type_info::query_tr_type_info;

    VeskData::tbl_ctr_route::query_info m_routes{Rows()};
    std::unique_ptr<TypeQuery> m_types = OpenIfPresent<VeskData::tbl_tr_type_info, TypeQuery>();
};

} // namespace UniSearch::Interpreter
