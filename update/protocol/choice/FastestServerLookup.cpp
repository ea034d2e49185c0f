#include "update/protocol/choice/FastestServerLookup.h"

#include "core/file/UniqueHandle.h"
#include "platform/sync/Sync.h"
#include "update/protocol/Stopping.h"

namespace UpdateServerLib {
namespace FastestServerLookup {
namespace {

bool IsServerError(int status) {
    return status >= 500 && status <= 599;
}

/// What the threads of one lookup share.
class LookupContext {
public:
    explicit LookupContext(HANDLE stopEvent) : m_stopEvent(stopEvent) {}

    void RunCheck(const Candidate& candidate) try {
        candidate.check([this] { return IsDone(); });
        SetWinner(candidate);
    } catch (const Curl::Error::Authentication&) {
        SetAuthenticationFailed();
    } catch (const Curl::Error::HttpFailed& error) {
        if (IsServerError(error.status))
            AddUnavailable(candidate.server);
    } catch (...) {
        // It has lost, and says nothing about the server that lasts.
    }

    /// When all threads have ended.
    LookupResult TakeResult() {
        m_result.stopped = UpdateUtil::IsStopped(m_stopEvent);
        m_result.authenticationFailed &= m_result.server.empty();
        std::erase(m_result.unavailableServers, m_result.server);
        return std::move(m_result);
    }

private:
    bool IsDone() const { return m_hasWinner || UpdateUtil::IsStopped(m_stopEvent); }

    void SetWinner(const Candidate& candidate) {
        const std::lock_guard lock(m_mutex);
        if (m_hasWinner.exchange(true))
            return;
        m_result.server = candidate.server;
        m_result.protocol = candidate.protocol;
    }

    void SetAuthenticationFailed() {
        const std::lock_guard lock(m_mutex);
        m_result.authenticationFailed = true;
    }

    /// A server has a check for each protocol, and naming it twice would earn it the long exclusion at once.
    void AddUnavailable(const std::wstring& server) {
        const std::lock_guard lock(m_mutex);
        if (std::ranges::count(m_result.unavailableServers, server) == 0)
            m_result.unavailableServers.push_back(server);
    }

    const HANDLE m_stopEvent;
    std::atomic<bool> m_hasWinner = false;
    std::mutex m_mutex;
    LookupResult m_result;
};

/// Threads that begin together when it ends, so that the first one made has no lead. Its end waits for theirs.
class Race {
public:
    ~Race() {
        SetEvent(m_start.get());
        for (const Tesvil::unique_handle& thread : m_threads)
            WaitForSingleObject(thread.get(), INFINITE);
    }

    /// Work whose thread cannot be made takes no part.
    void Enter(std::function<void()> work) {
        m_threads.emplace_back().reset(CreateThread([start = m_start.get(), work = std::move(work)] {
            WaitForSingleObject(start, INFINITE);
            work();
        }));
    }

private:
    const Tesvil::unique_handle m_start{CreateEventW(nullptr, TRUE, FALSE, nullptr)};
    std::vector<Tesvil::unique_handle> m_threads;
};

void RunChecks(const std::vector<Candidate>& candidates, LookupContext& context) {
    Race race;
    for (const Candidate& candidate : candidates)
        race.Enter([&] { context.RunCheck(candidate); });
}

} // namespace

LookupResult FindFastestServer(const std::vector<Candidate>& candidates, HANDLE stopEvent) {
    if (candidates.empty())
        return {};

    LookupContext context(stopEvent);
    RunChecks(candidates, context);
    return context.TakeResult();
}

} // namespace FastestServerLookup

bool CheckProxyAuthentication(const std::vector<std::wstring>& servers, const ProxyParams& proxy, HANDLE stopEvent,
                              bool& refused, DWORD timeout) try {
    if (proxy.host.empty() || !proxy.use_auth)
        return true;

    const std::wstring& server = servers[std::minstd_rand(GetTickCount())() % servers.size()];
    CurlHttpGet(server + L"/ping", proxy, Curl::StopOnEvent(stopEvent), timeout);
    return true;
} catch (const Curl::Error::Authentication&) {
    refused = true;
    return false;
} catch (const Curl::Error::Timedout&) {
    return false;
} catch (const std::exception&) {
    return true;
}

} // namespace UpdateServerLib
