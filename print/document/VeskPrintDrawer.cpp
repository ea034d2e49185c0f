#include "print/document/VeskPrintDrawer.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/CityFileWatch.h"
#include "app/view/busy/ScopedBusyIndicator.h"
#include "core/drawing/DcStateGuard.h"
#include "print/printer/PrinterSettings.h"
#include "ui/frame/VeskBaseViewFrame.h"

#include <stdexcept>

namespace {

auto* AsLayoutManager(const PrintElementPtr& element) {
    return dynamic_cast<Private::IPrintElementLayoutManagerInt*>(element.get());
}

} // namespace

void VeskPrintDrawer::SetRootElement(PrintElementPtr root) {
    m_root = std::move(root);
    TellPrinting();
    ResetLayout();
}

void VeskPrintDrawer::SetPrinting(bool printing) {
    m_printing = printing;
    TellPrinting();
}

void VeskPrintDrawer::TellPrinting() const {
    if (auto* active = dynamic_cast<Private::IPreviewActiveElementInt*>(m_root.get()))
        active->SetPrinting(m_printing);
}

void VeskPrintDrawer::LayOut(HDC dc) {
    auto* root = AsLayoutManager(m_root);
    if (!root)
        return;
    const VeskBaseViewFrame* frame = m_context.GetFrame();
    const ScopedBusyIndicator busy(m_context.GetBusyIndicator(), GetWindowCentre(frame ? frame->Handle() : nullptr));
    root->Place(dc, PrinterSettings::Instance().GetPrintableRect(), {});
    m_laidOut = true;
    root->OnPlaced();
}

int VeskPrintDrawer::GetPageCount() const {
    const auto* root = m_laidOut ? AsLayoutManager(m_root) : nullptr;
    return root ? root->GetPageCount() : 0;
}

bool VeskPrintDrawer::IsValidPage(UINT page) {
    return m_root && (page == 1 || (page > 1 && page <= static_cast<UINT>(GetPageCount())));
}

void VeskPrintDrawer::PrePrintPage(UINT, HDC dc) {
    if (!m_laidOut)
        LayOut(dc);
}

bool VeskPrintDrawer::PrintPage(UINT page, HDC dc) {
    if (!m_root)
        return false;
    PrePrintPage(page, dc);

    const DcStateGuard guard(dc);
    SetStretchBltMode(dc, HALFTONE);
    const RECT area = PrinterSettings::Instance().GetPrintableRect();
    const auto job = m_root->CreatePrintJob(dc);
    if (!job)
        throw std::runtime_error("the printed document has no content");
    for (UINT earlier = 1; earlier < page; ++earlier) {
        job->MeasurePart(dc, area);
        if (!job->HasMore())
            return true;
    }
    job->PrintPart(dc, area);
    return m_context.GetFileWatch().IsIntact();
}

void VeskPrintDrawer::EndPrintJob(HDC, bool aborted) {
    if (aborted) // because the city's file has changed, as the user may have been told long ago
        m_context.GetFileWatch().OfferAgain();
    m_printed = m_printed || !aborted;
}
