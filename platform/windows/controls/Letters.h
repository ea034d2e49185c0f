#pragma once

// Letters that the user types to a control, in any case.

#include "platform/Types.h"
#include "platform/text/LetterCase.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Platform {

/// The folded letter after the first single "&"; 0 when there is none.
wchar_t MnemonicOf(std::wstring_view text);

/// Whether a WM_CHAR is the folded letter, or a pressed key bears it in the Latin or the Russian layout.
bool NamesLetter(UINT message, WPARAM code, wchar_t letter);

/// Finds a row of a list by the letters that the user types in quick succession.
class TypeAhead {
public:
    /// Searches from the current row, which may be -1, going round. One letter again and again steps through its rows.
    std::optional<int> Find(wchar_t letter, int current, int count, const std::function<std::wstring(int)>& textOf);

private:
    std::wstring m_typed;
    DWORD m_lastTime = 0;
};

} // namespace Platform
