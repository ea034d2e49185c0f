#include "core/file/MappedFile.h"

#include "core/Exceptions.h"
#include "platform/system/Mapping.h"
#include "platform/system/Process.h"

namespace Tesvil::Private {
namespace {

HANDLE duplicate(HANDLE file) {
    HANDLE copy = nullptr;
    if (!DuplicateHandle(GetCurrentProcess(), file, GetCurrentProcess(), &copy, 0, FALSE, DUPLICATE_SAME_ACCESS))
        throw exception("Can't duplicate handle");
    return copy;
}

std::uint32_t granularity() {
    SYSTEM_INFO info;
    GetSystemInfo(&info);
    return info.dwAllocationGranularity;
}

} // namespace

mapped_file_win32::mapped_file_win32(HANDLE file, DWORD protection, DWORD view_access)
    : m_file(duplicate(file)), m_mapping(CreateFileMappingW(m_file.get(), nullptr, protection, 0, 0, nullptr)),
      m_view_access(view_access) {
    if (!m_mapping)
        throw exception("Can't map file");
}

std::shared_ptr<mapped_view_win32> mapped_file_win32::map_view(std::uint32_t offset, std::uint32_t size) {
    return std::make_shared<mapped_view_win32>(shared_from_this(), offset, size);
}

mapped_view_win32::mapped_view_win32(std::shared_ptr<mapped_file_win32> file, std::uint32_t offset, std::uint32_t size)
    : m_file(std::move(file)) {
    const std::uint32_t lead = offset % granularity();
    m_base = MapViewOfFile(m_file->m_mapping.get(), m_file->m_view_access, 0, offset - lead, std::size_t{size} + lead);
    if (!m_base)
        throw exception("Can't map view of file");
    m_bytes = {static_cast<const std::uint8_t*>(m_base) + lead, size};
}

mapped_view_win32::~mapped_view_win32() {
    UnmapViewOfFile(m_base);
}

} // namespace Tesvil::Private
