#pragma once

#include <string_view>

/// Runs the installer on a package that matches its sign file, and returns when it has ended. Both files are read and
/// the log is written with the rights of the calling user. What is checked and installed are copies that nobody else
/// can reach. Throws an exception with a text for the user when nothing was started.
void InstallCheckedPackage(std::wstring_view package, std::wstring_view sign, std::wstring_view log);
