#pragma once

#include "map/engine/data/stream/DataStream.h"

#include <cstdio>
#include <memory>
#include <string>

namespace jqMap::jqcmp {

class JQFileInputStream : public JQBoundedInputStream {
public:
    /// Throws JqException "Can not open file: " with the path.
    explicit JQFileInputStream(const std::wstring& path);
    /// Starts at the file's position. The file stays the caller's and must outlive the stream.
    explicit JQFileInputStream(std::FILE* file);

    void Close() override;

private:
    using File = std::unique_ptr<std::FILE, void (*)(std::FILE*)>;

    explicit JQFileInputStream(File file);
    static File OpenFile(const std::wstring& path);
    std::uint32_t ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) override;

    File m_file;
};

} // namespace jqMap::jqcmp
