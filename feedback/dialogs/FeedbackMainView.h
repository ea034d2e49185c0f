#pragma once

#include "feedback/card/LoadCardModel.h"
#include "feedback/dialogs/HTMLActionCallback.h"
#include "feedback/dialogs/IFeedbackMainDlg.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

struct DRAWITEMSTRUCT;

namespace Feedback {

/// The first page for an organisation: its card, which the user corrects, and the way on to sending it.
class FeedbackMainView final : public IFeedbackChildDlg,
                               private VeskModelessDialogBase,
                               public std::enable_shared_from_this<FeedbackMainView> {
public:
    /// For a row of the directory. Throws for row 0.
    FeedbackMainView(BaseViewThreadContext& context, std::weak_ptr<IFeedbackMainDlg> host, std::uint32_t organisation);
    /// For a new organisation. Throws for an empty name.
    FeedbackMainView(BaseViewThreadContext& context, std::weak_ptr<IFeedbackMainDlg> host, std::wstring newName);
    ~FeedbackMainView() override;

    void OnHostClosing() override {}
    HWND GetWindow() const override { return Handle(); }
    /// Throws when the card cannot be loaded.
    void Create(HWND parent) override;

private:
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnOK() override { Send(); }
    void OnCancel() override;

    void ShowCard();
    void LayOut() const;
    void LimitSize(MINMAXINFO& info) const;
    static void DrawFrame(const DRAWITEMSTRUCT& item);

    void OnCardChanged() const;
    void Send();
    void OnPageEnd(DialogEndState state);

    BaseViewThreadContext& m_context;
    std::weak_ptr<IFeedbackMainDlg> m_host;
    const std::uint32_t m_organisation = 0;
    const std::wstring m_newName;

    // What lies between the controls and the page's right and lower edges.
    SIZE m_buttonMargin{};
    SIZE m_frameMargin{};
    LONG m_width = 0;

    ComPtr<VeskCore::IVeskHTMLViewControl> m_view;
    HWND m_viewWindow = nullptr;
    CardModel m_model;
    std::unique_ptr<HTMLActionCallback> m_clicks;
    std::shared_ptr<IFeedbackSendPage> m_sendPage;
};

} // namespace Feedback
