#include "api/host/root/RootCommandLine.h"

#include "api/host/BaseCollection.h"
#include "api/host/CommandLine.h"
#include "api/host/root/VeskRootImpl.h"
#include "api/idl/BaseView.h"
#include "api/util/ApiCall.h"
#include "app/shell/Switches.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/OpenFrames.h"
#include "app/view/busy/ScopedBusyIndicator.h"
#include "app/view/options/RecentUsedBases.h"
#include "core/Exceptions.h"
#include "core/text/StringResource.h"
#include "platform/windows/Windows.h"
#include "strings/StartText.h"

using namespace VeskCore;
using VeskUtil::ICommandLinePriv;

namespace {

[[noreturn]] void FailToStart() {
    throw tstd::umsgexception(LoadStringResource(StartText::kCityNotStarted));
}

bool IsEmpty(ICommandLine& line) {
    return Ask(&line, &ICommandLine::get_ArgumentCount) == 0;
}

/// Removes the first argument, and applies it, if it is that switch.
bool TakeSwitch(ICommandLinePriv& line, Switch wanted) {
    const auto found = ParseSwitch(line.Front().AsText());
    if (!found || found->name != wanted)
        return false;
    line.PopFront();
    ApplySwitch(*found);
    return true;
}

/// Empty when the line names none.
std::wstring TakeCity(ICommandLinePriv& line) {
    const std::wstring text = line.Front().AsText();
    line.PopFront();
    return text == kClearCommand ? L"" : CompleteCityPath(text);
}

ComPtr<IBaseReference> FindLastUsedBaseRef(IBaseCollection& collection) {
    ComPtr<IBaseReference> base;
    const bool found = RecentUsedBases::Instance().FindNewest([&](const std::wstring& path) {
        base = TryFindBase(collection, path);
        return IsBaseCompatible(base.Get());
    });
    return found ? base : nullptr;
}

HRESULT RunInBase(VeskRoot::Impl& root, const ClientIdentityPtr& identity, IBaseReference* base, ICommandLine& commands,
                  VARIANT& result) {
    if (root.IsBusy()) {
        OpenFrames::Instance().BringRootWindowToFront();
        return E_FAIL;
    }

    ComPtr<IBaseViewThread> view;
    if (FAILED(root.GetBaseView(base, true, true, identity, view.Receive())) || !view)
        FailToStart();
    Tell(view, &IBaseViewThread::Activate, SW_SHOW);
    return IsEmpty(commands) ? S_OK : view->ExecuteCommandLine(&commands, &result);
}

} // namespace

HRESULT RunRootCommandLine(VeskRoot::Impl& root, const ClientIdentityPtr& identity, ICommandLine& commandLine,
                           VARIANT& result) {
    const auto copy = CopyCommandLine(&commandLine);
    ICommandLinePriv& line = *copy.Get();

    if (TakeSwitch(line, Switch::Log) && IsEmpty(line))
        return S_FALSE;
    TakeSwitch(line, Switch::NoSkin);
    {
        const ScopedBusyIndicator busy(BaseViewThreadContext::GetBusyIndicator(), GetWindowCentre());
        ApplySkin();
    }
    TakeSwitch(line, Switch::ForceFeedback);

    IBaseCollection& collection = root.GetCollection();
    ComPtr<IBaseReference> base;
    if (const std::wstring city = TakeCity(line); !city.empty())
        base = TryFindBase(collection, city);
    else if (IsEmpty(line)) {
        if (OpenFrames::Instance().HasOpenCity())
            return S_OK;
        if (!(base = FindLastUsedBaseRef(collection)) && !(base = FindFirstCompatibleBase(collection))) {
            OpenFrames::Instance().SetUpdateRequested();
            return S_FALSE;
        }
    }

    if (!base)
        FailToStart();
    return RunInBase(root, identity, base.Get(), line, result);
}
