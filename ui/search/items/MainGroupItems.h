#pragma once

#include "api/util/values/SearchKeywords.h"
#include "strings/SearchFieldText.h"
#include "ui/search/items/IMainSearchGroupItem.h"
#include "ui/search/items/UniSearchItems.h"

// The rows of the fields that search the directory.

/// False, and nothing is written, without a set or a row, and when the set has that criterion already.
bool FillRowCriterion(VeskCore::ICriteriaSet* criteria, const wchar_t* name, std::uint32_t rowId);

/// The string with the escaped name at "{name}".
std::wstring FormatWithName(UINT stringId, std::wstring_view name);

/// What the criteria line says of a place of that kind and name. The word for the kind is left out when the name has
/// such a word of its own.
std::wstring FormatCriterionText(const PlaceKind& kind, std::wstring_view name);

/// Makes a row of a table a search for that row.
template <class Base>
class MainSearchGroupItemBase : public Base, public IMainSearchGroupItem {
public:
    using Base::Base;

    bool FillCriteria(VeskCore::ICriteriaSet* criteria) const override {
        return FillRowCriterion(criteria, UseOf(this->GetKind()).criterion, this->GetRowId());
    }
    std::wstring GetCaption() const override { return FormatWithName(UseOf(this->GetKind()).caption, this->GetText()); }
    std::wstring GetCriterionText() const override { return FormatCriterionText(this->GetKind(), this->GetText()); }
};

using MainGroupOrgItem = MainSearchGroupItemBase<UniSearchOrgItemBase>;
using MainGroupOrgItemNoType = MainSearchGroupItemBase<UniSearchOrgItemBaseNoType>;
using MainGroupRubItem = MainSearchGroupItemBase<UniSearchRubItemBase>;
using MainGroupRubItemNoType = MainSearchGroupItemBase<UniSearchRubItemBaseNoType>;
using MainGroupTrRouteItem = MainSearchGroupItemBase<UniSearchTrRouteItemBase>;
using MainGroupMapItem = MainSearchGroupItemBase<UniSearchMapItemBase>;

class MainGroupCityItem final : public MainGroupMapItem {
public:
    using MainGroupMapItem::MainGroupMapItem;

    /// Begins with the city's type.
    std::wstring GetCaption() const override;
};

class MainGroupStationItem final : public MainGroupMapItem {
public:
    using MainGroupMapItem::MainGroupMapItem;

    /// Begins with the stop's type.
    std::wstring GetCaption() const override;
};

/// Whether the text means this row, the first that it finds, and says no more. A firm must have the typed words in
/// their order, in its name or in the one by which it was found.
bool IsMeantBy(std::wstring_view text, const IPopupCtrlItem& row);

// The rows for the typed text. They overwrite their criterion, and with an empty text they give nothing at all.

class MainGroupPhoneSubStrItem final : public IMainSearchGroupItem, public UniSearchFunctionalItemBase {
public:
    explicit MainGroupPhoneSubStrItem(std::wstring text);

    /// False for a text that is not like a phone number.
    bool FillCriteria(VeskCore::ICriteriaSet* criteria) const override;
    std::wstring GetCaption() const override;
    std::wstring GetCriterionText() const override;
};

/// A search by name. Fields also use one that is in no list, for a text that has no row.
class MainGroupStringItem final : public IMainSearchGroupItem, public UniSearchFunctionalItemBase {
public:
    using UniSearchFunctionalItemBase::UniSearchFunctionalItemBase;

    bool FillCriteria(VeskCore::ICriteriaSet* criteria) const override;
    std::wstring GetCaption() const override;
    std::wstring GetCriterionText() const override;
};
