#pragma once

#include "platform/windows/Messages.h"

/// Opens the help for F1 in a frame's window, in its dialogs too, at the page that tells of the window; also in a
/// dialog without an owner that has such a page. False for anything else, and when there is no such page while the
/// frame's own shortcuts work.
bool TakeHelpKey(const MSG& message);
