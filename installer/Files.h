#pragma once

#include "platform/system/FileObject.h"

#include <cstdint>
#include <filesystem>
#include <string_view>

// All of this throws std::system_error with the file's path.

namespace Installer {

/// Refuses what is no plain file, such as a pipe.
Platform::Descriptor OpenPlainFile(const std::filesystem::path& path);
std::uint64_t SizeOf(const Platform::Descriptor& file);

/// Writes a part of the open file as a new one, which only its owner may change.
void CopyPart(const Platform::Descriptor& source, std::uint64_t offset, std::uint64_t size,
              const std::filesystem::path& target, bool isExecutable = false);

/// The new file is on the disk when this returns.
void WriteNewFile(const std::filesystem::path& path, std::string_view text);

/// Returns when the file, or the folder's list of names, is on the disk.
void Sync(const std::filesystem::path& path);

[[noreturn]] void ThrowErrno(const std::filesystem::path& path);

/// Whether both are plain files with the same bytes and rights. The first must exist.
bool AreAlike(const std::filesystem::path& one, const std::filesystem::path& other);

} // namespace Installer
