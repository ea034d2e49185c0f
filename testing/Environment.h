#pragma once

namespace Testing {

/// Gives this process, and all programs that it starts, an environment of their own, with the scratch folder as the
/// home: no settings, services, fonts, themes, language, time zone, display, printers or proxies of the user or the
/// desktop. Before there are other threads.
void CloseEnvironment();

} // namespace Testing
