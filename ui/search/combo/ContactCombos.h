#pragma once

#include "ui/search/combo/SearchComboBox.h"

// Combo boxes for the contacts of an organisation. Their lists collect what was searched for.

/// For a web or e-mail address.
class MainSearchSite : public SearchComboBox {
public:
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<MainSearchSite>(recursive); }
};

class SearchPhone : public SearchComboBox {
public:
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<SearchPhone>(recursive); }
};
