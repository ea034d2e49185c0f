#pragma once

/// Removes the older update centre, as far as the caller's rights go: its products, its state file, its folder if
/// nothing else is left there, and its autostart entry. It waits for the installer, and reports nothing.
void RemoveOldUpdateCenter();
