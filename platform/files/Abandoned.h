#pragma once

#include <filesystem>
#include <functional>

namespace Platform {

/// Calls the function with what this user has in the folder, has the mark in its name and hasn't changed for a day:
/// what killed programs may have left there. It must make sure that nobody holds it.
void ForEachAbandoned(const std::filesystem::path& folder, std::string_view mark,
                      const std::function<void(const std::filesystem::path&)>& visit);

} // namespace Platform
