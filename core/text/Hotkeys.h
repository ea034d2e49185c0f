#pragma once

#include <cstdint>
#include <string>

/// The flags of a shortcut value, which has them in bits 16 to 23 above its key.
enum HotkeyFlag : std::uint8_t {
    kHotkeyVirtualKey = 0x01, ///< Without it the key is a character.
    kHotkeyShift = 0x04,
    kHotkeyCtrl = 0x08,
    kHotkeyAlt = 0x10,
};

/// "Ctrl+Shift+F"; empty without a key.
std::wstring HotkeyText(std::uint32_t shortcut);

/// "Ctrl+Alt+Shift", or those of them that are set.
std::wstring HotkeyModifierText(std::uint8_t flags);

/// "Unknown" for a code without a name.
std::wstring VirtualKeyName(std::uint16_t code);

/// A caption that shows the text as it is: a menu or a button would take "&" for the mark of a key.
std::wstring EscapeMnemonics(std::wstring text);
