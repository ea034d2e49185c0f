#include "print/commands/PopupCommands.h"

#include "api/util/commands/Commands.h"
#include "print/document/PrintElementSet.h"
#include "print/layout/VeskPrintColumnLayoutManager.h"
#include "strings/PrintText.h"

using Private::IPrintCalloutInt;
using Private::IPrintElementLayoutManagerInt;

namespace {

/// For numbers up to 9.
std::wstring ColumnCountText(int count) {
    const UINT noun = count == 1 ? PrintText::kOneColumn : count < 5 ? PrintText::kTwoColumns : PrintText::kFiveColumns;
    return std::to_wstring(count) + LoadStringResource(noun);
}

class PrintElementColumnLayoutCommand final : public VeskUtil::VisibleStateCommandBase {
public:
    PrintElementColumnLayoutCommand(PrintElementSet& elements, std::shared_ptr<IPrintElementLayoutManagerInt> element,
                                    int count, int currentCount)
        : m_elements(elements), m_element(std::move(element)), m_count(count), m_currentCount(currentCount) {
        const std::wstring digit = std::to_wstring(count);
        Init(L"1000PreviewColCount:" + digit, L"Vesk.PrintPreviewColCount" + digit, ColumnCountText(count));
    }

private:
    bool IsChecked() const override { return m_count == m_currentCount; }

    void Execute() override {
        if (auto* automatic = dynamic_cast<Private::IAutoColumnLayoutManagerInt*>(m_element.get()))
            automatic->SetColumnsFixed(true);
        if (m_count == m_currentCount)
            return;
        if (auto* columns = dynamic_cast<VeskPrintColumnLayoutManager*>(m_element->GetLayoutManager()))
            columns->SetColumnCount(m_count);
        m_elements.LayOutAnew();
    }

    PrintElementSet& m_elements;
    const std::shared_ptr<IPrintElementLayoutManagerInt> m_element;
    const int m_count;
    const int m_currentCount;
};

class PrintCalloutViewSwitch final : public VeskUtil::VisibleCommandBase {
public:
    PrintCalloutViewSwitch(PrintElementSet& elements, std::shared_ptr<IPrintCalloutInt> callout,
                           IPrintCalloutInt::ViewMode mode)
        : m_elements(elements), m_callout(std::move(callout)), m_mode(mode) {
        Init(L"100ViewMode:100", L"Vesk.PrintCalloutViewMode",
             mode == IPrintCalloutInt::Simple ? PrintText::kToSimpleView : PrintText::kToFullView);
    }

private:
    void Execute() override {
        if (!m_callout)
            return;
        m_callout->SetViewMode(m_mode);
        PrintCardsIfAny();
        m_elements.LayOutAnew();
    }

    void PrintCardsIfAny() const {
        const PrintElementPtr cards = m_elements.GetCalloutSetElement();
        if (const auto* container = dynamic_cast<const Private::IPrintElementContainerInt*>(cards.get()))
            m_elements.SetIncluded(cards, !container->GetVisibleElements().empty());
    }

    PrintElementSet& m_elements;
    const std::shared_ptr<IPrintCalloutInt> m_callout;
    const IPrintCalloutInt::ViewMode m_mode;
};

class PrintCalloutPrintingSwitch final : public VeskUtil::VisibleCommandBase {
public:
    PrintCalloutPrintingSwitch(PrintElementSet& elements, std::shared_ptr<IPrintCalloutInt> callout, bool enable)
        : m_elements(elements), m_callout(std::move(callout)), m_enable(enable) {
        Init(L"100ViewMode:200", L"Vesk.PrintCalloutPrinting", enable ? PrintText::kInclude : PrintText::kLeaveOut);
    }

private:
    void Execute() override {
        if (!m_callout)
            return;
        m_callout->SetPrintingEnabled(m_enable);

        // A whole callout is drawn over the page, and leaves the layout as it is.
        if (m_callout->GetViewMode() == IPrintCalloutInt::Full) {
            m_elements.RepaintPreview(m_callout->GetBounds());
        } else if (!m_enable || !IncludeCards()) {
            m_elements.LayOutAnew();
        }
    }

    /// False when they were included already, or there are none.
    bool IncludeCards() const {
        const PrintElementPtr cards = m_elements.GetCalloutSetElement();
        if (!cards || m_elements.IsIncluded(cards))
            return false;
        m_elements.SetIncluded(cards, true);
        return true;
    }

    PrintElementSet& m_elements;
    const std::shared_ptr<IPrintCalloutInt> m_callout;
    const bool m_enable;
};

} // namespace

ComPtr<VeskCore::ICommandAction> MakeColumnLayoutCommand(PrintElementSet& elements,
                                                         std::shared_ptr<IPrintElementLayoutManagerInt> element,
                                                         int count, int currentCount) {
    return VeskUtil::MakeCommand<PrintElementColumnLayoutCommand>(elements, std::move(element), count, currentCount);
}

ComPtr<VeskCore::ICommandAction> MakeCalloutViewSwitch(PrintElementSet& elements,
                                                       std::shared_ptr<IPrintCalloutInt> callout,
                                                       IPrintCalloutInt::ViewMode mode) {
    return VeskUtil::MakeCommand<PrintCalloutViewSwitch>(elements, std::move(callout), mode);
}

ComPtr<VeskCore::ICommandAction> MakeCalloutPrintingSwitch(PrintElementSet& elements,
                                                           std::shared_ptr<IPrintCalloutInt> callout, bool enable) {
    return VeskUtil::MakeCommand<PrintCalloutPrintingSwitch>(elements, std::move(callout), enable);
}
