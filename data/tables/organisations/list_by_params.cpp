#include "data/tables/organisations/list_by_params.h"

#include "data/storage/read_ahead.h"
#include "data/storage/table_set.h"
#include "data/tables/contacts/contact_tables.h"
#include "data/tables/indexes.h"
#include "data/tables/organisations/address_finder.h"
#include "data/tables/organisations/org_list_cursor.h"
#include "data/tables/rubrics/rubric_links.h"

#include <list>

namespace VeskData {
namespace {

/// Passes the branches that have the rubric themselves or through their organisation.
class filter_fil_by_rub_ext {
public:
    filter_fil_by_rub_ext(std::uint32_t rubric, const table_base& filials)
        : m_rubric(rubric), m_fil_to_org(filials, "org"), m_org_rubrics(open_links<tbl_org_rub>(filials.tables())),
          m_fil_rubrics(open_links<tbl_fil_rub>(filials.tables())) {}

    std::uint32_t test(std::uint32_t fil) {
        if (const std::uint32_t org = m_fil_to_org.key_of(fil); org != m_cached_org) {
            m_org_has_rubric = has_rubric(m_org_rubrics.get(), org);
            m_cached_org = org;
        }
        return m_org_has_rubric || has_rubric(m_fil_rubrics.get(), fil) ? 0 : 1;
    }

private:
    template <class Table>
    static std::unique_ptr<itf_rub::i_query_rub> open_links(const table_set& tables) {
        const Table* links = tables.get<Table>();
        return links ? links->open_query() : nullptr;
    }

    bool has_rubric(itf_rub::i_query_rub* links, std::uint32_t key) const {
        for (bool found = links && links->find(key); found; found = links->next())
            if (links->rub() == m_rubric)
                return true;
        return false;
    }

    std::uint32_t m_rubric;
    std::uint32_t m_cached_org = 0;
    bool m_org_has_rubric = false;
    tbl_fil::query_org m_fil_to_org;
    std::unique_ptr<itf_rub::i_query_rub> m_org_rubrics;
    std::unique_ptr<itf_rub::i_query_rub> m_fil_rubrics;
};

std::vector<std::uint32_t> filials_at(const srv_idx_impl& addrelem_to_fil, const address_finder::rows& addresses) {
    std::vector<std::uint32_t> rows;
    srv_idx_impl::cursor listed = addrelem_to_fil.make_cursor();
    visit_reading_ahead(addrelem_to_fil.entries(), addresses, [&](std::uint32_t address) {
        for (bool found = listed.seek(address); found; found = listed.next())
            rows.push_back(listed.value);
    });
    return rows;
}

std::vector<std::uint32_t> filials_in_buildings(const srv_idx_impl& addrelem_to_fil,
                                                const std::vector<mapped_address>& addresses) {
    return filials_at(addrelem_to_fil, address_finder::first_of_each_building(addresses));
}

} // namespace

/// Adds the tests of a branch's contacts to its chain, and owns the iterators that they run on.
class tbl_org::list_by_params::contact_filters {
public:
    void add_eaddr(qit_table_filter& filials, std::wstring_view text) {
        if (const auto* contacts = filials.table().tables().get<tbl_fil_contact>())
            return add_eaddr_filter(require_row_in(*contacts, filials), "eaddr", text);
        srv_or_free_filter either;
        either.add(filials.add_text("http").reader(), text);
        either.add(filials.add_text("mailto").reader(), text);
        add_or_filter(filials, std::move(either));
    }

    void add_phone(qit_table_filter& filials, std::wstring_view text) {
        const table_set& tables = filials.table().tables();
        if (const auto* contacts = tables.get<tbl_fil_contact>())
            contacts->add_contact_phone_filter(require_row_in(*contacts, filials), text);
        else if (const auto* numbers = tables.get<tbl_fil_phone>())
            numbers->add_phone_filter(require_row_in(*numbers, filials), text);
    }

private:
    struct child_table {
        explicit child_table(const table_base& table) : scan(table), by_filial(scan, "fil") {}

        qit_table_filter scan;
        srv_filter_kfk by_filial;
    };

    qit_table_filter& require_row_in(const table_base& table, qit_table_filter& filials) {
        child_table& child = m_children.emplace_back(table);
        add_kfk_filter(filials, child.by_filial);
        return child.scan;
    }

