#include "api/host/server/Registration.h"

#include "api/host/server/CRegChkObject.h"
#include "api/host/server/TypeLibParse.h"
#include "core/system/Module.h"
#include "platform/objects/Guids.h"
#include "platform/programs/Resources.h"
#include "platform/settings/RegistryBatch.h"
#include "platform/text/CodePages.h"

#include <boost/algorithm/string/replace.hpp>

using ATLEx::CRegChkObject;
using TypeLibParse::CInterface;
using TypeLibParse::CLibrary;

namespace {

constexpr WORD kClassScript = 203;
constexpr WORD kTypeLibTemplate = 205;
constexpr WORD kInterfaceTemplate = 206;

constexpr const wchar_t* kAppId = L"{0C4A87EF-34D9-4287-A2CC-06D7217CAB3D}";
constexpr const wchar_t* kInterfaceProxyClass = L"{00020424-0000-0000-C000-000000000046}";
constexpr const wchar_t* kDispinterfaceProxyClass = L"{00020420-0000-0000-C000-000000000046}";

/// A script with the replacements to run it with.
struct Step {
    CRegChkObject registrar;
    std::wstring script;
};
using Steps = std::vector<Step>;

std::wstring LoadScript(WORD id, const wchar_t* type) {
    const auto bytes = Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(id), type);
    if (bytes.empty())
        throw _com_error(HRESULT_FROM_WIN32(ERROR_RESOURCE_NAME_NOT_FOUND));
    return Platform::FromUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void AddModuleReplacements(RegistrationMode mode, CRegChkObject& registrar) {
    const std::wstring path = boost::replace_all_copy(ServerPath(), L"'", L"''");
    const std::wstring folder = path.substr(0, path.rfind(L'/'));
    registrar.AddReplacement(L"APPID", kAppId);
    registrar.AddReplacement(L"Module", L'"' + path + L'"');
    registrar.AddReplacement(L"Module_Dir", L'"' + folder + L'"');
    registrar.AddReplacement(L"Module_Raw", path);
    registrar.AddReplacement(L"Module_Dir_Raw", folder);

    const bool perUser = mode == RegistrationMode::PerUser;
    registrar.AddReplacement(L"HK_CClsBeg", perUser ? L"HKCU\n{\nNoRemove Software\n{\nNoRemove Classes" : L"HKCR");
    registrar.AddReplacement(L"HK_CClsEnd", perUser ? L"}\n}" : L"");
}

void AddTypeLibVersionReplacements(CRegChkObject& registrar, const CLibrary& library) {
    registrar.AddReplacement(L"VAL_LIBID", Platform::GuidText(library.GetGuid()));
    registrar.AddReplacement(L"VAL_VERSION", std::to_wstring(library.GetMajorVersion()) + L'.' +
                                                 std::to_wstring(library.GetMinorVersion()));
}

void AddTypeLibReplacements(CRegChkObject& registrar, const CLibrary& library) {
    if (library.GetSysKind() != CLibrary::SysKind::Win32)
        throw _com_error(E_FAIL);
    AddTypeLibVersionReplacements(registrar, library);
    registrar.AddReplacement(L"VAL_NAME", library.GetName());
    registrar.AddReplacement(L"VAL_IDX", L"0");
    registrar.AddReplacement(L"VAL_SYSKIND", L"win32");
    registrar.AddReplacement(L"VAL_FLAGS", std::to_wstring(library.GetFlags()));
}

void AddInterfaceReplacements(CRegChkObject& registrar, const CLibrary& library, const CInterface& interface) {
    const bool isEvents = interface.GetKind() == CInterface::Kind::Dispinterface;
    AddTypeLibVersionReplacements(registrar, library);
    registrar.AddReplacement(L"VAL_IID", Platform::GuidText(interface.GetGuid()));
    registrar.AddReplacement(L"VAL_NAME", interface.GetName());
    for (const wchar_t* key : {L"VAL_PS", L"VAL_PS32"})
        registrar.AddReplacement(key, isEvents ? kDispinterfaceProxyClass : kInterfaceProxyClass);
}

Step ModuleStep(RegistrationMode mode, WORD id, const wchar_t* type) {
    Step step{.script = LoadScript(id, type)};
    AddModuleReplacements(mode, step.registrar);
    return step;
}

/// What is registered in one go, for either mode.
using Subject = std::function<Steps(RegistrationMode)>;

Subject Script(WORD id) {
    return [id](RegistrationMode mode) { return Steps{ModuleStep(mode, id, L"REGISTRY")}; };
}

Steps TypeLib(RegistrationMode mode) {
    const auto library = TypeLibParse::OpenTypeLib(ServerPath());
    Steps steps{ModuleStep(mode, kTypeLibTemplate, L"REGISTRY_TMPL")};
    AddTypeLibReplacements(steps.back().registrar, *library);

    const Step interfaceStep = ModuleStep(mode, kInterfaceTemplate, L"REGISTRY_TMPL");
    for (auto place = library->GetInterfaces()->Begin(); place; place = place->Next())
        AddInterfaceReplacements(steps.emplace_back(interfaceStep).registrar, *library, *place->Get());
    return steps;
}

/// All or nothing.
HRESULT Write(const Subject& subject, RegistrationMode mode) try {
    Platform::RegistryBatch batch;
    for (const Step& step : subject(mode))
        ThrowIfFailed(step.registrar.StringRegister(step.script));
    return HRESULT_FROM_WIN32(batch.Commit());
} catch (...) {
    return Platform::CaughtResult();
}

/// As much as can be; the last failure is the result.
HRESULT Erase(const Subject& subject, RegistrationMode mode) try {
    Platform::RegistryBatch batch;
    HRESULT result = S_OK;
    for (const Step& step : subject(mode))
        if (const HRESULT erased = step.registrar.StringUnregister(step.script); FAILED(erased))
            result = erased;
    ThrowIfFailed(HRESULT_FROM_WIN32(batch.Commit()));
    return result;
} catch (...) {
    return Platform::CaughtResult();
}

HRESULT Register(const Subject& subject, RegistrationMode mode) {
    const HRESULT result = Write(subject, mode);
    return FAILED(result) && mode == RegistrationMode::PerMachine ? Write(subject, RegistrationMode::PerUser) : result;
}

/// The user's keys go first, for they hide the machine's.
HRESULT Unregister(const Subject& subject, RegistrationMode mode) {
    const HRESULT forUser = Erase(subject, RegistrationMode::PerUser);
    return mode == RegistrationMode::PerMachine && SUCCEEDED(Erase(subject, mode)) ? S_OK : forUser;
}

bool IsRegistered(const Subject& subject) try {
    const Platform::RegistryBatch batch;
    return std::ranges::all_of(subject(RegistrationMode::PerMachine),
                               [](const Step& step) { return step.registrar.StringCheck(step.script); });
} catch (const std::exception&) {
    return false;
}

} // namespace

