#include "app/shell/VeskApp.h"
#include "core/Exceptions.h"
#include "platform/programs/Libraries.h"
#include "platform/programs/Process.h"

// The libraries of the plug-ins.

HMODULE VeskApp::LoadModule(const std::wstring& path) {
    if (const auto found = m_modules.find(path); found != m_modules.end())
        return found->second;

    const HMODULE module = LoadLibraryW(path.c_str());
    if (!module)
        throw tstd::umsgexception(L"can't load " + path + L": " + Platform::LastLoadFailure());
    return m_modules[path] = module;
}

void VeskApp::FreeModules() {
    // A view that has closed may still hold objects of its plug-ins.
    DropReleased();
    for (const auto& [path, module] : std::exchange(m_modules, {}))
        FreeLibrary(module);
}
