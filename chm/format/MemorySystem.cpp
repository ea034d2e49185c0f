#include "chm/format/MemorySystem.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

constexpr std::size_t kFullAllowance = 32 << 20;

/// Not a member: the library's unpacker allocates through a copy of the system's base.
thread_local std::size_t allowance = 0;

struct OpenFile {
    MemorySystem& system;
    std::size_t position = 0;
};

OpenFile& FileOf(mspack_file* file) {
    return *reinterpret_cast<OpenFile*>(file);
}

mspack_file* Open(mspack_system* system, const char*, int) {
    return reinterpret_cast<mspack_file*>(new (std::nothrow) OpenFile{*static_cast<MemorySystem*>(system)});
}

int Read(mspack_file* handle, void* buffer, int count) {
    if (count < 0)
        return -1;
    OpenFile& file = FileOf(handle);
    const std::size_t copied = file.system.image.copy(static_cast<char*>(buffer), count, file.position);
    file.position += copied;
    return static_cast<int>(copied);
}

int Write(mspack_file* handle, void* buffer, int count) try {
    FileOf(handle).system.output.append(static_cast<const char*>(buffer), count);
    return count;
} catch (const std::exception&) {
    return -1;
}

int Seek(mspack_file* handle, off_t offset, int mode) {
    OpenFile& file = FileOf(handle);
    const off_t size = std::ssize(file.system.image);
    const off_t origin = mode == MSPACK_SYS_SEEK_START ? 0 : mode == MSPACK_SYS_SEEK_END ? size : off_t(file.position);
    if (offset < -origin || offset > size - origin)
        return -1;
    file.position = origin + offset;
    return 0;
}

void* Allocate(mspack_system*, std::size_t size) {
    if (size > allowance)
        return nullptr;
    allowance -= size;
    return std::malloc(size);
}

/// What matters comes back as an error too.
void IgnoreWarning(mspack_file*, const char*, ...) {}

} // namespace

MemorySystem::MemorySystem(std::string_view bytes)
    : mspack_system{
          .open = Open,
          .close = [](mspack_file* file) { delete reinterpret_cast<OpenFile*>(file); },
          .read = Read,
          .write = Write,
          .seek = Seek,
          .tell = [](mspack_file* file) { return static_cast<off_t>(FileOf(file).position); },
          .message = IgnoreWarning,
          .alloc = Allocate,
          .free = [](void* memory) { std::free(memory); },
          .copy = [](void* from, void* to, std::size_t size) { std::memcpy(to, from, size); },
          .null_ptr = nullptr,
      },
      image(bytes) {
    RenewAllowance();
}

void MemorySystem::RenewAllowance() {
    allowance = kFullAllowance;
}
