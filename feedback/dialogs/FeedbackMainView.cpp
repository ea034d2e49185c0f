#include "feedback/dialogs/FeedbackMainView.h"

#include "api/controls/IWindowedControl.h"
#include "api/idl/Commands.h"
#include "api/idl/HtmlView.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "directory/pane/DirectoryPane.h"
#include "feedback/card/CardXml.h"
#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "strings/FeedbackCardText.h"
#include "ui/frame/VeskPaintManager.h"

#include <sstream>

namespace Feedback {
namespace {

constexpr int kFrame = 1186;

constexpr UINT kUpdateSendButton = WM_USER + 105;

constexpr int kLeastHeight = 400;
constexpr int kPercentOfScreen = 40;

DialogTemplate MakeTemplate() {
    using namespace DialogItems;
    return {.style = WS_CHILD,
            .width = 208,
            .height = 215,
            .items = {Make(WC_STATIC, kFrame, {}, {7, 7, 194, 185}, SS_OWNERDRAW),
                      Button(IDOK, LoadStringResource(FeedbackCardText::kSend), {6, 198, 50, 14}),
                      Button(IDCANCEL, LoadStringResource(FeedbackCardText::kCancel), {151, 198, 50, 14})},
            .exStyle = 0};
}

int ScreenHeight() {
    return GetSystemMetrics(SM_CYFULLSCREEN);
}

} // namespace

FeedbackMainView::FeedbackMainView(BaseViewThreadContext& context, std::weak_ptr<IFeedbackMainDlg> host,
                                   std::uint32_t organisation)
    : m_context(context), m_host(std::move(host)), m_organisation(organisation) {
    if (organisation == 0)
        throw std::runtime_error("To edit new org card, use other constructor with new org name");
}

FeedbackMainView::FeedbackMainView(BaseViewThreadContext& context, std::weak_ptr<IFeedbackMainDlg> host,
                                   std::wstring newName)
    : m_context(context), m_host(std::move(host)), m_newName(std::move(newName)) {
    if (m_newName.empty())
        throw std::runtime_error("invalid object construction");
}

FeedbackMainView::~FeedbackMainView() {
    Destroy();
}

void FeedbackMainView::Create(HWND parent) {
    if (Handle())
        return;
    if (!VeskModelessDialogBase::Create(MakeTemplate(), parent, nullptr))
        throw std::runtime_error("can't create the card's page");
    try {
        ShowCard();
    } catch (...) {
        Destroy();
        throw;
    }
}

/// The card is as wide as in the directory.
void FeedbackMainView::ShowCard() {
    const RECT page = ClientRectOf(Handle());
    const RECT frame = RectInParent(GetDlgItem(Handle(), kFrame));
    const RECT button = RectInParent(GetDlgItem(Handle(), IDCANCEL));
    m_buttonMargin = {page.right - button.right, page.bottom - button.bottom};
    m_frameMargin = {page.right - frame.right, page.bottom - frame.bottom};
    const RECT column = ClientRectOf(m_context.GetDirectoryCollection().GetPane().Handle());
    m_width = column.right + 2 + frame.left + m_frameMargin.cx;

    m_view = CreateHTMLView(m_context);
    const auto onChanged = [weak = weak_from_this()] {
        if (const auto self = weak.lock())
            self->OnCardChanged();
    };
    m_model = LoadCardModel(m_context.GetCOMDatabase(), {m_context, m_context.GetCity(), m_view, onChanged},
                            m_organisation, m_newName);
    m_clicks = std::make_unique<HTMLActionCallback>(
        m_context, m_view, HTMLActionCallback::kDeletionOfItem,
        [controller = m_model.controller](const std::wstring& elementId, ControllerActionType action) {
            RunCardAction(*controller, elementId, action);
        });

    Tell(m_view.As<IWindowedControl>(), &IWindowedControl::CreateControlWindow, Handle(), RECT{}, &m_viewWindow);
    SetWindowPos(m_viewWindow, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    const int height = std::max(kLeastHeight, MulDiv(ScreenHeight(), kPercentOfScreen, 100));
    SetWindowPos(Handle(), nullptr, 0, 0, m_width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    SetFocus(m_viewWindow);
    OnCardChanged();
}

void FeedbackMainView::LayOut() const {
    const RECT page = ClientRectOf(Handle());
    for (const int id : {IDOK, IDCANCEL}) {
        RECT button = RectInParent(GetDlgItem(Handle(), id));
        const int right = id == IDOK ? button.right : page.right - m_buttonMargin.cx;
        OffsetRect(&button, right - button.right, page.bottom - m_buttonMargin.cy - button.bottom);
        MoveWindowTo(GetDlgItem(Handle(), id), button);
    }
    RECT frame = RectInParent(GetDlgItem(Handle(), kFrame));
    frame.right = page.right - m_frameMargin.cx;
    frame.bottom = page.bottom - m_frameMargin.cy;
    MoveWindowTo(GetDlgItem(Handle(), kFrame), frame);
    InflateRect(&frame, -1, -1);
    MoveWindowTo(m_viewWindow, frame);
}

void FeedbackMainView::LimitSize(MINMAXINFO& info) const {
    info.ptMinTrackSize = {m_width, kLeastHeight};
    info.ptMaxTrackSize = {m_width, ScreenHeight()};
}

void FeedbackMainView::DrawFrame(const DRAWITEMSTRUCT& item) {
    const COLORREF colour = GetVeskPaintManager().GetThemeColor(L"Toolbar", L"ControlEditBorder");
    const auto& [left, top, right, bottom] = item.rcItem;
    for (const RECT& side : {RECT{left, top, right, top + 1}, RECT{left, bottom - 1, right, bottom},
                             RECT{left, top, left + 1, bottom}, RECT{right - 1, top, right, bottom}})
        FillSolidRect(item.hDC, side, colour);
}

INT_PTR FeedbackMainView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (IsCancelRefused(m_model.draft, Handle(), message, wParam, lParam))
        return TRUE;
    switch (message) {
    case WM_SIZE:
        if (m_viewWindow)
            LayOut();
        return TRUE;
    case WM_GETMINMAXINFO: LimitSize(*reinterpret_cast<MINMAXINFO*>(lParam)); return TRUE;
    case WM_DRAWITEM: DrawFrame(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)); return TRUE;
    case kUpdateSendButton:
        if (m_model.controller)
            EnableWindow(GetDlgItem(Handle(), IDOK), m_model.controller->CanSend());
        return TRUE;
    case WM_DESTROY:
        if (m_sendPage && m_sendPage->GetWindow())
            DestroyWindow(m_sendPage->GetWindow());
        m_sendPage.reset();
        m_clicks.reset();
        return FALSE;
    default: return VeskModelessDialogBase::OnMessage(message, wParam, lParam);
    }
}

void FeedbackMainView::OnCancel() {
    if (const auto host = m_host.lock())
        host->Close(IDCANCEL);
}

/// An action makes several changes: the button follows when it is done.
void FeedbackMainView::OnCardChanged() const {
    PostMessageW(Handle(), kUpdateSendButton, 0, 0);
}

void FeedbackMainView::Send() {
    const auto host = m_host.lock();
    if (!host || !m_model.controller->CanSend())
        return;
    std::wostringstream xml;
    WriteOrgXml(xml, *m_model.card);
    if (!m_sendPage)
        m_sendPage = CreateSendPage([self = shared_from_this()](DialogEndState state) { self->OnPageEnd(state); },
                                    m_host, m_model.draft);
    m_sendPage->SetXmlData(xml.str());
    host->SetPage(m_sendPage, false, true);
}

void FeedbackMainView::OnPageEnd(DialogEndState state) {
    const auto self = shared_from_this();
    if (state == DialogEndState::Finished || state == DialogEndState::Cancelled) {
        Destroy();
    } else if (const auto host = m_host.lock(); host && state == DialogEndState::BackToEditing) {
        host->SetPage(self, true, true);
    }
}

} // namespace Feedback
