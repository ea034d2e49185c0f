#include "api/util/commands/Commands.h"
#include "print/commands/ElementCommands.h"
#include "print/commands/PopupCommands.h"

// Commands that are still to be written: they only switch the callout.

using Private::IPrintCalloutInt;

namespace {

ComPtr<VeskCore::ICommandAction> MakePending(const wchar_t* placementCode, const wchar_t* tag,
                                             std::function<void()> action) {
    return VeskUtil::MakeProxyVisibleCommand(std::move(action), placementCode, tag, tag);
}

} // namespace

ComPtr<VeskCore::ICommandAction> MakeCalloutViewSwitch(BaseViewThreadContext&,
                                                       std::shared_ptr<IPrintCalloutInt> callout,
                                                       IPrintCalloutInt::ViewMode mode) {
    return MakePending(L"100ViewMode:100", L"Vesk.PrintCalloutViewMode", [=] { callout->SetViewMode(mode); });
}

ComPtr<VeskCore::ICommandAction> MakeCalloutPrintingSwitch(BaseViewThreadContext&,
                                                           std::shared_ptr<IPrintCalloutInt> callout, bool enable) {
    return MakePending(L"100ViewMode:200", L"Vesk.PrintCalloutPrinting", [=] { callout->SetPrintingEnabled(enable); });
}

ComPtr<IUnknown> MakePrintMapCommand(BaseViewThreadContext&) {
    return MakePending(L"1000Areas:0200", L"Vesk.PrintMapCommand", [] {});
}
ComPtr<IUnknown> MakeFullPageMapCommand(BaseViewThreadContext&) {
    return MakePending(L"1000Areas:0600", L"Vesk.PrintFullPageMapCommand", [] {});
}
ComPtr<IUnknown> MakePrintInfoCardsCommand(BaseViewThreadContext&) {
    return MakePending(L"1000Areas:0300", L"Vesk.PrintInfoCardsCommand", [] {});
}

ComPtr<VeskCore::ICommandAction>
MakeColumnLayoutCommand(BaseViewThreadContext&, std::shared_ptr<Private::IPrintElementLayoutManagerInt>, int, int) {
    return nullptr;
}
ComPtr<IUnknown> MakePrintDirectoryCommand(BaseViewThreadContext&) {
    return MakePending(L"1000Areas:0400", L"Vesk.PrintDirectoryCommand", [] {});
}
ComPtr<IUnknown> MakePrintPageNumbersCommand(BaseViewThreadContext&) {
    return MakePending(L"1000Areas:0500", L"Vesk.PrintPageNumbersCommand", [] {});
}
ComPtr<IUnknown> MakeDirectoryCommandWrapper(BaseViewThreadContext&, ComPtr<IUnknown> command) {
    return command;
}
