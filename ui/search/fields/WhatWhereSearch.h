#pragma once

#include "platform/objects/ComPtr.h"
#include "ui/search/fields/RibbonSearchControl.h"

class IMainSearchGroupItem;
class UniSearchData;

namespace VeskCore {
struct ICommandAction;
}

// The clients of the two fields. Null for a city that has none of their tables.
std::shared_ptr<UniSearchClientCustomized> GetWhatSearchTables(const UniSearchData& data);
std::shared_ptr<UniSearchClientCustomized> GetWhereSearchTables(const UniSearchData& data);

/// Registers the rows of all places.
void RegisterPlaceKinds(UniSearchControlCallbackBase& field);

/// The two fields of the main search. Enter searches at once, for the current row or else the first.
class WhatWhereSearch : public RibbonSearchControl {
public:
    void Initialize(const SearchControlSetup& setup) override;
    /// The command of the field's key, F8 or F9. It may outlive the field.
    ComPtr<VeskCore::ICommandAction> MakeActivation();

    void RegisterResultKinds() override;

    bool SearchEnabled() const override { return ClearEnabled(); }
    bool FillCriteriaSet(VeskCore::ICriteriaSet* criteria) override;
    std::wstring SearchCaption() const override;
    std::wstring SearchDescription() const override;

protected:
    enum class Kind { What, Where };

    explicit WhatWhereSearch(Kind kind) : m_kind(kind) {}

private:
    class SearchActivation;

    /// What a text without a row is searched as. The where field's gives nothing.
    std::shared_ptr<IMainSearchGroupItem> MakeNameItem() const;
    std::shared_ptr<IMainSearchGroupItem> GetDescribedItem() const;

    Kind m_kind;
};

/// Firms, rubrics, places, routes, phone numbers and any text.
class WhatSearch : public WhatWhereSearch {
public:
    WhatSearch() : WhatWhereSearch(Kind::What) {}

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<WhatSearch>(recursive); }
    void PostProcessResults(PopupCtrlItems& items) override { AddSpecialItems(items); }

private:
    void AddSpecialItems(PopupCtrlItems& items) const;
};

/// Places only.
class WhereSearch : public WhatWhereSearch {
public:
    WhereSearch() : WhatWhereSearch(Kind::Where) {}

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<WhereSearch>(recursive); }
};
