#include "platform/system/Mapping.h"

#include "platform/system/FileObject.h"

#include <map>
#include <mutex>
#include <sys/mman.h>
#include <sys/stat.h>

using namespace Platform;

namespace {

struct MappingObject : KernelObject {
    std::shared_ptr<FileObject> file;
    std::uint64_t size = 0;
    bool writable = false;
};

struct ViewTable {
    std::mutex mutex;
    std::map<const void*, std::size_t> sizes;
};

ViewTable& Views() {
    static auto& views = *new ViewTable; // static objects of the program unmap their views at exit
    return views;
}

DWORD Granularity() {
    return static_cast<DWORD>(sysconf(_SC_PAGESIZE));
}

std::nullptr_t Refuse(DWORD error) {
    SetLastError(error);
    return nullptr;
}

} // namespace

void GetSystemInfo(SYSTEM_INFO* info) {
    info->dwAllocationGranularity = Granularity();
}

HANDLE CreateFileMappingW(HANDLE file, SECURITY_ATTRIBUTES*, DWORD protection, DWORD sizeHigh, DWORD sizeLow,
                          const wchar_t* name) {
    if (sizeHigh || sizeLow || name)
        return Refuse(ERROR_NOT_SUPPORTED);
    const auto mapping = std::make_shared<MappingObject>();
    mapping->file = FromHandle<FileObject>(file);
    mapping->writable = protection == PAGE_READWRITE;
    if (!mapping->file)
        return nullptr;
    if (!mapping->file->readable || (mapping->writable && !mapping->file->writable))
        return Refuse(ERROR_ACCESS_DENIED);

    struct stat status;
    if (fstat(mapping->file->descriptor.Get(), &status) != 0 || status.st_size == 0)
        return Refuse(ERROR_FILE_INVALID);
    mapping->size = status.st_size;
    return OpenHandle(mapping);
}

void* MapViewOfFile(HANDLE handle, DWORD access, DWORD offsetHigh, DWORD offsetLow, std::size_t size) {
    const auto mapping = FromHandle<MappingObject>(handle);
    if (!mapping)
        return nullptr;
    const std::uint64_t offset = std::uint64_t{offsetHigh} << 32 | offsetLow;
    const bool writes = access & FILE_MAP_WRITE;
    if (offset % Granularity() != 0)
        return Refuse(ERROR_MAPPED_ALIGNMENT);
    if (offset >= mapping->size || size > mapping->size - offset || (writes && !mapping->writable))
        return Refuse(ERROR_ACCESS_DENIED);

    const std::size_t length = size ? size : mapping->size - offset;
    void* address = mmap(nullptr, length, writes ? PROT_READ | PROT_WRITE : PROT_READ, MAP_SHARED,
                         mapping->file->descriptor.Get(), static_cast<off_t>(offset));
    if (address == MAP_FAILED) {
        FailWithErrno();
        return nullptr;
    }
    std::lock_guard lock(Views().mutex);
    Views().sizes[address] = length;
    return address;
}

BOOL UnmapViewOfFile(const void* address) {
    std::lock_guard lock(Views().mutex);
    const auto view = Views().sizes.extract(address);
    if (!view)
        return Fail(ERROR_INVALID_ADDRESS);
    return munmap(const_cast<void*>(address), view.mapped()) == 0 || FailWithErrno();
}
