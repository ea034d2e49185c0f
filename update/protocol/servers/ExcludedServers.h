#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

namespace UpdateUtil {

/// The servers that have failed, and are not asked for a while, whatever the user sets his clock to. Any thread may use
/// it.
class ExcludedServers {
public:
    /// For ten minutes the first time, and for three hours ever after. While it is excluded, nothing changes.
    void Exclude(const std::wstring& server);

    /// Those that are not excluded now, in their order.
    std::vector<std::wstring> Filter(std::vector<std::wstring> servers) const;
    /// As GetTickCount64 counts; nothing when it is not excluded now.
    std::optional<std::uint64_t> GetExpiry(const std::wstring& server) const;

    /// Also forgets who has failed before.
    void Clear();

private:
    mutable std::mutex m_mutex;
    std::map<std::wstring, std::uint64_t> m_expiries; ///< Past ones stay: they tell a second failure from a first.
};

} // namespace UpdateUtil
