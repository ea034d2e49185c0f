#include "print/elements/PrintElementImpl.h"
#include "print/elements/PrintElements.h"

// Elements that are still to be written: they print nothing.

namespace {

class PendingElement final : public VeskHidden::IPrintElement, public print_impl::PrintElementContainerImpl {
    int GetWidth(HDC, int availableWidth) override { return availableWidth; }
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC) override { return nullptr; }
};

} // namespace

PrintElementPtr CreatePrintElementPrintAds(BaseViewThreadContext&) {
    return nullptr;
}
PrintElementPtr CreateCriteriaLinePrintElement(BaseViewThreadContext&, const Private::IPrintElementContainerInt&) {
    return std::make_shared<PendingElement>();
}
PrintElementPtr CreateCommentPrintElement(BaseViewThreadContext&) {
    return std::make_shared<PendingElement>();
}
PrintElementPtr CreateDirectoryPrintElement(BaseViewThreadContext&) {
    return std::make_shared<PendingElement>();
}
PrintElementPtr CreatePrintElementInformation(BaseViewThreadContext&) {
    return std::make_shared<PendingElement>();
}
