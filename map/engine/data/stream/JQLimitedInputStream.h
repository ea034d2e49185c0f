#pragma once

#include "map/engine/data/stream/DataStream.h"

#include <limits>
#include <memory>

namespace jqMap::jqcmp {

/// A window on a stretch of another stream, cut to what that has. Several windows may share one stream.
class JQLimitedInputStream : public JQBoundedInputStream {
public:
    static constexpr std::uint32_t kToEnd = std::numeric_limits<std::uint32_t>::max();

    /// `inner` must outlive the window.
    JQLimitedInputStream(IDataInputStream& inner, std::uint32_t start, std::uint32_t length);
    JQLimitedInputStream(std::unique_ptr<IDataInputStream> inner, std::uint32_t start, std::uint32_t length);

    /// Closes the inner stream only when the window owns it.
    void Close() override;

private:
    std::uint32_t ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) override;

    IDataInputStream& m_inner;
    std::unique_ptr<IDataInputStream> m_owned;
    std::uint32_t m_start;
};

} // namespace jqMap::jqcmp
