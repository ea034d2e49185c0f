#include "api/rows/tables/VeskCOMTableOrg.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/RowCount.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"

VeskCOMTableOrg::VeskCOMTableOrg(VeskCOMDatabase& database)
    : m_database(database), m_orgs(RowCount<VeskData::tbl_org>(database.GetCity())) {}

ComPtr<VeskCOMDataRowOrg> VeskCOMTableOrg::GetOrg(std::uint32_t number) {
    return m_orgs.Get(number, [&] { return MakeObject<VeskCOMDataRowOrg>(m_database, number); });
}

ComPtr<VeskCOMDataRowOrg> VeskCOMTableOrg::GetOrgByStableId(std::uint32_t stableId) {
    auto& byId = *m_database.GetCity().GetQueryCache().org_by_id();
    return byId.seek(stableId) ? GetOrg(byId.value) : nullptr;
}

ComPtr<VeskCOMDataRowOrg> VeskCOMTableOrg::GetOrgForRecord(const VeskData::org_list_item& record) {
    const auto org = GetOrg(record.org);
    org->InitFromRecord(record);
    return org;
}
