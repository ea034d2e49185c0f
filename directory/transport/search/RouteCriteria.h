#pragma once

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "map/ui/routes/RouteSettingsCOMObject.h"

#include <cstdint>
#include <optional>
#include <string>

/// The criteria of a search as the transport page reads them: what has been read counts as used. A criterion that is
/// missing gives an empty value or 0, and one of the wrong type throws.
class RouteCriteria {
public:
    explicit RouteCriteria(ComPtr<VeskCore::IDirectoryCriteriaHelper> helper) : m_helper(std::move(helper)) {}
    /// Over a copy of the set.
    explicit RouteCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria);

    const ComPtr<VeskCore::IDirectoryCriteriaHelper>& GetHelper() const { return m_helper; }

    /// Does not count as reading.
    bool Has(std::wstring_view name) const;
    bool IsAllUsed() const;

    std::wstring ReadText(std::wstring_view name) const;
    std::uint32_t ReadUnsigned(std::wstring_view name) const { return Read(name).As(VT_UI4).ulVal; }
    int ReadInteger(std::wstring_view name) const { return Read(name).As(VT_I4).lVal; }
    bool ReadFlag(std::wstring_view name) const { return Read(name).As(VT_BOOL).boolVal != VARIANT_FALSE; }

    /// Null too for an object without that interface.
    template <class Interface>
    ComPtr<Interface> ReadObject(std::wstring_view name) const {
        const Variant value = Read(name);
        return value.vt == VT_EMPTY ? nullptr : QueryAs<Interface>(value.As(VT_UNKNOWN).punkVal);
    }

    std::wstring ReadVehicleType() const;
    ComPtr<VeskHidden::IRouteSettingsPriv> ReadRouteSettings() const;
    /// At most as many as there are letters for markers.
    int ReadMiddleStopCount() const;

private:
    Variant Read(std::wstring_view name) const;

    ComPtr<VeskCore::IDirectoryCriteriaHelper> m_helper;
};
