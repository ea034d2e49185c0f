#pragma once

#include <memory>

// For what a window procedure may still be using: a frame that has closed, with all that it shows. UI thread only.

/// Drops the reference at the message loop's next turn, when no window procedure is running any more.
void ReleaseLater(std::shared_ptr<void> object);

/// For the message loop, and for the program's end.
void DropReleased();
