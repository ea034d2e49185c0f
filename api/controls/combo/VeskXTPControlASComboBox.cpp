#include "api/controls/combo/VeskXTPControlASComboBox.h"

#include "api/controls/combo/OwnerDrawing.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "platform/windows/ListBox.h"

using namespace VeskCore;

namespace {

using Entries = std::vector<VeskXTPControlComboBox::Entry>;

class AutoSuggestionFillerCOMObject final : public Object<IAutoSuggestionComboBoxFiller> {
public:
    HRESULT AddString(BSTR text, VARIANT data) override {
        return ApiCall([&] { m_entries.push_back({std::wstring(BstrView(text)), data}); });
    }

    Entries TakeEntries() { return std::exchange(m_entries, {}); }

private:
    Entries m_entries;
};

Entries AskForSuggestions(ComPtr<IAutoSuggestionComboBoxController> controller, std::wstring text) {
    if (!controller || std::ssize(text) < Ask(controller, &IAutoSuggestionComboBoxController::get_MinSymbolsCount))
        return {};

    const auto filler = MakeObject<AutoSuggestionFillerCOMObject>();
    Tell(controller, &IAutoSuggestionComboBoxController::FillCombo, text, filler);
    return filler->TakeEntries();
}

} // namespace

void VeskXTPControlASComboBox::BindToView(VeskMessageLoopImitation* loop) {
    m_idle.reset();
    if (loop)
        m_idle.emplace(*loop, static_cast<CIdleHandler*>(this));
}

void VeskXTPControlASComboBox::Copy(const CXTPControl& source, bool recursive) {
    VeskXTPControlComboBox::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const VeskXTPControlASComboBox*>(&source))
        m_suggesting = other->m_suggesting;
}

// Filling the list

void VeskXTPControlASComboBox::SetSuggestionController(ComPtr<IAutoSuggestionComboBoxController> controller) {
    m_suggesting->controller = std::move(controller);
    FillSuggestions({});
}

void VeskXTPControlASComboBox::FillSuggestions(const std::wstring& text) {
    // Several entries may have one text, as streets of different villages do.
    const std::vector<int> before = EntriesWithText(text);
    const auto selected = std::ranges::find(before, GetCurSel());

    ResetContent();
    for (Entry& entry : AskForSuggestions(m_suggesting->controller, text))
        InsertString(kNoItem, std::move(entry));

    const std::vector<int> after = EntriesWithText(text);
    if (selected != before.end() && !after.empty())
        GetList().SetCurSel(after[std::min(selected - before.begin(), std::ssize(after) - 1)]);
}

std::vector<int> VeskXTPControlASComboBox::EntriesWithText(const std::wstring& text) const {
    std::vector<int> found;
    for (int index = 0; index < GetList().GetCount(); ++index)
        if (GetList().GetItemText(index) == text)
            found.push_back(index);
    return found;
}

void VeskXTPControlASComboBox::FillForOwnText() {
    LogFailureOf([&] { FillSuggestions(std::wstring(GetEditText())); });
}

bool VeskXTPControlASComboBox::OnSetPopup(bool open) {
    const CXTPControlPtr alive = shared_from_this();
    if (!m_refreshing)
        FillForOwnText();
    return VeskXTPControlComboBox::OnSetPopup(open);
}

// Typing

void VeskXTPControlASComboBox::OnEditChanged() {
    m_suggesting->editedIn = weak_from_this();
    VeskXTPControlComboBox::OnEditChanged();
}

void VeskXTPControlASComboBox::OnSelChanged() {
    const CXTPControlPtr alive = shared_from_this();
    VeskXTPControlComboBox::OnSelChanged();
    m_suggesting->selectionChanged = true; // only now, for the plug-in may have waited in the loop
}

BOOL VeskXTPControlASComboBox::OnIdle() {
    const CXTPControlPtr edited = std::exchange(m_suggesting->editedIn, {}).lock();
    const bool picked = std::exchange(m_suggesting->selectionChanged, false);
    if (edited && !picked)
        static_cast<VeskXTPControlASComboBox&>(*edited).RefreshSuggestions();
    return FALSE;
}

void VeskXTPControlASComboBox::RefreshSuggestions() {
    FillForOwnText();

    m_refreshing = true;
    ShowDropDown(false);
    const bool opened = IsFocused() && ShowDropDown(true);
    m_refreshing = false;

    if (const int first = FindString(kNoItem, GetEditText()); opened && !GetEditText().empty() && first != kNoItem) {
        GetList().UpdateLayout();
        SendToList(LB_SETTOPINDEX, first);
    }
}

void VeskXTPControlASComboBox::OnFocusChanged(bool focused) {
    const CXTPControlPtr alive = weak_from_this().lock();
    if (!focused && alive)
        CompleteFromList();
    VeskXTPControlComboBox::OnFocusChanged(focused);
}

void VeskXTPControlASComboBox::CompleteFromList() {
    // A picked entry must not give way to a longer one that stands before it.
    if (GetEditText().empty() || GetList().GetItemText(GetCurSel()) == GetEditText())
        return;

    const int index = std::max(FindString(kNoItem, GetEditText()), 0);
    const std::wstring completed = GetList().GetItemText(index);
    if (completed == GetEditText())
        return;

    GetList().SetCurSel(index);
    SetEditText(completed);
    OnEditChanged();
    OnSelChanged();
}
