#pragma once

#include "platform/windows/Input.h"

/// As of the message that the thread has read last.
inline bool IsKeyHeld(int key) {
    return GetKeyState(key) < 0;
}
