#pragma once

#include "core/file/FileView.h"
#include "map/engine/data/stream/DataStream.h"

namespace jqMap::jqcmp {

/// Reads a stretch of a shared file, which it keeps open, without disturbing the file's other readers.
class JQViewInputStream : public JQBoundedInputStream {
public:
    explicit JQViewInputStream(Tesvil::file_view view) : JQBoundedInputStream(view.size()), m_view(std::move(view)) {}

private:
    std::uint32_t ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) override {
        return m_view.read(position, buffer, count);
    }

    Tesvil::file_view m_view;
};

} // namespace jqMap::jqcmp
