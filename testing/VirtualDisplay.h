#pragma once

#include "testing/Eventually.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>

namespace Testing {

/// An X server of the test's own (Xvfb, 1280 by 800, no window manager). What is done there shows in real time, so
/// tests wait for it with Eventually. Failures to start or read it throw.
class VirtualDisplay {
public:
    /// For tests that start other programs on the display; this process stays without one.
    VirtualDisplay();
    ~VirtualDisplay();
    VirtualDisplay(const VirtualDisplay&) = delete;
    VirtualDisplay& operator=(const VirtualDisplay&) = delete;

    /// For tests whose own windows are to appear. A process connects to a display once and for good, so this runs the
    /// current test again in a process of its own, takes over its outcome and returns null: the test then returns. In
    /// that other process it returns the display.
    static std::unique_ptr<VirtualDisplay> Enter();

    /// Ends the server at once, as a crash does. For who has started it.
    void Kill() const;

    /// Runs a shell command, such as xdotool or xclip, on the display and returns what it printed.
    std::string Run(const std::string& command) const;
    /// The same for one that looks for a window, again and again until it succeeds: another that closes just then makes
    /// xdotool give up.
    void RunUntilDone(const std::string& command) const;

    /// It ends with the display. Returns when it is ready: what is shown before may stay below other windows.
    void StartWindowManager() const;

    /// 0xRRGGBB. The pointer's picture is part of the screen.
    std::uint32_t PixelAt(int x, int y) const;

private:
    VirtualDisplay(std::string name, std::filesystem::path folder);

    std::string Environment() const;

    std::string m_name;
    std::filesystem::path m_folder; ///< The server keeps its screen in a file there.
    int m_server = 0;               ///< Its process, when this object has started it.
};

} // namespace Testing
