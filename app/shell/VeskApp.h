#pragma once

#include "app/shell/OwnUpdates.h"
#include "app/shell/RestartForUpdate.h"
#include "platform/Types.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CommandLineCities;
class RunningInstance;
struct MSG;
struct StartArguments;

/// The application: its start, its message loop and its end. It is used on the UI thread only, and exists also where
/// VeskMain never ran, as in a test. Its frames are OpenFrames.
class VeskApp {
public:
    static VeskApp& Instance();

    // The program's life: VeskMain calls these three in this order.

    /// The exit code when there is nothing to run for; the user has been told why.
    std::optional<int> InitInstance(const std::vector<std::wstring>& arguments);
    /// The message loop: until the last frame has gone, for a server also its last client, or until WM_QUIT.
    int Run();
    /// Closes the frames that are left, without dialogs, and gives up all that InitInstance took.
    void ExitInstance();

    /// Runs the loop's turns until the queue is empty and the idle work is done. False when it meets WM_QUIT, which
    /// stays queued. Not for use inside a window procedure.
    bool RunUntilIdle();

    /// Keeps a window, the start-up dialog, in front of the frames as long as the result lives.
    std::shared_ptr<void> MakeStartUpDlgGuard(HWND dialog);

    OwnUpdates& GetUpdates() { return m_updates; }
    RestartForUpdate& GetRestart() { return m_restart; }

private:
    VeskApp() = default;

    /// The exit code when the installed program has been started in place of this process, or the user gives up.
    std::optional<int> AwaitInstallation(const std::vector<std::wstring>& words, const StartArguments& arguments);
    std::optional<int> StartAsServer();
    std::optional<int> StartForUser(const std::vector<std::wstring>& words, const StartArguments& arguments);
    std::optional<int> StartUnattendedUpdate();
    bool IsWanted() const;

    /// Like RunUntilIdle, which drops between the turns what is to be released: a handler that waits may still use it.
    bool RunTurns(const std::function<void()>& afterEach);
    void Dispatch(MSG& message);
    bool OnIdle();

    /// That of an update without windows.
    std::atomic<bool> m_hasDisplayGone = false;
    std::shared_ptr<RunningInstance> m_instance;
    RestartForUpdate m_restart;
    OwnUpdates m_updates{m_restart};
    std::shared_ptr<CommandLineCities> m_cities;
};
