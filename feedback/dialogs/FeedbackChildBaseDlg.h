#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "core/dialogs/DialogItems.h"
#include "core/text/StringResource.h"
#include "feedback/dialogs/IFeedbackMainDlg.h"
#include "platform/windows/Input.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

namespace Feedback {

/// The base of the pages that only have standard controls. `Page` is the face that the page shows. It tells its maker
/// of its end, and holds the dialog weakly.
template <class Page>
class FeedbackChildBaseDlg : public Page, protected VeskModelessDialogBase {
public:
    using EndCallback = std::function<void(DialogEndState)>;

    HWND GetWindow() const override { return Handle(); }

    void Create(HWND parent) override {
        if (!Handle())
            VeskModelessDialogBase::Create(GetTemplate(), parent, nullptr);
    }

protected:
    FeedbackChildBaseDlg(EndCallback onEnd, std::weak_ptr<IFeedbackMainDlg> host)
        : m_onEnd(std::move(onEnd)), m_host(std::move(host)) {}

    virtual DialogTemplate GetTemplate() const = 0;

    /// Null once the dialog has gone.
    std::shared_ptr<IFeedbackMainDlg> GetHost() const { return m_host.lock(); }

    /// The callback may drop the last reference to the page.
    void End(DialogEndState state) const {
        if (const EndCallback onEnd = m_onEnd)
            onEnd(state);
    }

    void CloseHost(int result) const {
        if (const auto host = GetHost())
            host->Close(result);
    }

    /// As the close box does: the user may have to confirm it.
    void AskHostToClose() const {
        if (const auto host = GetHost())
            PostMessageW(host->GetWindow(), WM_CLOSE, 0, 0);
    }

    /// Takes the focus from the button that has begun something, or another Enter would stop that.
    void LeaveButtons() const {
        if (const auto host = GetHost())
            SetFocus(host->GetWindow());
    }

    HWND Item(int id) const { return GetDlgItem(Handle(), id); }
    void SetText(int id, UINT text) const { SetDlgItemTextW(Handle(), id, LoadStringResource(text).c_str()); }

private:
    EndCallback m_onEnd;
    std::weak_ptr<IFeedbackMainDlg> m_host;
};

/// A page of 201 units across.
DialogTemplate MakePageTemplate(int height, std::vector<DialogItem> items);

/// It also stops what it has begun, which a double click must not do.
DialogItem SendButton(int id, UINT text, DialogItems::Place place);

/// Makes a static control a link in the theme's colour. Also works by keyboard.
void SetUpLink(VeskUtil::CImageHyperLink& link, HWND control, std::function<void()> onClick);

void SetFont(HWND control, HFONT font);

} // namespace Feedback
