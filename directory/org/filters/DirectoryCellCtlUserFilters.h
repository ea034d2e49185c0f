#pragma once

#include "directory/cells/DirectoryCellCtlStatic.h"

#include <memory>

struct OrgSearch;

/// The block of filters above the cards. Collapsed it names those that are applied; expanded it has their check boxes.
class DirectoryCellCtlUserFilters final : public DirectoryCellCtlStatic {
public:
    explicit DirectoryCellCtlUserFilters(std::shared_ptr<OrgSearch> search);

    HRESULT OnLink(BSTR link) override;

private:
    void BuildContent() override;
    bool HandleLink(std::wstring_view link);
    /// Takes the code of a filter, a colon, and the code of one of its states.
    bool ToggleState(std::wstring_view codes);

    std::shared_ptr<OrgSearch> m_search;
    bool m_expanded = false;
};
