#pragma once

#include <memory>

class TrayWindow;

/// The program's icon in the tray, and the frames that are minimised to it. For the UI thread.
class ProgramTray {
public:
    static ProgramTray& Instance();

    /// Puts the icon into the tray, unless it is there.
    void CreateTrayWindow();
    /// Null before, and after Remove.
    TrayWindow* GetTrayWindow() const { return m_window.get(); }
    void Remove() { m_window.reset(); }

    /// The frames that are minimised now follow at once.
    void SetMinimizeToTray(bool minimizeToTray);
    /// Whether a frame that is minimised is to be hidden too: the user wants that, and a tray shows the icon that
    /// brings it back.
    bool HidesMinimizedFrames() const;

private:
    ProgramTray() = default;

    void ShowTrayMenu() const;
    void PlaceMinimizedFrames() const;

    std::shared_ptr<TrayWindow> m_window;
    bool m_minimizeToTray = false;
};