HRESULT RunRegistrarScript(RegistrationMode mode, WORD id, bool isRegistering) {
    return isRegistering ? Register(Script(id), mode) : Unregister(Script(id), mode);
}

HRESULT RegisterClassesAndTypeLib(RegistrationMode mode, bool withTypeLib) {
    const HRESULT classes = RunRegistrarScript(mode, kClassScript, true);
    return SUCCEEDED(classes) && withTypeLib ? Register(TypeLib, mode) : classes;
}

HRESULT UnregisterClassesAndTypeLib(RegistrationMode mode, bool withTypeLib) {
    const HRESULT classes = RunRegistrarScript(mode, kClassScript, false);
    const HRESULT library = withTypeLib ? Unregister(TypeLib, mode) : classes;
    return FAILED(classes) ? classes : library;
}

bool IsRegistrarScriptRegistered(WORD id) {
    return IsRegistered(Script(id));
}

bool IsClassesAndTypeLibRegistered(bool withTypeLib) {
    return IsRegistrarScriptRegistered(kClassScript) && (!withTypeLib || IsRegistered(TypeLib));
}

std::wstring ServerPath() {
    std::wstring path = ModuleFilePath();
    if (path.empty())
        throw _com_error(HRESULT_FROM_WIN32(ERROR_INSUFFICIENT_BUFFER));
    return path;
}
