#pragma once

/// Returns when no updates are being installed, or false when the user gives up, who is told of it if that is wanted.
bool WaitForInstallation(bool tellsUser);

/// Whether updates replace this program, and no copy of it elsewhere.
bool IsInstalledProgram();
