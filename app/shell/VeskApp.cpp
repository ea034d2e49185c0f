#include "app/shell/VeskApp.h"

#include "api/host/plugins/PluginModules.h"
#include "api/host/server/VeskModule.h"
#include "api/util/VeskMessageLoopImitation.h"
#include "app/shell/HelpKey.h"
#include "app/shell/ShutDownDlg.h"
#include "app/shell/start/CommandLineCities.h"
#include "app/shell/start/InstallationWait.h"
#include "app/shell/start/RunningInstance.h"
#include "app/shell/start/StartArguments.h"
#include "app/shell/start/StartMessages.h"
#include "app/tray/Launch.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "app/view/ProgramIcon.h"
#include "app/view/ProgramTray.h"
#include "app/view/ReleaseLater.h"
#include "app/view/busy/BusyIndicator.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "core/system/SystemHelpers.h"
#include "core/system/VersionInfo.h"
#include "data/file/vesk_data_file.h"
#include "platform/programs/SystemName.h"
#include "platform/sync/Visit.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "platform/windows/InputHook.h"
#include "platform/windows/Session.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/WindowIcons.h"
#include "stat/files/collectors/StatCollectorFactoryBase.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"
#include "update/installer/Msiexec.h"

#include <algorithm>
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

bool RegisterServer() {
    if (SUCCEEDED(VeskModule::Instance().RegisterCOMServer()))
        return true;
    Log<lvl::ERROR>(kChannel) << "Can't register server";
    if (!ShowSettingsTrouble())
        ShowStartMessage(StartMessage::NotRegistered);
    return false;
}

/// Whether the window is the frame, or lies in it or in a window that it owns.
bool BelongsTo(HWND window, const CommonFrame& frame) {
    for (HWND top = GetAncestor(window, GA_ROOT); top; top = GetAncestor(GetWindow(top, GW_OWNER), GA_ROOT))
        if (top == frame.Handle())
            return true;
    return false;
}

/// A modal dialog's loop runs inside a handler of its frame, which expects nothing else to change meanwhile.
bool RestsBelowDialog(const CommonFrame& frame) {
    return frame.IsClosing() || !IsWindowEnabled(frame.Handle());
}

bool PassToFrame(MSG& message) {
    const auto frames = OpenFrames::Instance().GetFrames();
    const auto frame = std::ranges::find_if(frames, [&](CommonFrame* each) { return BelongsTo(message.hwnd, *each); });
    return frame != frames.end() && !RestsBelowDialog(**frame) && (*frame)->PreTranslateMessage(message);
}

/// A plug-in cannot put a filter into the loop, so its modeless dialogs get Tab, Enter and Escape here.
bool PassKeyToDialog(const MSG& message) {
    if (message.message < WM_KEYFIRST || message.message > WM_KEYLAST)
        return false;
    const HWND top = GetAncestor(message.hwnd, GA_ROOT);
    return top && GetClassNameW(top) == WC_DIALOG && IsDialogMessageW(top, &message);
}

/// An error in one turn of the loop must not cost the user the open cities and their settings.
template <class Step>
void Guarded(Step step) try {
    step();
} catch (const std::exception& error) {
    Log<lvl::ERROR>(L"VeskApp") << "Unhandled error in the message loop: " << error.what();
} catch (...) {
    // A plug-in may throw anything.
    Log<lvl::ERROR>(L"VeskApp") << "Unhandled error of an unknown type in the message loop";
}

bool OpenHelpForKey(const MSG& message) {
    bool taken = false;
    Guarded([&] { taken = TakeHelpKey(message); });
    return taken;
}

} // namespace

VeskApp& VeskApp::Instance() {
    // Never destroyed: what ends with the process may still ask for its updates.
    static VeskApp& app = *new VeskApp;
    return app;
}

std::optional<int> VeskApp::InitInstance(const std::vector<std::wstring>& words) {
    const InputHook helpKey(OpenHelpForKey); // for dialogs before the loop runs
    const StartArguments arguments(words);
    if (!IsForUser(arguments))
        OpenFrames::Instance().WorkUnseen();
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
    m_instance = std::make_shared<RunningInstance>(
        [this](const std::vector<std::wstring>& forwarded) { m_cities->OnForwardedArguments(forwarded); },
        IsForUser(arguments));
    m_cities = std::make_shared<CommandLineCities>(*m_instance, m_updates, [this] { return RunTurns([] {}); });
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

    OpenFrames& frames = OpenFrames::Instance();
    frames.EndProgramWithLast();
    if (!arguments.Has(Switch::InstallUpdates)) { // shows nothing, and the end of the display would end it
        if (!IsDisplayNamed() && !RequireUser())
            return EXIT_FAILURE;
        ConnectToDisplay();
    }
    if (arguments.Has(Switch::Behind))
        StayBehind();
    WatchForSessionEnd();
    RegisterServer();
    ExtStat::AddOSVersionRecord(Platform::SystemName());

    if (arguments.Has(Switch::NoUpdate)) {
        Log<lvl::INFO>(kChannel) << "Update routines were disabled.";
    } else {
        m_updates.StartOldClientRemoval();
        m_updates.CreateUpdateClient();
    }
    if (arguments.Has(Switch::InstallUpdates))
        return StartUnattendedUpdate();

    const HRESULT result = m_cities->PassCommandLineToRoot(arguments, false);
    if (!frames.HasWindows() || (FAILED(result) && IsSeparateMode()))
        return EXIT_FAILURE;
    m_cities->ReopenCities();
    ProgramTray::Instance().CreateTrayWindow();
    if (m_updates.HasUpdateClient() && !frames.IsRunningWithoutCityData())
        m_updates.RunUpdateClientAction(arguments.Has(Switch::ShowUpdates));
    if (arguments.Has(Switch::RetryUpdates))
        OwnUpdates::RequestNewAttempt();
    if (!RequireUser())
        return EXIT_FAILURE;
    if (IsSessionEnding()) // perhaps since before there was a window to hear of it
        return EXIT_SUCCESS;
    return std::nullopt;
}

