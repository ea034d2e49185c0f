#pragma once

#include "platform/Results.h"

#include <compare>

struct GUID {
    DWORD Data1;
    WORD Data2;
    WORD Data3;
    BYTE Data4[8];
    auto operator<=>(const GUID&) const = default;
};
using IID = GUID;

/// The base of all interfaces. Each declares its own kIid; one that extends another than IUnknown also names that one
/// as Base, so that objects answer for both.
struct IUnknown {
    static constexpr IID kIid{0, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
    using Base = IUnknown;

    /// Stores the interface, with a reference for the caller, or null. IUnknown is the same pointer each time.
    virtual HRESULT QueryInterface(const IID& iid, void** result) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;

protected:
    ~IUnknown() = default;
};
