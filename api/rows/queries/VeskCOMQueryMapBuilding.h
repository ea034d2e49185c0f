#pragma once

#include "api/rows/queries/VeskCOMQueryBase.h"

class VeskCOMDatabase;

/// Finds the building with an address. "city", "street" and "number" are matched in any letter case: exactly if
/// possible, else as a part of the name. No city means the data file's own.
class VeskCOMQueryMapBuilding final : public VeskCOMQueryBase {
public:
    explicit VeskCOMQueryMapBuilding(VeskCOMDatabase& database) : VeskCOMQueryBase(database, QueryType::kMapBuilding) {}

private:
    void AcceptCriterion(std::wstring_view name, const VARIANT& value) override;
    void FindRows(VeskCOMDatabase& database) override;

    std::wstring m_city;
    std::wstring m_street;
    std::wstring m_number;
};
