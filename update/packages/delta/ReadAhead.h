#pragma once

#include "core/file/Bytes.h"

#include <algorithm>
#include <string>

namespace DiffLib {

/// Makes many small reads of a file cheap when they lie near each other. The file must outlive it.
template <class File>
class ReadAhead {
public:
    explicit ReadAhead(const File& file) : m_file(file) {}

    /// Exactly that many bytes, valid until the next call. Throws "read beyond EOF".
    std::string_view Read(std::uint32_t offset, std::uint32_t count) {
        if (count == 0)
            return {};
        if (offset < m_start || std::uint64_t{offset} + count > m_start + m_window.size())
            Fill(offset, count);
        return std::string_view(m_window).substr(offset - m_start, count);
    }

private:
    static constexpr std::uint32_t kLeastWindow = 2048;

    void Fill(std::uint32_t offset, std::uint32_t count) {
        m_start = offset;
        m_window.resize(std::max(count, kLeastWindow));
        m_window.resize(m_file.read(offset, m_window.data(), m_window.size()));
        if (m_window.size() < count)
            Tesvil::throw_beyond_eof();
    }

    const File& m_file;
    std::uint32_t m_start = 0;
    std::string m_window;
};

} // namespace DiffLib
