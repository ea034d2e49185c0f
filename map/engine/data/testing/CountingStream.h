#pragma once

#include "map/engine/data/stream/JQMemoryStream.h"

namespace jqMap::jqcmp {

class CountingStream : public JQMemoryInputStream {
public:
    using JQMemoryInputStream::JQMemoryInputStream;

    std::uint32_t Read(void* buffer, std::uint32_t count) override {
        bytesRead += count;
        return JQMemoryInputStream::Read(buffer, count);
    }

    std::size_t bytesRead = 0;
};

} // namespace jqMap::jqcmp
