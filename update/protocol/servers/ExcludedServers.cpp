#include "update/protocol/servers/ExcludedServers.h"

namespace UpdateUtil {
namespace {

constexpr std::chrono::seconds kFirstExclusion{600};
constexpr std::chrono::seconds kLaterExclusion{10'800};

} // namespace

void ExcludedServers::Exclude(const std::wstring& server) {
    const WallTime now = std::chrono::floor<std::chrono::seconds>(GetWallClock());
    const std::lock_guard lock(m_mutex);
    const auto [expiry, isFirst] = m_expiries.try_emplace(server, now + kFirstExclusion);
    if (!isFirst && expiry->second <= now)
        expiry->second = now + kLaterExclusion;
}

std::vector<std::wstring> ExcludedServers::Filter(std::vector<std::wstring> servers) const {
    std::erase_if(servers, [this](const std::wstring& server) { return GetExpiry(server).has_value(); });
    return servers;
}

std::optional<WallTime> ExcludedServers::GetExpiry(const std::wstring& server) const {
    const WallTime now = GetWallClock();
    const std::lock_guard lock(m_mutex);
    const auto found = m_expiries.find(server);
    if (found == m_expiries.end() || found->second <= now)
        return std::nullopt;
    return found->second;
}

void ExcludedServers::Clear() {
    const std::lock_guard lock(m_mutex);
    m_expiries.clear();
}

} // namespace UpdateUtil
