#include "api/rows/tables/VeskCOMTableOrg.h"

#include "api/rows/tables/RowCount.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"

VeskCOMTableOrg::VeskCOMTableOrg(BaseViewThreadContext& context)
    : m_context(context), m_orgs(RowCount<VeskData::tbl_org>(context.GetCity())) {}

ComPtr<VeskCOMDataRowOrg> VeskCOMTableOrg::GetOrg(std::uint32_t number) {
    return m_orgs.Get(number, [&] { return MakeObject<VeskCOMDataRowOrg>(m_context, number); });
}

ComPtr<VeskCOMDataRowOrg> VeskCOMTableOrg::GetOrgByStableId(std::uint32_t stableId) {
    auto& byId = *m_context.GetCity().GetQueryCache().org_by_id();
    return byId.seek(stableId) ? GetOrg(byId.value) : nullptr;
}

ComPtr<VeskCOMDataRowOrg> VeskCOMTableOrg::GetOrgForRecord(const VeskData::org_list_item& record) {
    const auto org = GetOrg(record.org);
    org->InitFromRecord(record);
    return org;
}
