#pragma once

// What the command line has switched on for the whole process. Nothing switches it off again.

/// The standard controls keep the platform's colours. Too late once VeskApp::ApplySkin has run.
void SetNoSkinSwitch();
bool GetNoSkinSwitch();

/// Feedback is offered whatever the city's options say.
void SetForceFeedbackSwitch();
bool IsForceFeedbackSwitch();

/// This process neither looks for a running instance nor serves as one.
void SetSeparateMode();
bool IsSeparateMode();
