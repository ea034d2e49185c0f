#pragma once

#include "platform/Types.h"

// Virtual keys name a key's place, whatever the layout. Those of letters and digits are 'A' to 'Z' and '0' to '9'.
constexpr int VK_LBUTTON = 0x01;
constexpr int VK_RBUTTON = 0x02;
constexpr int VK_MBUTTON = 0x04;
constexpr int VK_BACK = 0x08;
constexpr int VK_TAB = 0x09;
constexpr int VK_CLEAR = 0x0C;
constexpr int VK_RETURN = 0x0D;
constexpr int VK_SHIFT = 0x10;
constexpr int VK_CONTROL = 0x11;
constexpr int VK_MENU = 0x12; ///< Alt
constexpr int VK_ESCAPE = 0x1B;
constexpr int VK_SPACE = 0x20;
constexpr int VK_PRIOR = 0x21;
constexpr int VK_NEXT = 0x22;
constexpr int VK_END = 0x23;
constexpr int VK_HOME = 0x24;
constexpr int VK_LEFT = 0x25;
constexpr int VK_UP = 0x26;
constexpr int VK_RIGHT = 0x27;
constexpr int VK_DOWN = 0x28;
constexpr int VK_INSERT = 0x2D;
constexpr int VK_DELETE = 0x2E;
constexpr int VK_APPS = 0x5D;
constexpr int VK_NUMPAD0 = 0x60;
constexpr int VK_NUMPAD2 = 0x62;
constexpr int VK_NUMPAD4 = 0x64;
constexpr int VK_NUMPAD6 = 0x66;
constexpr int VK_NUMPAD8 = 0x68;
constexpr int VK_MULTIPLY = 0x6A;
constexpr int VK_ADD = 0x6B;
constexpr int VK_SUBTRACT = 0x6D;
constexpr int VK_DECIMAL = 0x6E;
constexpr int VK_DIVIDE = 0x6F;
constexpr int VK_F1 = 0x70;
constexpr int VK_F2 = 0x71;
constexpr int VK_F3 = 0x72;
constexpr int VK_F4 = 0x73;
constexpr int VK_F5 = 0x74;
constexpr int VK_F6 = 0x75;
constexpr int VK_F7 = 0x76;
constexpr int VK_F8 = 0x77;
constexpr int VK_F9 = 0x78;
constexpr int VK_F10 = 0x79;
constexpr int VK_F11 = 0x7A;
constexpr int VK_F12 = 0x7B;
constexpr int VK_OEM_1 = 0xBA;
constexpr int VK_OEM_PLUS = 0xBB;
constexpr int VK_OEM_COMMA = 0xBC;
constexpr int VK_OEM_MINUS = 0xBD;
constexpr int VK_OEM_PERIOD = 0xBE;
constexpr int VK_OEM_2 = 0xBF;
constexpr int VK_OEM_3 = 0xC0;
constexpr int VK_OEM_4 = 0xDB;
constexpr int VK_OEM_5 = 0xDC;
constexpr int VK_OEM_6 = 0xDD;
constexpr int VK_OEM_7 = 0xDE;

/// Negative while the key or mouse button is down, as of the input that the calling thread read last.
SHORT GetKeyState(int key);

// Each thread has its own focus, active window and capture. The setters return the window that had it before.
HWND GetFocus();
HWND SetFocus(HWND window);
HWND GetActiveWindow();
HWND SetActiveWindow(HWND window);

/// From any thread: raises and activates the window's top-level window. While the user is at work in another program,
/// no window takes the keyboard from that, unless he has just called for this one.
BOOL SetForegroundWindow(HWND window);
HWND GetForegroundWindow();
/// For a program that has started by itself: as if the user had gone from it to another one. Until he comes to one of
/// its windows, they open behind that.
void StayBehind();

/// The window gets all mouse input of its thread's windows, and from anywhere while a button is held. One that loses
/// the capture is sent WM_CAPTURECHANGED.
HWND SetCapture(HWND window);
HWND GetCapture();
BOOL ReleaseCapture();

/// On the screen.
BOOL GetCursorPos(POINT* point);
/// Fails where the desktop leaves the pointer to the user alone, as some do on Wayland.
BOOL SetCursorPos(int x, int y);

UINT GetDoubleClickTime();

constexpr DWORD TME_LEAVE = 2;

struct TRACKMOUSEEVENT {
    DWORD cbSize;
    DWORD dwFlags;
    HWND hwndTrack;
};

/// Asks for one WM_MOUSELEAVE when the pointer is no longer over the window.
BOOL TrackMouseEvent(const TRACKMOUSEEVENT* request);
