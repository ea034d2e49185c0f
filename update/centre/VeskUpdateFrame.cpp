#include "update/centre/VeskUpdateFrame.h"

#include "api/util/VeskMessageLoopImitation.h"
#include "app/view/OpenFrames.h"
#include "app/view/ProgramTray.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/HelpPage.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowIcons.h"
#include "strings/UpdateCentreText.h"
#include "update/centre/VeskUpdateMainView.h"
#include "update/client/VeskUpdateContext.h"

namespace {

constexpr int kLargeIcon = 999;
constexpr int kSmallIcon = 1092;

/// In the middle of the city's frame, or else of the screen.
POINT ChoosePosition(const RECT& frame) {
    RECT base{};
    if (!OpenFrames::Instance().GetLastBaseViewFrameRect(base))
        SystemParametersInfoW(SPI_GETWORKAREA, 0, &base, 0);
    return {base.left + (Width(base) - Width(frame)) / 2, base.top + (Height(base) - Height(frame)) / 2};
}

} // namespace

VeskUpdateFrame::VeskUpdateFrame(VeskUpdateContext& context, UpdateCentreActions actions, Callbacks callbacks)
    : m_context(context), m_callbacks(std::move(callbacks)),
      m_view(std::make_unique<VeskUpdateMainView>(context, *this, std::move(actions))) {}

VeskUpdateFrame::~VeskUpdateFrame() {
    Destroy();
}

bool VeskUpdateFrame::CreateAndShow(std::optional<POINT>& position) {
    constexpr DWORD kStyle = WS_OVERLAPPEDWINDOW & ~(WS_MAXIMIZEBOX | WS_THICKFRAME);
    if (!Create({.text = LoadStringResource(UpdateCentreText::kTitle), .style = kStyle | WS_CLIPCHILDREN}))
        return false;
    OpenFrames::Instance().RegisterFrame(*this);
    for (const auto& [kind, icon] : {std::pair{ICON_SMALL, kSmallIcon}, std::pair{ICON_BIG, kLargeIcon}})
        SendMessageW(Handle(), WM_SETICON, kind, reinterpret_cast<LPARAM>(LoadSharedIcon(nullptr, icon)));
    if (!m_view->CreateIn(Handle()))
        return false;

    if (!position)
        position = ChoosePosition(WindowRectOf(Handle()));
    MoveWindowTo(Handle(), FitAt(*position));
    return true;
}

void VeskUpdateFrame::Open(bool showDownloads) {
    m_view->SwitchPage(showDownloads ? VeskUpdateMainView::Page::Download : VeskUpdateMainView::Page::Main, true);
}

bool VeskUpdateFrame::IsShowingPage() const {
    return m_view->IsShowingPage();
}

bool VeskUpdateFrame::IsMainPageVisible() const {
    return m_view->IsMainDialogVisible();
}

void VeskUpdateFrame::FitToContent(SIZE size) {
    m_contentSize = size;
    const RECT before = WindowRectOf(Handle()), place = FitAt({before.left, before.top});
    // The user may have moved it half out of sight.
    if (Width(place) != Width(before) || Height(place) != Height(before))
        MoveWindowTo(Handle(), place);
}

RECT VeskUpdateFrame::FitAt(POINT corner) const {
    const RECT whole{corner.x, corner.y, corner.x + m_contentSize.cx, corner.y + m_contentSize.cy};
    return FitOnScreen(whole, WS_CAPTION | WS_THICKFRAME);
}

bool VeskUpdateFrame::PreTranslateMessage(MSG& message) {
    if (message.message != WM_MOUSEWHEEL)
        return m_context.GetMessageLoopImitation().PreTranslateMessage(&message);
    const HWND target = WindowFromPoint(PointFromLParam(message.lParam));
    if (target)
        SendMessageW(target, WM_MOUSEWHEEL, message.wParam, message.lParam);
    return target;
}

LRESULT VeskUpdateFrame::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE:
        if (wParam != SIZE_MINIMIZED)
            MoveWindowTo(m_view->Handle(), ClientRectOf(Handle()));
        else if (ProgramTray::Instance().HidesMinimizedFrames())
            ShowWindow(Handle(), SW_HIDE);
        return 0;

    case WM_SETFOCUS: SetFocus(m_view->Handle()); return 0;
    case WM_GETHELPPAGE: HelpPageOf(lParam) = L"updates.html"; return 0;

    case WM_ACTIVATE:
        if (!IsClosing() && LOWORD(wParam) == WA_ACTIVE && m_contentSize.cx)
            FitToContent(m_contentSize);
        break;

    case WM_CLOSE:
        if (!IsClosing() && !OnClose(wParam == OpenFrames::kExit))
            return 0;
        break;

    case WM_ENDSESSION: Destroy(); return 0;

    case WM_DESTROY:
        SetClosing();
        if (m_callbacks.closed)
            m_callbacks.closed();
        break;
    }
    return CommonFrame::OnMessage(message, wParam, lParam);
}

/// The application learns only of a frame that does close, or it would stay in its closing stage.
bool VeskUpdateFrame::OnClose(bool isExit) {
    const RECT rect = WindowRectOf(Handle());
    if (m_callbacks.rememberPosition)
        m_callbacks.rememberPosition({rect.left, rect.top});
    return m_closeEnabled && (isExit || m_view->CanClose());
}
