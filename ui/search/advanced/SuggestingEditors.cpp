#include "ui/search/advanced/SuggestingEditors.h"

#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "strings/SearchGroupText.h"
#include "ui/search/fields/ChosenItem.h"
#include "ui/search/fields/FieldClient.h"
#include "ui/search/fields/WhatWhereSearch.h"
#include "ui/search/groups/TypedCriterion.h"
#include "ui/search/items/MainGroupItems.h"

namespace {

/// Dialog units make some fields a pixel lower, which would cut the text.
constexpr int kLeastHeight = 25;

std::vector<std::string_view> TablesOfAdvancedSearch() {
    std::vector<std::string_view> tables = TablesOfPlaces();
    std::erase_if(tables, [](std::string_view table) { return !UseOf(GetPlaceKind(table)).isInAdvancedSearch; });
    return tables;
}

} // namespace

SuggestingEditor::SuggestingEditor(const Site& site, UINT hint, const std::vector<std::string_view>& tables,
                                   bool wordForms)
    : m_context(site.context), m_dialog(site.dialog) {
    m_control.SetHint(LoadStringResource(hint));
    m_control.SetEditStyle(WS_VISIBLE);
    ReplacePlaceholder(site.placeholder);
    m_control.SetNavigationMode(NavigationMode::KeepTypedText);

    UniSearchPopupControlBehavior& behavior = CreatePopupBehavior();
    behavior.SetSearchContext(this, CreateFieldClient(m_context.GetCity().GetUniSearchData(), tables, wordForms));
    behavior.SetOptions(kDialogField);
    behavior.AttachPopupCtrl(&m_control);
    m_control.SetPopupListener(this);
    EnableWindow(m_control.Handle(), behavior.GetSearchClient() != nullptr);
}

SuggestingEditor::~SuggestingEditor() {
    m_control.SetPopupListener(nullptr);
    DeletePopupBehavior();
}

void SuggestingEditor::ReplacePlaceholder(HWND placeholder) {
    RECT rect = RectInParent(placeholder);
    rect.bottom = std::max(rect.bottom, rect.top + kLeastHeight);
    if (!m_control.Create({.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                           .exStyle = WS_EX_CLIENTEDGE,
                           .rect = rect,
                           .parent = GetParent(placeholder),
                           .id = GetDlgCtrlID(placeholder)}))
        throw Tesvil::exception("can't create search field");

    SetWindowPos(m_control.Handle(), placeholder, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    DestroyWindow(placeholder);
}

void SuggestingEditor::OnTextChanged() {
    GetBehavior()->OnTextChanged();
    m_dialog.UpdateButtons();
}

void SuggestingEditor::OnItemChosen(bool withText) {
    GetBehavior()->OnItemChosen(withText);
    m_dialog.UpdateButtons();
}

void SuggestingEditor::OnKillFocus(HWND) {
    GetBehavior()->RunPendingQuery();
    GetBehavior()->TakeSelection(false);
    m_dialog.UpdateButtons();
}

bool SuggestingEditor::SearchEnabled() const {
    return ClearEnabled() && (GetUnfoundText().empty() || GetChosenItem(*GetBehavior()));
}

bool SuggestingEditor::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    return FillCriteriaFromItem(*GetBehavior(), criteria);
}

std::wstring SuggestingEditor::SearchCaption() const {
    const auto item = GetChosenItem(*GetBehavior());
    return item ? item->GetCaption() : std::wstring();
}

std::wstring SuggestingEditor::SearchDescription() const {
    const auto item = GetChosenItem(*GetBehavior());
    return item ? item->GetCriterionText() : std::wstring();
}

HintedEditorOrg::HintedEditorOrg(const Site& site)
    : SuggestingEditor(site, SearchGroupText::kNameHint, {"org"}, true) {}

void HintedEditorOrg::RegisterResultKinds() {
    RegisterKind<MainGroupOrgItemNoType>("org");
}

void HintedEditorOrg::PostProcessResults(PopupCtrlItems& items) {
    if (items.size() != 1 || !IsMeantBy(GetText(), *items.front()))
        items.insert(items.begin(), std::make_shared<MainGroupStringItem>(SearchGroupText::kFindFirms, GetText()));
}

bool HintedEditorOrg::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    if (SuggestingEditor::FillCriteriaSet(criteria))
        return true;
    if (GetText().empty())
        return false;

    kNameCriterion.Write(criteria, GetText());
    return true;
}

std::wstring HintedEditorOrg::SearchCaption() const {
    const std::wstring caption = SuggestingEditor::SearchCaption();
    return caption.empty() && ClearEnabled() ? kNameCriterion.Caption(HtmlEscape(GetText())) : caption;
}

std::wstring HintedEditorOrg::SearchDescription() const {
    const std::wstring description = SuggestingEditor::SearchDescription();
    return description.empty() && ClearEnabled() ? kNameCriterion.Description(GetText()) : description;
}

HintedEditorLocation::HintedEditorLocation(const Site& site)
    : SuggestingEditor(site, SearchGroupText::kPlaceHint, TablesOfAdvancedSearch(), false) {
    GetBehavior()->SetOptions(kDialogPlaceField);
}

void HintedEditorLocation::RegisterResultKinds() {
    RegisterPlaceKinds(*this);
}

HintedEditorRubric::HintedEditorRubric(const Site& site)
    : SuggestingEditor(site, SearchGroupText::kRubricHint, {"rub3"}, true) {}

void HintedEditorRubric::RegisterResultKinds() {
    RegisterKind<MainGroupRubItemNoType>("rub3");
}
