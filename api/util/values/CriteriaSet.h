#pragma once

#include "api/idl/Criteria.h"
#include "platform/objects/Object.h"
#include "platform/objects/Variant.h"

#include <map>
#include <string>

namespace VeskUtil {

/// The named values in which a search travels. Names are compared exactly, and numbered in their order.
class CriteriaSet : public Object<VeskCore::ICriteriaSet> {
public:
    HRESULT get_Criterion(BSTR name, VARIANT* value) override;
    HRESULT put_Criterion(BSTR name, VARIANT value) override;
    HRESULT get_Empty(VARIANT_BOOL* empty) override;
    HRESULT get_Count(LONG* count) override;
    HRESULT get_CriterionName(LONG index, BSTR* name) override;
    HRESULT get_CriterionValue(LONG index, VARIANT* value) override;
    HRESULT get_Exists(BSTR name, VARIANT_BOOL* exists) override;

    /// Null when there is no such criterion.
    const Variant* Find(std::wstring_view name) const;

    /// A read-only set answers every change with E_FAIL.
    void SetReadOnly(bool readOnly) { m_readOnly = readOnly; }

private:
    using Criteria = std::map<std::wstring, Variant, std::less<>>;

    const Criteria::value_type& At(LONG index) const;

    Criteria m_criteria;
    bool m_readOnly = false;
};

ComPtr<VeskCore::ICriteriaSet> CreateCriteriaSet();

/// Null for null. Throws _com_error when the source fails.
ComPtr<VeskCore::ICriteriaSet> CloneCriteriaSet(const ComPtr<VeskCore::ICriteriaSet>& source, bool readOnly);

/// A copy of the criteria that tells whether a directory has read one of each group. A name's group is its text up to
/// its last colon, or all of it; reading a criterion also closes the groups that begin with its own.
ComPtr<VeskCore::IDirectoryCriteriaHelper> CreateDirectoryCriteriaHelper(const ComPtr<VeskCore::ICriteriaSet>& source);

} // namespace VeskUtil
