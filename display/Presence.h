#pragma once

#include <cstdint>
#include <optional>

namespace Platform {

// Who is at work on a Wayland desktop. Its X server only sees what is done with X11 programs.

/// On the display thread, before anyone asks.
void WatchPresence();

// In milliseconds, unless the desktop doesn't tell. From any thread.

/// Since the user last touched keyboard or mouse. Many desktops don't tell while a film or a video call runs.
std::optional<std::uint32_t> ReadDesktopIdleTime();

/// The same, but while one runs, the user is at work: GNOME alone doesn't know of it.
std::optional<std::uint32_t> ReadDesktopAbsenceTime();

} // namespace Platform
