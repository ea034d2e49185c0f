#pragma once

#include <string>
#include <string_view>

/// Whether the machine has a program for that kind of contact. They never throw and remember nothing.
bool IcqHandlerInstalled();
bool SkypeHandlerInstalled();
bool CallToInstalled();

/// Hands the number to the ICQ client through a file that stays in the temporary folder. False when the number is not
/// all digits or the file cannot be written.
bool OpenIcqContact(std::wstring_view number);

/// Failures are not reported.
void OpenSkype(std::wstring_view name);
void OpenJabber(std::wstring_view address);
void OpenCallTo(std::wstring_view number);

/// The program of a command line: its quoted start, or else its first word.
std::wstring ExtractExePath(std::wstring_view command);
