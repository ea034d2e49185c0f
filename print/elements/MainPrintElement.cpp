#include "print/document/PrintElementSet.h"
#include "print/elements/PrintElementImpl.h"
#include "print/elements/PrintElements.h"
#include "print/layout/VeskPrintSimpleLayoutManager.h"

#include <algorithm>

namespace {

class MainPrintElement final : public print_impl::PrintElementContainerPopupMenuFillerImpl,
                               public Private::IPreviewActiveElementInt {
public:
    explicit MainPrintElement(PrintElementSet& elements) : m_elements(elements) {}

    void OnPlaced() override {
        const PrintElementPtr footer = m_elements.GetInformationElement();
        if (auto* numbers = dynamic_cast<Private::IPrintElementInformationInt*>(footer.get()))
            numbers->SetShown(GetPageCount() > 1, Private::IPrintElementInformationInt::Automatic);
    }

    void DrawPreviewOverlay(HDC dc, const RECT& windowRect, const RECT& pageRect, int page, int) override {
        for (const Placement& placement : GetPlacements(page, windowRect, pageRect))
            if (auto* active = dynamic_cast<IPreviewActiveElementInt*>(placement.element.get()))
                active->DrawPreviewOverlay(dc, placement.windowRect, placement.pageRect, page, placement.index);
    }

    bool HandlePreviewMouse(UINT message, WPARAM wParam, LPARAM lParam, const RECT& windowRect, const RECT& pageRect,
                            int page, int) override {
        return std::ranges::any_of(GetPlacements(page, windowRect, pageRect), [&](const Placement& placement) {
            auto* active = dynamic_cast<IPreviewActiveElementInt*>(placement.element.get());
            return active && active->HandlePreviewMouse(message, wParam, lParam, placement.windowRect,
                                                        placement.pageRect, page, placement.index);
        });
    }

    void SetPrinting(bool printing) override {
        for (const Entry& entry : m_entries)
            if (auto* active = dynamic_cast<IPreviewActiveElementInt*>(entry.element.get()))
                active->SetPrinting(printing);
    }

private:
    void PrepareLayoutManager(HDC, const RECT&) override {
        SetLayoutManager(std::make_shared<VeskPrintSimpleLayoutManager>());
    }

    PrintElementSet& m_elements;
};

} // namespace

PrintElementPtr CreateMainPrintElement(PrintElementSet& elements) {
    return std::make_shared<MainPrintElement>(elements);
}
