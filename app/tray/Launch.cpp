#include "app/tray/Launch.h"

#include "core/file/UniqueHandle.h"
#include "core/log/Log.h"
#include "core/registry/RegistryRead.h"
#include "platform/files/WholeSystem.h"
#include "platform/programs/Programs.h"
#include "platform/sync/Sync.h"

namespace {

using Error = VeskLog::Log<VeskLog::lvl::ERROR>;

constexpr const wchar_t* kChannel = L"RunFromVeskDir";

/// With its final separator; empty when the program is not installed.
std::wstring InstallationFolder() try {
    const VeskCommon::RegistryRead settings(HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk\\");
    return Platform::PathOfSystemFile(settings.GetString(L"VeskRoot", {}));
} catch (const std::exception&) {
    return {};
}

bool LaunchFromFolder(const std::wstring& program, const std::wstring& arguments, bool sharesOutput) try {
    std::wstring commandLine = L'"' + InstallationFolder() + program + L'"';
    if (!arguments.empty())
        commandLine += L' ' + arguments;

    const STARTUPINFOW startup{sizeof startup};
    PROCESS_INFORMATION process{};
    if (CreateProcessW(nullptr, commandLine.data(), nullptr, nullptr, sharesOutput, 0, nullptr, nullptr, &startup,
                       &process)) {
        CloseHandle(process.hProcess);
        return true;
    }
    Error(kChannel) << "CreateProcess() error";
    return false;
} catch (const std::exception&) {
    Error(kChannel) << "Unexpected exception";
    return false;
}

} // namespace

bool LaunchMainProgram(const std::wstring& arguments) {
    return LaunchFromFolder(L"vesk.exe", arguments, /*sharesOutput*/ true);
}

void LaunchTrayNotifier() {
    const Tesvil::unique_handle running(OpenMutexW(SYNCHRONIZE, FALSE, L"Local\\VeskNotifier"));
    if (!running && !InstallationFolder().empty())
        LaunchFromFolder(L"VelmTrayNotifier.exe", {}, /*sharesOutput*/ false);
}
