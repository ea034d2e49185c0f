#pragma once

// The main program, which this one stands in for while it is closed.

/// Also while it is starting or closing.
bool IsMainProgramRunning();

// A failure is logged.
void StartMainProgram();
void StartMainProgramShowUpdates();
/// Before the user's eyes.
void StartMainProgramRetryUpdates();
/// Without windows, until they are installed.
void StartMainProgramInstallUpdates();
