#pragma once

#include "ui/search/fields/RibbonSearchControl.h"

class IMainSearchGroupItem;

/// A field for the name of a firm. The text is always searched, and beside it the firm that the user has chosen;
/// leaving the field changes nothing in it.
class OrgNameSearch : public RibbonSearchControl {
public:
    void Initialize(const SearchControlSetup& setup) override;

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<OrgNameSearch>(recursive); }
    void RegisterResultKinds() override;
    void OnKillFocus(HWND) override {}

    bool SearchEnabled() const override { return ClearEnabled(); }
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

private:
    std::shared_ptr<IMainSearchGroupItem> GetDescribedItem() const;
};
