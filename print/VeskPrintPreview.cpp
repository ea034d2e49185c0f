#include "print/VeskPrintPreview.h"

#include "app/view/BaseViewThreadContext.h"
#include "core/drawing/WindowPainting.h"
#include "map/ui/MapView.h"
#include "platform/system/FreeMemory.h"
#include "platform/windows/Input.h"
#include "print/PrintContext.h"
#include "print/document/PrintElementSet.h"
#include "print/document/VeskPrintDrawer.h"
#include "print/preview/PrintElementHilighter.h"
#include "print/preview/VeskPrintPreviewComments.h"
#include "print/preview/VeskPrintPreviewView.h"
#include "print/printer/PrinterSettings.h"
#include "ui/frame/FrameModeSwitcher.h"
#include "ui/frame/VeskBaseViewFrame.h"

class VeskPrintPreview::PrinterClient final : public IPrinterClient {
public:
    explicit PrinterClient(VeskPrintPreview& preview) : m_preview(preview) {}
    ~PrinterClient() override { PrinterSettings::Instance().Unregister(*this); }

private:
    VeskPrintDrawer& GetDrawer() const { return m_preview.m_context.GetPrintContext().GetDrawer(); }

    void OnPrinterChanged(HANDLE, const DEVMODEW&) override { OnMarginsChanged(); }
    void OnMarginsChanged() override {
        GetDrawer().ResetLayout();
        // Outlined rectangles are those of the old pages.
        m_preview.GetView().GetHighlighter().RemoveAll();
        m_preview.GetView().Refresh();
    }
    HWND GetFrameWindow() const override { return m_preview.m_context.GetFrame()->Handle(); }
    void RefreshMap() override { m_preview.m_context.GetMapView().RefreshMap(); }
    WTL::IPrintJobInfo& GetPageSource() override { return GetDrawer(); }
    UINT GetPageCount() override { return GetDrawer().GetPageCount(); }
    UINT GetCurrentPage() const override { return m_preview.GetView().GetCurrentPage(); }
    void BeginPrinting() override { GetDrawer().BeginPrinting(); }
    void EndPrinting() override { GetDrawer().EndPrinting(); }

    VeskPrintPreview& m_preview;
};

VeskPrintPreview::VeskPrintPreview(BaseViewThreadContext& context, HWND frame)
    : m_context(context), m_printerClient(std::make_unique<PrinterClient>(*this)) {
    Create({.style = WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, .parent = frame, .className = L"Vesk_PrintPreview"});
}

VeskPrintPreview::~VeskPrintPreview() = default;

VeskPrintPreviewView& VeskPrintPreview::GetView() {
    if (!m_view)
        m_view = std::make_unique<VeskPrintPreviewView>(m_context, Handle());
    return *m_view;
}

VeskPrintPreviewComments& VeskPrintPreview::GetComments() {
    if (!m_comments)
        m_comments = std::make_unique<VeskPrintPreviewComments>(*this, m_context.GetPrintContext().GetElementSet(),
                                                                m_context.GetMessageLoopImitation());
    return *m_comments;
}

void VeskPrintPreview::MoveWindows(int left, int top, int right, int bottom) {
    MoveWindowTo(Handle(), {left, top, right, bottom});
    const RECT client = ClientRectOf(Handle());
    const int commentsHeight = m_commentsShown ? Height(ClientRectOf(GetComments().Handle())) : 0;
    if (m_commentsShown)
        MoveWindowTo(GetComments().Handle(), {0, 0, client.right, commentsHeight});
    MoveWindowTo(GetView().Handle(), {0, commentsHeight, client.right, client.bottom});
}

bool VeskPrintPreview::Enter() {
    PrinterSettings& settings = PrinterSettings::Instance();
    if (!settings.EnsurePrinter())
        return false;
    settings.RepairPage();
    settings.Register(*m_printerClient);
    m_context.GetPrintContext().EnterPreview();
    GetView().StartPreview();
    SetFocus(GetView().Handle());
    return true;
}

void VeskPrintPreview::Leave() {
    m_context.GetPrintContext().LeavePreview();
    PrinterSettings::Instance().Unregister(*m_printerClient);
    GetView().StopPreview();
    ForgetMapPicture();
    ReturnFreeMemory(); // Pages take much, and nobody waits now.
}

void VeskPrintPreview::UpdateMap() {
    ForgetMapPicture();
    GetView().MarkForRefresh();
}

void VeskPrintPreview::ForgetMapPicture() {
    const PrintElementPtr element = m_context.GetPrintContext().GetElementSet().GetMapElement();
    if (auto* map = dynamic_cast<Private::IPrintElementMapInt*>(element.get()))
        map->ForgetPicture();
}

void VeskPrintPreview::ShowComments(bool show) {
    if (m_context.GetViewModeSwitch().GetMode() != VeskCore::BaseFrameViewModePrintPreview)
        return;
    ShowWindow(GetComments().Handle(), show ? SW_SHOW : SW_HIDE);
    m_commentsShown = show;
    const RECT place = RectInParent(Handle());
    MoveWindows(place.left, place.top, place.right, place.bottom);
    SetFocus(show ? GetComments().GetField() : GetView().Handle());
}

IPrinterClient& VeskPrintPreview::GetPrinterClient() const {
    return *m_printerClient;
}

LRESULT VeskPrintPreview::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_SETFOCUS)
        return WindowObject::OnMessage(message, wParam, lParam);
    SetFocus(GetView().Handle());
    return 0;
}
