#include "ui/search/fields/WhatWhereSearch.h"

#include "api/idl/Menus.h"
#include "api/util/commands/Commands.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "platform/windows/Input.h"
#include "strings/SearchFieldText.h"
#include "ui/search/VeskSearchGroup.h"
#include "ui/search/fields/ChosenItem.h"
#include "ui/search/fields/FieldClient.h"
#include "ui/search/items/MainGroupItems.h"
#include "ui/search/items/NormalisePhone.h"

std::shared_ptr<UniSearchClientCustomized> GetWhatSearchTables(const UniSearchData& data) {
    std::vector<std::string_view> tables = TablesOfKinds();
    if (!data.GetCity().HasTransportNetwork())
        std::erase(tables, "ctr_route");
    return CreateFieldClient(data, tables, true);
}

std::shared_ptr<UniSearchClientCustomized> GetWhereSearchTables(const UniSearchData& data) {
    return CreateFieldClient(data, TablesOfPlaces(), false);
}

void RegisterPlaceKinds(UniSearchControlCallbackBase& field) {
    field.RegisterKind<MainGroupCityItem>("city");
    field.RegisterKind<MainGroupStationItem>("ctr_station");
    for (const std::string_view table : TablesOfPlaces())
        field.RegisterKind<MainGroupMapItem>(table);
}

/// Shows the field's tab, or opens its collapsed group, and gives the field the keyboard.
class WhatWhereSearch::SearchActivation final : public VeskUtil::CommandBase {
public:
    SearchActivation(WhatWhereSearch& field, const wchar_t* tag, int key)
        : CommandBase(tag, {}, {}, nullptr, VeskUtil::MakeAccelerator(key)),
          m_field(std::static_pointer_cast<WhatWhereSearch>(field.shared_from_this())) {}

private:
    void Execute() override {
        if (const auto field = m_field.lock(); field && field->GetOwnerGroup())
            field->GetOwnerGroup()->BringIntoView(field.get());
    }

    std::weak_ptr<WhatWhereSearch> m_field;
};

void WhatWhereSearch::Initialize(const SearchControlSetup& setup) {
    RibbonSearchControl::Initialize(setup);

    GetBehavior()->SetOptions(kMainSearchField);
    SetNavigationMode(NavigationMode::KeepTypedText);
}

ComPtr<VeskCore::ICommandAction> WhatWhereSearch::MakeActivation() {
    return m_kind == Kind::Where ? VeskUtil::MakeCommand<SearchActivation>(*this, L"Vesk.WhereSearchActivation", VK_F9)
                                 : VeskUtil::MakeCommand<SearchActivation>(*this, L"Vesk.WhatSearchActivation", VK_F8);
}

void WhatWhereSearch::RegisterResultKinds() {
    RegisterPlaceKinds(*this);
    if (m_kind == Kind::Where)
        return;

    RegisterKind<MainGroupOrgItem>("org");
    RegisterKind<MainGroupRubItem>("rub3");
    RegisterKind<MainGroupTrRouteItem>("ctr_route");
}

bool WhatWhereSearch::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    if (!GetBehavior())
        return false;

    const bool written = FillCriteriaFromItem(*GetBehavior(), criteria);
    ShareSelection(true);
    return written || MakeNameItem()->FillCriteria(criteria);
}

std::wstring WhatWhereSearch::SearchCaption() const {
    return GetDescribedItem()->GetCaption();
}

std::wstring WhatWhereSearch::SearchDescription() const {
    return GetDescribedItem()->GetCriterionText();
}

std::shared_ptr<IMainSearchGroupItem> WhatWhereSearch::MakeNameItem() const {
    return std::make_shared<MainGroupStringItem>(SearchFieldText::kFindFirmsAndObjects,
                                                 m_kind == Kind::What ? GetPopupCtrl().GetText() : std::wstring());
}

std::shared_ptr<IMainSearchGroupItem> WhatWhereSearch::GetDescribedItem() const {
    const auto chosen = GetBehavior() ? GetChosenItem(*GetBehavior()) : nullptr;
    return chosen ? chosen : MakeNameItem();
}

void WhatSearch::AddSpecialItems(PopupCtrlItems& items) const {
    const std::wstring text = GetPopupCtrl().GetText();
    const bool isFirstSure = !items.empty() && (dynamic_cast<const MainGroupRubItem*>(&*items[0]) ||
                                                std::all_of(items.begin() + 1, items.end(), IsOnlyOffered));
    const bool isMeant = isFirstSure && IsMeantBy(text, *items.front());
    // Digits alone may be a part of a name, but a number that is called a phone is one.
    if (IsPhoneLike(text) && (items.empty() || HasPhoneWord(text)))
        items.insert(items.begin(), std::make_shared<MainGroupPhoneSubStrItem>(text));
    else if (!isMeant)
        items.insert(items.begin(), std::make_shared<MainGroupStringItem>(SearchFieldText::kFindFirmsAndObjects, text));
}
