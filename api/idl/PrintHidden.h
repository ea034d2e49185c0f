#pragma once

#include "api/idl/Commands.h"

// What passes between printed cards and the print preview, beyond the type library. Only on the view's thread.

namespace VeskHidden {

struct IPrintElementFeedback : IUnknown {
    static constexpr IID kIid{0x3F6B1D52, 0x8C0E, 0x4A79, {0x9B, 0x14, 0x6E, 0xD2, 0x57, 0xA0, 0xC3, 0x8F}};

    /// What is printed has changed, and is to be asked for again.
    virtual HRESULT Update() = 0;
};

/// A printable cell with commands of its own for the preview.
struct IDirectoryPrintCustomizationViewCellController : IUnknown {
    static constexpr IID kIid{0xA81C47E9, 0x25D3, 0x4B06, {0x86, 0xF1, 0x0C, 0x93, 0x7E, 0x4B, 0xD5, 0x2A}};

    /// An IPrintElementFeedback, which the cell holds until it gets another.
    virtual HRESULT SetPrintFeedback(IUnknown* feedback) = 0;
    virtual HRESULT get_CommandCount(LONG* count) = 0;
    virtual HRESULT GetCommand(LONG index, VeskCore::IControlAppearance** command) = 0;
};

} // namespace VeskHidden
