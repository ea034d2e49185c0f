#pragma once

#include "print/elements/IPrintElement.h"

#include <string>
#include <string_view>

class HTMLitePrinter;

namespace print_impl {

/// The resolution that the pictures of printed pages are made for.
constexpr int kPictureDotsPerInch = 600;

/// An element that prints one HTML document.
class PrintElementHtml : public VeskHidden::IPrintElement {
public:
    /// 0 without a document.
    int GetWidth(HDC dc, int availableWidth) override;
    std::shared_ptr<VeskHidden::IElementPrintJob> CreatePrintJob(HDC dc) override;

private:
    /// Null when there is nothing to print.
    virtual std::shared_ptr<HTMLitePrinter> GetDocument() = 0;
};

/// A document without margins, in the font of the system's messages. The content is HTML.
std::wstring MakePageHtml(std::wstring_view content);

} // namespace print_impl
