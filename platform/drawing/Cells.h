#pragma once

// What the recording of drawn letters and those who read it agree on.

#include "platform/Rect.h"

/// The pixel that decides whether a letter shows, and at which a click aims.
constexpr POINT MiddleOf(const RECT& cell) {
    return {cell.left + Width(cell) / 2, cell.top + Height(cell) / 2};
}

/// White space of any kind, also the no-break ones.
constexpr bool IsBlank(char32_t character) {
    return character <= U' ' || character == U'\u00A0' || (character >= U'\u2000' && character <= U'\u200B') ||
           character == U'\u202F';
}
