#pragma once

#include <vector>

// The program speaks Russian, whatever the desktop's language is, and so must the texts of the libraries that it uses.
// These and a few other things are told to them by the environment alone. That is set before main, when no other thread
// reads it.

namespace Platform {

/// What a started program gets: the environment as the desktop has made it. Null at its end.
std::vector<char*> EnvironmentOfPrograms();

} // namespace Platform
