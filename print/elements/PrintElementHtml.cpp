#include "print/elements/PrintElementHtml.h"

#include "map/engine/device/JQRaster.h"
#include "print/elements/HTMLPrintJob.h"
#include "ui/html/MessageBoxFont.h"
#include "ui/html/print/HTMLitePrinter.h"

namespace print_impl {

SIZE GetSizeOnPaper(const jqMap::JQRaster& picture) {
    const auto convert = [](int pixels) { return pixels * 254 / (kPictureDotsPerInch * 10); };
    return {convert(picture.GetWidth()), convert(picture.GetHeight())};
}

int PrintElementHtml::GetWidth(HDC dc, int availableWidth) {
    const auto document = GetDocument();
    return document ? document->ContentWidth(dc, availableWidth) : 0;
}

std::shared_ptr<VeskHidden::IElementPrintJob> PrintElementHtml::CreatePrintJob(HDC) {
    auto document = GetDocument();
    return document ? CreateHTMLPrintJob(std::move(document), false) : nullptr;
}

std::wstring MakePageHtml(std::wstring_view content, const std::wstring& fontSize) {
    // The margin is for the last line's letters: drawn small, in whole pixels, they reach below it.
    const PageFont font = GetMessageBoxFont();
    std::wstring html =
        L"<html><head><style>html {background-color: transparent; overflow:hidden; word-wrap:break-word; "
        L"font-family:";
    html += font.face + L";font-size:" + (fontSize.empty() ? std::to_wstring(font.pixels) + L"px" : fontSize) +
            L";} body {margin:0 0 3px}</style></head><body>";
    constexpr std::wstring_view kEnd = L"</body></html>";
    html.reserve(html.size() + content.size() + kEnd.size()); // cards may be very long
    return html.append(content).append(kEnd);
}

} // namespace print_impl
