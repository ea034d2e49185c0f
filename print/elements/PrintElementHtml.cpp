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
    const PageFont font = GetMessageBoxFont();
    std::wstring html =
        L"<html><head><style>html {background-color: transparent; overflow:hidden; word-wrap:break-word; "
        L"font-family:";
    html += font.face + L";font-size:" + (fontSize.empty() ? std::to_wstring(font.pixels) + L"px" : fontSize) +
            L";} body {margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px;}</style></head><body>";
    return html.append(content).append(L"</body></html>");
}

} // namespace print_impl
