#include "update/protocol/CurrentServerHolder.h"

#include "platform/sync/Sync.h"
#include "update/protocol/Stopping.h"
#include "update/protocol/servers/ServerAddresses.h"
#include "update/protocol/servers/ServerSearch.h"

namespace UpdateUtil {
namespace {
constexpr DWORD kPauseAfterFailedSearch = 3000;
} // namespace

CurrentServerHolder::CurrentServerHolder(IRequestContext& context)
    : m_selectionLock(CreateMutexW(nullptr, FALSE, nullptr)), m_keeper(context) {}

UpdateServerLib::ProtocolVersion CurrentServerHolder::SelectServer(HANDLE stopEvent) {
    const StoppableLock selection(m_selectionLock.get(), stopEvent);
    DropStaleServer();
    if (m_server)
        return m_server->protocol;

    const std::optional<Server> found = FindFastestServer(stopEvent);
    if (!found) {
        PauseUnlessStopped(kPauseAfterFailedSearch, stopEvent);
        throw Tesvil::exception("Can't find server");
    }
    SetServer(*found);
    return found->protocol;
}

std::optional<CurrentServerHolder::Server> CurrentServerHolder::FindFastestServer(HANDLE stopEvent) {
    const std::vector<std::wstring> servers = m_excluded.Filter(GetConfiguredServers());
    if (servers.empty())
        return std::nullopt;

    const UpdateServerLib::ServerChoice choice = ServerSearch(m_keeper).Run(servers, stopEvent);
    if (!choice.server.empty()) {
        for (const std::wstring& server : choice.unavailableServers)
            m_excluded.Exclude(server);
        return Server{{choice.server, choice.proxy}, choice.protocol};
    }

    if (choice.stopped)
        throw InterruptedException("fastest server search interrupted");
    if (!choice.authenticationFailed)
        for (const std::wstring& server : servers)
            m_excluded.Exclude(server);
    return std::nullopt;
}

void CurrentServerHolder::DropStaleServer() {
    const std::lock_guard state(m_stateLock);
    if (std::exchange(m_isStale, false))
        m_server.reset();
}

void CurrentServerHolder::SetServer(Server server) {
    const std::lock_guard state(m_stateLock);
    m_server = std::move(server);
}

AtlHttpClient::up_server_descr CurrentServerHolder::GetCurrentServer(HANDLE stopEvent) const {
    const StoppableLock selection(m_selectionLock.get(), stopEvent);
    if (!m_server)
        throw Tesvil::exception("no current server");
    return m_server->description;
}

void CurrentServerHolder::MarkCurrentServerFailed(bool exclude) {
    const std::lock_guard state(m_stateLock);
    m_isStale = true;
    if (exclude && m_server)
        m_excluded.Exclude(m_server->description.url);
}

bool CurrentServerHolder::LeaveForAnother(HANDLE stopEvent) {
    const StoppableLock selection(m_selectionLock.get(), stopEvent);
    if (!m_server)
        return false;
    const std::wstring former = m_server->description.url;
    std::vector<std::wstring> others = m_excluded.Filter(GetConfiguredServers());
    std::erase(others, former);
    if (others.empty())
        return false;

    const UpdateServerLib::ServerChoice choice = ServerSearch(m_keeper).Run(others, stopEvent);
    if (choice.stopped)
        throw InterruptedException("fastest server search interrupted");
    if (choice.server.empty())
        return false;
    m_excluded.Exclude(former);
    DropStaleServer();
    SetServer({{choice.server, choice.proxy}, choice.protocol});
    return true;
}

bool CurrentServerHolder::RefreshAuthentication(HANDLE stopEvent) {
    const StoppableLock selection(m_selectionLock.get(), stopEvent);
    if (!m_keeper.RefreshAuthentication(stopEvent))
        return false;

    if (std::optional<Server> server = m_server) {
        server->description.proxy = m_keeper.GetProxyParams(server->description.url, stopEvent);
        SetServer(std::move(*server));
    }
    return true;
}

bool CurrentServerHolder::HasNoServers() const {
    return m_excluded.Filter(GetConfiguredServers()).empty();
}

void CurrentServerHolder::ClearServerLists() {
    m_excluded.Clear();
}

} // namespace UpdateUtil
