#include "api/host/plugins/PluginModules.h"

#include "core/Exceptions.h"
#include "platform/programs/Libraries.h"

#include <map>

/// Never destroyed: the libraries of a program that ends without FreeModules stay to the last.
static std::map<std::wstring, HMODULE>& modules = *new std::map<std::wstring, HMODULE>;

HMODULE LoadModule(const std::wstring& path) {
    if (const auto found = modules.find(path); found != modules.end())
        return found->second;

    const HMODULE module = LoadLibraryW(path.c_str());
    if (!module)
        throw tstd::umsgexception(L"can't load " + path + L": " + Platform::LastLoadFailure());
    return modules[path] = module;
}

void FreeModules() {
    for (const auto& [path, module] : std::exchange(modules, {}))
        FreeLibrary(module);
}
