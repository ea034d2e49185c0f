#include "service/CVeskInstallServiceModule.h"

#include "platform/objects/Apartment.h"
#include "platform/objects/BusServer.h"
#include "platform/objects/Object.h"
#include "platform/objects/TypeLibrary.h"
#include "platform/windows/Messages.h"
#include "service/CVeskServiceInstaller.h"
#include "service/Callers.h"
#include "service/CommandLine.h"
#include "service/ControlSignals.h"
#include "service/Events.h"
#include "service/Registration.h"

#include <iostream>

using namespace Platform;

namespace {

constexpr UINT kShutdownDelay = 5000;

/// The system keeps only the low byte.
int ExitCode(HRESULT result) {
    if (FAILED(result))
        std::cerr << "VelmUpdateService: error 0x" << std::hex << static_cast<DWORD>(result) << std::endl;
    const int code = result & 0xFF;
    return FAILED(result) && code == 0 ? 1 : code;
}

} // namespace

class CVeskInstallServiceModule::Factory final : public Object<IClassFactory> {
public:
    HRESULT CreateInstance(IUnknown* outer, const IID& iid, void** result) override {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        if (outer)
            return CLASS_E_NOAGGREGATION;
        // This call may have been on its way when the name was given up, without which nobody can use the object.
        if (Instance().m_isReplaced || !Instance().m_server->TakeName())
            return CO_E_SERVER_STOPPING;
        return MakeObject<CVeskServiceInstaller>()->QueryInterface(iid, result);
    }
};

CVeskInstallServiceModule& CVeskInstallServiceModule::Instance() {
    static auto& module = *new CVeskInstallServiceModule; // what clients hold must not end amid the static objects
    return module;
}

int CVeskInstallServiceModule::Main(const std::vector<std::string>& arguments) {
    switch (FindServiceSwitch(arguments)) {
    case ServiceSwitch::RegServer: return ExitCode(RegisterServer(RegistrationScope::Machine, false));
    case ServiceSwitch::RegServerPerUser: return ExitCode(RegisterServer(RegistrationScope::User, false));
    case ServiceSwitch::UnregServer: return ExitCode(UnregisterServer(RegistrationScope::Machine));
    case ServiceSwitch::UnregServerPerUser: return ExitCode(UnregisterServer(RegistrationScope::User));
    case ServiceSwitch::Service: return ExitCode(RegisterServer(RegistrationScope::Machine, true));
    case ServiceSwitch::None: break;
    }
    return ExitCode(Start());
}

HRESULT CVeskInstallServiceModule::Start() try {
    m_isService = IsRegisteredAsService();
    ThrowIfFailed(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED));
    const HRESULT result = Run();
    CoUninitialize();
    if (m_isService)
        LogEvent("Service stopped", m_isService);
    return result;
} catch (...) {
    return CaughtResult();
}

HRESULT CVeskInstallServiceModule::Run() try {
    AddTypeLibrary(VeskInstallServiceLib::GetTypeLibrary());
    const ControlSignals signals([this] { LogEvent("Bad service request", m_isService); });

    BusServer::Service offer{.factory = MakeObject<Factory>(), .onLastClientGone = [this] { OnLastClientGone(); }};
    if (m_isService)
        offer.admits = MayCallService;
    m_server = std::make_unique<BusServer>(kBusName, offer, m_isService ? BusKind::System : BusKind::Session);
    if (m_isService)
        LogEvent("Service started", m_isService);

    // Whoever has called for it may have died since.
    WithdrawWithoutClients();
    // A call may have brought a new client after the last one had gone.
    do
        RunMessageLoop();
    while (!signals.StopRequested() && !m_isReplaced && m_server->HasClients());
    m_server.reset();
    return S_OK;
} catch (const std::system_error&) {
    LogEvent("Handler not installed", m_isService);
    return E_FAIL;
} catch (...) {
    return CaughtResult();
}

void CVeskInstallServiceModule::EndIfReplaced() {
    if (m_isReplaced || !m_server || !m_files.AreReplaced())
        return;
    m_isReplaced = true;
    m_server->ReleaseName();
    PostThreadMessageW(GetCurrentThreadId(), WM_QUIT, 0, 0);
}

void CVeskInstallServiceModule::OnLastClientGone() {
    if (m_isService)
        Withdraw();
    else
        WithdrawWithoutClients();
}

void CVeskInstallServiceModule::WithdrawWithoutClients() {
    KillTimer(nullptr, m_delay);
    m_delay = SetTimer(nullptr, 0, kShutdownDelay, [](HWND, UINT, UINT_PTR timer, DWORD) {
        KillTimer(nullptr, timer);
        if (!Instance().m_server->HasClients())
            Instance().Withdraw();
    });
}

/// First come the calls that were on their way, then the end.
void CVeskInstallServiceModule::Withdraw() {
    m_server->ReleaseName();
    PostQuitMessage(0);
}
