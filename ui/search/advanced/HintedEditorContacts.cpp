#include "ui/search/advanced/HintedEditorContacts.h"

#include "core/text/Characters.h"
#include "core/text/Escaping.h"
#include "core/text/StringResource.h"
#include "platform/windows/EditControl.h"
#include "strings/SearchGroupText.h"
#include "ui/search/groups/TypedCriterion.h"
#include "ui/search/items/NormalisePhone.h"

namespace {

/// Lines the text up with that of the fields above.
constexpr int kLeftMargin = 2;

} // namespace

HintedEditorContacts::HintedEditorContacts(HWND edit, IEditorsCallback& dialog, UINT hint,
                                           const TypedCriterion& criterion)
    : m_dialog(dialog), m_criterion(criterion) {
    SubclassWindow(edit);
    SendMessageW(edit, EM_SETMARGINS, EC_LEFTMARGIN, kLeftMargin);
    SendMessageW(edit, EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(LoadStringResource(hint).c_str()));
}

std::wstring HintedEditorContacts::GetText() const {
    return GetWindowTextW(Handle());
}

void HintedEditorContacts::SetText(const std::wstring& text) {
    SetWindowTextW(Handle(), text.c_str());
}

bool HintedEditorContacts::SearchEnabled() const {
    return GetText().size() >= kLeastContactLength;
}

bool HintedEditorContacts::FillCriteriaSet(VeskCore::ICriteriaSet* criteria) {
    // An empty value, as of a number that is all hyphens, would find everything.
    const std::wstring value = GetValue();
    if (!criteria || value.empty() || m_criterion.IsIn(criteria))
        return false;

    m_criterion.Write(criteria, value);
    return true;
}

std::wstring HintedEditorContacts::SearchCaption() const {
    return ClearEnabled() ? m_criterion.Caption(HtmlEscape(GetText())) : std::wstring();
}

std::wstring HintedEditorContacts::SearchDescription() const {
    return ClearEnabled() ? m_criterion.Description(GetText()) : std::wstring();
}

std::optional<LRESULT> HintedEditorContacts::OnReflected(UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE)
        m_dialog.UpdateButtons();
    return std::nullopt;
}

HintedEditorPhone::HintedEditorPhone(HWND edit, IEditorsCallback& dialog)
    : HintedEditorContacts(edit, dialog, SearchGroupText::kPhoneHint, kPhoneCriterion) {}

std::wstring HintedEditorPhone::GetValue() const {
    return NormalisePhone(GetText());
}

HintedEditorWeb::HintedEditorWeb(HWND edit, IEditorsCallback& dialog)
    : HintedEditorContacts(edit, dialog, SearchGroupText::kWebHint, kWebCriterion) {}

std::wstring HintedEditorWeb::GetValue() const {
    return std::wstring(Trimmed(GetText()));
}
