#pragma once

#include "platform/Rect.h"
#include "platform/Results.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class Alarm;
class BaseViewThreadContext;
class BusyIndicator;
class CHelpSvc;
class CommonFrame;
class OldClientRemoval;
class RecentUsedBases;
class RunningInstance;
class TrayWindow;
class VeskUpdateClient;
class VeskUpdateContext;
struct MSG;
struct StartArguments;

/// The application: its frames, its message loop and its stage. It is used on the UI thread only, and exists also where
/// VeskMain never ran, as in a test; there no frame's end ends it.
class VeskApp {
public:
    /// Posted to the UI thread, without parameters. The first and the last are for the update client.
    enum ThreadMessage : UINT {
        kShutDownUpdates = 2020,
        kQuitWithoutFrames = 2021,
        kShowUpdateCentre = 2022,
    };

    static VeskApp& Instance();

    // The program's life: VeskMain calls these three in this order.

    /// The exit code when there is nothing to run for; the user has been told why.
    std::optional<int> InitInstance(const std::vector<std::wstring>& arguments);
    /// The message loop: until the last frame has gone, for a server also its last client, or until WM_QUIT.
    int Run();
    /// Closes the frames that are left, without dialogs, and gives up all that InitInstance took.
    void ExitInstance();

    // Frames

    /// Makes it the main window. Throws "frame already added".
    void RegisterFrame(CommonFrame& frame);
    /// Nothing happens for a frame that is not registered.
    void UnregisterFrame(CommonFrame& frame);
    void SetActiveFrame(CommonFrame& frame);
    /// The closing stage begins when no other city's frame stays open.
    void OnFrameClosing(CommonFrame& frame);

    /// Asks every frame to close, as the user would.
    void RequestExit() const;

    bool HasFrames() const { return !m_frames.empty(); }
    /// Which isn't about to close.
    bool HasOpenCity() const;
    /// The frame that was active last, or null.
    CommonFrame* GetMainFrame() const { return HasFrames() ? m_frames.back() : nullptr; }
    /// In the order of their last activation. The function may close frames.
    void ForEachFrame(const std::function<void(CommonFrame&)>& function) const;
    void ForEachBaseView(const std::function<void(BaseViewThreadContext&)>& function) const;
    bool IsBaseOpen(const std::wstring& fullName) const;
    /// The files of the open cities, in the same order.
    std::vector<std::wstring> GetOpenFiles() const;
    /// For a client of the API that answers again: while it was silent, its layers were not drawn.
    void RefreshMaps() const;
    /// Of the city's frame that was active last; false when there is none or it is minimised.
    bool GetLastBaseViewFrameRect(RECT& rect) const;

    /// Keeps a window, the start-up dialog, in front of the frames as long as the result lives.
    std::shared_ptr<void> MakeStartUpDlgGuard(HWND dialog);
    /// Brings that window forward and answers false; true when none is kept.
    bool BringRootWindowToFront() const;
    /// Or the start-up dialog, while there is one.
    void BringMainFrameForward() const;

    /// Holds the service, and keeps the program running also without frames, until the user closes its window.
    void KeepHelpWindow(std::shared_ptr<CHelpSvc> help);

    /// Read from the settings on first use.
    RecentUsedBases& GetRecentUsedBases();
    /// Also lists it in the menus of the cities that stay open.
    void AddRecentCity(const std::wstring& path, const std::wstring& city);

    /// Closes the city and opens what its file holds now. The context lives on until the message loop's turn ends.
    void ReopenCity(BaseViewThreadContext& context);

    /// A plug-in's library, which is loaded at the first request and stays until ExitInstance. Throws
    /// tstd::umsgexception with the reason when it cannot be loaded.
    HMODULE LoadModule(const std::wstring& path);

    // The tray

    /// Puts the program's icon into the tray, unless it is there. The catalogue of updates can be read anew for it.
    void CreateTrayWindow(bool refreshCatalogue = false);
    /// Null before.
    TrayWindow* GetTrayWindow() const { return m_tray.get(); }
    /// The frames that are minimised now follow at once.
    void SetMinimizeToTray(bool minimizeToTray);
    bool IsMinimizeToTray() const { return m_minimizeToTray; }
    /// Whether a frame that is minimised is to be hidden too: the user wants that, and a tray shows the icon that
    /// brings it back.
    bool HidesMinimizedFrames() const;

    // Updates

    /// Null with the NoUpdate switch, in a server, and when the client cannot work.
    VeskUpdateClient* GetUpdateClient() const { return m_updateClient.get(); }
    bool HasUpdateClient() const { return m_updateClient != nullptr; }
    /// Null when there is no client, or it is shut down.
    VeskUpdateContext* GetUpdateContext() const;
    /// Shows the update centre, or else only looks for updates if the user wants that. Makes the client when there is
    /// none. Throws tstd::umsgexception when that fails.
    void RunUpdateClientAction(bool showCentre);

    /// The older update centre is being removed, which this program must not meet with updates of its own.
    bool IsUpdateThreadRunning() const;

