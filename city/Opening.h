#pragma once

#include <string>

class City;

/// Reads all parts of a city that a view needs from the first moment on, but for the map, which its window opens.
/// Throws for a city that the program doesn't open, and tells which part is at fault.
void OpenCity(City& city);

/// For a publisher: throws, and tells what to mend, when the program would not open the file. Reads all of it.
void CheckOpening(const std::wstring& path);
