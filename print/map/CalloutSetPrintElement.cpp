#include "platform/Rect.h"
#include "print/commands/ElementCommands.h"
#include "print/elements/HTMLPrintJob.h"
#include "print/elements/PrintElementHtml.h"
#include "print/elements/PrintElementImpl.h"
#include "print/elements/PrintElements.h"
#include "print/map/IPrintCalloutInt.h"
#include "ui/html/print/HTMLitePrinter.h"

#include <stdexcept>

namespace {

std::shared_ptr<VeskHidden::IElementPrintJob> CreateRuleJob() {
    const auto printer = std::make_shared<HTMLitePrinter>();
    printer->LoadHtml(print_impl::MakePageHtml(print_impl::kRuleHtml));
    return CreateHTMLPrintJob(printer, false);
}

/// Shares its elements with the map.
class CalloutSetPrintElement final : public print_impl::PrintElementAndJobWithColumnLayoutImpl,
                                     public Private::IPrintPreviewCustomCommandOwner {
public:
    CalloutSetPrintElement(PrintElementSet& elements, PrintElementPtr map)
        : PrintElementAndJobWithColumnLayoutImpl(elements), m_map(std::move(map)),
          m_callouts(dynamic_cast<Private::IPrintElementContainerInt&>(*m_map)) {}

    int AddElement(PrintElementPtr element, bool visible) override { return m_callouts.AddElement(element, visible); }
    void SetElementVisible(int index, bool visible) override { m_callouts.SetElementVisible(index, visible); }
    bool IsElementVisible(int index) const override;
    PrintElementPtr GetElement(int index) const override { return m_callouts.GetElement(index); }
    int GetElementCount() const override { return m_callouts.GetElementCount(); }

    int GetCustomCommandCount() const override { return 1; }
    ComPtr<IUnknown> GetCustomCommand(int index) override;

private:
    RECT RenderPage(HDC dc, int page, const RECT& area, bool draw) override;

    const PrintElementPtr m_map;
    Private::IPrintElementContainerInt& m_callouts;
    ComPtr<IUnknown> m_command;
};

/// A callout that stands on the map with all its content has no card.
bool CalloutSetPrintElement::IsElementVisible(int index) const {
    const PrintElementPtr element = m_callouts.GetElement(index);
    const auto* callout = dynamic_cast<const Private::IPrintCalloutInt*>(element.get());
    return callout && m_callouts.IsElementVisible(index) && callout->GetViewMode() == Private::IPrintCalloutInt::Simple;
}

RECT CalloutSetPrintElement::RenderPage(HDC dc, int page, const RECT& area, bool draw) {
    const RECT cards = PrintElementAndJobWithColumnLayoutImpl::RenderPage(dc, page, area, draw);
    const RECT below{area.left, cards.bottom, area.right, area.bottom};
    if (page != GetPageCount() || GetVisibleElements().empty() || IsRectEmpty(&below))
        return cards;
    const auto rule = CreateRuleJob();
    rule->BeginAnywhere();
    RECT used = draw ? rule->PrintPart(dc, below) : rule->MeasurePart(dc, below);
    used.top = cards.top;
    return used;
}

ComPtr<IUnknown> CalloutSetPrintElement::GetCustomCommand(int index) {
    if (index != 0)
        throw std::runtime_error("Invalid custom command index in CalloutSetPrintElement");
    if (!m_command)
        m_command = MakePrintInfoCardsCommand(GetElementSet());
    return m_command;
}

} // namespace

PrintElementPtr CreateCalloutSetPrintElement(PrintElementSet& elements, PrintElementPtr map) {
    return std::make_shared<CalloutSetPrintElement>(elements, std::move(map));
}
