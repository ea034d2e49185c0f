#include "platform/objects/Bstr.h"

#include <algorithm>
#include <cwchar>
#include <new>

// The length takes the place of one character in front of the text.
static_assert(sizeof(wchar_t) == sizeof(UINT));

BSTR SysAllocString(const wchar_t* text) {
    return text ? SysAllocStringLen(text, static_cast<UINT>(std::wcslen(text))) : nullptr;
}

BSTR SysAllocStringLen(const wchar_t* text, UINT length) {
    wchar_t* block = new (std::nothrow) wchar_t[std::size_t{length} + 2]();
    if (!block)
        return nullptr;
    block[0] = static_cast<wchar_t>(length);
    if (text)
        std::copy_n(text, length, block + 1);
    return block + 1;
}

UINT SysStringLen(const wchar_t* text) {
    return text ? static_cast<UINT>(text[-1]) : 0;
}

void SysFreeString(BSTR text) {
    if (text)
        delete[](text - 1);
}

Bstr::Bstr(std::wstring_view text) : m_text(SysAllocStringLen(text.data(), static_cast<UINT>(text.size()))) {
    if (!m_text)
        throw std::bad_alloc();
}

Bstr::Bstr(const Bstr& other) : m_text(other.m_text ? Bstr(other.View()).Detach() : nullptr) {}
