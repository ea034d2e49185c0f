#pragma once

#include "platform/windows/Messages.h"

using HACCEL = struct AcceleratorTableHandle*;

constexpr BYTE FVIRTKEY = 0x01; ///< without it the key is a typed character, and Shift and Ctrl are not looked at
constexpr BYTE FSHIFT = 0x04;
constexpr BYTE FCONTROL = 0x08;
constexpr BYTE FALT = 0x10;

struct ACCEL {
    BYTE fVirt;
    WORD key;
    WORD cmd;
};

/// Copies the entries; null when there are none.
HACCEL CreateAcceleratorTableW(const ACCEL* entries, int count);
BOOL DestroyAcceleratorTable(HACCEL table);

/// When the message is the key of an entry with exactly its modifiers, sends the window WM_COMMAND with the first such
/// entry's command and the notification code 1, and answers TRUE: the message is then neither translated nor
/// dispatched.
int TranslateAcceleratorW(HWND window, HACCEL table, const MSG* message);
