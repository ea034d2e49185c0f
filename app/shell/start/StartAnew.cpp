#include "app/shell/start/StartAnew.h"

#include "core/system/Module.h"
#include "platform/programs/Programs.h"
#include "platform/windows/Session.h"
#include "update/installer/Msiexec.h"

#include <cstdlib>
#include <thread>

static constexpr std::chrono::seconds kTimeToEnd{5};

void StartAnew(const std::wstring& city) {
    // From now on this program takes no arguments from a second start.
    EndSession();
    std::wstring commandLine = QuotedPath(ModuleFilePath()) + L' ' + QuotedPath(city);
    const STARTUPINFOW startup{sizeof startup};
    PROCESS_INFORMATION process{};
    if (CreateProcessW(nullptr, commandLine.data(), nullptr, nullptr, TRUE, 0, nullptr, nullptr, &startup, &process))
        CloseHandle(process.hProcess);

    std::thread([] {
        std::this_thread::sleep_for(kTimeToEnd);
        std::_Exit(EXIT_SUCCESS);
    }).detach();
}
