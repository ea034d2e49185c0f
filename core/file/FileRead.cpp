#include "core/file/FileRead.h"

#include "platform/system/Files.h"

#include <stdexcept>

namespace Tesvil::Private {
namespace {

HANDLE checked(HANDLE file) {
    if (!file || file == INVALID_HANDLE_VALUE)
        throw std::runtime_error("invalid handle");
    return file;
}

} // namespace

file_access_win32::file_access_win32(const std::wstring& path)
    : file_access_win32(CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr,
                                    OPEN_EXISTING, FILE_FLAG_RANDOM_ACCESS | FILE_ATTRIBUTE_NORMAL, nullptr)) {}

file_access_win32::file_access_win32(HANDLE owned) : m_file(checked(owned)) {}

std::uint32_t file_access_win32::read(std::uint32_t offset, void* buffer, std::uint32_t count) const {
    const OVERLAPPED position{offset, 0};
    DWORD done = 0;
    if (!ReadFile(m_file.get(), buffer, count, &done, &position))
        throw std::runtime_error(GetLastError() == ERROR_SEEK ? "can't seek" : "can't read data");
    return done;
}

std::uint32_t file_access_win32::file_size() const {
    const DWORD size = GetFileSize(m_file.get(), nullptr);
    if (size == INVALID_FILE_SIZE)
        throw std::runtime_error("file_size() failed");
    return size;
}

std::shared_ptr<mapped_file_win32> file_access_win32::get_mapping(DWORD protection, DWORD view_access) {
    std::lock_guard lock(m_mapping_mutex);
    auto mapping = m_mapping.lock();
    if (!mapping)
        m_mapping = mapping = std::make_shared<mapped_file_win32>(m_file.get(), protection, view_access);
    return mapping;
}

} // namespace Tesvil::Private
