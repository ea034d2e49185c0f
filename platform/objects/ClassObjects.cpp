#include "platform/objects/ClassObjects.h"

#include "platform/objects/ClassLibraries.h"
#include "platform/objects/Guids.h"
#include "platform/objects/bus/Bus.h"
#include "platform/objects/remote/CallQueue.h"
#include "platform/objects/remote/ThreadProxy.h"
#include "platform/settings/Registry.h"
#include "platform/text/CodePages.h"

using namespace Platform;

namespace {

struct ClassObject {
    DWORD cookie;
    ComPtr<IClassFactory> factory;
    std::shared_ptr<CallQueue> home;
};

struct Classes {
    std::mutex mutex;
    std::map<CLSID, ClassObject> offered;
    DWORD lastCookie = 0;
};

Classes& AllClasses() {
    static auto& classes = *new Classes; // threads may still run at exit
    return classes;
}

std::optional<ClassObject> FindClass(const CLSID& clsid) {
    const std::lock_guard lock(AllClasses().mutex);
    const auto found = AllClasses().offered.find(clsid);
    return found == AllClasses().offered.end() ? std::nullopt : std::optional(found->second);
}

ComPtr<IUnknown> CreateInProcess(const ClassObject& offered) {
    const bool atHome = offered.home->IsCurrent();
    ComPtr<IUnknown> object;
    HRESULT result = RPC_E_DISCONNECTED;
    offered.home->Run([&] {
        result = offered.factory->CreateInstance(nullptr, IUnknown::kIid, reinterpret_cast<void**>(object.Receive()));
        if (object && !atHome)
            object = ForAnyThread(*object.Get());
    });
    ThrowIfFailed(result);
    return object;
}

/// A value of a key among the classes, by default the default one; empty when there is none.
std::wstring RegisteredText(const std::wstring& path, const wchar_t* name = nullptr) {
    HKEY key = nullptr;
    if (RegOpenKeyExW(HKEY_CLASSES_ROOT, path.c_str(), 0, KEY_READ, &key) != ERROR_SUCCESS)
        return {};

    char text[8192];
    DWORD size = sizeof text;
    const LSTATUS status = RegQueryValueExW(key, name, nullptr, nullptr, reinterpret_cast<BYTE*>(text), &size);
    RegCloseKey(key);
    return status == ERROR_SUCCESS ? FromUtf16Bytes({text, size}).c_str() : L"";
}

std::wstring ClassEntry(const CLSID& clsid, const wchar_t* name) {
    return RegisteredText(L"CLSID\\" + GuidText(clsid) + L'\\' + name);
}

BusKind BusOfClass(const CLSID& clsid) {
    const std::wstring appId = RegisteredText(L"CLSID\\" + GuidText(clsid), L"AppID");
    const bool isService = !appId.empty() && !RegisteredText(L"AppID\\" + appId, L"LocalService").empty();
    return isService ? BusKind::System : BusKind::Session;
}

} // namespace

HRESULT CoRegisterClassObject(const CLSID& clsid, IClassFactory* factory, DWORD* cookie) try {
    if (!factory || !cookie)
        return E_INVALIDARG;

    ClassObject offer{0, factory, CallQueue::Current()};
    const std::lock_guard lock(AllClasses().mutex);
    if (AllClasses().offered.contains(clsid))
        return CO_E_OBJISREG;
    *cookie = offer.cookie = ++AllClasses().lastCookie;
    AllClasses().offered.emplace(clsid, std::move(offer));
    return S_OK;
} catch (...) {
    return CaughtResult();
}

HRESULT CoRevokeClassObject(DWORD cookie) {
    const std::lock_guard lock(AllClasses().mutex);
    const auto isIt = [&](const auto& entry) { return entry.second.cookie == cookie; };
    return std::erase_if(AllClasses().offered, isIt) != 0 ? S_OK : E_INVALIDARG;
}

HRESULT CoCreateInstance(const CLSID& clsid, IUnknown* outer, DWORD context, const IID& iid, void** result) try {
    if (!result)
        return E_POINTER;
    *result = nullptr;
    if (outer)
        return CLASS_E_NOAGGREGATION;

    if (const std::optional<ClassObject> offered = FindClass(clsid))
        return CreateInProcess(*offered)->QueryInterface(iid, result);

    const std::wstring library = context & CLSCTX_INPROC_SERVER ? ClassEntry(clsid, L"InprocServer32") : L"";
    if (!library.empty())
        return FactoryInLibrary(library, clsid)->CreateInstance(nullptr, iid, result);

    const std::string name = ToUtf8(ClassEntry(clsid, L"VersionIndependentProgID"));
    if (!(context & CLSCTX_LOCAL_SERVER) || name.empty())
        return REGDB_E_CLASSNOTREG;
    return Bus::OfThisThread(BusOfClass(clsid))->CreateInstance(name)->QueryInterface(iid, result);
} catch (...) {
    return CaughtResult();
}

HRESULT CLSIDFromString(const wchar_t* text, CLSID* clsid) {
    if (!text || !clsid)
        return E_INVALIDARG;
    const std::optional<GUID> id = ParseGuid(text);
    *clsid = id.value_or(GUID{});
    return id ? S_OK : CO_E_CLASSSTRING;
}

HRESULT CLSIDFromProgID(const wchar_t* progId, CLSID* clsid) {
    if (!progId)
        return E_INVALIDARG;
    return CLSIDFromString(RegisteredText(std::wstring(progId) + L"\\CLSID").c_str(), clsid);
}
