#pragma once

#include "core/file/Bytes.h"
#include "core/file/UniqueHandle.h"

#include <memory>

namespace Tesvil::Private {

class mapped_view_win32;

/// A whole file in memory, read-only. Failures throw Tesvil::exception, want of memory std::bad_alloc.
class mapped_file_win32 : public std::enable_shared_from_this<mapped_file_win32> {
public:
    explicit mapped_file_win32(HANDLE file);
    mapped_file_win32(const mapped_file_win32&) = delete;
    mapped_file_win32& operator=(const mapped_file_win32&) = delete;
    ~mapped_file_win32();

    std::shared_ptr<mapped_view_win32> map_view(std::uint32_t offset, std::uint32_t size);

    /// False once a page could not be read, or after `blank`: all views hold zeroes then.
    bool is_readable() const;
    void blank();

private:
    byte_span m_bytes;
};

/// A range of a file in memory. It stays valid after every reader of the file has gone.
class mapped_view_win32 {
public:
    mapped_view_win32(std::shared_ptr<mapped_file_win32> file, byte_span bytes)
        : m_file(std::move(file)), m_bytes(bytes) {}

    const std::uint8_t* data() const { return m_bytes.data(); }
    byte_span bytes() const { return m_bytes; }

private:
    std::shared_ptr<mapped_file_win32> m_file;
    byte_span m_bytes;
};

} // namespace Tesvil::Private
