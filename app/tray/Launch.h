#pragma once

#include <string>

// How the main program and the tray notifier start each other, from the folder where the program is installed. The
// other one is not waited for.

/// False, and an error in the log, when it does not start.
bool LaunchMainProgram(const std::wstring& arguments = {});

/// Unless it runs, or the program is not installed.
void LaunchTrayNotifier();
