#pragma once

#include "platform/Types.h"

#include <string>
#include <string_view>

/// Empty when the clipboard holds no text, or another thread has it open. Text of another program is awaited for up to
/// two seconds, while the thread's loop goes on (AskOthers.h).
std::wstring ReadClipboardText(HWND owner);

/// In place of all that the clipboard holds.
bool WriteClipboardText(HWND owner, std::wstring_view text);
