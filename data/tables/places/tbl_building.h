#pragma once

#include "data/query/qit_table_idxfilter.h"
#include "data/storage/srv_idx_impl.h"
#include "data/tables/linked_name_reader.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace VeskData {

using tbl_bld_name = stored_as<"bld_name", srv_dictionary_impl>;
using tbl_bld_purpose = stored_as<"bld_purpose", srv_dictionary_impl>;

struct building_information {
    std::wstring post_index;
    std::wstring name;
    std::wstring purpose;

    bool operator==(const building_information&) const = default;
};

class tbl_building : public stored_as<"building"> {
public:
    class query_building_info {
    public:
        explicit query_building_info(const table_base& buildings);

        /// The row of a map object's building, or 0.
        std::uint32_t building_of(std::uint32_t map_oid);
        /// Null for a row that does not exist.
        const wchar_t* post_index(std::uint32_t row) { return m_post_index.at_or_null(row); }
        /// Both are empty when the building has none.
        const std::wstring& name(std::uint32_t row) { return m_name.get(row); }
        const std::wstring& purpose(std::uint32_t row) { return m_purpose.get(row); }

    private:
        std::optional<srv_idx_impl::cursor> m_buildings;
        text_reader m_post_index;
        linked_name_reader m_name;
        linked_name_reader m_purpose;
    };
    using i_query_building_info = query_building_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_building_info> open_query_building_info() const {
        return std::make_unique<query_building_info>(*this);
    }

    /// All empty when the map object is no building.
    building_information building_info(std::uint32_t map_oid) const;
};

/// How high the buildings of the map are.
class tbl_bld_info : public stored_as<"bld_info"> {
public:
    /// Reads the building of the last successful `find`.
    class query_info : public qit_table_idxfilter {
    public:
        explicit query_info(const table_base& table) : qit_table_idxfilter(table, "map_oid") {}

        bool find(std::uint32_t map_oid) { return seek_key(map_oid); }
        std::uint32_t elev_min() { return m_elev_min.value(); }
        std::uint32_t elev_top() { return m_elev_min.value() + m_elev_add.value(); }

    private:
        number_field& m_elev_min = add_number("elev_min");
        number_field& m_elev_add = add_number("elev_add");
    };
    using i_query_info = query_info;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> make_query_info() const { return std::make_unique<query_info>(*this); }
};

} // namespace VeskData
