#include "directory/transport/search/FindRouteDlg.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/busy/ScopedBusyIndicator.h"
#include "city/City.h"
#include "core/drawing/OffscreenDC.h"
#include "core/drawing/WindowPainting.h"
#include "core/log/Log.h"
#include "core/text/FilledText.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "map/ui/RouteSearchState.h"
#include "platform/drawing/Blits.h"
#include "platform/drawing/Text.h"
#include "platform/programs/Resources.h"
#include "platform/sync/Sync.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Messages.h"
#include "strings/TransportText.h"
#include "ui/frame/VeskBaseViewFrame.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr WORD kAnimation = 210;

constexpr UINT kSearchDone = WM_USER + 1;
constexpr UINT kStartSearch = WM_USER + 2;
constexpr UINT_PTR kAnimationTimer = 700;
constexpr UINT kShortestFrameDelay = 20;
/// A search that is over sooner doesn't wait for a picture.
constexpr UINT kFirstFrameDelay = 100;

constexpr int kMargin = 4;
constexpr int kRightMargin = 7;
constexpr int kGapAfterImage = 3;
constexpr int kGapBetweenLines = 1;
/// So that the window fits on any screen.
constexpr std::size_t kLongestTitle = 80;

std::span<const BYTE> Animation() {
    return Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(kAnimation), L"GIF");
}

SIZE Measure(const std::wstring& text, HFONT font) {
    const OffscreenDC dc(nullptr, {0, 0, 1, 1});
    SelectObject(dc, font);
    SIZE size{};
    GetTextExtentPoint32W(dc, text.c_str(), static_cast<int>(text.size()), &size);
    return size;
}

std::wstring MakeLine(UINT text, const std::wstring& title) {
    return StringResourceWithName(text, TruncateWithEllipsis(title, kLongestTitle));
}

/// That dialog has no part in the frame's being disabled.
class SettingsDialogLock {
public:
    explicit SettingsDialogLock(BaseViewThreadContext& context) : m_context(context) { Enable(false); }
    SettingsDialogLock(const SettingsDialogLock&) = delete;
    SettingsDialogLock& operator=(const SettingsDialogLock&) = delete;
    ~SettingsDialogLock() { Enable(true); }

private:
    void Enable(bool enable) const {
        if (m_context.GetFrame())
            m_context.GetRouteSearchState().EnableSettingsDialog(enable);
    }

    BaseViewThreadContext& m_context;
};

} // namespace

FindRouteDlg::FindRouteDlg(HWND owner, Search search, const std::wstring& startTitle, const std::wstring& endTitle)
    : ModalDialog(owner), m_animation(Animation(), m_frame), m_search(std::move(search)) {
    const VeskPaintManager& theme = GetVeskPaintManager();
    m_lines = {{{LoadStringResource(TransportText::kSearching), theme.GetBoldFont()},
                {MakeLine(TransportText::kSearchingFrom, startTitle), theme.GetRegularFont()},
                {MakeLine(TransportText::kSearchingTo, endTitle), theme.GetRegularFont()}}};
    LayOut();
}

FindRouteDlg::~FindRouteDlg() {
    StopWorker();
}

TransportPaths FindRouteDlg::Run() {
    DoModal();
    // The window may have been destroyed from outside.
    StopWorker();
    return std::move(m_paths);
}

void FindRouteDlg::LayOut() {
    const SIZE image = Platform::ReadGifSize(Animation());
    const int left = kMargin + image.cx + kGapAfterImage;

    int top = kMargin;
    int right = left;
    for (Line& line : m_lines) {
        const SIZE size = Measure(line.text, line.font);
        line.rect = {left, top, left + size.cx, top + size.cy};
        top = line.rect.bottom + kGapBetweenLines;
        right = std::max(right, line.rect.right);
    }

    const int height = std::max(m_lines.back().rect.bottom - kMargin, image.cy);
    const int imageTop = kMargin + (height - image.cy) / 2;
    m_imageRect = {kMargin, imageTop, kMargin + image.cx, imageTop + image.cy};
    m_size = {right + kRightMargin, height + 2 * kMargin};
}

