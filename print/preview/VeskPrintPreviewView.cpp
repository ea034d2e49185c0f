#include "print/preview/VeskPrintPreviewView.h"

#include "api/util/LoopRegistration.h"
#include "api/util/commands/VeskCOMPopupMenu.h"
#include "api/util/values/Geometry.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "core/drawing/DcStateGuard.h"
#include "core/drawing/OwnedDC.h"
#include "core/drawing/WindowPainting.h"
#include "platform/MulDiv.h"
#include "platform/drawing/Fineness.h"
#include "platform/windows/Desktop.h"
#include "print/PrintContext.h"
#include "print/document/PrintElementSet.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/layout/CarriedPlace.h"
#include "print/preview/PagePictureCache.h"
#include "print/preview/PageScroller.h"
#include "print/preview/PrintElementHilighter.h"
#include "print/printer/PrinterLog.h"
#include "print/printer/PrinterSettings.h"

namespace {

constexpr UINT kRefresh = WM_USER + 1;

constexpr int kMargin = 10;
constexpr int kShadow = 4;

SIZE MeasureScreen() {
    const OwnedDC screen(CreateCompatibleDC(nullptr));
    const auto toPixels = [fineness = Platform::FinenessOf(screen.get())](int units) {
        return static_cast<LONG>(fineness.ToPixels(units));
    };
    return {toPixels(GetSystemMetrics(SM_CXSCREEN)), toPixels(GetSystemMetrics(SM_CYSCREEN))};
}

} // namespace

class VeskPrintPreviewView::IdleRefresh final : public CIdleHandler {
public:
    IdleRefresh(VeskPrintPreviewView& view, VeskMessageLoopImitation& loop)
        : m_view(view), m_registration(loop, this) {}

    void Mark() { m_marked = true; }

private:
    BOOL OnIdle() override {
        if (std::exchange(m_marked, false))
            PostMessageW(m_view.Handle(), kRefresh, 0, 0);
        return FALSE;
    }

    VeskPrintPreviewView& m_view;
    IdleRegistration m_registration;
    bool m_marked = false;
};

VeskPrintPreviewView::VeskPrintPreviewView(BaseViewThreadContext& context, HWND parent)
    : m_context(context), m_highlighter(std::make_unique<PrintElementHilighter>(*this)),
      m_idleRefresh(std::make_unique<IdleRefresh>(*this, context.GetMessageLoopImitation())),
      m_scroller(std::make_unique<PageScroller>(*this)) {
    Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN,
            .parent = parent,
            .className = L"Vesk_PrintPreviewView"});
}

VeskPrintPreviewView::~VeskPrintPreviewView() = default;

// Pages

void VeskPrintPreviewView::StartPreview() {
    if (std::exchange(m_started, true))
        return;
    m_pageNumber = 1;
    Refresh();
}

void VeskPrintPreviewView::StopPreview() {
    m_started = false;
    m_page.reset();
    m_pageNumber = 0;
    m_highlighter->RemoveAll();
}

void VeskPrintPreviewView::SetPage(int page) {
    const OwnedDC printer(m_started && page > 0 ? PrinterSettings::Instance().CreateInfoContext() : nullptr);
    if (!printer)
        return;
    m_screen = MeasureScreen();
    m_page = std::make_unique<PagePictureCache>(printer.get(), [&](HDC dc) {
        VeskPrintDrawer& drawer = m_context.GetPrintContext().GetDrawer();
        drawer.PrePrintPage(page, dc);
        m_pageNumber = std::min(page, std::max(drawer.GetPageCount(), 1));
        drawer.PrintPage(m_pageNumber, dc);
    });
    m_scroller->UpdateBar();
    InvalidateRect(Handle(), nullptr, FALSE);
}

int VeskPrintPreviewView::GetPageCount() const {
    return m_started ? m_context.GetPrintContext().GetDrawer().GetPageCount() : 0;
}

void VeskPrintPreviewView::MarkForRefresh() {
    m_idleRefresh->Mark();
}

// Places

RECT VeskPrintPreviewView::GetSheet() const {
    return m_page ? m_page->GetSheet() : RECT{};
}

