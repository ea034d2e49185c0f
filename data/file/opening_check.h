#pragma once

#include <string>

namespace VeskData {

/// Throws std::runtime_error, which tells a publisher what to mend, for a file that the program would not open: it is
/// cut short or damaged, lacks a part that every city has, or its dates don't fit. Reads the whole file.
void check_opening(const std::wstring& path);

} // namespace VeskData
