#include "directory/org/discounts/PrintHtmlPage.h"

#include "core/drawing/OwnedDC.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "platform/printing/PrintDialogs.h"
#include "platform/printing/PrinterContexts.h"
#include "print/PrintWarning.h"
#include "strings/PrinterText.h"
#include "ui/html/print/HTMLitePrinter.h"

namespace Discounts {
namespace {

constexpr const wchar_t* kLogger = L"DiscountPrint";

bool PrintOnOnePage(HDC dc, HTMLitePrinter& printer) {
    const int width = GetDeviceCaps(dc, HORZRES);
    const int height = printer.ContentHeight(dc, width);
    VeskLog::Log<VeskLog::lvl::INFO>(kLogger) << L"Ширина области печати в пикселях: " << width;
    VeskLog::Log<VeskLog::lvl::INFO>(kLogger) << L"Высота области печати в пикселях: " << height;

    const DOCINFOW document{LoadStringResource(PrinterText::kCouponDocumentName)};
    if (StartDocW(dc, &document) <= 0 || StartPage(dc) <= 0 || !printer.BeginPages(dc, width))
        return false;
    printer.PrintPageRect({0, 0, width, height});
    const bool drawn = printer.NextPage(dc, true);
    printer.ResetPages();
    return drawn && EndPage(dc) > 0 && EndDoc(dc) > 0;
}

} // namespace

void PrintHtmlPage(HWND owner, const std::wstring& html, std::shared_ptr<IImageMap> images) {
    PRINTDLGEXW dialog{.hwndOwner = owner, .Flags = PD_RETURNDC | PD_NOPAGENUMS};
    if (FAILED(PrintDlgExW(&dialog)) || dialog.dwResultAction != PD_RESULT_PRINT)
        return;
    const OwnedDC dc(dialog.hDC);

    HTMLitePrinter printer;
    printer.SetImages(std::move(images));
    printer.LoadHtml(html);
    if (dc && PrintOnOnePage(dc.get(), printer))
        return;

    VeskLog::Log<VeskLog::lvl::ERROR>(kLogger) << "Can't print the coupon";
    ShowPrintWarning(PrinterText::kNoPrinter);
}

} // namespace Discounts
