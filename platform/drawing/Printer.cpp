#include "platform/drawing/Printer.h"

#include "platform/drawing/context/DeviceContext.h"

#include <cups/cups.h>

using namespace Platform;

namespace {

/// The print system scales every job to the printer's own resolution.
constexpr int kPrinterDotsPerInch = 600;

struct FreeDestination {
    void operator()(cups_dest_t* printer) const { cupsFreeDests(1, printer); }
};

std::optional<PrinterPage> DefaultPrinterPage() {
    const std::unique_ptr<cups_dest_t, FreeDestination> printer(cupsGetNamedDest(CUPS_HTTP_DEFAULT, nullptr, nullptr));
    if (!printer)
        return std::nullopt;
    const std::unique_ptr<cups_dinfo_t, decltype(&cupsFreeDestInfo)> info(
        cupsCopyDestInfo(CUPS_HTTP_DEFAULT, printer.get()), cupsFreeDestInfo);
    cups_size_t paper{};
    if (!info ||
        !cupsGetDestMediaDefault(CUPS_HTTP_DEFAULT, printer.get(), info.get(), CUPS_MEDIA_FLAGS_DEFAULT, &paper))
        return std::nullopt;
    const SIZE printable{paper.width - paper.left - paper.right, paper.length - paper.top - paper.bottom};
    if (printable.cx <= 0 || printable.cy <= 0)
        return std::nullopt;
    return PrinterPage{printable, kPrinterDotsPerInch};
}

} // namespace

BOOL PrintDlgW(PRINTDLGW* dialog) {
    dialog->hDC = nullptr;
    if (!(dialog->Flags & PD_RETURNDEFAULT))
        return Refuse(ERROR_NOT_SUPPORTED);
    const auto page = DefaultPrinterPage();
    if (!page)
        return Refuse(ERROR_FILE_NOT_FOUND);
    if (!(dialog->Flags & PD_RETURNDC))
        return TRUE;
    DeviceContext context;
    context.Attach(nullptr, {}, {});
    context.page = page;
    dialog->hDC = AddObject<HDC>(std::move(context));
    return dialog->hDC != nullptr;
}
