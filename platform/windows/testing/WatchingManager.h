#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Testing {

/// A window manager that leaves all windows alone, with a connection of its own to the display.
class WatchingManager {
public:
    struct Change {
        bool isShape; ///< Else of the window's size.
        int height;   ///< From the window's top.
    };

    WatchingManager();
    ~WatchingManager();
    WatchingManager(const WatchingManager&) = delete;
    WatchingManager& operator=(const WatchingManager&) = delete;

    /// Says that it blends windows and tells when a picture shows, but never does. Before this process shows any.
    void ClaimToBlend() const;

    /// Gives the display an input device like those of a Wayland desktop. Before this process connects to it.
    void ClaimWayland() const;

    /// Says that it maximises windows. From now on they show only when it is told to show them.
    void ClaimToMaximise() const;
    /// The same as i3, which gives the keys to a window only when it is asked for that, and can't maximise.
    void ClaimToTile() const;
    /// The next one for which it is asked.
    std::string AwaitRequestForKeys() const;
    /// Whether it has been asked since the last call to keep a window above all others, or no longer to do so.
    bool WasAskedToKeepAbove() const;
    /// The next one that is to be shown.
    std::string AwaitWindow() const;
    void Resize(const std::string& window, int width, int height) const;
    void Show(const std::string& window) const;
    /// As when the user goes to another virtual desktop.
    void Hide(const std::string& window) const;

    /// Opens a window of its own, for another program's, over the whole screen.
    void CoverScreen(std::uint32_t colour) const;

    /// Enlarges all windows as the desktop's settings do. The first call comes before this process shows any.
    void SetScale(int scale);

    /// What its panels leave of the screen. The first call comes before this process shows any.
    void SetWorkArea(int x, int y, int width, int height) const;

    /// By a key of its own, which no window gets.
    void SwitchLayout(unsigned number) const;

    /// By the number that xdotool prints.
    void Watch(const std::string& window) const;
    /// All that it has been told since, in that order.
    std::vector<Change> TakeChanges() const;

private:
    void* m_server;
    unsigned long m_settings = 0; ///< The window that holds them.
    int m_shapeEvent = 0;
};

} // namespace Testing
