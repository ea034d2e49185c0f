#include "ui/search/advanced/AdvancedSearchDialog.h"

#include "core/dialogs/DialogItems.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/SearchGroupText.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/search/advanced/HintedEditorContacts.h"
#include "ui/search/advanced/SuggestingEditors.h"

namespace {

constexpr int kNameLabel = 1310;
constexpr int kLocationLabel = 1311;
constexpr int kRubricLabel = 1312;
constexpr int kContactsLabel = 1313;
constexpr int kName = 1314;
constexpr int kLocation = 1315;
constexpr int kRubric = 1316;
constexpr int kPhone = 1317;
constexpr int kWeb = 1318;
constexpr int kClear = 32847;

constexpr int kLargeIcon = 1096;
constexpr int kSmallIcon = 1097;

} // namespace

AdvancedSearchDialog::AdvancedSearchDialog(BaseViewThreadContext& context, std::shared_ptr<AdvancedSearchState> state,
                                           std::shared_ptr<IVeskSearchControl> radius, SearchHandler search,
                                           POINT position)
    : m_context(context), m_state(std::move(state)), m_radius(std::move(radius)), m_search(std::move(search)),
      m_position(position) {}

DialogTemplate AdvancedSearchDialog::GetTemplate() const {
    using namespace DialogItems;
    const auto label = [](int id, UINT text, int top) {
        return Label(id, LoadStringResource(text), {7, top, 39, 13}, SS_CENTERIMAGE);
    };
    return {.caption = LoadStringResource(SearchGroupText::kAdvancedSearch),
            .width = 271,
            .height = 111,
            .items = {label(kNameLabel, SearchGroupText::kName, 9), Edit(kName, {46, 9, 217, 13}),
                      label(kLocationLabel, SearchGroupText::kPlace, 29), Edit(kLocation, {46, 29, 217, 13}),
                      label(kRubricLabel, SearchGroupText::kRubric, 49), Edit(kRubric, {46, 49, 217, 13}),
                      label(kContactsLabel, SearchGroupText::kContacts, 69), Edit(kPhone, {46, 69, 120, 13}),
                      Edit(kWeb, {167, 69, 96, 13}),
                      Button(IDOK, LoadStringResource(SearchGroupText::kSearch), {161, 88, 50, 16}),
                      Button(kClear, LoadStringResource(SearchGroupText::kClear), {213, 88, 50, 16})},
            .helpPage = L"search.html#advanced"};
}

bool AdvancedSearchDialog::OnInitDialog() {
    // The desktop scales the one that was set last.
    SendMessageW(Handle(), WM_SETICON, ICON_SMALL, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kSmallIcon)));
    SendMessageW(Handle(), WM_SETICON, ICON_BIG, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kLargeIcon)));
    SendMessageW(Item(IDOK), WM_SETFONT, reinterpret_cast<WPARAM>(GetVeskPaintManager().GetBoldFont()), FALSE);

    CreateEditors();
    for (const auto& editor : m_editors)
        editor->SetText(m_state->texts[editor->GetKind()]);
    MoveToPosition();
    UpdateButtons();

    // A name that is put back would open its list in a focused field. On the button, Enter repeats the search.
    if (m_state->texts[EditorKind::Organisation].empty())
        return true;
    SetFocus(Item(IDOK));
    return false;
}

void AdvancedSearchDialog::CreateEditors() {
    IEditorsCallback& callback = *this;
    const auto site = [&](int id) { return SuggestingEditor::Site{m_context, callback, Item(id)}; };
    m_editors = {std::make_shared<HintedEditorOrg>(site(kName)),
                 std::make_shared<HintedEditorLocation>(site(kLocation)),
                 std::make_shared<HintedEditorRubric>(site(kRubric)),
                 std::make_shared<HintedEditorPhone>(Item(kPhone), callback),
                 std::make_shared<HintedEditorWeb>(Item(kWeb), callback)};
}

void AdvancedSearchDialog::MoveToPosition() {
    if (m_position.x > 0 && m_position.y > 0)
        SetWindowPos(Handle(), nullptr, m_position.x, m_position.y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_NOZORDER);
}

INT_PTR AdvancedSearchDialog::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // When the view is closing, the fields must not outlive it until the dialog's loop has ended.
    if (message == WM_DESTROY)
        std::exchange(m_editors, {});
    return ModalDialog::OnMessage(message, wParam, lParam);
}

void AdvancedSearchDialog::OnClicked(int id) {
    if (id == kClear)
        OnClear();
}

SearchControls AdvancedSearchDialog::GetSearchControls() const {
    SearchControls controls{m_radius};
    controls.insert(controls.end(), m_editors.begin(), m_editors.end());
    return controls;
}

void AdvancedSearchDialog::UpdateButtons() {
    const SearchControls controls = GetSearchControls();
    EnableButton(kClear, std::ranges::any_of(controls, &IVeskSearchControl::ClearEnabled));
    EnableButton(IDOK, std::ranges::any_of(controls, &IVeskSearchControl::SearchEnabled));
}

void AdvancedSearchDialog::EnableButton(int id, bool enabled) {
    // A disabled button would take the keyboard with it.
    if (!enabled && GetFocus() == Item(id))
        SetFocus(GetNextDlgTabItem(Handle(), nullptr, FALSE));
    EnableItems({id}, enabled);
}

void AdvancedSearchDialog::OnClear() {
    m_state->texts.clear();
    for (const auto& control : GetSearchControls())
        control->Clear();
    UpdateButtons();
}

void AdvancedSearchDialog::Search() try {
    const SearchControls controls = GetSearchControls();
    const auto canSearch = [&] { return std::ranges::any_of(controls, &IVeskSearchControl::SearchEnabled); };
    if (!canSearch())
        return;

    for (const auto& editor : m_editors)
        m_state->texts[editor->GetKind()] = editor->GetText();

    auto request = PrepareQuery(controls, LoadStringResource(SearchGroupText::kAdvancedQueryTitle),
                                LoadStringResource(SearchGroupText::kYouSought));
    // When nothing that was typed is there, the fields say so.
    if (request && canSearch())
        m_search(*std::move(request));
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::ERROR>(L"AdvancedSearchDialog") << error.what();
}
