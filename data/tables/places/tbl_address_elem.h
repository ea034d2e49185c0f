#pragma once

#include "data/query/i_filter_spatial.h"
#include "data/query/qit_table_filter.h"
#include "data/storage/srv_idx_impl.h"
#include "data/tables/computed_once.h"
#include "data/tables/places/address_stretches.h"
#include "data/tables/places/name_in_city.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace VeskData {

struct address_record {
    name_in_city street;
    std::wstring building;
    std::uint32_t priority = 0; ///< Among the addresses of one building or branch the lowest comes first.
    std::uint32_t row = 0;

    bool operator==(const address_record&) const = default;
};

/// An address with its building on the map. Without a building it has no point.
struct mapped_address {
    std::uint32_t row = 0;
    std::uint32_t map_oid = 0;
    std::int32_t x = 0;
    std::int32_t y = 0;
};

/// The postal addresses of the city, street by street. Its queries answer null, 0 or false for a row or a column
/// that does not exist.
class tbl_address_elem : public stored_as<"address_elem", table_base, table_with_uid> {
public:
    class query_address : public row_query {
    public:
        explicit query_address(const table_base& addresses);

        /// When the street table cannot be built, the record's street is empty.
        std::unique_ptr<address_record> get(std::uint32_t row);
        bool is_map(std::uint32_t row) { return m_is_map.at(row); }
        bool is_dir(std::uint32_t row) { return m_is_dir.at(row); }
        std::uint32_t map_oid(std::uint32_t row) { return m_map_oid.at(row); }
        std::uint32_t importance(std::uint32_t row) { return m_importance.at(row); }

    private:
        std::optional<place_name_query> m_streets;
        number_reader m_street{table(), "street"};
        text_reader m_building{table(), "building"};
        number_reader m_priority{table(), "priority"};
        number_reader m_map_oid{table(), "map_oid"};
        flag_reader m_is_map{table(), "is_map"};
        flag_reader m_is_dir{table(), "is_dir"};
        number_reader m_importance{table(), "importance"};
    };
    using i_query_address = query_address;

    /// The addresses that an index lists under a key.
    class query_addresses {
    public:
        query_addresses(const table_base& addresses, const srv_idx_impl& index)
            : m_rows(index.make_cursor()), m_address(addresses) {}

        /// By ascending priority. The vector is replaced by the next call that finds its key.
        const std::vector<address_record>& get(std::uint32_t key);

    private:
        srv_idx_impl::cursor m_rows;
        query_address m_address;
        std::vector<address_record> m_records;
    };
    using i_query_addresses = query_addresses;

    class query_street : public row_query {
    public:
        using row_query::row_query;

        std::uint32_t get(std::uint32_t row) { return m_street.at(row); }

    private:
        number_reader m_street{table(), "street"};
    };
    using i_query_street = query_street;

    /// The building of an address on the map, and its point.
    class query_mapoid : public row_query {
    public:
        using row_query::row_query;
        virtual ~query_mapoid() = default;

        /// The map object, or 0. The other operations tell of this row until the next call.
        std::uint32_t get(std::uint32_t row);
        bool has_coordinates() const { return m_point_row != 0; }
        std::int32_t map_x() { return has_coordinates() ? m_map_x.at(m_point_row) : 0; }
        std::int32_t map_y() { return has_coordinates() ? m_map_y.at(m_point_row) : 0; }

        /// All of these at once.
        mapped_address locate(std::uint32_t row) { return {row, get(row), map_x(), map_y()}; }

    private:
        number_reader m_map_oid{table(), "map_oid"};
        integer_reader m_map_x{table(), "map_x"};
        integer_reader m_map_y{table(), "map_y"};
        std::uint32_t m_point_row = 0;
    };
    using i_query_mapoid = query_mapoid;

    /// The same by branch.
    class query_mapcoord_cached : public query_mapoid {
    public:
        query_mapcoord_cached(const table_base& addresses, const srv_idx_impl& fil_to_addrelem)
            : query_mapoid(addresses), m_index(fil_to_addrelem), m_addresses(fil_to_addrelem.make_cursor()) {}

        const srv_idx_data_file_gen& addresses_of_filials() const { return m_index.entries(); }

