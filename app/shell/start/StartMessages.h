#pragma once

#include "platform/Types.h"
#include "strings/StartText.h"

#include <string>

/// Why the program, or a city, does not start.
enum class StartMessage : UINT {
    BaseNotStarted = StartText::kCityNotStarted,
    NotRegistered = StartText::kNotRegistered,
    CannotStart = StartText::kCannotStart,
    BadCommandLine = StartText::kBadCommandLine,
    SettingsDamaged = StartText::kSettingsDamaged,
    SettingsNotSaved = StartText::kSettingsNotSaved,
};

/// A warning box, with the detail below the text. While the program works unseen, a line on the standard error stream.
void ShowStartMessage(StartMessage message, const std::wstring& detail = {});

/// For a text that is neither the path nor the name of a city.
void ShowCityNotFound(const std::wstring& text);

void ShowNoCityAtAll();

/// Tells what has happened to the settings, once. False when there is nothing to tell, or nobody to be told.
bool ShowSettingsTrouble();

/// When that fails, the user may try it again and again, if anybody looks on.
void SaveSettingsAtEnd();

/// Whether the environment names a display. There may still be none: RequireUser waits until that is known.
bool IsDisplayNamed();

/// Whether anybody can see the windows. If not, it says so on the standard error stream, and the program is to end.
bool RequireUser();
