#include "data/tables/organisations/tbl_fil.h"

#include "data/storage/table_set.h"

namespace VeskData {

bool tbl_fil::query_basecardscan::find(std::uint32_t org) {
    if (!m_org.seek_key(org))
        return false;
    m_has_ad_comment = false;
    for (std::uint32_t row = m_org.row(); !m_has_ad_comment && row < m_org.group_end_row() && m_ad_comment.seek(row);
         row = m_ad_comment.group_end_row())
        m_has_ad_comment = !m_ad_comment.value().empty();
    return true;
}

tbl_fil::query_cardscan::query_cardscan(const table_base& table) : qit_table_idxfilter(table, "org") {
    if (const auto* addresses = table.tables().get<tbl_address_elem>()) {
        m_address_lists = addresses->addresses_of_filial();
        m_points = addresses->open_query_mapoid();
    }
}

const std::vector<address_record>& tbl_fil::query_cardscan::addresses() {
    if (m_address_lists && m_addresses_row != row()) {
        m_addresses = m_address_lists->get(row());
        m_addresses_row = row();
    }
    return m_addresses;
}

std::uint32_t tbl_fil::query_cardscan::map_oid() {
    return addresses().empty() ? 0 : m_points->get(addresses().front().row);
}

} // namespace VeskData
