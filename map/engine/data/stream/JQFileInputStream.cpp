#include "map/engine/data/stream/JQFileInputStream.h"

#include "map/engine/data/JqException.h"
#include "platform/files/Paths.h"

#include <algorithm>

namespace jqMap::jqcmp {
namespace {

std::uint32_t SizeOf(std::FILE* file) {
    const long position = std::ftell(file);
    std::fseek(file, 0, SEEK_END);
    const long size = std::ftell(file);
    std::fseek(file, position, SEEK_SET);
    return static_cast<std::uint32_t>(std::clamp<long>(size, 0, UINT32_MAX));
}

} // namespace

JQFileInputStream::JQFileInputStream(const std::wstring& path) : JQFileInputStream(OpenFile(path)) {}

JQFileInputStream::JQFileInputStream(std::FILE* file) : JQFileInputStream(File(file, [](std::FILE*) {})) {}

JQFileInputStream::JQFileInputStream(File file) : JQBoundedInputStream(SizeOf(file.get())), m_file(std::move(file)) {
    Seek(std::ftell(m_file.get()), kFromStart);
}

JQFileInputStream::File JQFileInputStream::OpenFile(const std::wstring& path) {
    File file(std::fopen(Platform::NativePath(path).c_str(), "rbe"), [](std::FILE* open) { std::fclose(open); });
    if (!file)
        throw JqException(L"Can not open file: " + path);
    return file;
}

void JQFileInputStream::Close() {
    JQBoundedInputStream::Close();
    m_file.reset();
}

std::uint32_t JQFileInputStream::ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) {
    if (std::fseek(m_file.get(), position, SEEK_SET) != 0)
        return 0;
    return static_cast<std::uint32_t>(std::fread(buffer, 1, count, m_file.get()));
}

} // namespace jqMap::jqcmp
