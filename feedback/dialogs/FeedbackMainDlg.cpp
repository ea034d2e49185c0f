#include "feedback/dialogs/FeedbackMainDlg.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "directory/DirectoryCollection.h"
#include "directory/pane/DirectoryPane.h"
#include "platform/Rect.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/dialogs/DialogKeys.h"

namespace Feedback {

FeedbackMainDlg::FeedbackMainDlg(BaseViewThreadContext& context, UINT caption, HostPlacement placement,
                                 POINT startPosition)
    : m_context(context), m_caption(caption), m_placement(placement), m_startPosition(startPosition) {}

FeedbackMainDlg::~FeedbackMainDlg() {
    Destroy();
}

// Showing

int FeedbackMainDlg::ShowModal(std::shared_ptr<IFeedbackChildDlg> page, FeedbackKind kind, bool resizable) {
    if (m_window || m_page)
        return IDCANCEL;

    m_page = std::move(page);
    m_kind = kind;
    m_firstPageResizable = resizable;
    m_isModal = true;
    return static_cast<int>(DialogBoxIndirectW(GetTemplate(), m_context.GetFrame()->Handle(), GetProcedure()));
}

void FeedbackMainDlg::ShowModeless(std::shared_ptr<IFeedbackChildDlg> page, FeedbackKind kind, bool resizable) {
    DropPage();
    m_kind = kind;
    m_firstPageResizable = resizable;
    m_isModal = false;
    if (m_window) {
        SetPage(std::move(page), resizable, false);
        ShowWindow(m_window, SW_SHOW);
        return;
    }

    m_page = std::move(page);
    m_filter.emplace(m_context.GetMessageLoopImitation(), static_cast<CMessageFilter*>(this));
    if (CreateDialogIndirectW(GetTemplate(), m_context.GetFrame()->Handle(), GetProcedure()))
        ShowWindow(m_window, SW_SHOW);
}

void FeedbackMainDlg::Destroy() {
    if (!m_window)
        return;
    if (!m_isModal)
        EnableOwner(true); // or the keyboard would not pass to it
    DestroyWindow(m_window);
}

DialogTemplate FeedbackMainDlg::GetTemplate() const {
    return {.caption = LoadStringResource(m_caption), .width = 200, .height = 273, .helpPage = L"feedback.html"};
}

DialogProcedure FeedbackMainDlg::GetProcedure() {
    return [this](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        m_window = window;
        const INT_PTR result = OnMessage(message, wParam, lParam);
        if (message == WM_NCDESTROY)
            m_window = nullptr;
        return result;
    };
}

void FeedbackMainDlg::OnInitDialog() {
    SetPage(m_page, m_firstPageResizable, false);
    Place();
    LeavePageArea();
}

// Pages

void FeedbackMainDlg::SetPage(std::shared_ptr<IFeedbackChildDlg> page, bool resizable, bool disableOwner) {
    if (const HWND before = GetPageWindow())
        ShowWindow(before, SW_HIDE);
    if (!m_isModal)
        EnableOwner(!disableOwner);
    m_page = std::move(page);
    if (!m_page)
        return;

    m_page->Create(m_window);
    const HWND window = GetPageWindow();
    const RECT client = ClientRectOf(window), before = WindowRectOf(m_window);
    SetResizable(false); // a page is asked for its limits only once it has its size
    MoveWindowTo(m_window,
                 MoveInto(WorkAreaOf(before), RectAt({before.left, before.top}, {client.right, client.bottom})));
    SetResizable(resizable);

    ShowWindow(window, SW_SHOW);
    if (!IsChild(window, GetFocus()))
        SetFocus(window);
}

void FeedbackMainDlg::DropPage() {
    const auto page = std::exchange(m_page, nullptr);
    if (!page)
        return;
    page->OnHostClosing();
    if (IsWindow(page->GetWindow()))
        DestroyWindow(page->GetWindow());
}

HWND FeedbackMainDlg::GetPageWindow() const {
    return m_page ? m_page->GetWindow() : nullptr;
}

void FeedbackMainDlg::SetResizable(bool resizable) const {
    const LONG_PTR style = GetWindowLongPtrW(m_window, GWL_STYLE);
    SetWindowLongPtrW(m_window, GWL_STYLE, resizable ? style | WS_THICKFRAME : style & ~LONG_PTR{WS_THICKFRAME});
    // Asks the page for its limits.
    SetWindowPos(m_window, nullptr, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool FeedbackMainDlg::IsResizable() const {
    return GetWindowLongPtrW(m_window, GWL_STYLE) & WS_THICKFRAME;
}

void FeedbackMainDlg::EnableOwner(bool enabled) {
    if (enabled)
        m_disabledOwner.reset();
    else if (!m_disabledOwner)
        m_disabledOwner.emplace(std::vector{GetParent(m_window)});
}

// The place on the screen

void FeedbackMainDlg::Place() const {
    const RECT window = WindowRectOf(m_window);
    const SIZE size{Width(window), Height(window)};
    const RECT start = RectAt(m_startPosition, size);
    MoveWindowTo(m_window, m_startPosition == kNoPosition ? FindHostPlace(m_placement, size, GetSurroundings())
                                                          : MoveInto(WorkAreaOf(start), start));
}

HostSurroundings FeedbackMainDlg::GetSurroundings() const {
    const RECT frame = WindowRectOf(m_context.GetFrame()->Handle());
    return {.screen = WorkAreaOf(frame),
            .frame = frame,
            .column = WindowRectOf(m_context.GetDirectoryCollection().GetPane().Handle()),
            .isColumnLeft = m_context.GetRuntimeOptions()->GetDirectoryLeft()->Get()};
}

void FeedbackMainDlg::UncoverPageArea() {
    if (IsWindowVisible(m_window)) // a page also asks while the dialog opens, which has no place yet
        LeavePageArea();
}

void FeedbackMainDlg::LeavePageArea() {
    const RECT area = m_page ? m_page->GetProtectedArea() : RECT{};
    const RECT window = WindowRectOf(m_window);
    RECT covered{};
    if (IsRectEmpty(&area) || !IntersectRect(&covered, &area, &window))
        return;
    m_startPosition = kNoPosition;
    MoveWindowTo(m_window, FindHostPlaceBeside(area, m_placement, {Width(window), Height(window)}, GetSurroundings()));
}

// The end

void FeedbackMainDlg::Close(int result) {
    if (m_isModal)
        End(result);
    else
        PostMessageW(m_window, WM_CLOSE, 0, 0);
}

void FeedbackMainDlg::End(int result) {
    if (m_isModal)
        EndDialog(m_window, result);
    else
        Destroy();
}

void FeedbackMainDlg::OnClose() {
    std::wstring question, caption;
    const HWND window = m_window;
    if (m_page && m_page->QueryClose(question, caption) &&
        MessageBoxW(window, question.c_str(), caption.c_str(), MB_YESNO | MB_ICONWARNING) != IDYES)
        return;
    // The view may have closed during the question, and this object with it.
    if (IsWindow(window))
        End(IDCANCEL);
}

void FeedbackMainDlg::OnDestroy() {
    const RECT window = WindowRectOf(m_window);
    m_savedPosition = {window.left, window.top};
    m_filter.reset();
    m_disabledOwner.reset();
    DropPage();
}

// Messages

BOOL FeedbackMainDlg::PreTranslateMessage(MSG* message) {
    return PassKeyToDialog(m_window, *message);
}

INT_PTR FeedbackMainDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG: OnInitDialog(); return FALSE;
    case WM_SIZE:
        if (const HWND page = GetPageWindow(); page && IsResizable())
            MoveWindowTo(page, ClientRectOf(m_window));
        return FALSE;
    case WM_GETMINMAXINFO: SendMessageW(GetPageWindow(), message, wParam, lParam); return TRUE;
    case WM_COMMAND:
        // Enter and Escape
        if (SendMessageW(GetPageWindow(), message, wParam, lParam))
            return TRUE;
        if (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL)
            End(LOWORD(wParam));
        return TRUE;
    case WM_CLOSE: OnClose(); return TRUE;
    case WM_DESTROY: OnDestroy(); return FALSE;
    default: return FALSE;
    }
}

} // namespace Feedback
