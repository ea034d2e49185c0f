#pragma once

#include "data/query/free_filters.h"
#include "data/query/i_filter_spatial.h"
#include "data/tables/organisations/tbl_org.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace VeskData {

class org_list_cursor;

/// The structured search of organisations: set parameters, then `run`.
///
/// Parameters combine with AND; row 0 and the empty text mean "not set". Name, rubric, the advertisers' mark and the
/// organisation filters test the organisation. The others, and the rubric too, test its branches: one branch must pass
/// them all, and the record lists those that do. Of address, street and building only the first that is set counts.
/// A parameter that the file cannot serve is ignored; `can_filter_...` tells beforehand. Only an area is not: among
/// addresses without coordinates it finds nothing.
class tbl_org::list_by_params {
public:
    explicit list_by_params(const tbl_org& owner) : m_owner(owner), m_tables(owner.tables()) {}

    void add_org_filter(std::shared_ptr<i_external_index_filter> filter) { m_org_filters.push_back(std::move(filter)); }
    void add_fil_filter(std::shared_ptr<i_external_index_filter> filter) { m_fil_filters.push_back(std::move(filter)); }

    bool can_filter_by_street() const;
    /// With a vicinity, the buildings inside it count as well.
    void set_street(std::uint32_t street, std::unique_ptr<i_filter_spatial> vicinity = nullptr);

    bool can_filter_by_address() const;
    void set_address(std::uint32_t address) { m_address = address; }

    bool can_filter_by_building() const;
    void set_building(std::uint32_t map_oid) { m_building = map_oid; }

    bool can_filter_by_rubric() const;
    void set_rubric(std::uint32_t rub3) { m_rubric = rub3; }

    bool can_filter_by_district() const;
    void set_district(std::uint32_t district) { m_district = district; }

    bool can_filter_by_name() const { return true; }
    void set_name(std::wstring_view part) { m_name = part; }

    bool can_filter_by_phone() const;
    /// See filter_phone.
    void set_phone(std::wstring_view part) { m_phone = part; }

    bool can_filter_by_eaddr() const;
    /// Of an e-mail or web address.
    void set_eaddr(std::wstring_view part) { m_eaddr = part; }

    bool can_filter_spatial() const;
    /// A branch must lie inside all of them.
    void add_spatial_filter(std::unique_ptr<i_filter_spatial> area) { m_spatial.add(std::move(area)); }

    bool can_filter_advertisers() const { return m_owner.has_column("ad_level"); }
    void set_advertisers_only() { m_advertisers_only = true; }

    /// Delivers the organisations in row order and returns the number of records. Exceptions pass through.
    std::uint32_t run(const org_list_callback& callback) const;

private:
    class contact_filters;
    using external_filters = std::vector<std::shared_ptr<i_external_index_filter>>;

    bool has_filial_parameters() const;
    void add_org_filters(qit_table_filter& organisations) const;
    void add_fil_filters(qit_table_filter& filials) const;
    /// The branches at the address, street, building or area; nullopt when no place is set or can be served.
    std::optional<std::vector<std::uint32_t>> find_filials_by_place() const;

    const tbl_org& m_owner;
    const table_set& m_tables;
    std::uint32_t m_street = 0;
    std::uint32_t m_address = 0;
    std::uint32_t m_building = 0;
    std::uint32_t m_rubric = 0;
    std::uint32_t m_district = 0;
    std::wstring m_phone;
    std::wstring m_name;
    std::wstring m_eaddr;
    external_filters m_org_filters;
    external_filters m_fil_filters;
    filter_spatial_container m_spatial;
    std::unique_ptr<i_filter_spatial> m_street_vicinity;
    bool m_advertisers_only = false;
};

} // namespace VeskData
