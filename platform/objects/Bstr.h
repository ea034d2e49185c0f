#pragma once

#include "platform/Types.h"

#include <string_view>

/// A text that knows its length, so it may hold U+0000; a zero follows it. Null is not the same as empty.
using BSTR = wchar_t*;

/// Null for a null text, and when memory runs out.
BSTR SysAllocString(const wchar_t* text);
/// A null text gives that many zeros.
BSTR SysAllocStringLen(const wchar_t* text, UINT length);
/// These accept null.
UINT SysStringLen(const wchar_t* text);
void SysFreeString(BSTR text);

inline std::wstring_view BstrView(BSTR text) {
    return {text, SysStringLen(text)};
}