DialogTemplate FindRouteDlg::GetTemplate() const {
    DialogTemplate layout;
    layout.style = WS_POPUP | WS_BORDER;
    layout.width = m_size.cx;
    layout.height = m_size.cy;
    layout.inPixels = true;
    return layout;
}

bool FindRouteDlg::OnInitDialog() {
    SetTimer(Handle(), kAnimationTimer, kFirstFrameDelay, nullptr);
    // Posted, so that the window shows first.
    PostMessageW(Handle(), kStartSearch, 0, 0);
    return true;
}

INT_PTR FindRouteDlg::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_ERASEBKGND: break;
    case WM_PAINT: OnPaint(); break;
    case WM_TIMER: OnAnimationTimer(); break;
    case kStartSearch: OnStartSearch(); break;
    case kSearchDone: OnSearchDone(); break;
    default: return ModalDialog::OnMessage(message, wParam, lParam);
    }
    return TRUE;
}

void FindRouteDlg::OnPaint() {
    const PaintScope window(Handle());
    const RECT client = ClientRectOf(Handle());
    const OffscreenDC dc(window, client);

    FillSolidRect(dc, client, GetSysColor(COLOR_BTNFACE));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    for (Line& line : m_lines) {
        SelectObject(dc, line.font);
        DrawTextW(dc, line.text.c_str(), static_cast<int>(line.text.size()), &line.rect, DT_SINGLELINE | DT_NOPREFIX);
    }
    m_frame.draw(dc, m_imageRect);

    BitBlt(window, 0, 0, client.right, client.bottom, dc, 0, 0, SRCCOPY);
}

void FindRouteDlg::OnAnimationTimer() {
    std::optional<UINT> time = m_animation.Show(m_nextFrame);
    if (!time)
        time = m_animation.Show(m_nextFrame = 0);
    ++m_nextFrame;
    if (time)
        SetTimer(Handle(), kAnimationTimer, *time > 0 ? *time : kShortestFrameDelay, nullptr);
    InvalidateRect(Handle(), &m_imageRect, TRUE);
}

void FindRouteDlg::OnStartSearch() {
    m_worker.reset(CreateThread([this, window = Handle()] {
        Calculate();
        PostMessageW(window, kSearchDone, 0, 0);
    }));
}

void FindRouteDlg::Calculate() try {
    if (m_cancelled)
        return;

    const auto cursor = m_search();
    while (auto path = cursor->Next()) {
        m_paths.push_back(std::move(path));
        if (m_cancelled)
            break;
    }
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::ERROR>(L"FindRouteDlg") << "the search has failed: " << error.what();
}

void FindRouteDlg::OnSearchDone() {
    StopWorker();
    EndDialog(IDCANCEL);
}

void FindRouteDlg::OnCancel() {
    m_cancelled = true;
    if (!m_worker)
        EndDialog(IDCANCEL);
}

void FindRouteDlg::StopWorker() {
    if (!m_worker)
        return;

    m_cancelled = true;
    WaitForSingleObject(m_worker.get(), INFINITE);
    m_worker.reset();
}

TransportPaths FindPublicTransportRoutes(BaseViewThreadContext& context, const RouteFinder& findRoutes,
                                         const RouteTerminal& start, const RouteTerminal& end) {
    const auto network = context.GetCity().GetTransportNetwork();
    if (!network)
        return {};

    const ScopedBusyIndicatorPause noIndicator(context.GetBusyIndicator());
    const SettingsDialogLock lock(context);
    const auto search = [=] { return findRoutes(CityTransport::Routing::Router(network), start.stops, end.stops); };
    const VeskBaseViewFrame* frame = context.GetFrame();
    return FindRouteDlg(frame ? frame->Handle() : nullptr, search, start.title, end.title).Run();
}