RECT VeskPrintPreviewView::GetPageRectOnScreen() const {
    RECT area = ClientRectOf(Handle());
    InflateRect(&area, -kMargin, -kMargin);
    const RECT sheet = GetSheet();
    if (IsRectEmpty(&sheet) || IsRectEmpty(&area))
        return {};
    const int width = std::min<int>(Width(area), MulDiv(Height(area), Width(sheet), Height(sheet)));
    const int height = std::min<int>(Height(area), MulDiv(Width(area), Height(sheet), Width(sheet)));
    const int left = area.left + (Width(area) - width) / 2;
    const int top = area.top + (Height(area) - height) / 2;
    return {left, top, left + width, top + height};
}

POINT VeskPrintPreviewView::PageToClient(POINT point) const {
    return Carried(point, GetSheet(), GetPageRectOnScreen());
}

RECT VeskPrintPreviewView::PageToClient(const RECT& rect) const {
    return Carried(rect, GetSheet(), GetPageRectOnScreen());
}

POINT VeskPrintPreviewView::ClientToPage(POINT point) const {
    return Carried(point, GetPageRectOnScreen(), GetSheet());
}

RECT VeskPrintPreviewView::ClientToPage(const RECT& rect) const {
    return Carried(rect, GetPageRectOnScreen(), GetSheet());
}

// Messages

LRESULT VeskPrintPreviewView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: OnPaint(); return 0;
    case WM_SIZE: m_scroller->UpdateBar(); break;
    case WM_VSCROLL: m_scroller->OnRequest(LOWORD(wParam)); return 0;
    case WM_MOUSEWHEEL: m_scroller->OnWheel(GET_WHEEL_DELTA_WPARAM(wParam)); return 0;
    case WM_SETCURSOR:
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
        if (OnPageMouse(message, wParam, lParam))
            return TRUE;
        break;
    case WM_RBUTTONUP: ShowPageMenu(PointFromLParam(lParam)); return 0;
    case kRefresh:
        if (m_started) {
            Refresh();
            m_context.GetPrintContext().GetElementSet().ApplyPendingChanges();
        }
        return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

template <class Interface>
Interface* VeskPrintPreviewView::FindRoot() const {
    return m_page ? dynamic_cast<Interface*>(m_context.GetPrintContext().GetDrawer().GetRootElement()) : nullptr;
}

void VeskPrintPreviewView::OnPaint() {
    const PaintScope dc(Handle());
    FillSolidRect(dc, ClientRectOf(Handle()), GetSysColor(COLOR_3DLIGHT));
    if (!m_page)
        return;
    if (!(MeasureScreen() == m_screen))
        PostMessageW(Handle(), kRefresh, 0, 0);

    const RECT sheet = GetPageRectOnScreen();
    RECT shadow = sheet;
    OffsetRect(&shadow, kShadow, kShadow);
    FillSolidRect(dc, shadow, GetSysColor(COLOR_BTNSHADOW));
    m_page->Draw(dc, sheet);

    LogFailureOf([&] {
        const DcStateGuard guard(dc);
        if (auto* root = FindRoot<Private::IPreviewActiveElementInt>())
            root->DrawPreviewOverlay(dc, sheet, GetSheet(), m_pageNumber, 0);
    });
    m_highlighter->Paint(dc);
    m_scroller->DrawTip(dc);
}

bool VeskPrintPreviewView::OnPageMouse(UINT message, WPARAM wParam, LPARAM lParam) const {
    bool handled = false;
    LogFailureOf([&] {
        auto* root = FindRoot<Private::IPreviewActiveElementInt>();
        handled = root &&
                  root->HandlePreviewMouse(message, wParam, lParam, GetPageRectOnScreen(), GetSheet(), m_pageNumber, 0);
    });
    return handled;
}

void VeskPrintPreviewView::ShowPageMenu(POINT point) const {
    const RECT sheet = GetPageRectOnScreen();
    if (!PtInRect(&sheet, point))
        return;
    const auto menu = VeskCOMPopupMenu::Create(m_context.GetActionContainer());
    LogFailureOf([&] {
        if (auto* root = FindRoot<Private::IPopupMenuFiller>())
            root->FillMenu(*menu.Get(), point, sheet, GetSheet(), m_pageNumber);
    });
    ClientToScreen(Handle(), &point);
    menu->Show(VeskUtil::MakeDevPoint(point).Get(), nullptr, nullptr);
}
