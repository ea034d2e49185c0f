#include "core/system/Module.h"

#include "core/Exceptions.h"
#include "platform/files/Paths.h"
#include "platform/programs/Libraries.h"

std::wstring ModuleFilePath(HMODULE module) {
    wchar_t path[MAX_PATH];
    const DWORD length = GetModuleFileNameW(module, path, MAX_PATH);
    return {path, length < MAX_PATH ? length : 0};
}

std::wstring ProgramFolder() {
    const std::wstring path = ModuleFilePath();
    return path.empty() ? L"." : path.substr(0, path.rfind(L'/'));
}

std::wstring ExeFileName() {
    const std::wstring path = ModuleFilePath();
    if (path.empty())
        throw Tesvil::exception("Error in ExeFileName - can't find module name");
    const std::wstring name = path.substr(path.rfind(L'/') + 1);
    return name.substr(0, name.rfind(L'.'));
}
