#pragma once

#include <string>

/// A distance and the time that it takes on foot, such as "400 м (5 - 8 мин. пешком)". What rounds to 0 has no time.
std::wstring FormatWalk(double metres);
