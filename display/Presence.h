#pragma once

#include <cstdint>
#include <optional>

namespace Platform {

// Who is at work on a Wayland desktop. Its X server only sees what is done with X11 programs.

/// On the display thread, before anyone asks.
void WatchPresence();

/// The milliseconds since the user last touched keyboard or mouse, unless the desktop doesn't tell. From any thread.
std::optional<std::uint32_t> ReadDesktopIdleTime();

} // namespace Platform
