#pragma once

#include <filesystem>

namespace PackageMaker {

/// Throws, with the file's name and the reason, for a city's data file in the folder that the program would not open.
void CheckCityFiles(const std::filesystem::path& folder);

} // namespace PackageMaker
