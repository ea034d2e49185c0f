#include "print/PrintContext.h"
#include "print/document/PrintElementSet.h"
#include "print/elements/PrintElementImpl.h"
#include "print/elements/PrintElements.h"
#include "print/layout/VeskPrintSimpleLayoutManager.h"

#include "app/view/BaseViewThreadContext.h"

#include <algorithm>

namespace {

class MainPrintElement final : public print_impl::PrintElementContainerPopupMenuFillerImpl,
                               public Private::IPreviewActiveElementInt {
public:
    using PrintElementContainerPopupMenuFillerImpl::PrintElementContainerPopupMenuFillerImpl;

    void OnPlaced() override {
        const PrintElementPtr footer = GetContext().GetPrintContext().GetElementSet().GetInformationElement();
        if (auto* numbers = dynamic_cast<Private::IPrintElementInformationInt*>(footer.get()))
            numbers->SetShown(GetPageCount() > 1, Private::IPrintElementInformationInt::Automatic);
    }

    void DrawPreviewOverlay(HDC dc, const RECT&, const RECT&, int page, int) override {
        for (const auto& [element, windowRect, pageRect, index] : GetPlacements(page))
            if (auto* active = dynamic_cast<IPreviewActiveElementInt*>(element.get()))
                active->DrawPreviewOverlay(dc, windowRect, pageRect, page, index);
    }

    bool HandlePreviewMouse(UINT message, WPARAM wParam, LPARAM lParam, const RECT&, const RECT&, int page,
                            int) override {
        return std::ranges::any_of(GetPlacements(page), [&](const Placement& placement) {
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
};

} // namespace

PrintElementPtr CreateMainPrintElement(BaseViewThreadContext& context) {
    return std::make_shared<MainPrintElement>(context);
}
