#include "platform/Rect.h"
#include "print/PrintContext.h"
#include "print/VeskPrintPreview.h"
#include "print/document/PrintElementSet.h"
#include "print/elements/PrintElementImpl.h"
#include "print/elements/PrintElements.h"
#include "print/layout/VeskPrintSimpleLayoutManager.h"
#include "print/preview/VeskPrintPreviewView.h"

#include "app/view/BaseViewThreadContext.h"

#include <functional>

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
        AnyActivePlacement(page, [&](auto& element, const RECT& windowRect, const RECT& pageRect, int placement) {
            element.DrawPreviewOverlay(dc, windowRect, pageRect, page, placement);
            return false;
        });
    }

    bool HandlePreviewMouse(UINT message, WPARAM wParam, LPARAM lParam, const RECT&, const RECT&, int page,
                            int) override {
        return AnyActivePlacement(
            page, [&](auto& element, const RECT& windowRect, const RECT& pageRect, int placement) {
                return element.HandlePreviewMouse(message, wParam, lParam, windowRect, pageRect, page, placement);
            });
    }

    void SetPrinting(bool printing) override {
        for (const Entry& entry : m_entries)
            if (auto* active = dynamic_cast<IPreviewActiveElementInt*>(entry.element.get()))
                active->SetPrinting(printing);
    }

private:
    void PrepareLayoutManager(HDC, const RECT&, const RECT&) override {
        SetLayoutManager(std::make_shared<VeskPrintSimpleLayoutManager>());
    }

    using PlacementCall =
        std::function<bool(IPreviewActiveElementInt&, const RECT& windowRect, const RECT& pageRect, int placement)>;

    /// Until a call answers true.
    bool AnyActivePlacement(int page, const PlacementCall& call) const {
        const auto layout = GetTaskLayout();
        if (!layout)
            return false;
        const VeskPrintPreviewView& view = GetContext().GetPrintPreview().GetView();
        for (const Entry& entry : m_entries) {
            auto* active = dynamic_cast<IPreviewActiveElementInt*>(entry.element.get());
            if (!entry.visible || !active)
                continue;
            for (int i = 0; i < layout->GetPlacementCount(entry.element.get(), page); ++i) {
                const RECT pageRect = layout->GetUsedRect(entry.element.get(), page, i);
                if (call(*active, view.PageToClient(pageRect), pageRect, i))
                    return true;
            }
        }
        return false;
    }
};

} // namespace

PrintElementPtr CreateMainPrintElement(BaseViewThreadContext& context) {
    return std::make_shared<MainPrintElement>(context);
}
