#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Probe::Drive {

struct Key {
    int code = 0;      ///< The virtual key.
    std::wstring text; ///< What it types without Shift.
};

/// A key by its name in a script: "F5", "Enter", "A", or a Russian letter for the key that bears it.
std::optional<Key> FindKey(std::wstring_view name);

std::wstring TypedWithShift(const Key& key);

/// The virtual key that types a letter, a digit, a blank, a line feed or a tab; 0 for other characters.
int KeyThatTypes(wchar_t character);

} // namespace Probe::Drive
