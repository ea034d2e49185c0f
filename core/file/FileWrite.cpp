#include "core/file/FileWrite.h"

#include "platform/files/FileInformation.h"
#include "platform/system/Errors.h"

namespace Tesvil {

void throw_write_failure(const std::string& message) {
    if (GetLastError() == ERROR_DISK_FULL)
        throw disk_full_exception(message);
    throw std::runtime_error(message);
}

file_write_win32::file_write_win32(std::wstring path, DWORD disposition)
    : m_path(std::move(path)), m_file(CreateFileW(m_path.c_str(), GENERIC_READ | GENERIC_WRITE, 0, nullptr, disposition,
                                                  FILE_ATTRIBUTE_NORMAL, nullptr)) {
    if (m_file.get() == INVALID_HANDLE_VALUE)
        throw_write_failure("invalid handle");
    if (!IsFileAtPath(m_file.get(), m_path.c_str()))
        throw std::runtime_error("invalid handle");
}

std::uint32_t file_write_win32::Size() const {
    DWORD high = 0;
    const DWORD size = GetFileSize(m_file.get(), &high);
    if (size == INVALID_FILE_SIZE || high != 0)
        throw std::runtime_error("can't read data");
    return size;
}

std::string file_write_win32::ReadAll() const {
    std::string bytes(Size(), '\0');
    const OVERLAPPED start{};
    DWORD count = 0;
    if (!ReadFile(m_file.get(), bytes.data(), bytes.size(), &count, &start) || count != bytes.size())
        throw std::runtime_error("can't read data");
    return bytes;
}

void file_write_win32::WriteAt(std::uint32_t offset, std::string_view bytes) {
    const OVERLAPPED position{.Offset = offset};
    DWORD count = 0;
    if (!WriteFile(m_file.get(), bytes.data(), bytes.size(), &count, &position))
        throw_write_failure("can't write data");
    if (count != bytes.size())
        throw std::runtime_error("can't write data");
}

void file_write_win32::Flush() {
    if (!FlushFileBuffers(m_file.get()))
        throw_write_failure("can't write data");
}

} // namespace Tesvil
