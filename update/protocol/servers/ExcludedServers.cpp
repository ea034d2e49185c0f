#include "update/protocol/servers/ExcludedServers.h"

#include "platform/sync/Clock.h"

namespace UpdateUtil {
namespace {

constexpr std::uint64_t kFirstExclusion = 600'000;
constexpr std::uint64_t kLaterExclusion = 10'800'000;

} // namespace

void ExcludedServers::Exclude(const std::wstring& server) {
    const std::uint64_t now = GetTickCount64();
    const std::lock_guard lock(m_mutex);
    const auto [expiry, isFirst] = m_expiries.try_emplace(server, now + kFirstExclusion);
    if (!isFirst && expiry->second <= now)
        expiry->second = now + kLaterExclusion;
}

std::vector<std::wstring> ExcludedServers::Filter(std::vector<std::wstring> servers) const {
    std::erase_if(servers, [this](const std::wstring& server) { return GetExpiry(server).has_value(); });
    return servers;
}

std::optional<std::uint64_t> ExcludedServers::GetExpiry(const std::wstring& server) const {
    const std::uint64_t now = GetTickCount64();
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
