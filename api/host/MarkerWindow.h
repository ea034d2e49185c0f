#pragma once

#include "platform/windows/MessageCodes.h"

/// Destroys the marker window.
constexpr UINT kMarkerDestroyRequest = WM_USER + 1950;
/// wParam points to a ClientIdentityPtr. The answer is the cookie of a new root object for that client in the global
/// interface table, which the sender revokes; 0 on any failure.
constexpr UINT kMarkerRootRequest = WM_USER + 1951;

/// The hidden window whose thread is the UI thread. The first caller makes it, as does the first after it has been
/// destroyed. Null when that fails.
HWND GetMarkerWindow();
