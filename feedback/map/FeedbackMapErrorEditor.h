#pragma once

#include "feedback/dialogs/IFeedbackMainDlg.h"
#include "feedback/drafts/DraftField.h"
#include "feedback/map/IMapErrorHandler.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"

namespace Feedback {

/// The page on which the user reports an error of the map or of a route. It shows the markers and the fields of one
/// kind of report at a time, which for a place on the map can be changed.
class FeedbackMapErrorEditor final : public IFeedbackChildDlg,
                                     private VeskModelessDialogBase,
                                     public std::enable_shared_from_this<FeedbackMapErrorEditor> {
public:
    FeedbackMapErrorEditor(BaseViewThreadContext& context, std::shared_ptr<IMapErrorHandler> handler,
                           std::weak_ptr<IFeedbackMainDlg> host);
    ~FeedbackMapErrorEditor() override;

    void OnHostClosing() override { ReleaseHandler(); }
    HWND GetWindow() const override { return Handle(); }
    /// The markers, until the user has chosen a kind.
    RECT GetProtectedArea() const override;
    void Create(HWND parent) override;

    /// Takes the report along to another place, with all that the user has written. False when he has changed nothing
    /// since he opened it: then it stays where it is, and the page leaves the map.
    bool MoveTo(jqMap::tagGeoPoint place);

private:
    /// What has led to a kind. With the last one the markers stay where they are.
    enum class Choice { Opened, PickedByUser, AsLeft };

    bool OnInitDialog() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnOK() override { Send(); }
    void OnCancel() override;

    void OpenDraft();
    std::wstring DescribePlace() const;
    void KeepPlace();

    void FillKinds();
    void AddKind(const IMapErrorHandler& handler);
    void ShowKindInList();
    void OnKindPicked();
    void SelectHandler(std::shared_ptr<IMapErrorHandler> handler, Choice choice);
    void ShowSubDialog(HWND window);
    void FocusFirstField(HWND subDialog);
    void SetDescription(bool focus, const wchar_t* text);
    void ReleaseHandler();

    bool CanSend() const;
    void Send();
    void OnSendPageEnd(DialogEndState state);

    BaseViewThreadContext& m_context;
    const std::weak_ptr<IFeedbackMainDlg> m_host;
    /// Null once the page has ended.
    std::shared_ptr<IMapErrorHandler> m_handler;
    std::shared_ptr<IFeedbackSendPage> m_sendPage;
    std::shared_ptr<Draft> m_draft;
    DraftField m_description;
    /// Where the user has asked for a report on a place.
    jqMap::tagGeoPoint m_begun;
    std::wstring m_knownPlace; ///< A kept place comes back a hair's breadth away.
    bool m_protectsMarkers = true;
};

} // namespace Feedback
