#include "app/shell/start/InstallationWait.h"

#include "app/shell/start/RunningInstance.h"
#include "core/dialogs/DialogItems.h"
#include "core/dialogs/ModalDialog.h"
#include "core/file/UniqueHandle.h"
#include "core/system/Module.h"
#include "core/text/StringResource.h"
#include "platform/files/Paths.h"
#include "platform/sync/Sync.h"
#include "platform/windows/Messages.h"
#include "strings/EngineText.h"
#include "strings/StartText.h"
#include "update/settings/UpdateSettings.h"

#include <filesystem>

namespace {

constexpr UINT kInterval = 500;

/// Most installations are over before anybody could read of them.
constexpr int kSilentIntervals = 3;

class WaitDialog final : public ModalDialog {
private:
    DialogTemplate GetTemplate() const override {
        using namespace DialogItems;
        return {.caption = LoadStringResource(EngineText::kProgramName),
                .width = 220,
                .height = 54,
                .items = {Label(kNoId, LoadStringResource(StartText::kInstalling), {10, 10, 200, 18}),
                          Button(IDCANCEL, L"Отмена", {160, 34, 50, 14})}};
    }

    bool OnInitDialog() override {
        SetTimer(Handle(), 1, kInterval, nullptr);
        return true;
    }

    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TIMER)
            return ModalDialog::OnMessage(message, wParam, lParam);
        if (!RunningInstance::IsUpdateRunning())
            EndDialog(IDOK);
        return TRUE;
    }
};

/// Of several starts that wait, one tells the user, and all do what the user answers.
bool TellUser() {
    const Tesvil::unique_handle telling(CreateMutexW(nullptr, FALSE, L"Local\\VeskWaiting"));
    const Tesvil::unique_handle givenUp(CreateEventW(nullptr, TRUE, FALSE, L"Local\\VeskWaitGivenUp"));
    WaitForSingleObject(telling.get(), INFINITE);
    const bool goesOn = WaitForSingleObject(givenUp.get(), 0) != WAIT_OBJECT_0 &&
                        (!RunningInstance::IsUpdateRunning() || WaitDialog().DoModal() == IDOK);
    if (!goesOn)
        SetEvent(givenUp.get());
    ReleaseMutex(telling.get());
    return goesOn;
}

} // namespace

bool WaitForInstallation(bool tellsUser) {
    for (int i = 0; RunningInstance::IsUpdateRunning(); ++i) {
        if (tellsUser && i == kSilentIntervals)
            return TellUser();
        Sleep(kInterval);
    }
    return true;
}

bool IsInstalledProgram() {
    const auto native = [](const std::wstring& folder) { return std::filesystem::path(Platform::NativePath(folder)); };
    std::error_code missing;
    return equivalent(native(UpdateUtil::RegistryHelper::GetProgramFolder()), native(ProgramFolder()), missing);
}
