#include "print/elements/PrintElementImpl.h"

#include "api/idl/Menus.h"
#include "api/util/ApiCall.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "print/commands/PopupCommands.h"
#include "print/layout/CarriedPlace.h"
#include "print/layout/PaperLengths.h"

#include <algorithm>
#include <stdexcept>

namespace print_impl {

namespace {

constexpr int kLeastColumn = 8000;

// For what the user may choose.
constexpr int kLeastChosenColumn = 5000;
constexpr int kMostChosenColumns = 9;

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
    for (const PrintElementPtr& element : GetVisibleElements())
        if (const int width = element->GetWidth(dc, availableWidth); width != availableWidth)
            widest = std::max(widest, width);
    return widest == 0 ? availableWidth : widest;
}

std::shared_ptr<VeskHidden::IElementPrintJob> PrintElementAndJobImpl::CreatePrintJob(HDC) {
    return std::make_shared<Job>(*this);
}

void PrintElementAndJobImpl::Place(HDC dc, const RECT& pageRect, const RECT& firstPageRect) {
    PrepareLayoutManager(dc, pageRect);
    m_taskLayout = m_layoutManager->Place(*this, dc, pageRect, firstPageRect);
}

int PrintElementAndJobImpl::GetPageCount() const {
    return m_taskLayout ? m_taskLayout->GetPageCount() : 0;
}

RECT PrintElementAndJobImpl::RenderPage(HDC dc, int page, const RECT& area, bool draw) {
    RECT covered{area.left, area.top, area.left, area.top};
    if (!m_taskLayout)
        return covered;
    if (draw)
        RenderLayoutPage(*this, dc, *m_taskLayout, page);
    for (const PrintElementPtr& element : GetVisibleElements())
        for (int i = 0; i < m_taskLayout->GetPlacementCount(element.get(), page); ++i) {
            const RECT used = m_taskLayout->GetUsedRect(element.get(), page, i);
            covered.right = std::max(covered.right, used.right);
            covered.bottom = std::max(covered.bottom, used.bottom);
        }
    return covered;
}

void PrintElementAndJobWithColumnLayoutImpl::PrepareLayoutManager(HDC dc, const RECT& pageRect) {
    SetLayoutManager(m_columns);
    const int room = Width(pageRect);
    const int widest = GetWidth(dc, room);
    const int gap = VeskPrintColumnLayoutManager::GetColumnGap(dc);
    const auto countColumns = [&](int leastWidth) {
        const int width = std::max(widest, HundredthsToDots(leastWidth, GetDeviceCaps(dc, LOGPIXELSX)));
        return std::max(1, (room + gap) / (gap + width));
    };
    m_possibleColumns = std::min(countColumns(kLeastChosenColumn), kMostChosenColumns);
    if (!m_columnsFixed)
        m_columns->SetColumnCount(countColumns(kLeastColumn));
}

void PrintElementAndJobWithColumnLayoutImpl::FillMenu(VeskCore::IControlSet& menu, POINT, const RECT&, const RECT&,
                                                      int) {
    if (m_possibleColumns < 2)
        return;
    for (int count = 1; count <= m_possibleColumns; ++count)
        Tell(&menu, &VeskCore::IControlSet::AddControl,
             MakeColumnLayoutCommand(m_elementSet, shared_from_this(), count, m_columns->GetColumnCount()));
}

std::vector<PrintElementContainerPopupMenuFillerImpl::Placement>
PrintElementContainerPopupMenuFillerImpl::GetPlacements(int page, const RECT& windowRect, const RECT& pageRect) const {
    std::vector<Placement> placements;
    const auto layout = GetTaskLayout();
    if (!layout)
        return placements;
    for (const PrintElementPtr& element : GetVisibleElements())
        for (int index = 0; index < layout->GetPlacementCount(element.get(), page); ++index) {
            const RECT used = layout->GetUsedRect(element.get(), page, index);
            placements.push_back({element, Carried(used, pageRect, windowRect), used, index});
        }
    return placements;
}

void PrintElementContainerPopupMenuFillerImpl::FillMenu(VeskCore::IControlSet& menu, POINT point,
                                                        const RECT& windowRect, const RECT& pageRect, int page) {
    const VeskHidden::IPrintElement* last = nullptr;
    for (const auto& [element, elementWindowRect, elementPageRect, index] : GetPlacements(page, windowRect, pageRect)) {
        auto* filler = dynamic_cast<IPopupMenuFiller*>(element.get());
        if (!filler || element.get() == last || !PtInRect(&elementWindowRect, point))
            continue;
        last = element.get();
        filler->FillMenu(menu, point, elementWindowRect, elementPageRect,
                         page - GetTaskLayout()->GetFirstPage(last) + 1);
    }
}

} // namespace print_impl
