#include "plugins/layers/frame/FormerContent.h"

#include "platform/system/FileContent.h"
#include "platform/system/Paths.h"

#include <algorithm>
#include <new>
#include <vector>

namespace LumoLayer {

static constexpr std::size_t kBlock = 1 << 20;

/// Block by block, for it can be large.
FormerContent::FormerContent(const std::wstring& path) : m_file(std::tmpfile()) {
    const File source(std::fopen(Platform::NativePath(path).c_str(), "rbe"));
    std::vector<char> block(kBlock);
    bool isWhole = m_file != nullptr;
    while (const std::size_t size = isWhole && source ? std::fread(block.data(), 1, kBlock, source.get()) : 0)
        isWhole = std::fwrite(block.data(), 1, size, m_file.get()) == size;
    if (!isWhole || std::fflush(m_file.get()) != 0)
        Take(Platform::ReadFileContent(path).value_or(""));
}

void FormerContent::Take(std::string_view bytes) {
    const auto write = [&] {
        std::FILE* const file = m_file.get();
        return file && std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size() && std::fflush(file) == 0;
    };
    m_file.reset(std::tmpfile());
    if (write())
        return;
    m_file.reset(fmemopen(nullptr, bytes.size() + 1, "w+"));
    if (!write())
        throw std::bad_alloc();
}

bool FormerContent::IsIn(const std::wstring& path) const {
    const File other(std::fopen(Platform::NativePath(path).c_str(), "rbe"));
    std::rewind(m_file.get());
    std::vector<char> ours(kBlock), theirs(kBlock);
    std::size_t size = kBlock;
    while (other && size > 0) {
        size = std::fread(ours.data(), 1, kBlock, m_file.get());
        if (std::fread(theirs.data(), 1, kBlock, other.get()) != size ||
            !std::equal(ours.begin(), ours.begin() + size, theirs.begin()))
            return false;
    }
    return other && !std::ferror(other.get());
}

std::string FormerContent::Bytes() const {
    std::string bytes;
    std::vector<char> block(kBlock);
    std::rewind(m_file.get());
    while (const std::size_t size = std::fread(block.data(), 1, kBlock, m_file.get()))
        bytes.append(block.data(), size);
    return bytes;
}

} // namespace LumoLayer
