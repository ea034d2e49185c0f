#include "platform/printing/PrinterContexts.h"

#include "platform/Rect.h"
#include "platform/printing/cups/PrintDocument.h"

using namespace Platform;

namespace {

enum class Stage { Idle, InDocument, OnPage };

Stage StageOf(const DeviceContext& context) {
    return context.Sheet() ? Stage::OnPage : context.document->IsOpen() ? Stage::InDocument : Stage::Idle;
}

/// Null, with an error, unless it is a printer's context at one of these stages.
DeviceContext* FindPrinterContext(HDC dc, std::initializer_list<Stage> stages) {
    DeviceContext* context = FindContext(dc);
    if (!context || !context->document)
        return Refuse<DeviceContext*>(ERROR_INVALID_HANDLE);
    return std::ranges::count(stages, StageOf(*context)) ? context : Refuse<DeviceContext*>(ERROR_NOT_READY);
}

void LeaveSheet(DeviceContext& context) {
    context.AttachSheet(std::nullopt, {});
}

} // namespace

HDC CreateDCW(const std::wstring& name, const DEVMODEW* mode) {
    auto printer = TheSpooler().Recall(name);
    if (!printer)
        return Refuse<HDC>(ERROR_FILE_NOT_FOUND);

    DeviceContext context;
    LeaveSheet(context);
    context.document = std::make_shared<PrintDocument>(std::move(printer), mode);
    context.page = context.document->Page();
    return AddObject<HDC>(std::move(context));
}

HDC CreateICW(const std::wstring& name, const DEVMODEW* mode) {
    const HDC dc = CreateDCW(name, mode);
    if (dc)
        FindContext(dc)->document.reset();
    return dc;
}

HDC ResetDCW(HDC dc, const DEVMODEW* mode) {
    DeviceContext* context = FindPrinterContext(dc, {Stage::Idle, Stage::InDocument});
    if (!context)
        return nullptr;
    context->document->SetMode(mode);
    context->page = context->document->Page();
    return dc;
}

int StartDocW(HDC dc, const DOCINFOW* document) {
    const DeviceContext* context = FindPrinterContext(dc, {Stage::Idle});
    if (context)
        context->document->Open(document->lpszDocName);
    return context != nullptr;
}

int SetAbortProc(HDC dc, std::function<bool()> goesOn) {
    const DeviceContext* context = FindPrinterContext(dc, {Stage::Idle, Stage::InDocument});
    if (context)
        context->document->SetAbortProcedure(std::move(goesOn));
    return context != nullptr;
}

int StartPage(HDC dc) {
    DeviceContext* context = FindPrinterContext(dc, {Stage::InDocument});
    if (!context)
        return 0;
    const RECT& printable = context->page->printable;
    context->AttachSheet(context->document->BeginPage(), {0, 0, Width(printable), Height(printable)});
    return 1;
}

int EndPage(HDC dc) {
    DeviceContext* context = FindPrinterContext(dc, {Stage::OnPage});
    if (!context)
        return 0;
    LeaveSheet(*context);
    return context->document->EndPage() || Refuse(ERROR_WRITE_FAULT);
}

int EndDoc(HDC dc) {
    const DeviceContext* context = FindPrinterContext(dc, {Stage::InDocument});
    return context && (context->document->Submit() || Refuse(ERROR_WRITE_FAULT));
}

int AbortDoc(HDC dc) {
    DeviceContext* context = FindPrinterContext(dc, {Stage::InDocument, Stage::OnPage});
    if (!context)
        return 0;
    LeaveSheet(*context);
    context->document->Abandon();
    return 1;
}
