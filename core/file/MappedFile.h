#pragma once

#include "core/file/Bytes.h"
#include "core/file/UniqueHandle.h"

#include <memory>

namespace Tesvil::Private {

class mapped_view_win32;

/// The mapping of a whole file, which it keeps open on its own. Failures throw Tesvil::exception.
class mapped_file_win32 : public std::enable_shared_from_this<mapped_file_win32> {
public:
    mapped_file_win32(HANDLE file, DWORD protection, DWORD view_access);

    /// The range must lie inside the file.
    std::shared_ptr<mapped_view_win32> map_view(std::uint32_t offset, std::uint32_t size);

private:
    friend class mapped_view_win32;

    unique_handle m_file;
    unique_handle m_mapping;
    DWORD m_view_access;
};

/// A range of a file in memory. It stays valid after every reader of the file has gone.
class mapped_view_win32 {
public:
    mapped_view_win32(std::shared_ptr<mapped_file_win32> file, std::uint32_t offset, std::uint32_t size);
    mapped_view_win32(const mapped_view_win32&) = delete;
    mapped_view_win32& operator=(const mapped_view_win32&) = delete;
    ~mapped_view_win32();

    const std::uint8_t* data() const { return m_bytes.data(); }
    byte_span bytes() const { return m_bytes; }

private:
    std::shared_ptr<mapped_file_win32> m_file;
    const void* m_base;
    byte_span m_bytes;
};

} // namespace Tesvil::Private
