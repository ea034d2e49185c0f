#include "print/preview/VeskPrintPreviewView.h"

#include "api/util/VeskMessageLoopImitation.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/drawing/OwnedDC.h"
#include "core/drawing/WindowPainting.h"
#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/printing/PrinterContexts.h"
#include "platform/windows/Desktop.h"
#include "print/PrintContext.h"
#include "print/document/PrintElementSet.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/layout/PaperLengths.h"
#include "print/preview/PrintElementHilighter.h"
#include "print/printer/PrinterSettings.h"

namespace {

constexpr UINT kRefresh = WM_USER + 1;
constexpr int kMargin = 10;

} // namespace

class VeskPrintPreviewView::IdleRefresh final : public CIdleHandler {
public:
    explicit IdleRefresh(VeskPrintPreviewView& view)
        : m_view(view), m_loop(view.m_context.GetMessageLoopImitation().GetWeak()) {
        m_loop.lock()->AddIdleHandler(this);
    }
    ~IdleRefresh() {
        if (const auto loop = m_loop.lock())
            loop->RemoveIdleHandler(this);
    }

    void Mark() { m_marked = true; }

private:
    BOOL OnIdle() override {
        if (std::exchange(m_marked, false))
            PostMessageW(m_view.Handle(), kRefresh, 0, 0);
        return FALSE;
    }

    VeskPrintPreviewView& m_view;
    std::weak_ptr<VeskMessageLoopImitation> m_loop;
    bool m_marked = false;
};

VeskPrintPreviewView::VeskPrintPreviewView(BaseViewThreadContext& context, HWND parent)
    : m_context(context), m_highlighter(std::make_unique<PrintElementHilighter>(context)),
      m_idleRefresh(std::make_unique<IdleRefresh>(*this)) {
    Create({.style = WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN,
            .parent = parent,
            .className = L"Vesk_PrintPreviewView"});
}

VeskPrintPreviewView::~VeskPrintPreviewView() = default;

void VeskPrintPreviewView::StartPreview() {
    if (!std::exchange(m_started, true))
        SetPage(1);
}

void VeskPrintPreviewView::StopPreview() {
    m_started = false;
    m_metafile.reset();
    m_page = 0;
}

VeskPrintPreviewView::Metafile VeskPrintPreviewView::DrawPage(int page) const {
    const OwnedDC printer(PrinterSettings::Instance().CreateInfoContext());
    if (!printer)
        return nullptr;
    const auto side = [&](int pixels, int dots) {
        return DotsToHundredths(GetDeviceCaps(printer.get(), pixels), GetDeviceCaps(printer.get(), dots));
    };
    const RECT frame{0, 0, side(PHYSICALWIDTH, LOGPIXELSX), side(PHYSICALHEIGHT, LOGPIXELSY)};
    const HDC dc = CreateEnhMetaFileW(printer.get(), &frame);
    m_context.GetPrintContext().GetDrawer().PrintPage(page, dc);
    return Metafile(CloseEnhMetaFile(dc));
}

void VeskPrintPreviewView::SetPage(int page, bool) {
    if (!m_started || page < 1)
        return;
    m_metafile = DrawPage(page);
    m_page = page;
    InvalidateRect(Handle(), nullptr, FALSE);
}

int VeskPrintPreviewView::GetCurrentPage() const {
    return m_page;
}

int VeskPrintPreviewView::GetPageCount() const {
    return m_started ? m_context.GetPrintContext().GetDrawer().GetPageCount() : 0;
}

void VeskPrintPreviewView::SetPrinter(HANDLE, const DEVMODEW&) {
    m_context.GetPrintContext().GetDrawer().ResetLayout();
    SetPage(m_page);
}

void VeskPrintPreviewView::Refresh() {
    SetPage(m_page);
}

void VeskPrintPreviewView::MarkForRefresh() {
    m_idleRefresh->Mark();
}

PrintElementHilighter& VeskPrintPreviewView::GetHighlighter() const {
    return *m_highlighter;
}

RECT VeskPrintPreviewView::GetPageSize() const {
    ENHMETAHEADER header{};
    if (!m_metafile || !GetEnhMetaFileHeader(m_metafile.get(), &header))
        return {};
    return {0, 0, MulDiv(header.szlDevice.cx, Width(header.rclFrame), header.szlMicrometers.cx / 10),
            MulDiv(header.szlDevice.cy, Height(header.rclFrame), header.szlMicrometers.cy / 10)};
}

RECT VeskPrintPreviewView::GetPageRectOnScreen() const {
    RECT area = ClientRectOf(Handle());
    InflateRect(&area, -kMargin, -kMargin);
    const RECT page = GetPageSize();
    if (IsRectEmpty(&page) || IsRectEmpty(&area))
        return {};
    const int width = std::min<int>(Width(area), MulDiv(Height(area), page.right, page.bottom));
    const int height = std::min<int>(Height(area), MulDiv(Width(area), page.bottom, page.right));
    const int left = area.left + (Width(area) - width) / 2;
    const int top = area.top + (Height(area) - height) / 2;
    return {left, top, left + width, top + height};
}

POINT VeskPrintPreviewView::PageToClient(POINT point) const {
    const RECT screen = GetPageRectOnScreen();
    const RECT page = GetPageSize();
    return {screen.left + MulDiv(Width(screen), point.x, page.right),
            screen.top + MulDiv(Height(screen), point.y, page.bottom)};
}

RECT VeskPrintPreviewView::PageToClient(const RECT& rect) const {
    const POINT from = PageToClient(POINT{rect.left, rect.top});
    const POINT to = PageToClient(POINT{rect.right, rect.bottom});
    return {from.x, from.y, to.x, to.y};
}

POINT VeskPrintPreviewView::ClientToPage(POINT point) const {
    const RECT screen = GetPageRectOnScreen();
    const RECT page = GetPageSize();
    return {MulDiv(point.x - screen.left, page.right, Width(screen)),
            MulDiv(point.y - screen.top, page.bottom, Height(screen))};
}

RECT VeskPrintPreviewView::ClientToPage(const RECT& rect) const {
    const POINT from = ClientToPage(POINT{rect.left, rect.top});
    const POINT to = ClientToPage(POINT{rect.right, rect.bottom});
    return {from.x, from.y, to.x, to.y};
}

LRESULT VeskPrintPreviewView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: OnPaint(); return 0;
    case kRefresh:
        Refresh();
        m_context.GetPrintContext().GetElementSet().ApplyPendingChanges();
        return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void VeskPrintPreviewView::OnPaint() {
    const PaintScope dc(Handle());
    FillSolidRect(dc, ClientRectOf(Handle()), GetSysColor(COLOR_BTNSHADOW));
    const RECT page = GetPageRectOnScreen();
    FillSolidRect(dc, page, RGB(255, 255, 255));
    if (m_metafile)
        PlayEnhMetaFile(dc, m_metafile.get(), &page);
}
