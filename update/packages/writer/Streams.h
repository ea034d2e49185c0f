#pragma once

#include <filesystem>
#include <fstream>
#include <functional>
#include <string_view>

// All of this throws when a file cannot be read or written.

namespace UpdateServerLib {

/// The stream throws at any later failure too, so close it before the file is used.
std::ofstream CreateOutput(const std::filesystem::path& path);

void WriteWholeFile(const std::filesystem::path& path, std::string_view bytes);

/// Hands the file over piece by piece.
void ReadInPieces(const std::filesystem::path& path, const std::function<void(std::string_view)>& take);

/// Appends one gzip stream of all the sources to the target, which need not exist. It holds no name and no time.
void AppendGzipped(const std::filesystem::path& target, std::initializer_list<std::filesystem::path> sources);

} // namespace UpdateServerLib
