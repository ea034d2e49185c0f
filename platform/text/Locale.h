#pragma once

#include "platform/Types.h"

using LANGID = WORD;

constexpr LANGID LANGID_ENGLISH_US = 0x0409;
constexpr LANGID LANGID_ITALIAN = 0x0410;
constexpr LANGID LANGID_RUSSIAN = 0x0419;
constexpr LANGID LANGID_KAZAKH = 0x043F;

/// The language that the environment names (LC_ALL, LC_MESSAGES, LANG); English for any but the four above.
LANGID GetUserDefaultLangID();

/// A thread starts with the user's language. Setting returns the language then in force; 0 only asks.
LANGID SetThreadUILanguage(LANGID language);
LANGID GetThreadUILanguage();
