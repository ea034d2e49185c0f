#pragma once

#include "platform/windows/Messages.h"

/// Tab, arrows, mnemonics, Enter and Escape in a modeless dialog. False for other messages, and for function keys and
/// letters with Ctrl, which may be shortcuts of the frame.
bool PassKeyToDialog(HWND dialog, const MSG& message);
