#include "platform/objects/ClassLibraries.h"

#include "platform/objects/TypeLibrary.h"
#include "platform/programs/Libraries.h"
#include "platform/system/Errors.h"

#include <map>
#include <mutex>

namespace {

struct Libraries {
    /// A library's own code may create objects while it is held.
    std::recursive_mutex mutex;
    std::map<std::wstring, HMODULE> loaded;
};

Libraries& AllLibraries() {
    static auto& libraries = *new Libraries; // threads may still run at exit
    return libraries;
}

HMODULE LoadOnce(const std::wstring& path) {
    std::map<std::wstring, HMODULE>& loaded = AllLibraries().loaded;
    if (const auto found = loaded.find(path); found != loaded.end())
        return found->second;

    const HMODULE module = LoadLibraryW(path.c_str());
    if (!module)
        throw _com_error(HRESULT_FROM_WIN32(GetLastError()));
    return loaded[path] = module;
}

bool IsUnused(HMODULE module) try {
    const auto canUnload = reinterpret_cast<decltype(&DllCanUnloadNow)>(GetProcAddress(module, "DllCanUnloadNow"));
    return canUnload && canUnload() == S_OK && !Platform::HasTypeLibrary(module);
} catch (...) {
    return false;
}

} // namespace

ComPtr<IClassFactory> Platform::FactoryInLibrary(const std::wstring& path, const CLSID& clsid) {
    const std::lock_guard lock(AllLibraries().mutex);
    const auto get =
        reinterpret_cast<decltype(&DllGetClassObject)>(GetProcAddress(LoadOnce(path), "DllGetClassObject"));

    ComPtr<IClassFactory> factory;
    if (get)
        ThrowIfFailed(get(clsid, IClassFactory::kIid, reinterpret_cast<void**>(factory.Receive())));
    if (!factory)
        throw _com_error(CLASS_E_CLASSNOTAVAILABLE);
    return factory;
}

void CoFreeUnusedLibraries() {
    const std::lock_guard lock(AllLibraries().mutex);
    std::erase_if(AllLibraries().loaded,
                  [](const auto& library) { return IsUnused(library.second) && FreeLibrary(library.second); });
}
