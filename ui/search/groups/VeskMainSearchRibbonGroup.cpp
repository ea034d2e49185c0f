#include "ui/search/VeskMainSearchRibbonGroup.h"

#include "api/idl/Commands.h"
#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "core/system/PostponedExec.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "stat/counting/UiElementsCounter.h"
#include "strings/SearchFieldText.h"
#include "strings/SearchGroupText.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/commands/VeskCommandBars.h"
#include "ui/frame/ribbon/EmbeddedToolBarButton.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"
#include "ui/frame/ribbon/VeskMainRibbonBar.h"
#include "ui/frame/ribbon/VeskRibbonTab.h"
#include "ui/search/advanced/AdvancedSearchDialog.h"
#include "ui/search/catalogue/CCoolRubricatorDlg.h"
#include "ui/search/fields/WhatWhereSearch.h"
#include "ui/search/groups/MainSearchAdvertisers.h"
#include "ui/search/groups/RadiusSearchControl.h"
#include "ui/search/groups/SearchControlClasses.h"

namespace {

constexpr WORD kRubricatorId = 32800;
constexpr WORD kWhatId = 32830;
constexpr WORD kWhereId = 32831;

constexpr UINT kSmallGroupIcon = 303;
constexpr UINT kLargeGroupIcon = 310;
constexpr UINT kRubricatorOpenIcon = 1035;
constexpr UINT kRubricatorClosedIcon = 1036;
constexpr UINT kAdvancedSearchIcon = 1324;

constexpr int kFieldWidth = 320;

/// Also puts the field's key into the view's accelerator table.
template <class Field>
CXTPControlPtr MakeField(const SearchControlSetup& setup) {
    const auto field = MakeControl<RibbonControlCloneController<Field>>();
    field->Initialize(setup);
    Tell(&setup.owner->GetBaseViewContext().GetAcceleratorTable(), &VeskCore::IControlSet::AddControl,
         field->MakeActivation());
    return field;
}

void SearchLater(BaseViewThreadContext& context, SearchRequest request) {
    context.GetPostponedExec()->Post([&context, request = std::move(request)] {
        try {
            RunSearchRequest(context.GetMapView(), context.GetDirectoryCollection(), request);
        } catch (const std::exception& error) {
            VeskLog::Log<VeskLog::ERROR>(L"AdvancedSearchDialog") << error.what();
        }
    });
}

} // namespace

// The view's ways to the group

VeskMainSearchRibbonGroup* BaseViewThreadContext::GetMainSearchGroup() const {
    const VeskRibbonTab* tab = GetFrame() ? GetMainRibbonBar().TabByTag(VeskMainRibbonBar::kSearchTabTag) : nullptr;
    return tab ? dynamic_cast<VeskMainSearchRibbonGroup*>(tab->GroupByTag(ISearchingGroup::kMainGroupTag)) : nullptr;
}

void BaseViewThreadContext::ShowRubricator(bool show) const {
    if (VeskMainSearchRibbonGroup* group = GetMainSearchGroup())
        group->ShowRubricator(show);
}

// Setting up

VeskMainSearchRibbonGroup& CreateMainSearchRibbonGroup(VeskRibbonTab& tab) {
    RegisterSearchControlClasses();

    auto& group = tab.AddGroup<VeskMainSearchRibbonGroup>(LoadStringResource(SearchGroupText::kMainGroup),
                                                          ISearchingGroup::kMainGroupTag, L"0010VeskMainSearch");
    group.SetOptionsCommandAccessible(false);
    group.AddIconResource(kSmallGroupIcon);
    group.AddIconResource(kLargeGroupIcon);
    return group;
}

VeskMainSearchRibbonGroup::VeskMainSearchRibbonGroup()
    : m_advancedSearchState(std::make_shared<AdvancedSearchState>()) {}

VeskMainSearchRibbonGroup::~VeskMainSearchRibbonGroup() = default;

void VeskMainSearchRibbonGroup::Setup() {
    AddSearchAndClearButtons();
    SetSearchButtonTooltips(LoadStringResource(SearchGroupText::kMainSearchTip),
                            LoadStringResource(SearchGroupText::kMainSearchDisabledTip));
    SetClearButtonTooltips(LoadStringResource(SearchGroupText::kMainClearTip),
                           LoadStringResource(SearchGroupText::kMainClearTip));

    AddRubricatorButton();
    AddFields();
    AddAdvancedSearchButton();

    m_radius = std::make_shared<RadiusSearchControl>(*GetBaseViewContext().GetFrame());
    AddSearchControl(m_radius);
}

void VeskMainSearchRibbonGroup::AddRubricatorButton() {
    const EmbeddedButtonSetup setup{.execute = [this] { ToggleRubricator(); },
                                    .isChecked = [this] { return IsRubricatorVisible(); },
                                    .caption = SearchGroupText::kCatalogue,
                                    .description = LoadStringResource(SearchGroupText::kCatalogueTip),
                                    .style = ButtonStyle::IconAndCaptionBelow};
    SetControlIcon(kRubricatorId, kRubricatorClosedIcon);
    AddOwnControl(MakeControl<EmbeddedToolBarButton<>>(setup), kRubricatorId, L"Rubricator",
                  {kColumn, L"100Rubricator", L"100RubButton", true, true});
}

