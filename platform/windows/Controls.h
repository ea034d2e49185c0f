#pragma once

#include "platform/Types.h"

// The standard controls are window classes that always exist. They take WM_SETFONT, and start with the message font.

/// A push button. A click sends WM_COMMAND with its id and BN_CLICKED to its parent.
constexpr const wchar_t* WC_BUTTON = L"Button";
constexpr DWORD BS_PUSHBUTTON = 0;
constexpr DWORD BS_DEFPUSHBUTTON = 1;
constexpr UINT BM_CLICK = 0x00F5;
constexpr int BN_CLICKED = 0;

/// Text, wrapped at words, on its parent's background. The mouse passes through it.
constexpr const wchar_t* WC_STATIC = L"Static";
constexpr DWORD SS_LEFT = 0;
constexpr DWORD SS_CENTER = 1;
constexpr DWORD SS_RIGHT = 2;
constexpr DWORD SS_NOPREFIX = 0x80;

// Sent by a control to its parent, with its context and its handle. The answer is the brush for its background.
constexpr UINT WM_CTLCOLORBTN = 0x0135;
constexpr UINT WM_CTLCOLORSTATIC = 0x0138;
