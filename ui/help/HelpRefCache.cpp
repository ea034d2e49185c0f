#include "ui/help/HelpRefCache.h"

#include "platform/sync/WallClock.h"

#include <algorithm>

namespace {

constexpr std::size_t kCapacity = 2;
constexpr std::time_t kMaximumAgeSeconds = 600;

} // namespace

std::shared_ptr<CHelpRefFile> HelpRefCache::Find(std::uint32_t fileId) {
    const auto found = m_entries.find(fileId);
    if (found == m_entries.end())
        return nullptr;
    found->second.lastUse = GetWallClockSeconds();
    return found->second.file;
}

void HelpRefCache::Insert(std::uint32_t fileId, std::shared_ptr<CHelpRefFile> file) {
    const std::time_t now = GetWallClockSeconds();
    if (m_entries.size() >= kCapacity)
        Purge(now);
    m_entries[fileId] = {std::move(file), now};
}

void HelpRefCache::Purge(std::time_t now) {
    // After the clock was set back, these would never grow old.
    std::erase_if(m_entries, [&](const auto& entry) { return entry.second.lastUse > now; });

    while (m_entries.size() >= kCapacity) {
        const auto oldest =
            std::ranges::min_element(m_entries, {}, [](const auto& entry) { return entry.second.lastUse; });
        if (now - oldest->second.lastUse < kMaximumAgeSeconds)
            return;
        m_entries.erase(oldest);
    }
}
