#include "api/host/server/VeskModule.h"

#include "api/host/RootObject.h"
#include "api/host/server/Registration.h"
#include "api/idl/HiddenInterfaces.h"
#include "api/idl/Library.h"
#include "api/idl/Root.h"
#include "core/log/Log.h"
#include "core/system/SystemHelpers.h"
#include "platform/files/Paths.h"
#include "platform/files/WholeSystem.h"
#include "platform/objects/Object.h"
#include "platform/objects/TypeLibrary.h"
#include "platform/text/CodePages.h"
#include "update/settings/UpdateSettings.h"

namespace fs = std::filesystem;

namespace {

constexpr std::chrono::seconds kPatienceWithClients{3};

class RootClassFactory : public Object<IClassFactory> {
public:
    HRESULT CreateInstance(IUnknown* outer, const IID& iid, void** result) override {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        if (outer)
            return CLASS_E_NOAGGREGATION;

        ComPtr<VeskCore::IVesk> root;
        const HRESULT made = CreateRootObjectInstance(root.Receive());
        return FAILED(made) ? made : root->QueryInterface(iid, result);
    }
};

/// The reason stands in the line before, if there is one to tell.
void LogRefusal(const std::string& call, HRESULT result) {
    VeskLog::Log<VeskLog::lvl::TRACE>(L"VeskCore") << "a client's " << call << " failed: " << _com_error(result).what();
}

Platform::BusServiceFile ServiceFile() {
    return {VeskModule::kBusName, {Platform::ToUtf8(ServerPath()), "-Embedding"}};
}

/// Whether the installer's file for all users starts this program. It has the path from the machine's settings, on
/// which links may lie.
bool HasMachinesServiceFile() {
    const fs::path program = Platform::ToUtf8(ServerPath());
    const fs::path folder = Platform::NativePath(UpdateUtil::RegistryHelper::GetProgramFolder());
    const fs::path installed = folder / program.filename();
    const Platform::BusServiceFile file(VeskModule::kBusName, {Platform::PathInSystem(installed), "-Embedding"},
                                        Platform::SystemRoot() / "usr/local/share");
    std::error_code missing;
    return fs::equivalent(program, installed, missing) && file.IsCurrent();
}

/// The user's own file would hide the one for all.
HRESULT WriteServiceFile() {
    if (HasMachinesServiceFile())
        return ServiceFile().Remove();
    return ServiceFile().IsCurrent() ? S_OK : ServiceFile().Write();
}

HRESULT Logged(HRESULT result, const std::string& failure) {
    if (FAILED(result))
        VeskLog::Log<VeskLog::lvl::ERROR>(L"ComReg") << failure;
    return result;
}

HRESULT RegisterWherePermitted(const std::string& what, const std::function<HRESULT(RegistrationMode)>& write) {
    const std::string failure = "Failed to register " + what;
    if (UserHasAdminRights() && SUCCEEDED(Logged(write(RegistrationMode::PerMachine), failure + " in system root")))
        return S_OK;
    return Logged(write(RegistrationMode::PerUser), failure + " in user root");
}

HRESULT UnregisterKeys(RegistrationMode mode) {
    RunRegistrarScript(mode, kAppIdScript, false);
    return UnregisterClassesAndTypeLib(mode, true);
}

} // namespace

VeskModule::VeskModule() {
    Platform::AddTypeLibrary(VeskCore::GetTypeLibrary());
    AddHiddenInterfaces();
}

VeskModule::~VeskModule() = default;

VeskModule& VeskModule::Instance() {
    static auto& module = *new VeskModule; // what clients hold must not end amid the static objects
    return module;
}

LONG VeskModule::GetLockCount() const {
    return static_cast<LONG>(Platform::ModuleLock::Count());
}

HRESULT VeskModule::GetGITPtr(IGlobalInterfaceTable** table) {
    return Platform::GlobalInterfaceTable().QueryInterface(IGlobalInterfaceTable::kIid,
                                                           reinterpret_cast<void**>(table));
}

HRESULT VeskModule::RegisterCOMServer() try {
    const auto writeAppId = [](RegistrationMode mode) { return RunRegistrarScript(mode, kAppIdScript, true); };
    if (!IsRegistrarScriptRegistered(kAppIdScript))
        ThrowIfFailed(RegisterWherePermitted("AppID", writeAppId));

    const auto writeClasses = [](RegistrationMode mode) { return RegisterClassesAndTypeLib(mode, true); };
    if (!IsClassesAndTypeLibRegistered(true))
        ThrowIfFailed(RegisterWherePermitted("type library", writeClasses));

    return Logged(WriteServiceFile(), "Failed to write the service file");
} catch (...) {
    return Platform::CaughtResult();
}

HRESULT VeskModule::UnregisterCOMServer() try {
    const HRESULT file = ServiceFile().Remove();
    const HRESULT forUser = UnregisterKeys(RegistrationMode::PerUser);
    const HRESULT keys = UserHasAdminRights() ? UnregisterKeys(RegistrationMode::PerMachine) : forUser;
    return FAILED(file) ? file : keys;
} catch (...) {
    return Platform::CaughtResult();
}

HRESULT VeskModule::RegisterClassObjects(Handlers handlers, const Platform::BusServer::Names& names) try {
    const auto factory = MakeObject<RootClassFactory>();
    if (m_classCookie == 0)
        ThrowIfFailed(CoRegisterClassObject(VeskCore::CLSID_Vesk, factory.Get(), &m_classCookie));
    if (!m_server) {
        m_server = std::make_unique<Platform::BusServer>(
            names, Platform::BusServer::Service{.factory = factory,
                                                .onArguments = handlers.onArguments,
                                                .onLastClientGone = handlers.onLastClientGone,
                                                .onRefusal = LogRefusal,
                                                .patience = kPatienceWithClients,
                                                .isEnding = handlers.isEnding,
                                                .onClientBack = handlers.onClientBack});
    }
    return m_server->TakeName() ? S_OK : CO_E_OBJISREG;
} catch (const _com_error& error) {
    return error.Error() == RPC_E_DISCONNECTED ? S_FALSE : error.Error();
}

void VeskModule::SuspendClassObjects() {
    if (m_server)
        m_server->ReleaseName();
}

void VeskModule::RevokeClassObjects() {
    m_server.reset();
    if (m_classCookie != 0)
        CoRevokeClassObject(std::exchange(m_classCookie, 0));
}

bool VeskModule::HasClients() const {
    return m_server && m_server->HasClients();
}
