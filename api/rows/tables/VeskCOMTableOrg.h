#pragma once

#include "api/rows/rows/VeskCOMDataRowOrg.h"
#include "api/rows/tables/LiveRows.h"

class VeskCOMDatabase;

/// The rows of organisations. A getter throws "invalid index" for a number that the table lacks.
class VeskCOMTableOrg {
public:
    explicit VeskCOMTableOrg(VeskCOMDatabase& database);

    std::uint32_t OrgCount() const { return m_orgs.Count(); }

    ComPtr<VeskCOMDataRowOrg> GetOrg(std::uint32_t number);
    /// Null when no organisation has that id.
    ComPtr<VeskCOMDataRowOrg> GetOrgByStableId(std::uint32_t stableId);
    /// The row takes what the record knows, and keeps no pointer into it.
    ComPtr<VeskCOMDataRowOrg> GetOrgForRecord(const VeskData::org_list_item& record);

private:
    VeskCOMDatabase& m_database;
    LiveRows<VeskCOMDataRowOrg> m_orgs;
};
