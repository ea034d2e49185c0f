#pragma once

#include "platform/Types.h"

#include <string_view>
#include <utility>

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

/// Owns a text, or null. Making and copying one throws std::bad_alloc when memory runs out.
class Bstr {
public:
    Bstr() = default;
    explicit Bstr(std::wstring_view text);
    Bstr(const Bstr& other);
    Bstr(Bstr&& other) noexcept : m_text(other.Detach()) {}
    ~Bstr() { SysFreeString(m_text); }

    Bstr& operator=(Bstr other) noexcept {
        std::swap(m_text, other.m_text);
        return *this;
    }

    BSTR Get() const { return m_text; }
    std::wstring_view View() const { return BstrView(m_text); }

    /// Hands the text to the caller.
    BSTR Detach() { return std::exchange(m_text, nullptr); }

    /// Lets go, and gives the place where a call may store a new text.
    BSTR* Receive() {
        *this = {};
        return &m_text;
    }

private:
    BSTR m_text = nullptr;
};
