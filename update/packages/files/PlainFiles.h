#pragma once

#include "platform/files/FileObject.h"

#include <cstdint>
#include <filesystem>
#include <string_view>
#include <sys/types.h>

// All of this throws std::system_error with the file's path.

namespace UpdateServerLib {

/// Refuses what is no plain file, such as a pipe.
Platform::Descriptor OpenPlainFile(const std::filesystem::path& path);
std::uint64_t SizeOf(const Platform::Descriptor& file);

/// Who may do what with a new file. Only its owner may ever change it.
constexpr mode_t kPrivateMode = 0600, kPlainMode = 0644, kExecutableMode = 0755;

/// Writes a part of the open file as a new one.
void CopyPart(const Platform::Descriptor& source, std::uint64_t offset, std::uint64_t size,
              const std::filesystem::path& target, mode_t mode);

/// The new file is on the disk when this returns.
void WriteNewFile(const std::filesystem::path& path, std::string_view text);

/// Returns when the file, or the folder's list of names, is on the disk.
void Sync(const std::filesystem::path& path);

[[noreturn]] void ThrowErrno(const std::filesystem::path& path);

/// Whether both are plain files with the same bytes and rights. The first must exist.
bool AreAlike(const std::filesystem::path& one, const std::filesystem::path& other);

} // namespace UpdateServerLib
