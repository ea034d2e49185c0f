#include "feedback/editors/RubricsEditDlg.h"

#include "api/controls/IWindowedControl.h"
#include "api/idl/HtmlView.h"
#include "api/util/ApiCall.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "feedback/drafts/Draft.h"
#include "feedback/editors/AskToSave.h"
#include "platform/Rect.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/FeedbackEditorText.h"

namespace Feedback {
namespace {

constexpr int kIcon = 1153;
constexpr int kDescription = 1234;
constexpr int kFrame = 1186;

constexpr int kPicture = 978;

constexpr UINT_PTR kTypingTimer = 1;

} // namespace

RubricsEditDlg::RubricsEditDlg(BaseViewThreadContext& context, std::wstring description)
    : m_context(context), m_view(CreateHTMLView(context)), m_description(std::move(description)) {}

void RubricsEditDlg::SetActionCallback(HTMLActionCallback::RunAction callback) {
    const auto run = [this, callback = std::move(callback)](const std::wstring& elementId,
                                                            ControllerActionType action) {
        m_isListTouched = true;
        callback(elementId, action);
    };
    m_clicks = std::make_unique<HTMLActionCallback>(m_context, m_view, HTMLActionCallback::kDeletionOfRubric, run);
}

bool RubricsEditDlg::Run() {
    DoModal();
    return !m_isCancelled;
}

DialogTemplate RubricsEditDlg::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = LoadStringResource(FeedbackEditorText::kDescription),
            .width = 262,
            .height = 129,
            .items = {Label(kIcon, {}, {7, 7, 32, 32}, SS_ICON),
                      Edit(kDescription, {46, 7, 208, 30}, ES_MULTILINE | ES_WANTRETURN),
                      Label(kNoId, LoadStringResource(FeedbackEditorText::kRubrics), {7, 48, 39, 10}),
                      Make(WC_STATIC, kFrame, {}, {46, 48, 208, 54}, WS_BORDER),
                      Button(IDOK, LoadStringResource(FeedbackEditorText::kOk), {147, 108, 50, 14}),
                      Button(IDCANCEL, LoadStringResource(FeedbackEditorText::kCancel), {204, 108, 50, 14})}};
}

bool RubricsEditDlg::OnInitDialog() {
    SendMessageW(Item(kIcon), STM_SETIMAGE, 0, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kPicture)));
    SetText(kDescription, m_description);
    SendMessageW(Item(kDescription), EM_SETCUEBANNER, 0,
                 reinterpret_cast<LPARAM>(LoadStringResource(FeedbackEditorText::kRubricsHint).c_str()));

    RECT place = ItemRect(kFrame);
    InflateRect(&place, -1, -1);
    HWND view = nullptr;
    Tell(m_view.As<IWindowedControl>(), &IWindowedControl::CreateControlWindow, Handle(), place, &view);
    SetWindowPos(view, Item(kDescription), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    SetFocus(view);
    if (m_onTyped)
        SetTimer(Handle(), kTypingTimer, kSavingInterval, nullptr);
    return false;
}

INT_PTR RubricsEditDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // Escape and the close box, but not the button
    if (message == WM_COMMAND && LOWORD(wParam) == IDCANCEL && !lParam) {
        AskToClose();
        return TRUE;
    }
    if (message == WM_TIMER && wParam == kTypingTimer) {
        m_onTyped(GetTypedText());
        return TRUE;
    }
    if (message == WM_DESTROY && !m_isCancelled)
        m_description = GetTypedText();
    return ModalDialog::OnMessage(message, wParam, lParam);
}

std::wstring RubricsEditDlg::GetTypedText() const {
    const std::wstring text = GetText(kDescription);
    return text == LoadStringResource(FeedbackEditorText::kRubricsHint) ? L"" : text;
}

void RubricsEditDlg::OnCancel() {
    m_isCancelled = true;
    EndDialog(IDCANCEL);
}

void RubricsEditDlg::AskToClose() {
    const bool isChanged = m_isListTouched || GetTypedText() != m_description;
    const int answer = isChanged ? AskToSave(Handle()) : IDNO;
    // The city may have closed meanwhile.
    if (answer == IDYES && Handle())
        OnOK();
    else if (answer == IDNO && Handle())
        OnCancel();
}

} // namespace Feedback
