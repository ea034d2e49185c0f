#pragma once

#include "core/file/UniqueHandle.h"

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Tesvil {

/// What was to be written has no room.
class disk_full_exception : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// For a writing call that has just failed: a disk_full_exception if that was why, else a std::runtime_error.
[[noreturn]] void throw_write_failure(const std::string& message);

/// A file open for reading and writing, which nobody else can open meanwhile. Failures throw std::runtime_error.
class file_write_win32 {
public:
    /// The disposition is that of CreateFileW. Throws "invalid handle", also when somebody else has the file, or has
    /// deleted or replaced it just now.
    file_write_win32(std::wstring path, DWORD disposition);

    const std::wstring& Path() const { return m_path; }
    std::uint32_t Size() const;

    std::string ReadAll() const;
    void WriteAt(std::uint32_t offset, std::string_view bytes);
    /// Returns when all is on the disk.
    void Flush();

private:
    std::wstring m_path;
    unique_handle m_file;
};

} // namespace Tesvil
