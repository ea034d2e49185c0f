#include "platform/windows/display/Display.h"

#include "platform/Rect.h"
#include "platform/drawing/Internal.h"
#include "platform/programs/DesktopTools.h"
#include "platform/programs/LateLibrary.h"
#include "platform/windows/LastInput.h"
#include "platform/windows/Session.h"

#include <future>
#include <iostream>
#include <poll.h>
#include <thread>

namespace Platform {
namespace {

constexpr const char* kLaunchVariable = "DESKTOP_STARTUP_ID";

const OwnLateLibrary library("display");

/// By this the desktop knows the launch that it shows as under way. Empty when the display is to look for it itself.
std::string launchId;

/// Null when there is none to connect to.
Display* OpenRealDisplay() try {
    const char* name = std::getenv("DISPLAY");
    if (!name || !*name)
        return nullptr;

    Display* (*open)(const char*) = library.Load()["OpenDisplay"];
    return open(launchId.c_str());
} catch (const std::runtime_error& error) {
    std::cerr << error.what() << '\n';
    return nullptr;
}

} // namespace

std::vector<Monitor> Display::Monitors() const {
    const std::lock_guard lock(m_mutex);
    return m_monitors;
}

SIZE Display::ScreenSize() const {
    RECT all{};
    for (const Monitor& monitor : Monitors())
        UnionRect(&all, &all, &monitor.area);
    return {all.right, all.bottom};
}

void Display::SetMonitors(std::vector<Monitor> monitors) {
    const std::lock_guard lock(m_mutex);
    m_monitors = std::move(monitors);
}

std::optional<DWORD> Display::IdleTime() const {
    return m_tellsIdleTime ? std::optional(GetTickCount() - GetOwnLastInputTime()) : std::nullopt;
}

Display& TheDisplay() {
    static Display* const display = [] {
        Display* const real = OpenRealDisplay();
        Display* const chosen = real ? real : new Display;
        requestLaunchId = [](LaunchIdReceiver receiver) { TheDisplay().RequestLaunchId(std::move(receiver)); };
        SetScreenSize(chosen->ScreenSize());
        if (real)
            SetScreenFineness(real->GetFineness());
        return chosen;
    }();
    return *display;
}

} // namespace Platform

void WatchDisplay(std::function<void()> onEnd) try {
    int (*connect)() = Platform::library.Load()["ConnectToServer"];
    pollfd server{connect(), POLLRDHUP, 0};
    if (server.fd < 0)
        return;
    std::thread([=]() mutable {
        while (poll(&server, 1, -1) < 0) {
        }
        onEnd();
    }).detach();
} catch (const std::runtime_error&) {
    // Nor is there a display that could end.
}

void ConnectToDisplay() {
    // The display would take it out of the environment while other threads read that.
    if (const char* id = std::getenv(Platform::kLaunchVariable)) {
        Platform::launchId = id;
        unsetenv(Platform::kLaunchVariable);
    }
    unsetenv("XDG_ACTIVATION_TOKEN"); // likewise, or programs started from here take it for theirs
    // The end of the process waits for it.
    static const std::future<void> connecting = std::async(std::launch::async, [] { Platform::TheDisplay(); });
}
