#pragma once

#include "platform/sync/Clock.h"

#include <cstddef>

namespace UpdATLEx {

/// Tells a peer that trickles from one with a slow line.
class Pace {
public:
    static constexpr std::size_t kPiece = 64 << 10;

    /// To be told of all bytes that come. False when the current piece has taken longer than that many milliseconds.
    bool Keeps(std::size_t bytes, DWORD time) {
        const DWORD now = GetTickCount();
        if (m_bytes == 0)
            m_start = now;
        m_bytes += bytes;
        if (m_bytes >= kPiece)
            m_bytes = 0;
        return now - m_start <= time;
    }

private:
    std::size_t m_bytes = 0;
    DWORD m_start = 0;
};

} // namespace UpdATLEx
