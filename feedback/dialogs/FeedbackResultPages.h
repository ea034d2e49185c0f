#pragma once

#include "feedback/dialogs/FeedbackChildBaseDlg.h"

namespace VeskUtil {
class ConnectionOptions;
}

namespace Feedback {

/// The question before a dialog is closed that is sending. Always true.
bool AskToCancelSending(std::wstring& message, std::wstring& caption);

/// Thanks for a report that has arrived.
class FeedbackOkDlg final : public FeedbackChildBaseDlg<IFeedbackChildDlg> {
public:
    FeedbackOkDlg(EndCallback onEnd, std::weak_ptr<IFeedbackMainDlg> host)
        : FeedbackChildBaseDlg(std::move(onEnd), std::move(host)) {}
    ~FeedbackOkDlg() override { Destroy(); }

    void OnHostClosing() override { End(DialogEndState::Finished); }

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override { CloseHost(IDOK); }
    void OnCancel() override { CloseHost(IDCANCEL); }
};

/// Tells that a report was not sent, and offers to try again.
class FeedbackProblemsDlg final : public FeedbackChildBaseDlg<IFeedbackChildDlg> {
public:
    /// The user can change the connection's options, if there are any.
    FeedbackProblemsDlg(EndCallback onEnd, std::weak_ptr<IFeedbackMainDlg> host,
                        const VeskUtil::ConnectionOptions* connection)
        : FeedbackChildBaseDlg(std::move(onEnd), std::move(host)), m_connection(connection) {}
    ~FeedbackProblemsDlg() override { Destroy(); }

    void OnHostClosing() override { End(DialogEndState::Cancelled); }
    bool QueryClose(std::wstring& message, std::wstring& caption) override {
        return !m_failed && AskToCancelSending(message, caption);
    }

    /// False while another attempt runs.
    void SetFailedState(bool failed);

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override {
        if (m_failed)
            PressRetry();
    }
    void OnCancel() override { AskHostToClose(); }
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void PressRetry();
    void ShowConnectionOptions() const;

    const VeskUtil::ConnectionOptions* m_connection;
    VeskUtil::CImageHyperLink m_backLink;
    VeskUtil::CImageHyperLink m_connectionLink;
    bool m_failed = true;
};

} // namespace Feedback