void VeskMainSearchRibbonGroup::AddFields() {
    const UniSearchData& data = GetBaseViewContext().GetCity().GetUniSearchData();

    const CXTPControlPtr what = MakeField<WhatSearch>({.owner = this,
                                                       .width = kFieldWidth,
                                                       .caption = SearchFieldText::kWhat,
                                                       .tooltip = SearchFieldText::kWhatTip,
                                                       .hint = SearchFieldText::kWhatHint,
                                                       .client = GetWhatSearchTables(data)});
    AddOwnControl(what, kWhatId, L"What", {kColumn, L"300What", L"100What", what->GetCaption(), false, false});

    const CXTPControlPtr where = MakeField<WhereSearch>({.owner = this,
                                                         .width = kFieldWidth,
                                                         .caption = SearchFieldText::kWhere,
                                                         .tooltip = SearchFieldText::kWhereTip,
                                                         .hint = SearchFieldText::kWhereHint,
                                                         .client = GetWhereSearchTables(data)});
    AddOwnControl(where, kWhereId, L"Where", {kColumn, L"400Where", L"200Where", where->GetCaption(), false, false});
}

std::function<void()> VeskMainSearchRibbonGroup::RememberFields() const {
    std::vector<std::function<void()>> fields;
    for (const CXTPControlPtr& control : GetControls())
        if (const auto field = std::dynamic_pointer_cast<RibbonSearchControl>(control))
            fields.push_back(field->Remember());

    return [fields = std::move(fields)] {
        for (const auto& restore : fields)
            restore();
    };
}

void VeskMainSearchRibbonGroup::AddAdvancedSearchButton() {
    const EmbeddedButtonSetup setup{.execute = [this] { OpenAdvancedSearch(); },
                                    .caption = SearchGroupText::kAdvancedSearch,
                                    .description = LoadStringResource(SearchGroupText::kAdvancedSearchTip),
                                    .style = ButtonStyle::IconAndCaption};
    SetControlIcon(m_advancedSearchId, kAdvancedSearchIcon);
    AddOwnControl(MakeControl<EmbeddedToolBarButton<>>(setup), m_advancedSearchId, L"Advanced",
                  {kColumn, L"800ClearButton", L"010Adv", true, false});
}

void VeskMainSearchRibbonGroup::AddAdvertisers() {
    if (!std::exchange(m_advertisersAdded, true))
        AddItem(CreateMainSearchAdvertisers().Get());
}

void VeskMainSearchRibbonGroup::SetDefaultQueryDescription() {
    SetQueryDescription(LoadStringResource(SearchGroupText::kMainQueryTitle),
                        LoadStringResource(SearchGroupText::kYouSought));
}

void VeskMainSearchRibbonGroup::OnIdleUpdate() {
    // The catalogue also hides by itself, and its button is checked as of the last update.
    const CXTPControl* button = FindControl(kRubricatorId);
    if (const bool visible = IsRubricatorVisible(); button && button->IsChecked() != visible)
        SetControlIcon(kRubricatorId, visible ? kRubricatorOpenIcon : kRubricatorClosedIcon);
    VeskSearchGroup::OnIdleUpdate();
}

bool VeskMainSearchRibbonGroup::IsRubricatorVisible() const {
    return m_rubricator && IsWindowVisible(m_rubricator->Handle());
}

void VeskMainSearchRibbonGroup::ToggleRubricator() {
    const bool show = !IsRubricatorVisible();
    if (show)
        GetBaseViewContext().GetUiElementsCounter().Count(L"Кнопка открытия окна рубрикатора");
    ShowRubricator(show);
}

void VeskMainSearchRibbonGroup::ShowRubricator(bool show) {
    if (!show) {
        if (m_rubricator)
            ShowWindow(m_rubricator->Handle(), SW_HIDE);
        return;
    }

    if (!m_rubricator)
        m_rubricator = std::make_unique<CoolRubricator::CCoolRubricatorDlg>(GetBaseViewContext());
    GetBaseViewContext().GetCommandBars().ClosePopups();
    m_rubricator->PrepareShow();
    ShowWindow(m_rubricator->Handle(), SW_SHOW);
    RedrawWindow(m_rubricator->Handle(), nullptr, nullptr, RDW_UPDATENOW | RDW_ERASE | RDW_INVALIDATE);
}

void VeskMainSearchRibbonGroup::ShowRubricatorOnStartup() {
    if (!CoolRubricator::CCoolRubricatorDlg::OpensOnStartup(GetBaseViewContext()))
        return;

    GetBaseViewContext().GetUiElementsCounter().Count(L"Открытие окна рубрикатора при старте");
    ShowRubricator(true);
}

void VeskMainSearchRibbonGroup::OpenAdvancedSearch() {
    CloseAdvancedSearch();

    BaseViewThreadContext& context = GetBaseViewContext();
    const auto search = [&context](SearchRequest request) { SearchLater(context, std::move(request)); };
    const auto dialog = std::make_shared<AdvancedSearchDialog>(context, m_advancedSearchState, m_radius, search,
                                                               GetAdvancedSearchPosition());
    m_advancedSearch = dialog;
    // The view may close, and the group end, before this returns.
    dialog->DoModal();
}

POINT VeskMainSearchRibbonGroup::GetAdvancedSearchPosition() const {
    const CXTPControl& button = *FindControl(kRubricatorId);
    if (IsRectEmpty(&button.GetRect()))
        return {};
    const RECT rect = button.GetScreenRect();
    return {rect.right, rect.top};
}

void VeskMainSearchRibbonGroup::CloseAdvancedSearch() {
    const auto dialog = m_advancedSearch.lock();
    if (!dialog || !dialog->Handle())
        return;

    dialog->Close();
    if (IsClearEnabled())
        ClearAll();
}
