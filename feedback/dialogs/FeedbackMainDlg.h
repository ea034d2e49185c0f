#pragma once

#include "api/util/LoopRegistration.h"
#include "feedback/dialogs/HostPlace.h"
#include "feedback/dialogs/IFeedbackMainDlg.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/DisabledWindows.h"

#include <optional>

namespace Feedback {

/// The dialog in which all feedback is edited and sent. It shows one page at a time, and has its size.
class FeedbackMainDlg final : public IFeedbackMainDlg, private CMessageFilter {
public:
    static constexpr POINT kNoPosition{-1, -1};

    FeedbackMainDlg(BaseViewThreadContext& context, UINT caption, HostPlacement placement,
                    POINT startPosition = kNoPosition);
    ~FeedbackMainDlg();

    /// Returns what the dialog was closed with: IDOK, IDCANCEL, or a page's own result. IDCANCEL at once when it is
    /// open already. What the making of the page throws comes out here.
    int ShowModal(std::shared_ptr<IFeedbackChildDlg> page, FeedbackKind kind, bool resizable);
    /// In an open modeless dialog the new page takes the place of the one before, which ends.
    void ShowModeless(std::shared_ptr<IFeedbackChildDlg> page, FeedbackKind kind, bool resizable);
    /// Without asking the user. A modal dialog ends with IDCANCEL.
    void Destroy();

    /// Where the dialog stood when it was last closed; kNoPosition before.
    POINT GetSavedPosition() const { return m_savedPosition; }
    void SetStartPosition(POINT position) { m_startPosition = position; }

    void SetPage(std::shared_ptr<IFeedbackChildDlg> page, bool resizable, bool disableOwner) override;
    void Close(int result) override;
    HWND GetWindow() const override { return m_window; }
    FeedbackKind GetKind() const override { return m_kind; }
    BaseViewThreadContext& GetContext() const override { return m_context; }
    bool IsModal() const override { return m_isModal; }
    void UncoverPageArea() override;

private:
    DialogTemplate GetTemplate() const;
    DialogProcedure GetProcedure();
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam);
    BOOL PreTranslateMessage(MSG* message) override;

    void OnInitDialog();
    void OnClose();
    void OnDestroy();

    void Place() const;
    void LeavePageArea();
    HostSurroundings GetSurroundings() const;
    void SetResizable(bool resizable) const;
    bool IsResizable() const;
    void EnableOwner(bool enabled);
    void End(int result);
    void DropPage();
    HWND GetPageWindow() const;

    BaseViewThreadContext& m_context;
    const UINT m_caption;
    const HostPlacement m_placement;
    POINT m_startPosition;
    POINT m_savedPosition = kNoPosition;

    HWND m_window = nullptr;
    FeedbackKind m_kind = FeedbackKind::NewOrganization;
    bool m_isModal = true;
    std::shared_ptr<IFeedbackChildDlg> m_page;
    bool m_firstPageResizable = false;
    std::optional<Platform::DisabledWindows> m_disabledOwner; ///< Only a modeless dialog's.
    std::optional<FilterRegistration> m_filter;               ///< Only a modeless dialog needs one.
};

} // namespace Feedback
