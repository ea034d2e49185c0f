#pragma once

#include "feedback/dialogs/FeedbackChildBaseDlg.h"

namespace Feedback {

class FeedbackOkDlg;
class FeedbackProblemsDlg;
class SendToServer;

/// The page that sends a report and goes on to the result's page.
class FeedbackSendChoiceDlgBase : public FeedbackChildBaseDlg<IFeedbackSendPage>,
                                  public std::enable_shared_from_this<FeedbackSendChoiceDlgBase> {
public:
    FeedbackSendChoiceDlgBase(EndCallback onEnd, std::weak_ptr<IFeedbackMainDlg> host, std::shared_ptr<Draft> draft);
    ~FeedbackSendChoiceDlgBase() override;

    void SetXmlData(std::wstring xml) override { m_payload = std::move(xml); }
    void OnHostClosing() override;
    bool QueryClose(std::wstring& message, std::wstring& caption) override;

protected:
    /// Of the sender's name and the ways to reach him.
    static constexpr int kName = 1171;
    static constexpr int kContacts = 1172;
    static constexpr int kHeading = 1178;
    static constexpr int kBack = 1181;
    static constexpr int kSend = 1205;

    /// Asked at each attempt. The dialog is there.
    virtual std::wstring MakeSender() = 0;
    const std::shared_ptr<Draft>& GetDraft() const { return m_draft; }

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override { AskHostToClose(); }
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void PressSend();
    bool IsSending() const { return m_sender != nullptr; }
    void Send();
    void StopSending();
    void SetSendingState(bool sending) const;
    void OnSendResult(bool sent);
    void ShowResultPage(bool sent);
    void OnProblemsPageEnd(DialogEndState state);
    void LeaveAs(DialogEndState state);

    const std::shared_ptr<Draft> m_draft;
    std::wstring m_payload;
    std::unique_ptr<SendToServer> m_sender;
    WPARAM m_attempt = 0; ///< A result of another attempt does not count.
    VeskUtil::CImageHyperLink m_backLink;
    std::shared_ptr<FeedbackOkDlg> m_thanksPage;
    std::shared_ptr<FeedbackProblemsDlg> m_problemsPage;
};

} // namespace Feedback
