#include "api/host/server/VeskModule.h"
#include "app/shell/VeskApp.h"
#include "app/shell/start/InstallationWait.h"
#include "app/shell/start/RunningInstance.h"
#include "app/shell/start/StartArguments.h"
#include "app/shell/start/StartMessages.h"
#include "app/tray/Launch.h"
#include "app/view/ProgramIcon.h"
#include "app/view/busy/BusyIndicator.h"
#include "core/log/Log.h"
#include "core/system/SystemHelpers.h"
#include "core/system/VersionInfo.h"
#include "platform/programs/SystemName.h"
#include "platform/windows/Session.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/WindowIcons.h"
#include "stat/files/collectors/StatCollectorFactoryBase.h"
#include "update/installer/Msiexec.h"

#include <cstdlib>

using VeskLog::Log;
using VeskLog::lvl;

namespace {

constexpr int kExitBadCommandLine = 2;
constexpr const wchar_t* kChannel = L"StartUp";
constexpr const wchar_t* kSystemChannel = L"SysInfo";

/// What whoever reads a user's log needs to know first.
void LogSystem() try {
    if (VeskLog::IsEnabled(lvl::INFO, kSystemChannel))
        Log<lvl::INFO>(kSystemChannel) << "Vesk " << VeskCommon::CVersionInfo().FileVersionText() << " on "
                                       << Platform::SystemName() << (UserHasAdminRights() ? ", administrator" : "");
} catch (const std::exception&) {
    // It only helps to read the log.
}

/// And so needs a display.
bool IsForUser(const StartArguments& arguments) {
    return !arguments.Has(Switch::Embedding) && !arguments.Has(Switch::InstallUpdates);
}

} // namespace

std::optional<int> VeskApp::InitInstance(const std::vector<std::wstring>& words) {
    const StartArguments arguments(words);
    if (!arguments.unknownSwitch.empty()) {
        ShowStartMessage(StartMessage::BadCommandLine, arguments.unknownSwitch);
        return kExitBadCommandLine;
    }
    arguments.ApplySwitches();
    LogSystem();

    if (arguments.Has(Switch::UnregServer))
        return SUCCEEDED(VeskModule::Instance().UnregisterCOMServer()) ? EXIT_SUCCESS : EXIT_FAILURE;
    if (arguments.Has(Switch::RegServer))
        return RegisterServer() ? EXIT_SUCCESS : EXIT_FAILURE;

    SetDefaultWindowIcon(LoadSharedIcon(nullptr, kProgramIcon));
    m_instance =
        std::make_shared<RunningInstance>(std::bind_front(&VeskApp::OnForwardedArguments, this), IsForUser(arguments));
    if (const std::optional<int> exitCode = AwaitInstallation(words, arguments))
        return exitCode;
    return arguments.Has(Switch::Embedding) ? StartAsServer() : StartForUser(words, arguments);
}

/// A process that was started meanwhile may have files of both versions.
std::optional<int> VeskApp::AwaitInstallation(const std::vector<std::wstring>& words, const StartArguments& arguments) {
    if (!RunningInstance::IsUpdateRunning())
        return std::nullopt;
    if (!WaitForInstallation(IsForUser(arguments) && HasUser()))
        return EXIT_SUCCESS;
    if (!IsInstalledProgram())
        return std::nullopt;

    std::wstring commandLine;
    for (const std::wstring& word : WithAbsoluteCityPath(words))
        commandLine += QuotedPath(word) + L' ';
    return LaunchMainProgram(commandLine) ? EXIT_SUCCESS : EXIT_FAILURE;
}

std::optional<int> VeskApp::StartAsServer() {
    RegisterServer();
    const HRESULT served = m_instance->Serve();
    if (served == CO_E_OBJISREG)
        return EXIT_SUCCESS;
    if (served != S_OK) {
        Log<lvl::ERROR>(kChannel) << "Can't offer the root object: there is no session bus";
        return EXIT_FAILURE;
    }

    // The marker window makes this the UI thread.
    m_instance->GetRoot();
    WatchForSessionEnd();
    ExtStat::AddOSVersionRecord(Platform::SystemName());
    return std::nullopt;
}

std::optional<int> VeskApp::StartForUser(const std::vector<std::wstring>& words, const StartArguments& arguments) {
    if (arguments.Has(Switch::Separate))
        SetSeparateMode();
    Log<lvl::INFO>(kChannel) << (IsSeparateMode() ? "Run in separate mode" : "Normal run mode");
    if (!IsSeparateMode() && !m_instance->Negotiate(WithAbsoluteCityPath(words)))
        return EXIT_SUCCESS;

    m_endsWithLastFrame = true;
    if (!arguments.Has(Switch::InstallUpdates)) { // shows nothing, and the end of the display would end it
        if (!IsDisplayNamed() && !RequireUser())
            return EXIT_FAILURE;
        ConnectToDisplay();
    }
    WatchForSessionEnd();
    RegisterServer();
    ExtStat::AddOSVersionRecord(Platform::SystemName());

    if (arguments.Has(Switch::NoUpdate)) {
        Log<lvl::INFO>(kChannel) << "Update routines were disabled.";
    } else {
        StartOldClientRemoval();
        CreateUpdateClient();
    }
    if (arguments.Has(Switch::InstallUpdates)) {
        UpdateUnattended();
        return m_updatesUnattended ? std::nullopt : std::optional(EXIT_FAILURE);
    }

    const HRESULT result = PassCommandLineToRoot(arguments, false);
    if (!HasFrames() || (FAILED(result) && IsSeparateMode()))
        return EXIT_FAILURE;
    ReopenCities();
    CreateTrayWindow();
    if (HasUpdateClient() && !IsRunningWithoutCityData())
        RunUpdateClientAction(arguments.Has(Switch::ShowUpdates));
    if (!RequireUser())
        return EXIT_FAILURE;
    if (IsSessionEnding()) // perhaps since before there was a window to hear of it
        return EXIT_SUCCESS;
    return std::nullopt;
}

bool VeskApp::RegisterServer() {
    if (SUCCEEDED(VeskModule::Instance().RegisterCOMServer()))
        return true;
    Log<lvl::ERROR>(kChannel) << "Can't register server";
    if (!ShowSettingsTrouble())
        ShowStartMessage(StartMessage::NotRegistered);
    return false;
}

int VeskApp::Run() {
    const auto isWanted = [&] {
        const bool hasWindows = KeepsHelpWindow() || HasFrames();
        m_updatesUnattended &= !hasWindows;
        return m_endsWithLastFrame ? hasWindows || m_updatesUnattended : m_instance->GoOnServing(hasWindows);
    };
    while (RunUntilIdle() && (isWanted() || Platform::HasWaitingHandlers()))
        Platform::AwaitNews();
    return EXIT_SUCCESS;
}

void VeskApp::ExitInstance() {
    CloseAllFrames();
    SaveSettingsAtEnd();
    const bool hadUpdateClient = HasUpdateClient();
    const bool restarts = ShutDownUpdates();
    m_oldClientRemoval.reset();
    m_tray.reset();
    m_instance.reset();
    GetBusyIndicator().Stop();
    if (hadUpdateClient && !IsSessionEnding())
        LaunchSuccessor(restarts);
    FreeModules(); // last, for a plug-in may crash as it goes
}
