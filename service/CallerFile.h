#pragma once

#include "platform/files/FileObject.h"

#include <cstdint>
#include <filesystem>
#include <string_view>

/// A file that a caller has named, opened with the rights of the calling user.
class CallerFile {
public:
    enum class Access { Read, Write };

    /// For writing, the file is made if need be.
    CallerFile(std::wstring_view path, Access access);

    /// False when the user has no such file, or may not do that with it.
    bool IsOpen() const { return m_file.Get() >= 0; }

    // A folder, pipe or device is open, but has no size, and the others throw for it.

    std::uint64_t Size() const;
    /// Copies at most so many bytes to a file of the same name in that folder, and gives its path.
    std::filesystem::path CopyInto(const std::filesystem::path& folder, std::uint64_t most) const;

    /// Throws when it can't be written to.
    void CheckWritable() const;
    /// Adds what is in that file, if there is one.
    void Append(const std::filesystem::path& source) const;

private:
    const std::filesystem::path m_path;
    const Platform::Descriptor m_file;
    const bool m_isRegular;
};
