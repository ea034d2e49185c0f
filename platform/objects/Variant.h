#pragma once

#include "platform/objects/Bstr.h"
#include "platform/objects/Unknown.h"
#include "platform/objects/VariantTime.h"

#include <concepts>
#include <string>

using VARTYPE = WORD;

constexpr VARTYPE VT_EMPTY = 0;
constexpr VARTYPE VT_NULL = 1;
constexpr VARTYPE VT_I2 = 2;
constexpr VARTYPE VT_I4 = 3;
constexpr VARTYPE VT_R8 = 5;
constexpr VARTYPE VT_DATE = 7;
constexpr VARTYPE VT_BSTR = 8;
constexpr VARTYPE VT_DISPATCH = 9;
constexpr VARTYPE VT_ERROR = 10;
constexpr VARTYPE VT_BOOL = 11;
constexpr VARTYPE VT_VARIANT = 12; ///< Only for the elements of an array.
constexpr VARTYPE VT_UNKNOWN = 13;
constexpr VARTYPE VT_UI1 = 17;
constexpr VARTYPE VT_UI4 = 19;
constexpr VARTYPE VT_INT = 22;
constexpr VARTYPE VT_UINT = 23;
constexpr VARTYPE VT_INT_PTR = 37;   ///< A handle, which means nothing to another process.
constexpr VARTYPE VT_ARRAY = 0x2000; ///< Added to the type of the elements.

using VARIANT_BOOL = SHORT;
constexpr VARIANT_BOOL VARIANT_TRUE = -1;
constexpr VARIANT_BOOL VARIANT_FALSE = 0;

constexpr VARIANT_BOOL ToVariantBool(bool value) {
    return value ? VARIANT_TRUE : VARIANT_FALSE;
}

/// A COLORREF in the plug-in API.
using OLE_COLOR = DWORD;

struct SAFEARRAY;

/// A value of the type that vt names. It owns its text, its array or its reference until VariantClear.
struct VARIANT {
    VARTYPE vt;
    union {
        double dblVal;
        DATE date;
        SHORT iVal;
        LONG lVal;
        BYTE bVal;
        ULONG ulVal;
        int intVal;
        UINT uintVal;
        VARIANT_BOOL boolVal;
        HRESULT scode;
        BSTR bstrVal;
        IUnknown* punkVal; ///< Also for VT_DISPATCH.
        SAFEARRAY* parray;
        HANDLE handle;
    };
};

void VariantInit(VARIANT* value);

/// These leave everything as it was when they fail; DISP_E_BADVARTYPE for a type not listed above.
HRESULT VariantClear(VARIANT* value);
HRESULT VariantCopy(VARIANT* target, const VARIANT* source);

/// Converts between numbers, truth values, dates and texts; empty becomes zero or an empty text. Fractions are rounded
/// to the nearest even number, texts have a decimal point, true is -1, and a date's text is "DD.MM.YYYY H:MM:SS"
/// without the time at midnight. DISP_E_TYPEMISMATCH or DISP_E_OVERFLOW leave the target alone, which may be the
/// source. The flags are not looked at.
HRESULT VariantChangeType(VARIANT* target, const VARIANT* source, WORD flags, VARTYPE type);

/// A VARIANT that copies and clears itself. A copy that fails throws _com_error.
class Variant : public VARIANT {
public:
    Variant() : VARIANT{} {}
    Variant(LONG value) : VARIANT{.vt = VT_I4, .lVal = value} {}
    Variant(ULONG value) : VARIANT{.vt = VT_UI4, .ulVal = value} {}
    Variant(SHORT value) : VARIANT{.vt = VT_I2, .iVal = value} {}
    Variant(double value) : VARIANT{.vt = VT_R8, .dblVal = value} {}
    Variant(std::same_as<bool> auto value) : VARIANT{.vt = VT_BOOL, .boolVal = ToVariantBool(value)} {}
    Variant(std::wstring_view text) : VARIANT{.vt = VT_BSTR, .bstrVal = Bstr(text).Detach()} {}
    Variant(const std::wstring& text) : Variant(std::wstring_view(text)) {}
    Variant(const wchar_t* text) : Variant(std::wstring_view(text)) {}
    /// Takes a reference of its own; null is allowed.
    Variant(IUnknown* object);
    Variant(const VARIANT& other);
    Variant(const Variant& other) : Variant(static_cast<const VARIANT&>(other)) {}
    Variant(Variant&& other) noexcept : VARIANT(other.Detach()) {}
    ~Variant() { VariantClear(this); }

    Variant& operator=(Variant other) noexcept {
        std::swap<VARIANT>(*this, other);
        return *this;
    }

    /// Hands the value to the caller.
    VARIANT Detach() { return std::exchange<VARIANT>(*this, {}); }

    /// Lets go, and gives the place where a call may store a new value.
    VARIANT* Receive() {
        VariantClear(this);
        return this;
    }

    /// The value as VariantChangeType converts it; throws _com_error when it does not.
    Variant As(VARTYPE type) const;
    std::wstring AsText() const { return std::wstring(BstrView(As(VT_BSTR).bstrVal)); }
};
