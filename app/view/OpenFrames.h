#pragma once

#include "platform/Rect.h"
#include "platform/Types.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

class BaseViewThreadContext;
class CHelpSvc;
class CommonFrame;

/// The frames that are open, with the help windows that outlive theirs. The program's life hangs on them, so its stage
/// is known here too. For the UI thread.
class OpenFrames {
public:
    enum class Stage {
        Running,  ///< Also while the program starts.
        Updating, ///< The program runs without windows, until its update has ended or the first window comes.
        Closing,  ///< The last city is being closed. Another window may still keep the program.
        Ending,   ///< VeskApp::ExitInstance closes what is left.
    };

    static OpenFrames& Instance();

    /// Makes it the main window. Throws "frame already added".
    void RegisterFrame(CommonFrame& frame);
    /// Nothing happens for a frame that is not registered.
    void UnregisterFrame(CommonFrame& frame);
    void SetActiveFrame(CommonFrame& frame);
    /// The closing stage begins when no other city's frame stays open, and none is promised.
    void OnFrameClosing(CommonFrame& frame);

    bool HasFrames() const { return !m_frames.empty(); }
    /// In the order of their last activation.
    std::span<CommonFrame* const> GetFrames() const { return m_frames; }
    /// The frame that was active last, or null.
    CommonFrame* GetMainFrame() const { return HasFrames() ? m_frames.back() : nullptr; }
    /// The same of those that show a city.
    CommonFrame* GetLastBaseViewFrame() const;
    /// In the order of GetFrames. The function may close frames.
    void ForEachFrame(const std::function<void(CommonFrame&)>& function) const;
    void ForEachBaseView(const std::function<void(BaseViewThreadContext&)>& function) const;
    /// Which isn't about to close.
    bool HasOpenCity() const;
    bool IsBaseOpen(const std::wstring& fullName) const;
    /// Of GetLastBaseViewFrame; false when there is none or it is minimised.
    bool GetLastBaseViewFrameRect(RECT& rect) const;

    /// Holds the service, and keeps the program running also without frames, until the user closes its window.
    void KeepHelpWindow(std::shared_ptr<CHelpSvc> help);
    /// Frames, kept help, or what is promised. Lets go of the services whose windows have been closed.
    bool HasWindows();

    /// Until the result goes, the program stays: another start has been told that its city will open here.
    std::shared_ptr<void> PromiseCity();

    /// The start-up dialog, which stays in front of the frames until another window, or none, takes its place.
    void KeepInFront(HWND window) { m_windowInFront = window; }
    /// Brings that window forward and answers false; true when none is kept.
    bool BringRootWindowToFront() const;
    /// Or the window that is kept in front of it.
    void BringMainFrameForward() const;

    /// Asks every window to close, as the user would. The frames' WM_CLOSE has this first parameter, by which a frame
    /// knows that leaving its current page is not enough.
    static constexpr WPARAM kExit = 1;
    void RequestExit() const;
    /// Closes them without dialogs, for good.
    void CloseAll();

    Stage GetStage() const { return m_stage; }
    /// The root object refuses command lines and new views.
    bool IsClosing() const { return m_stage >= Stage::Closing; }
    void BeginUpdating() { m_stage = Stage::Updating; }
    /// Nothing happens in any other stage.
    void EndUpdating();

    /// Otherwise the closing stage is over when the last frame has gone, as in a server and in a test.
    void EndProgramWithLast() { m_endsProgram = true; }
    bool EndsProgramWithLast() const { return m_endsProgram; }

    /// Nobody looks on: the program works for the notifier or for another program, until the user calls it or a window
    /// opens. It shows and asks nothing of its own.
    void WorkUnseen() { m_isUnseen = true; }
    void BeSeen() { m_isUnseen = false; }
    bool IsUnseen() const { return m_isUnseen; }

    /// A command line has found no city to open. Holds until one opens.
    void SetUpdateRequested() { m_withoutCityData = true; }
    bool IsRunningWithoutCityData() const { return m_withoutCityData; }

private:
    OpenFrames() = default;
    void EndClosing();

    std::vector<CommonFrame*> m_frames;
    std::vector<std::shared_ptr<CHelpSvc>> m_keptHelp;
    std::weak_ptr<void> m_promise;
    HWND m_windowInFront = nullptr;
    Stage m_stage = Stage::Running;
    bool m_endsProgram = false;
    bool m_withoutCityData = false;
    bool m_isUnseen = false;
};
