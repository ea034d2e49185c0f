#pragma once

#include "core/file/Bytes.h"
#include "core/file/MappedFile.h"
#include "platform/files/FileInformation.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

namespace Tesvil {

/// Reads name their position and need no lock, so both modes are the same code; the mode documents the use.
struct ThreadModeMulty;
struct ThreadModeSingle;

namespace Private {

/// Owns one open file. Any thread may use it.
class file_access_win32 {
public:
    /// Throw std::runtime_error "invalid handle" when the file is not open.
    explicit file_access_win32(const std::wstring& path);
    explicit file_access_win32(HANDLE owned);

    std::uint32_t read(std::uint32_t offset, void* buffer, std::uint32_t count) const;
    std::uint32_t file_size() const;

    /// The mapping that is still in use, or else a new one.
    std::shared_ptr<mapped_file_win32> get_mapping();

    /// Whether the file is still what was opened, and could be read so far. If not, it stays so: from then on reads
    /// throw, and what is mapped holds zeroes. A file that was deleted or replaced by another is unchanged.
    bool is_intact();

private:
    BY_HANDLE_FILE_INFORMATION information() const;

    unique_handle m_file;
    const BY_HANDLE_FILE_INFORMATION m_opened;
    mutable std::atomic<bool> m_intact = true;
    std::mutex m_mapping_mutex;
    std::weak_ptr<mapped_file_win32> m_mapping;
};

} // namespace Private

/// A file open for reading. Copies share it, and the last one closes it.
template <class ThreadMode = ThreadModeMulty>
class file_read_win32 {
public:
    explicit file_read_win32(const std::wstring& path) : m_access(std::make_shared<Private::file_access_win32>(path)) {}
    /// Takes the handle over.
    explicit file_read_win32(HANDLE owned) : m_access(std::make_shared<Private::file_access_win32>(owned)) {}

    /// The number of bytes read, which is smaller than count only at the end of the file.
    std::uint32_t read(std::uint32_t offset, void* buffer, std::uint32_t count) const {
        return m_access->read(offset, buffer, count);
    }

    std::uint32_t file_size() const { return m_access->file_size(); }
    Private::file_access_win32& access() const { return *m_access; }

private:
    std::shared_ptr<Private::file_access_win32> m_access;
};

/// Whether the file begins with the text; a shorter file throws "read beyond EOF".
template <class Source>
bool has_magic(const Source& file, std::string_view magic) {
    std::string start(magic.size(), 0);
    read_exact(file, 0, start.data(), static_cast<std::uint32_t>(start.size()));
    return start == magic;
}

} // namespace Tesvil
