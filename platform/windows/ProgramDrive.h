#pragma once

#include "platform/windows/ScreenContent.h"
#include "platform/windows/TestDrive.h"

/// Plays the user for a whole program. Make it on the main thread before the program does anything, and keep it until
/// the process ends; use it from one thread of its own, which has no windows.
///
/// Any thread that waits is idle, whatever for and however long. The clock starts at the same tick each time, and moves
/// only by Advance, and for a Sleep of the main thread or of a handler. One of those two that is stuck on a lock or a
/// `join` is not idle: it has frozen its windows.
class ProgramDrive final : public TestDrive {
public:
    /// `onIdle` is called each time all threads are found idle. The helpers are processes that have to be idle too.
    ProgramDrive(std::function<void()> onIdle, std::vector<int> helpers);

    void Settle() override;

    /// The visible top-level windows, the uppermost first.
    std::vector<ShownWindow> ReadWindows();

    /// Asks the uppermost window that shows a plane (WindowPlane.h) about a point of it.
    std::optional<ShownPlane> ReadPlane(POINT point);

    /// The top-level windows that have a title bar and are visible or minimised, the uppermost first.
    std::vector<HWND> TitledWindows() const;

    /// Whether a menu, or something else that is tracked, has the mouse.
    bool IsMouseTaken() const;

    /// The next click is no second half of a double click.
    void ForgetLastClick();

    /// As when the user gives the desktop another scale, in percent.
    void SetScale(int percent);

    /// As when the user has another monitor, without panels.
    void SetScreen(SIZE size);

    /// Activates the window, unless it is disabled.
    void ClickTitle(HWND window);

    /// As the desktop does it: no smaller than the window allows, not maximised, and on the screen where it fits.
    void ResizeOnScreen(HWND window, SIZE size);

    /// Answers the file dialog that was opened last; an empty path cancels it. False when none is open.
    bool ChooseFile(const std::string& path);
    bool IsChoosingFile() const;

private:
    void AwaitRest();

    std::function<void()> m_onIdle;
    std::vector<int> m_processes;
};
