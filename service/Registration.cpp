#include "service/Registration.h"

#include "core/registry/RegistryWrite.h"
#include "core/system/Module.h"
#include "core/text/Conversion.h"
#include "core/text/Replace.h"
#include "core/text/StringResource.h"
#include "platform/files/WholeSystem.h"
#include "platform/objects/BusServer.h"
#include "platform/objects/Dispatch.h"
#include "platform/objects/Registrar.h"
#include "platform/objects/SystemService.h"
#include "platform/programs/Resources.h"
#include "platform/system/Security.h"
#include "platform/windows/MessageBox.h"
#include "service/Events.h"
#include "strings/ServiceText.h"

namespace {

constexpr WORD kAppIdScript = 101;
constexpr WORD kClassScript = 201;
constexpr WORD kTypeLibraryScript = 202;

constexpr const wchar_t* kAppId = L"{CB19D5E8-3C62-4486-8876-293D2D38C5DA}";
constexpr const wchar_t* kServiceValue = L"LocalService";

std::wstring AppIdKey() {
    return std::wstring(L"AppID\\") + kAppId;
}

HRESULT ShowFailure(const wchar_t* text) {
    MessageBoxW(nullptr, text, ServiceName().c_str(), MB_OK);
    return E_FAIL;
}

/// The first text is for a user who may not do it at all.
HRESULT ShowFailure(const wchar_t* withoutRights, const wchar_t* text) {
    return ShowFailure(IsUserAnAdmin() ? text : withoutRights);
}

/// As the files say it that the scope has.
std::string ProgramPath(RegistrationScope scope) {
    const std::string path = WideToAnsi(ModuleFilePath());
    if (path.empty())
        throw _com_error(E_FAIL);
    return scope == RegistrationScope::User ? path : Platform::PathInSystem(path).native();
}

Platform::SystemService Service() {
    return {kBusName, WideToAnsi(LoadStringResource(ServiceText::kDescription)),
            ProgramPath(RegistrationScope::Machine)};
}

/// By which the session's bus starts the ordinary server.
Platform::BusServiceFile SessionFile(RegistrationScope scope) {
    const bool forUser = scope == RegistrationScope::User;
    return {kBusName,
            {ProgramPath(scope)},
            forUser ? Platform::UserSharedFilesFolder() : Platform::SystemRoot() / "usr/local/share"};
}

HRESULT RunScript(RegistrationScope scope, WORD id, bool isRegistering) {
    const bool forUser = scope == RegistrationScope::User;
    std::wstring path = AnsiToWide(ProgramPath(scope));
    ReplaceAll(path, L"'", L"''");
    ATL::CRegObject registrar;
    registrar.AddReplacement(L"APPID", kAppId);
    registrar.AddReplacement(L"MODULE", L'"' + path + L'"');
    registrar.AddReplacement(L"MODULE_RAW", path);
    registrar.AddReplacement(L"MODULE_DIR", path.substr(0, path.rfind(L'/')));
    registrar.AddReplacement(L"ROOT", forUser ? L"HKCU" : L"HKLM");

    const auto bytes = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(id), L"REGISTRY");
    const std::wstring script = AnsiToWide(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
    return isRegistering ? registrar.StringRegister(script) : registrar.StringUnregister(script);
}

HRESULT RemoveService() {
    const Platform::SystemService service = Service();
    if (!service.IsInstalled() || !service.MayBeRemoved())
        return S_OK; // an ordinary user's own server doesn't meet the machine's
    if (!service.Stop())
        ShowFailure(L"Could not stop service");
    return service.Remove() ? S_OK : ShowFailure(L"Could not delete service");
}

HRESULT RegisterAppId(RegistrationScope scope, bool asService) {
    ThrowIfFailed(RemoveService());
    ThrowIfFailed(RunScript(scope, kAppIdScript, true));
    VeskCommon::RegistryWrite key(scope == RegistrationScope::User ? HKEY_CURRENT_USER : HKEY_LOCAL_MACHINE,
                                  L"Software\\Classes\\" + AppIdKey());
    key.DeleteValue(kServiceValue);
    if (!asService)
        return S_OK;
    if (key.SetString(kServiceValue, ServiceName()) != ERROR_SUCCESS)
        return E_FAIL;
    return Service().Install() ? S_OK : ShowFailure(L"Could not open Service Manager", L"Could not start service");
}

HRESULT UnregisterAppId(RegistrationScope scope) {
    ThrowIfFailed(RemoveService());
    return RunScript(scope, kAppIdScript, false);
}

} // namespace

HRESULT RegisterServer(RegistrationScope scope, bool asService) try {
    ThrowIfFailed(RegisterAppId(scope, asService));
    ThrowIfFailed(RunScript(scope, kClassScript, true));
    ThrowIfFailed(RunScript(scope, kTypeLibraryScript, true));
    return asService ? SessionFile(scope).Remove() : SessionFile(scope).Write();
} catch (...) {
    return Platform::CaughtResult();
}

HRESULT UnregisterServer(RegistrationScope scope) try {
    ThrowIfFailed(RunScript(scope, kClassScript, false));
    ThrowIfFailed(RunScript(scope, kTypeLibraryScript, false));
    ThrowIfFailed(UnregisterAppId(scope));
    return SessionFile(scope).Remove();
} catch (...) {
    return Platform::CaughtResult();
}

bool IsRegisteredAsService() try {
    return !VeskCommon::RegistryRead(HKEY_CLASSES_ROOT, AppIdKey()).GetString(kServiceValue, L"").empty();
} catch (const std::runtime_error&) {
    throw _com_error(HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND));
}
