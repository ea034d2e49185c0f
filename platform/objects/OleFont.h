#pragma once

#include "platform/drawing/Text.h"
#include "platform/objects/Bstr.h"
#include "platform/objects/Unknown.h"

#include <cstdint>

/// A number in ten-thousandths.
struct CY {
    std::int64_t int64;
};

struct FONTDESC {
    UINT cbSizeofstruct;
    const wchar_t* lpstrName;
    CY cySize; ///< in points
    short sWeight;
    short sCharset;
    BOOL fItalic;
    BOOL fUnderline;
    BOOL fStrikethrough;
};

/// A font as an object that several users can share and change. For the thread that made it.
struct IFont : IUnknown {
    static constexpr IID kIid{0xBEF6E002, 0xA874, 0x101A, {0x8B, 0xBA, 0x00, 0xAA, 0x00, 0x30, 0x0C, 0xAB}};

    virtual HRESULT get_Name(BSTR* name) = 0;
    virtual HRESULT put_Name(BSTR name) = 0;
    virtual HRESULT get_Size(CY* points) = 0;
    /// E_INVALIDARG unless it is positive.
    virtual HRESULT put_Size(CY points) = 0;

    /// Sized for the screen. It stays the object's, and is deleted at the next change unless AddRefHfont holds it.
    virtual HRESULT get_hFont(HFONT* font) = 0;
    /// Both give E_INVALIDARG for a handle that is not the object's.
    virtual HRESULT AddRefHfont(HFONT font) = 0;
    virtual HRESULT ReleaseHfont(HFONT font) = 0;
};

/// E_POINTER without a description or a place for the result.
HRESULT OleCreateFontIndirect(const FONTDESC* description, const IID& iid, void** result);