std::optional<int> VeskApp::StartUnattendedUpdate() {
    if (!m_updates.HasUpdateClient())
        return EXIT_FAILURE;
    OpenFrames::Instance().BeginUpdating();
    WatchDisplay([this, uiThread = GetCurrentThreadId()] {
        m_hasDisplayGone = true;
        PostThreadMessageW(uiThread, WM_NULL, 0, 0);
    });
    m_updates.GetUpdateClient()->UpdateUnattended();
    return std::nullopt;
}

int VeskApp::Run() {
    while (RunUntilIdle() && (IsWanted() || Platform::HasWaitingHandlers()))
        Platform::AwaitNews();
    return EXIT_SUCCESS;
}

bool VeskApp::IsWanted() const {
    OpenFrames& frames = OpenFrames::Instance();
    const bool hasWindows = frames.HasWindows();
    if (frames.HasFrames())
        frames.EndUpdating();
    if (!frames.EndsProgramWithLast())
        return m_instance->GoOnServing(hasWindows);
    return hasWindows || frames.GetStage() == OpenFrames::Stage::Updating;
}

void VeskApp::ExitInstance() {
    OpenFrames::Instance().CloseAll();
    DropReleased();
    SaveSettingsAtEnd();
    const bool hadUpdateClient = m_updates.ShutDown();
    ProgramTray::Instance().Remove();
    m_cities.reset();
    m_instance.reset();
    BaseViewThreadContext::GetBusyIndicator().Stop();
    if (hadUpdateClient && !IsSessionEnding())
        m_restart.LaunchSuccessor();
    // A view that has closed may still hold objects of its plug-ins.
    DropReleased();
    FreeModules(); // last, for a plug-in may crash as it goes
}

std::shared_ptr<void> VeskApp::MakeStartUpDlgGuard(HWND dialog) {
    OpenFrames::Instance().KeepInFront(dialog);
    return {this, [](VeskApp* app) {
                OpenFrames::Instance().KeepInFront(nullptr);
                if (app->m_instance)
                    app->m_instance->ResumePostponed();
            }};
}

// The message loop

bool VeskApp::RunUntilIdle() {
    bool goesOn = true;
    Guarded([&] { goesOn = RunTurns(DropReleased); });
    return goesOn;
}

bool VeskApp::RunTurns(const std::function<void()>& afterEach) {
    const auto handle = [this](MSG& message) {
        Guarded([&] { Dispatch(message); });
        Guarded(Platform::ThrowKeptFailure);
    };
    Platform::SetThreadLoop({.handle = handle, .onIdle = [this] { return OnIdle(); }});
    // The loops of dialogs leave no key to Dispatch.
    const InputHook helpKey(OpenHelpForKey);
    return Platform::RunLoopUntilIdle(afterEach);
}

void VeskApp::Dispatch(MSG& message) {
    // What a handler reads must not be another file's.
    for (const CommonFrame* frame : OpenFrames::Instance().GetFrames())
        if (BaseViewThreadContext* context = frame->GetViewContext())
            context->GetCity().GetDataFile().is_intact();
    if (!message.hwnd)
        m_updates.OnThreadMessage(message.message);
    const bool isEscape = message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE;
    if ((isEscape && ShutDownDlg::CloseLast()) || PassToFrame(message) || PassKeyToDialog(message))
        return;
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

bool VeskApp::OnIdle() {
    if (m_hasDisplayGone && !IsInstallingOwnUpdates())
        EndSession();
    if (!OpenFrames::Instance().IsClosing()) // the end has a question of its own
        ShowSettingsTrouble();
    bool more = false;
    if (const VeskUpdateContext* updates = m_updates.GetUpdateContext())
        more = updates->GetMessageLoopImitation().OnIdle();
    OpenFrames::Instance().ForEachFrame([&](CommonFrame& frame) {
        if (!RestsBelowDialog(frame))
            Guarded([&] { more |= frame.OnFrameIdle(); });
    });
    m_restart.OnIdle();
    return more;
}
