#include "tray/MainProgram.h"

#include "app/tray/Launch.h"
#include "core/file/UniqueHandle.h"
#include "platform/sync/Sync.h"

bool IsMainProgramRunning() {
    return static_cast<bool>(Tesvil::unique_handle(OpenMutexW(SYNCHRONIZE, FALSE, L"Local\\Vesk")));
}

void StartMainProgram() {
    LaunchMainProgram();
}

void StartMainProgramShowUpdates() {
    LaunchMainProgram(L"-show_updates");
}

void StartMainProgramRetryUpdates() {
    LaunchMainProgram(L"-retry_updates");
}

void StartMainProgramInstallUpdates() {
    LaunchMainProgram(L"-install_updates");
}
