#include "feedback/dialogs/FeedbackResultPages.h"

#include "app/view/connection/CConnectionOptionsDlg.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/FeedbackText.h"
#include "ui/frame/VeskPaintManager.h"

namespace Feedback {
namespace {

constexpr int kThanks = 1185;

constexpr int kPicture = 1195;
constexpr int kProblem = 1207;
constexpr int kRetry = 1183;
constexpr int kConnection = 1208;
constexpr int kBack = 1181;
constexpr int kProblemPicture = 920;

} // namespace

bool AskToCancelSending(std::wstring& message, std::wstring& caption) {
    message = LoadStringResource(FeedbackText::kStopSending);
    caption = LoadStringResource(FeedbackText::kStopSendingTitle);
    return true;
}

// Thanks

DialogTemplate FeedbackOkDlg::GetTemplate() const {
    using namespace DialogItems;
    const auto host = GetHost();
    const bool isNewOrg = host && host->GetKind() == FeedbackKind::NewOrganization;
    const auto text = [&](UINT usual, UINT newOrg) { return LoadStringResource(isNewOrg ? newOrg : usual); };
    const int below = isNewOrg ? 78 : 102;
    return MakePageTemplate(isNewOrg ? 207 : 209,
                            {Label(kThanks, text(FeedbackText::kThanks, FeedbackText::kThanksForOrganisation),
                                   {7, 52, 187, below - 58}, SS_CENTER),
                             Label(kNoId, text(FeedbackText::kWhatFollows, FeedbackText::kWhatFollowsForOrganisation),
                                   {7, below, 187, 30}, SS_CENTER),
                             Button(IDOK, LoadStringResource(FeedbackText::kOk), {75, below + 38, 50, 14})});
}

bool FeedbackOkDlg::OnInitDialog() {
    SetFont(Item(kThanks), GetVeskPaintManager().GetLargeBoldFont());
    return true;
}

// Problems

DialogTemplate FeedbackProblemsDlg::GetTemplate() const {
    using namespace DialogItems;
    return MakePageTemplate(
        209, {Label(kPicture, {}, {7, 24, 187, 30}, SS_ICON | SS_CENTERIMAGE),
              Label(kProblem, LoadStringResource(FeedbackText::kSendingFailed), {7, 62, 187, 20}, SS_CENTER),
              SendButton(kRetry, FeedbackText::kRetry, {55, 92, 90, 14}),
              Label(kConnection, LoadStringResource(FeedbackText::kConnectionSettings), {7, 118, 187, 9}, SS_CENTER),
              Label(kBack, LoadStringResource(FeedbackText::kBackToEditing), {7, 134, 187, 9}, SS_CENTER)});
}

bool FeedbackProblemsDlg::OnInitDialog() {
    SendMessageW(Item(kPicture), STM_SETIMAGE, 0, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, kProblemPicture)));
    for (const int id : {kProblem, kRetry})
        SetFont(Item(id), GetVeskPaintManager().GetBoldFont());
    SetUpLink(m_backLink, Item(kBack), [this] { End(DialogEndState::BackToEditing); });
    SetUpLink(m_connectionLink, Item(kConnection), [this] { ShowConnectionOptions(); });
    return true;
}

INT_PTR FeedbackProblemsDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CTLCOLORSTATIC && reinterpret_cast<HWND>(lParam) == Item(kProblem)) {
        SetTextColor(reinterpret_cast<HDC>(wParam), RGB(255, 0, 0));
        return reinterpret_cast<INT_PTR>(GetSysColorBrush(COLOR_BTNFACE));
    }
    if (message == WM_COMMAND && LOWORD(wParam) == kRetry) {
        PressRetry();
        return TRUE;
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

void FeedbackProblemsDlg::SetFailedState(bool failed) {
    m_failed = failed;
    SetText(kRetry, failed ? FeedbackText::kRetry : FeedbackText::kStop);
    SetText(kProblem, failed ? FeedbackText::kSendingFailed : FeedbackText::kRetrying);
    for (const int id : {kConnection, kBack})
        EnableWindow(Item(id), failed);
    EnableWindow(Item(kRetry), TRUE);
}

void FeedbackProblemsDlg::PressRetry() {
    if (!IsWindowEnabled(Item(kRetry)))
        return;
    if (m_failed) {
        SetFailedState(false);
        LeaveButtons();
        End(DialogEndState::RetrySending);
    } else {
        EnableWindow(Item(kRetry), FALSE);
        End(DialogEndState::AbortSending);
    }
}

void FeedbackProblemsDlg::ShowConnectionOptions() const {
    if (m_connection)
        CConnectionOptionsDlg(*m_connection).DoModal();
}

} // namespace Feedback
