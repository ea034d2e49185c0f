#pragma once

#include "api/idl/Criteria.h"
#include "directory/mapobj/MapObjRecord.h"
#include "platform/objects/ComPtr.h"

#include <optional>
#include <vector>

class City;

/// One search for map objects. It understands a name and one object that bounds the search: with both it finds what is
/// so named in or near that object, with the object alone it lists just that.
class SearchWorker {
public:
    SearchWorker(City& city, const ComPtr<VeskCore::ICriteriaSet>& criteria);

    /// Nothing when the criteria hold anything else. Throws "Invalid search criteria" for an empty name and for an
    /// object that is none, and "no suitable tables" when the city cannot be searched.
    std::vector<MapObjRecord> Run();

private:
    bool CheckCriteria();
    std::optional<PlaceOfKind> ParseCriteria() const;
    /// Nothing when the criterion isn't there; throws for a number that names nothing.
    std::optional<std::uint32_t> ReadNumber(const wchar_t* criterion) const;
    std::vector<MapObjRecord> SearchName() const;

    City& m_city;
    ComPtr<VeskCore::IDirectoryCriteriaHelper> m_criteria;
    std::wstring m_name;
    std::optional<PlaceOfKind> m_bound;
};
