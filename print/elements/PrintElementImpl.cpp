#include "print/elements/PrintElementImpl.h"

#include "app/view/BaseViewThreadContext.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "print/VeskPrintPreview.h"
#include "print/layout/PaperLengths.h"
#include "print/layout/VeskPrintColumnLayoutManager.h"
#include "print/preview/VeskPrintPreviewView.h"

#include <algorithm>
#include <stdexcept>

namespace print_impl {

namespace {

constexpr int kColumnGap = 1000;
constexpr int kLeastColumn = 8000;
/// For what the user may choose.
constexpr int kLeastChosenColumn = 5000;

} // namespace

void PrintElementContainerImpl::CheckIndex(int index) const {
    if (index < 0 || index >= std::ssize(m_entries))
        throw std::runtime_error("Invalid position for container element");
}

int PrintElementContainerImpl::AddElement(PrintElementPtr element, bool visible) {
    m_entries.push_back({std::move(element), visible});
    return GetElementCount() - 1;
}

void PrintElementContainerImpl::SetElementVisible(int index, bool visible) {
    CheckIndex(index);
    m_entries[index].visible = visible;
}

bool PrintElementContainerImpl::IsElementVisible(int index) const {
    CheckIndex(index);
    return m_entries[index].visible;
}

PrintElementPtr PrintElementContainerImpl::GetElement(int index) const {
    CheckIndex(index);
    return m_entries[index].element;
}

class PrintElementAndJobImpl::Job final : public VeskHidden::IElementPrintJob {
public:
    explicit Job(PrintElementAndJobImpl& element) : m_element(element) {}

    RECT PrintPart(HDC dc, const RECT& area) override { return m_element.RenderPage(dc, ++m_page, area, true); }
    RECT MeasurePart(HDC dc, const RECT& area) override { return m_element.RenderPage(dc, ++m_page, area, false); }
    bool HasMore() const override { return m_page < m_element.GetPageCount(); }

private:
    PrintElementAndJobImpl& m_element;
    int m_page = 0;
};

int PrintElementAndJobImpl::GetWidth(HDC dc, int availableWidth) {
    int widest = 0;
    for (int index = 0; index < GetElementCount(); ++index)
        if (IsElementVisible(index))
            if (const int width = GetElement(index)->GetWidth(dc, availableWidth); width != availableWidth)
                widest = std::max(widest, width);
    return widest == 0 ? availableWidth : widest;
}

std::shared_ptr<VeskHidden::IElementPrintJob> PrintElementAndJobImpl::CreatePrintJob(HDC) {
    return std::make_shared<Job>(*this);
}

void PrintElementAndJobImpl::Place(HDC dc, const RECT& pageRect, const RECT& firstPageRect) {
    PrepareLayoutManager(dc, pageRect, firstPageRect);
    m_taskLayout = m_layoutManager->Place(*this, dc, pageRect, firstPageRect);
}

int PrintElementAndJobImpl::GetPageCount() const {
    return m_taskLayout ? m_taskLayout->GetPageCount() : 0;
}

RECT PrintElementAndJobImpl::RenderPage(HDC dc, int page, const RECT& area, bool draw) {
    return draw && m_taskLayout ? RenderLayoutPage(*this, dc, *m_taskLayout, page, true) : MeasurePage(page, area);
}

RECT PrintElementAndJobImpl::MeasurePage(int page, const RECT& area) const {
    RECT covered{area.left, area.top, area.left, area.top};
    for (int index = 0; index < GetElementCount(); ++index) {
        const PrintElementPtr element = GetElement(index);
        const int placements =
            IsElementVisible(index) && m_taskLayout ? m_taskLayout->GetPlacementCount(element.get(), page) : 0;
        for (int i = 0; i < placements; ++i) {
            const RECT used = m_taskLayout->GetUsedRect(element.get(), page, i);
            covered.right = std::max(covered.right, used.right);
            covered.bottom = std::max(covered.bottom, used.bottom);
        }
    }
    return covered;
}

int PrintElementAndJobWithColumnLayoutImpl::CountColumns(HDC dc, int width, int leastColumn) {
    const int dotsPerInch = GetDeviceCaps(dc, LOGPIXELSX);
    const int gap = HundredthsToDots(kColumnGap, dotsPerInch);
    const int column = std::max(GetWidth(dc, width), HundredthsToDots(leastColumn, dotsPerInch));
    return (width + gap) / (gap + column);
}

void PrintElementAndJobWithColumnLayoutImpl::PrepareLayoutManager(HDC dc, const RECT& pageRect, const RECT&) {
    if (!GetLayoutManager())
        SetLayoutManager(std::make_shared<VeskPrintColumnLayoutManager>(1));
    auto* columns = dynamic_cast<VeskPrintColumnLayoutManager*>(GetLayoutManager());
    if (columns && !m_columnsFixed)
        columns->SetColumnCount(CountColumns(dc, Width(pageRect), kLeastColumn));
}

RECT PrintElementAndJobWithColumnLayoutImpl::RenderPage(HDC dc, int page, const RECT& area, bool draw) {
    if (draw)
        m_possibleColumns = CountColumns(dc, Width(area), kLeastChosenColumn);
    return PrintElementAndJobImpl::RenderPage(dc, page, area, draw);
}

void PrintElementAndJobWithColumnLayoutImpl::FillMenu(VeskCore::IControlSet&, POINT, const RECT&, const RECT&, int) {}

void PrintElementContainerPopupMenuFillerImpl::FillMenu(VeskCore::IControlSet&, POINT, const RECT&, const RECT&, int) {}

} // namespace print_impl