        /// `get` of the branch's first address.
        std::uint32_t get_for_filial(std::uint32_t fil) { return get(first_address(fil)); }
        bool filial_has_coordinates(std::uint32_t fil) { return get_for_filial(fil) != 0 && has_coordinates(); }

        /// `locate` of the branch's first address; the other operations then tell of no particular row.
        mapped_address locate_filial(std::uint32_t fil) { return locate(first_address(fil)); }

    private:
        std::uint32_t first_address(std::uint32_t fil) { return m_addresses.seek(fil) ? m_addresses.value : 0; }

        const srv_idx_impl& m_index;
        srv_idx_impl::cursor m_addresses;
    };
    using i_query_mapcoord_cached = query_mapcoord_cached;

    /// Walks the addresses that have a map object, with `first` and `next`.
    class query_mapcoord_scan : public qit_table_filter {
    public:
        query_mapcoord_scan(const table_base& addresses, bool only_dir);

        std::uint32_t map_oid() { return m_map_oid.value(); }
        std::int32_t map_x() { return m_map_x.value(); }
        std::int32_t map_y() { return m_map_y.value(); }

    private:
        number_field& m_map_oid = add_number("map_oid");
        integer_field& m_map_x = add_integer("map_x");
        integer_field& m_map_y = add_integer("map_y");
    };
    using i_query_mapcoord_scan = query_mapcoord_scan;

    /// Both return whether to go on.
    using address_visitor = std::function<bool(std::uint32_t row, const wchar_t* building)>;
    using row_visitor = std::function<bool(std::uint32_t row)>;

    using stored_as::stored_as;

    std::unique_ptr<i_query_address> open_query_address() const { return std::make_unique<query_address>(*this); }
    std::unique_ptr<i_query_street> open_query_street() const { return std::make_unique<query_street>(*this); }
    std::unique_ptr<i_query_mapoid> open_query_mapoid() const { return std::make_unique<query_mapoid>(*this); }

    /// Null when the index is not available.
    std::unique_ptr<i_query_addresses> addresses_of_map_object() const;
    std::unique_ptr<i_query_addresses> addresses_of_filial() const;

    /// Null without coordinates; the first also without the addresses of branches.
    std::unique_ptr<i_query_mapcoord_cached> open_query_mapcoord_cached() const;
    std::unique_ptr<i_query_mapcoord_scan> open_query_mapcoord_scan(bool only_dir) const;

    bool has_map_coordinates() const { return has_column("map_x") && has_column("map_y"); }
    bool is_dir(std::uint32_t row) const { return flag_reader(*this, "is_dir").at(row); }

    /// The map object of an address, and the addresses of a map object.
    std::uint32_t find_by_mapoid(std::uint32_t row) const { return query_mapoid(*this).get(row); }
    std::vector<address_record> find_addresses(std::uint32_t map_oid) const;

    /// All addresses of the row's building; only its own when it is not on the map.
    std::vector<address_record> building_addresses(std::uint32_t row) const;

    /// Each visits, in row order, the addresses of a street whose building text contains the text, and returns the
    /// number of calls: all of them, those on the map, or those in the directory.
    std::uint32_t enumerate_addresses(const address_visitor& visit, std::uint32_t street_row,
                                      std::wstring_view text = {}) const;
    std::uint32_t enumerate_map_addresses(const address_visitor& visit, std::uint32_t street_row,
                                          std::wstring_view text = {}) const;
    std::uint32_t enumerate_dir_addresses(const address_visitor& visit, std::uint32_t street_row,
                                          std::wstring_view text = {}) const;
    std::uint32_t enumerate_dir_rows(const row_visitor& visit, std::uint32_t street_row) const;

    /// The addresses of the directory that are on the map and inside the area, in row order.
    std::vector<mapped_address> find_dir_addresses_in(const i_filter_spatial& area) const;

private:
    address_stretches measure_stretches() const;
    std::unique_ptr<i_query_addresses> addresses_in(const srv_idx_impl* index) const;
    std::uint32_t enumerate(std::string_view flag_column, const address_visitor& visit, std::uint32_t street_row,
                            std::wstring_view text) const;

    computed_once<address_stretches> m_stretches; ///< Of the addresses of the directory that are on the map.
};

} // namespace VeskData
