#pragma once

#include "print/elements/IPrintElement.h"

#include <string>
#include <string_view>

class HTMLitePrinter;

namespace jqMap {
class JQRaster;
}

namespace print_impl {

/// The resolution that the pictures of printed pages are made for.
constexpr int kPictureDotsPerInch = 600;

/// In whole millimetres; what is left of another one is cut off.
SIZE GetSizeOnPaper(const jqMap::JQRaster& picture);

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

/// Below what an element prints.
constexpr std::wstring_view kRuleHtml = L"<hr color=\"#999999\">";

/// A document with next to no margins, in the font of the system's messages. The content is HTML; without a font size,
/// as CSS has it, that of the messages holds.
std::wstring MakePageHtml(std::wstring_view content, const std::wstring& fontSize = {});

} // namespace print_impl
