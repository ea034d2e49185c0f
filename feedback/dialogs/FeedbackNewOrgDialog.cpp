#include "feedback/dialogs/FeedbackNewOrgDialog.h"

#include "core/dialogs/DialogItems.h"
#include "core/text/StringResource.h"
#include "feedback/card/LoadCardModel.h"
#include "platform/windows/WindowIcons.h"
#include "strings/FeedbackText.h"

namespace Feedback {
namespace {

constexpr int kName = 1188;
constexpr int kIcon = 1189;
constexpr int kPicture = 899;

} // namespace

std::wstring FeedbackNewOrgDialog::Ask(HWND owner, City& city) {
    FeedbackNewOrgDialog dialog(owner, city);
    dialog.DoModal();
    return dialog.m_name;
}

FeedbackNewOrgDialog::FeedbackNewOrgDialog(HWND owner, City& city)
    : ModalDialog(owner), m_typed(std::make_shared<Draft>(city, L"new name")),
      m_questionnaire(OpenQuestionnaire(city, {})) {
    m_typed->Note(m_questionnaire->Text(kNamePart), {});
}

DialogTemplate FeedbackNewOrgDialog::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = LoadStringResource(FeedbackText::kName),
            .width = 243,
            .height = 46,
            .items = {Label(kIcon, {}, {7, 7, 21, 18}, SS_ICON), Edit(kName, {31, 7, 205, 12}),
                      Button(IDOK, LoadStringResource(FeedbackText::kCreate), {127, 25, 50, 14}),
                      Button(IDCANCEL, LoadStringResource(FeedbackText::kCancel), {186, 25, 50, 14})},
            .helpPage = L"feedback.html"};
}

bool FeedbackNewOrgDialog::OnInitDialog() {
    SendMessageW(Item(kIcon), STM_SETIMAGE, 0, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kPicture)));
    SendMessageW(Item(kName), EM_SETCUEBANNER, 0,
                 reinterpret_cast<LPARAM>(LoadStringResource(FeedbackText::kNameHint).c_str()));
    m_nameField.Attach(Item(kName), m_typed);
    SendMessageW(Item(kName), EM_SETSEL, 0, -1);
    EnableItems({IDOK}, !m_typed->Text().empty());
    return true;
}

INT_PTR FeedbackNewOrgDialog::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && HIWORD(wParam) == EN_CHANGE)
        EnableItems({IDOK}, !GetText(kName).empty());
    if (IsCancelRefused(m_typed->IsEmpty() ? m_questionnaire : m_typed, Handle(), message, wParam, lParam))
        return TRUE;
    return ModalDialog::OnMessage(message, wParam, lParam);
}

void FeedbackNewOrgDialog::OnOK() {
    if (GetText(kName).empty())
        return;
    m_name = GetText(kName);
    m_typed->End();
    EndDialog(IDOK);
}

} // namespace Feedback
