#include "core/file/FileRead.h"

#include "platform/files/Files.h"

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
                                    OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr)) {}

file_access_win32::file_access_win32(HANDLE owned) : m_file(checked(owned)), m_opened(information()) {}

BY_HANDLE_FILE_INFORMATION file_access_win32::information() const {
    BY_HANDLE_FILE_INFORMATION information{};
    GetFileInformationByHandle(m_file.get(), &information);
    return information;
}

std::uint32_t file_access_win32::read(std::uint32_t offset, void* buffer, std::uint32_t count) const {
    if (!m_intact)
        throw std::runtime_error("file has changed");
    const OVERLAPPED position{offset, 0};
    DWORD done = 0;
    if (!ReadFile(m_file.get(), buffer, count, &done, &position)) {
        m_intact = false;
        throw std::runtime_error(GetLastError() == ERROR_SEEK ? "can't seek" : "can't read data");
    }
    return done;
}

std::uint32_t file_access_win32::file_size() const {
    const DWORD size = GetFileSize(m_file.get(), nullptr);
    if (size == INVALID_FILE_SIZE)
        throw std::runtime_error("file_size() failed");
    return size;
}

std::shared_ptr<mapped_file_win32> file_access_win32::get_mapping() {
    std::lock_guard lock(m_mapping_mutex);
    auto mapping = m_mapping.lock();
    if (!mapping)
        m_mapping = mapping = std::make_shared<mapped_file_win32>(m_file.get());
    return mapping;
}

bool file_access_win32::is_intact() {
    const auto now = information();
    const bool is_same = now.ftLastWriteTime == m_opened.ftLastWriteTime && now.nFileSizeLow == m_opened.nFileSizeLow &&
                         now.nFileSizeHigh == m_opened.nFileSizeHigh;

    std::lock_guard lock(m_mapping_mutex);
    const auto mapping = m_mapping.lock();
    m_intact = m_intact && is_same && (!mapping || mapping->is_readable());
    if (!m_intact && mapping && mapping->is_readable())
        mapping->blank();
    return m_intact;
}

} // namespace Tesvil::Private