    std::list<child_table> m_children;
};

bool tbl_org::list_by_params::can_filter_by_street() const {
    return can_filter_by_address() && m_tables.get<tbl_address_elem>();
}

void tbl_org::list_by_params::set_street(std::uint32_t street, std::unique_ptr<i_filter_spatial> vicinity) {
    m_street = street;
    m_street_vicinity = std::move(vicinity);
}

bool tbl_org::list_by_params::can_filter_by_address() const {
    return m_tables.get<idx_addrelem_to_fil>() && m_tables.get<tbl_fil>();
}

bool tbl_org::list_by_params::can_filter_by_building() const {
    return can_filter_by_address() && m_tables.get<idx_map_to_addrelem>();
}

bool tbl_org::list_by_params::can_filter_by_rubric() const {
    return m_tables.get<idx_rub_to_org>();
}

bool tbl_org::list_by_params::can_filter_by_district() const {
    return m_tables.get<idx_district_to_fil>() && m_tables.get<tbl_fil>();
}

bool tbl_org::list_by_params::can_filter_by_phone() const {
    return m_tables.has<tbl_fil_contact>() || m_tables.has<tbl_fil_phone>();
}

bool tbl_org::list_by_params::can_filter_by_eaddr() const {
    return m_tables.get<tbl_fil>();
}

bool tbl_org::list_by_params::can_filter_spatial() const {
    const auto* addresses = m_tables.get<tbl_address_elem>();
    return addresses && addresses->has_map_coordinates();
}

std::uint32_t tbl_org::list_by_params::run(const org_list_callback& callback) const {
    contact_filters contacts;
    org_list_cursor cursor(m_owner, callback);
    add_org_filters(cursor.organisations());
    if (m_rubric != 0)
        cursor.advertise_in_rubric(m_rubric);
    if (qit_table_filter* filials = cursor.filials(); filials && has_filial_parameters()) {
        if (auto rows = find_filials_by_place())
            cursor.add_row_list_filter(std::move(*rows));
        else
            cursor.require_filial();
        add_fil_filters(*filials);
        if (!m_eaddr.empty())
            contacts.add_eaddr(*filials, m_eaddr);
        if (!m_phone.empty())
            contacts.add_phone(*filials, m_phone);
    }
    if (!m_name.empty())
        cursor.require_name(m_name);
    return cursor.organisations().visit_rows([&cursor] { return cursor.next(); });
}

bool tbl_org::list_by_params::has_filial_parameters() const {
    return m_rubric != 0 || m_street != 0 || m_address != 0 || m_building != 0 || m_district != 0 || !m_phone.empty() ||
           !m_eaddr.empty() || !m_fil_filters.empty() || !m_spatial.empty();
}

void tbl_org::list_by_params::add_org_filters(qit_table_filter& organisations) const {
    if (const auto* rub_to_org = m_rubric != 0 ? m_tables.get<idx_rub_to_org>() : nullptr)
        add_idxval_filter(organisations, *rub_to_org, m_rubric);
    for (const auto& filter : m_org_filters)
        add_external_filter(organisations, filter);
    if (m_advertisers_only && can_filter_advertisers())
        add_flag_filter(organisations, "ad_level");
}

void tbl_org::list_by_params::add_fil_filters(qit_table_filter& filials) const {
    if (const auto* district_to_fil = m_district != 0 ? m_tables.get<idx_district_to_fil>() : nullptr)
        add_idxval_filter(filials, *district_to_fil, m_district);
    for (const auto& filter : m_fil_filters)
        add_external_filter(filials, filter);
    if (m_rubric != 0)
        filials.add_free_filter(filter_fil_by_rub_ext(m_rubric, filials.table()));
}

std::optional<std::vector<std::uint32_t>> tbl_org::list_by_params::find_filials_by_place() const {
    const auto* addresses = m_tables.get<tbl_address_elem>();
    if (!addresses)
        return std::nullopt;
    address_finder finder(*addresses, m_spatial.empty() ? nullptr : &m_spatial);
    if (m_address != 0 && !finder.is_in_area(m_address))
        return std::vector<std::uint32_t>();
    const auto* index = m_tables.get<idx_addrelem_to_fil>();
    if (!index)
        return std::nullopt;

    if (m_address != 0)
        return filials_at(*index, {m_address});
    if (m_street != 0 && m_street_vicinity && addresses->has_map_coordinates())
        return filials_in_buildings(*index, finder.of_street_and_vicinity(m_street, *m_street_vicinity));
    if (m_street != 0)
        return filials_at(*index, finder.of_street(m_street));
    if (m_building != 0 && can_filter_by_building())
        return filials_at(*index, finder.of_building(*m_tables.get<idx_map_to_addrelem>(), m_building));
    if (!m_spatial.empty())
        return filials_in_buildings(*index, finder.of_area());
    return std::nullopt;
}

} // namespace VeskData
