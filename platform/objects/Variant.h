#pragma once

#include "platform/objects/Bstr.h"
#include "platform/objects/Unknown.h"
#include "platform/objects/VariantTime.h"

using VARTYPE = WORD;

constexpr VARTYPE VT_EMPTY = 0;
constexpr VARTYPE VT_NULL = 1;
constexpr VARTYPE VT_I2 = 2;
constexpr VARTYPE VT_I4 = 3;
constexpr VARTYPE VT_R8 = 5;
constexpr VARTYPE VT_DATE = 7;
constexpr VARTYPE VT_BSTR = 8;
constexpr VARTYPE VT_ERROR = 10;
constexpr VARTYPE VT_BOOL = 11;
constexpr VARTYPE VT_UNKNOWN = 13;

using VARIANT_BOOL = SHORT;
constexpr VARIANT_BOOL VARIANT_TRUE = -1;
constexpr VARIANT_BOOL VARIANT_FALSE = 0;

/// A value of the type that vt names. It owns its text or its reference until VariantClear.
struct VARIANT {
    VARTYPE vt;
    union {
        double dblVal;
        DATE date;
        SHORT iVal;
        LONG lVal;
        VARIANT_BOOL boolVal;
        HRESULT scode;
        BSTR bstrVal;
        IUnknown* punkVal;
    };
};

void VariantInit(VARIANT* value);

/// These leave everything as it was when they fail; DISP_E_BADVARTYPE for a type not listed above.
HRESULT VariantClear(VARIANT* value);
HRESULT VariantCopy(VARIANT* target, const VARIANT* source);
