#include "feedback/dialogs/FeedbackSendChoiceDlgBase.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/log/Log.h"
#include "feedback/dialogs/FeedbackResultPages.h"
#include "feedback/drafts/Draft.h"
#include "feedback/sending/FeedbackEnvelope.h"
#include "feedback/sending/SendToServer.h"
#include "platform/windows/Input.h"
#include "strings/FeedbackText.h"
#include "ui/frame/VeskPaintManager.h"

namespace Feedback {
namespace {

/// wParam: the attempt; lParam: whether it has succeeded.
constexpr UINT WM_SEND_RESULT = WM_USER + 1;

} // namespace

FeedbackSendChoiceDlgBase::FeedbackSendChoiceDlgBase(EndCallback onEnd, std::weak_ptr<IFeedbackMainDlg> host,
                                                     std::shared_ptr<Draft> draft)
    : FeedbackChildBaseDlg(std::move(onEnd), std::move(host)), m_draft(std::move(draft)) {}

FeedbackSendChoiceDlgBase::~FeedbackSendChoiceDlgBase() = default;

bool FeedbackSendChoiceDlgBase::OnInitDialog() {
    for (const int id : {kHeading, kSend})
        SetFont(Item(id), GetVeskPaintManager().GetBoldFont());
    for (const auto& [id, hint] :
         {std::pair(kName, FeedbackText::kYourName), std::pair(kContacts, FeedbackText::kYourContacts)})
        SendMessageW(Item(id), EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(LoadStringResource(hint).c_str()));
    SetUpLink(m_backLink, Item(kBack), [this] { End(DialogEndState::BackToEditing); });
    return true;
}

INT_PTR FeedbackSendChoiceDlgBase::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // A callback may drop the last other reference.
    const auto self = weak_from_this().lock();
    if (message == WM_SEND_RESULT) {
        if (wParam == m_attempt)
            OnSendResult(lParam);
        return TRUE;
    }
    if (message == WM_COMMAND && LOWORD(wParam) == kSend) {
        PressSend();
        return TRUE;
    }
    if (message == WM_DESTROY) {
        m_sender.reset();
        // The two hold this page by their callbacks.
        for (const std::shared_ptr<IFeedbackChildDlg>& page : std::initializer_list<std::shared_ptr<IFeedbackChildDlg>>{
                 std::exchange(m_thanksPage, nullptr), std::exchange(m_problemsPage, nullptr)})
            if (page && page->GetWindow())
                DestroyWindow(page->GetWindow());
    }
    return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
}

// Sending

void FeedbackSendChoiceDlgBase::OnOK() {
    if (!IsSending())
        Send();
}

void FeedbackSendChoiceDlgBase::PressSend() {
    if (IsSending())
        StopSending();
    else
        Send();
}

void FeedbackSendChoiceDlgBase::Send() {
    const auto host = GetHost();
    if (!host)
        return;

    SetSendingState(true);
    LeaveButtons();
    const auto report = [window = Handle(), attempt = ++m_attempt](bool sent) {
        PostMessageW(window, WM_SEND_RESULT, attempt, sent);
    };
    BaseViewThreadContext& context = host->GetContext();
    m_sender = std::make_unique<SendToServer>(context.GetPostponedExec(), context.GetConnectionOptions());
    try {
        const std::wstring programInfo = MakeProgramInfoXml(context.GetBaseReference());
        m_sender->Start(MakeFeedbackXml(programInfo, MakeSender(), m_payload), report);
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"FeedbackSendChoiceDlgBase") << "can't send: " << error.what();
        report(false);
    }
}

/// The sender reports that it has failed.
void FeedbackSendChoiceDlgBase::StopSending() {
    EnableWindow(Item(kSend), FALSE);
    if (m_sender)
        m_sender->Stop();
}

void FeedbackSendChoiceDlgBase::SetSendingState(bool sending) const {
    EnableWindow(Item(kBack), !sending);
    EnableWindow(Item(kSend), TRUE);
    SetText(kSend, sending ? FeedbackText::kStop : FeedbackText::kSend);
}

void FeedbackSendChoiceDlgBase::OnSendResult(bool sent) {
    if (sent)
        m_draft->End();
    // A stopped send may have told of its success and of its end.
    ++m_attempt;
    m_sender.reset();
    SetSendingState(false);
    if (m_problemsPage)
        m_problemsPage->SetFailedState(true);
    ShowResultPage(sent);
}

// Pages

void FeedbackSendChoiceDlgBase::ShowResultPage(bool sent) {
    const auto host = GetHost();
    if (!host)
        return;

    const auto self = shared_from_this();
    if (sent) {
        if (!m_thanksPage)
            m_thanksPage =
                std::make_shared<FeedbackOkDlg>([self](DialogEndState state) { self->LeaveAs(state); }, host);
        host->SetPage(m_thanksPage, false, true);
    } else {
        if (!m_problemsPage)
            m_problemsPage =
                std::make_shared<FeedbackProblemsDlg>([self](DialogEndState state) { self->OnProblemsPageEnd(state); },
                                                      host, host->GetContext().GetConnectionOptions());
        host->SetPage(m_problemsPage, false, true);
    }
}

void FeedbackSendChoiceDlgBase::OnProblemsPageEnd(DialogEndState state) {
    switch (state) {
    case DialogEndState::RetrySending: Send(); break;
    case DialogEndState::AbortSending: StopSending(); break;
    case DialogEndState::BackToEditing: End(state); break;
    default: LeaveAs(state);
    }
}

void FeedbackSendChoiceDlgBase::LeaveAs(DialogEndState state) {
    End(state);
    Destroy();
}

void FeedbackSendChoiceDlgBase::OnHostClosing() {
    End(DialogEndState::Cancelled);
}

bool FeedbackSendChoiceDlgBase::QueryClose(std::wstring& message, std::wstring& caption) {
    return IsSending() && AskToCancelSending(message, caption);
}

} // namespace Feedback
