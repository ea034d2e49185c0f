#include "api/host/root/VeskRoot.h"

#include "api/host/BaseCollection.h"
#include "api/host/MarkerWindow.h"
#include "api/host/root/RootCommandLine.h"
#include "api/host/root/VeskRootImpl.h"
#include "api/util/ApiCall.h"
#include "app/view/OpenFrames.h"
#include "core/log/Log.h"
#include "data/format/opening_dates.h"
#include "platform/programs/Process.h"

#include <sstream>

using namespace VeskCore;
using VeskLog::Log;
using VeskLog::lvl;

VeskRoot::VeskRoot(ClientIdentityPtr identity)
    : m_identity(identity ? std::move(identity) : std::make_shared<COMClientUnknown>()), m_impl(Impl::Share()) {
    Log<lvl::INFO>(kComRegChannel) << "Root object created: " << GetAddressText();
}

VeskRoot::~VeskRoot() {
    Log<lvl::INFO>(kComRegChannel) << "Root object deleted: " << GetAddressText() << ", " << GetClientName();
}

HRESULT VeskRoot::get_IssueDate(DATE* date) {
    return ApiResult(date, [] { return VeskData::kProgramIssueDate; });
}

HRESULT VeskRoot::get_MinBaseDate(DATE* date) {
    return ApiResult(date, [] { return VeskData::kMinBaseDate; });
}

HRESULT VeskRoot::get_BaseCollection(IBaseCollection** collection) {
    return ApiResult(collection, [&] { return ComPtr(&m_impl->GetCollection()); });
}

HRESULT VeskRoot::GetBaseView(IBaseReference* base, VARIANT_BOOL run, VARIANT_BOOL allowChangeFromUI,
                              IBaseViewThread** view) {
    return ApiCall([&] { return m_impl->GetBaseView(base, run, allowChangeFromUI, m_identity, view); });
}

HRESULT VeskRoot::get_ProcessId(LONG* id) {
    return ApiResult(id, [] { return static_cast<LONG>(GetCurrentProcessId()); });
}

HRESULT VeskRoot::get_MarkerWindow(HWND* window) {
    return ApiResult(window, [] { return FalseIfNull(GetMarkerWindow()); });
}

HRESULT VeskRoot::ExecuteCommandLine(ICommandLine* commandLine, VARIANT* result) {
    return ApiCall(result, [&] {
        RequireArgument(commandLine);
        if (!OpenFrames::Instance().IsClosing())
            return RunRootCommandLine(*m_impl, m_identity, *commandLine, *result);
        Log<lvl::ERROR>(kComRegChannel) << "App \"closing\" stage, cancel ExecuteCommandLine() with E_FAIL.";
        return E_FAIL;
    });
}

void VeskRoot::ViewClosing(IBaseReference* base) {
    m_impl->RetireBaseView(base);
}

void VeskRoot::ForgetView(IBaseReference* base) {
    // The view may hold the last reference to this root.
    std::shared_ptr(m_impl)->ForgetBaseView(base);
}

std::string VeskRoot::GetAddressText() const {
    return (std::ostringstream() << this).str();
}
