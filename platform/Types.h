#pragma once

#include <cstddef>
#include <cstdint>

// The basic vocabulary of the platform layer. A wchar_t holds one UTF-16 code unit, though it is four bytes wide.

using BOOL = int;
using BYTE = std::uint8_t;
using WORD = std::uint16_t;
using DWORD = std::uint32_t;
using SHORT = std::int16_t;
using LONG = std::int32_t;
using ULONG = std::uint32_t;
using UINT = unsigned;
using INT_PTR = std::intptr_t;
using UINT_PTR = std::uintptr_t;
using LONG_PTR = std::intptr_t;
using WPARAM = UINT_PTR;
using LPARAM = LONG_PTR;
using LRESULT = LONG_PTR;
using HRESULT = std::int32_t;

// Macros, because several libraries define the same two unless they exist.
#ifndef TRUE
#define TRUE 1
#define FALSE 0
#endif

// Handles are opaque numbers of distinct pointer types; null means none.
using HANDLE = void*;
using HGDIOBJ = void*;
using HBITMAP = struct BitmapHandle*;
using HBRUSH = struct BrushHandle*;
using HCURSOR = struct CursorHandle*;
using HDC = struct DeviceContextHandle*;
using HFONT = struct FontHandle*;
using HKEY = struct KeyHandle*;
using HMENU = struct MenuHandle*;
using HMODULE = struct ModuleHandle*;
using HINSTANCE = HMODULE;
using HPEN = struct PenHandle*;
using HRGN = struct RegionHandle*;
using HWND = struct WindowHandle*;

struct tagPOINT {
    LONG x;
    LONG y;
    bool operator==(const tagPOINT&) const = default;
};
using POINT = tagPOINT;

struct SIZE {
    LONG cx;
    LONG cy;
    bool operator==(const SIZE&) const = default;
};

/// The right and bottom edges lie outside the rectangle.
struct RECT {
    LONG left;
    LONG top;
    LONG right;
    LONG bottom;
    bool operator==(const RECT&) const = default;
};

constexpr WORD LOWORD(std::uint64_t value) {
    return static_cast<WORD>(value);
}

constexpr WORD HIWORD(std::uint64_t value) {
    return static_cast<WORD>(value >> 16);
}

constexpr DWORD MAKELONG(int low, int high) {
    return static_cast<WORD>(low) | static_cast<DWORD>(static_cast<WORD>(high)) << 16;
}

/// 0x00BBGGRR
using COLORREF = DWORD;

constexpr COLORREF RGB(BYTE red, BYTE green, BYTE blue) {
    return red | green << 8 | blue << 16;
}

constexpr BYTE GetRValue(COLORREF colour) {
    return static_cast<BYTE>(colour);
}

constexpr BYTE GetGValue(COLORREF colour) {
    return static_cast<BYTE>(colour >> 8);
}

constexpr BYTE GetBValue(COLORREF colour) {
    return static_cast<BYTE>(colour >> 16);
}
