#include "core/file/MappedFile.h"

#include "core/Exceptions.h"
#include "platform/files/Mapping.h"
#include "platform/system/Errors.h"

#include <new>

namespace Tesvil::Private {

mapped_file_win32::mapped_file_win32(HANDLE file) {
    const unique_handle mapping(CreateFileMappingW(file, nullptr, PAGE_READONLY, 0, 0, nullptr));
    if (!mapping)
        throw exception("Can't map file");
    const void* start = MapViewOfFile(mapping.get(), FILE_MAP_READ, 0, 0, 0);
    if (!start && GetLastError() == ERROR_NOT_ENOUGH_MEMORY)
        throw std::bad_alloc();
    if (!start)
        throw exception("Can't map view of file");
    m_bytes = {static_cast<const std::uint8_t*>(start), Platform::SizeOfView(start)};
}

mapped_file_win32::~mapped_file_win32() {
    UnmapViewOfFile(m_bytes.data());
}

std::shared_ptr<mapped_view_win32> mapped_file_win32::map_view(std::uint32_t offset, std::uint32_t size) {
    if (offset > m_bytes.size() || size > m_bytes.size() - offset)
        throw exception("Can't map view of file");
    return std::make_shared<mapped_view_win32>(shared_from_this(), m_bytes.subspan(offset, size));
}

bool mapped_file_win32::is_readable() const {
    return Platform::IsViewReadable(m_bytes.data());
}

void mapped_file_win32::blank() {
    Platform::BlankView(m_bytes.data());
}

} // namespace Tesvil::Private