    /// Asks whether the program may start anew, which an installation needs. Who hasn't asked for that is at work, and
    /// hears of it after a long absence. Nobody does while a dialog holds what would be lost.
    void OfferRestart(bool isWanted);
    /// Puts that question in the city's frame that was active last.
    void RequestCloseForUpdate() const;
    /// That frame's answer to the request, a WM_CLOSE with these parameters. The program closes and starts anew with
    /// the open cities, if the user agrees.
    static bool IsCloseForUpdate(WPARAM wParam, LPARAM lParam);
    void AskToCloseForUpdate(CommonFrame& frame);

    /// The one of the process, for the guards of app/view/busy/ScopedBusyIndicator.h. Any thread may ask.
    static BusyIndicator& GetBusyIndicator();

    // Stage

    /// The last city is being closed: the root object refuses command lines and new views.
    bool IsClosing() const { return m_closing; }
    /// A command line has found no city to open.
    void SetUpdateRequested() { m_withoutCityData = true; }
    bool IsRunningWithoutCityData() const { return m_withoutCityData; }

    /// Gives the theme's colours to the standard controls, unless the NoSkin switch came first. Only the first call
    /// acts.
    void ApplySkin();
    bool IsSkinApplied() const { return m_skinApplied; }

    // The message loop

    /// Runs the loop's turns until the queue is empty and the idle work is done. False when it meets WM_QUIT, which
    /// stays queued. Not for use inside a window procedure.
    bool RunUntilIdle();
    /// Drops the reference at the loop's next turn, when no window procedure is running any more.
    void ReleaseLater(std::shared_ptr<void> object);

private:
    VeskApp() = default;

    /// The exit code when the installed program has been started in place of this process, or the user gives up.
    std::optional<int> AwaitInstallation(const std::vector<std::wstring>& words, const StartArguments& arguments);
    std::optional<int> StartAsServer();
    std::optional<int> StartForUser(const std::vector<std::wstring>& words, const StartArguments& arguments);
    bool RegisterServer();
    /// When no city opens and there is no frame, the user is told why and may choose another one.
    HRESULT PassCommandLineToRoot(const StartArguments& arguments, bool forwarded);
    HRESULT RunInRoot(const StartArguments& arguments, bool forwarded);
    /// The path of the city that was closed last, if its file is there but can't be opened.
    std::optional<std::wstring> FindDamagedLastCity();
    bool HasCityToOffer(const StartArguments& arguments);
    /// Whether the user has opened one, or the update centre.
    bool OfferCities();
    void OnForwardedArguments(const std::vector<std::wstring>& words);

    /// Takes over the options of an older update client, if there is one, and removes it in the background.
    void StartOldClientRemoval();
    void CreateUpdateClient();
    /// Without windows, until the automatic update has ended.
    void UpdateUnattended();
    void OfferUpdateCentre();
    /// Whether what the user has typed in a dialog of a city would be lost with its frame.
    bool IsUserInDialog() const;
    bool IsUserAway() const;
    bool IsTimeToOfferRestart() const;
    /// Those that were open when the program closed for an update.
    void ReopenCities();
    void OnUpdateMessage(UINT message);
    /// Whether the program is to start anew.
    bool ShutDownUpdates();
    void LaunchSuccessor(bool restarts) const;

    void CloseAllFrames();
    void FreeModules();
    /// Lets go of the services whose windows have been closed.
    bool KeepsHelpWindow();

    void MakeTrayWindow();
    void ShowTrayMenu();
    void PlaceMinimizedFrames() const;

    /// Like RunUntilIdle, which drops between the turns what is to be released: a handler that waits may still use it.
    bool RunTurns(const std::function<void()>& afterEach);
    void Dispatch(MSG& message);
    bool PreTranslateMessage(MSG& message);
    bool OnIdle();
    void DropReleased();

    std::vector<CommonFrame*> m_frames;
    std::vector<std::shared_ptr<void>> m_released;
    std::vector<std::shared_ptr<CHelpSvc>> m_keptHelp;
    std::map<std::wstring, HMODULE> m_modules;
    std::shared_ptr<RunningInstance> m_instance;
    std::shared_ptr<RecentUsedBases> m_recentUsedBases;
    std::shared_ptr<TrayWindow> m_tray;
    std::shared_ptr<OldClientRemoval> m_oldClientRemoval;
    std::shared_ptr<VeskUpdateClient> m_updateClient;
    std::shared_ptr<Alarm> m_restartAlarm;
    DWORD m_restartOfferTime = 0;
    HWND m_startUpDialog = nullptr;
    /// Otherwise the closing stage is over when the last frame has gone.
    bool m_endsWithLastFrame = false;
    bool m_closing = false;
    bool m_isOpeningCity = false;
    bool m_withoutCityData = false;
    bool m_updatesUnattended = false;
    bool m_asksToClose = false;
    bool m_offersRestart = false;
    bool m_isRestartWanted = false;
    bool m_restartsForUpdate = false;
    bool m_minimizeToTray = false;
    bool m_skinApplied = false;
};
