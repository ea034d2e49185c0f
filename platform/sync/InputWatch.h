#pragma once

namespace Platform {

/// From now on, until the descriptor is closed, each arrival of something to read there wakes the threads that wait for
/// objects, as WakeObjectWaiters does. False on failure.
bool WakeOnInput(int descriptor);

/// The same for each change of the file's bytes, by any process.
bool WakeOnChange(int file);

} // namespace Platform
