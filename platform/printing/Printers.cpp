#include "platform/printing/Printers.h"

#include "platform/drawing/context/ObjectTable.h"
#include "platform/printing/cups/Spooler.h"

#include <algorithm>

using namespace Platform;

namespace {

using OpenedPrinter = std::shared_ptr<const Spooler::Description>;

HANDLE HandleFor(OpenedPrinter printer) {
    return printer ? AddObject<HANDLE>(std::move(printer)) : Refuse<HANDLE>(ERROR_FILE_NOT_FOUND);
}

} // namespace

std::optional<std::vector<std::wstring>> EnumPrintersW() {
    return TheSpooler().List();
}

std::wstring GetDefaultPrinterW() {
    const auto printer = TheSpooler().DescribeDefault({}).printer;
    return printer ? printer->name : std::wstring();
}

HANDLE OpenDefaultPrinter(const std::wstring& other, bool& isOtherGone) {
    auto usual = TheSpooler().DescribeDefault(other);
    isOtherGone = usual.isOtherGone;
    return HandleFor(std::move(usual.printer));
}

HANDLE OpenPrinterW(const std::wstring& name) {
    return HandleFor(TheSpooler().Describe(name, false));
}

HANDLE OpenChosenPrinter(const std::wstring& name) {
    return HandleFor(TheSpooler().Describe(name, true));
}

HANDLE ReopenPrinter(const std::wstring& name) {
    return HandleFor(TheSpooler().Recall(name));
}

BOOL ClosePrinter(HANDLE printer) {
    return FindObject<OpenedPrinter>(printer) && RemoveObject(printer);
}

std::optional<PRINTER_INFO_2W> GetPrinterW(HANDLE handle) {
    const OpenedPrinter* printer = FindObject<OpenedPrinter>(handle);
    if (!printer)
        return std::nullopt;
    return PRINTER_INFO_2W{(*printer)->name,
                           {.dmDeviceName = (*printer)->name,
                            .dmFields = DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES | DM_COLLATE,
                            .dmOrientation = (*printer)->defaultOrientation,
                            .dmPaperSize = (*printer)->defaultPaper,
                            .dmCopies = (*printer)->defaultCopies}};
}

std::vector<PrinterPaper> DeviceCapabilitiesW(const std::wstring& name) {
    std::vector<PrinterPaper> papers;
    if (const auto printer = TheSpooler().Recall(name))
        std::ranges::transform(printer->media, std::back_inserter(papers), &Spooler::Medium::paper);
    return papers;
}

WORD TakenPaper(const DEVMODEW& mode) {
    const auto printer = TheSpooler().Recall(mode.dmDeviceName);
    return printer ? printer->FindMedium(mode.dmPaperSize).paper.id : mode.dmPaperSize;
}

std::vector<PrinterFeature> PrinterFeatures(const std::wstring& name) {
    const auto printer = TheSpooler().Recall(name);
    return printer ? printer->features : std::vector<PrinterFeature>();
}

std::set<PrinterChoice> ForbiddenChoices(const DEVMODEW& mode) {
    const auto printer = TheSpooler().Recall(mode.dmDeviceName);
    return printer ? printer->forbidden(printer->FindMedium(mode.dmPaperSize).keyword, mode.dmFeatures)
                   : std::set<PrinterChoice>();
}

bool IsPaperAllowed(const DEVMODEW& mode) {
    const auto printer = TheSpooler().Recall(mode.dmDeviceName);
    return !printer || printer->takes(printer->FindMedium(mode.dmPaperSize).keyword, mode.dmFeatures);
}
