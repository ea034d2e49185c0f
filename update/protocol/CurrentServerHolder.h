#pragma once

#include "core/file/UniqueHandle.h"
#include "update/protocol/ProtocolVersion.h"
#include "update/protocol/proxy/ProxyKeeper.h"
#include "update/protocol/servers/ExcludedServers.h"

namespace UpdateUtil {

/// The one server to which all requests go. Workers share it: while one searches or asks the user, the others wait.
/// Whatever takes a stop event throws InterruptedException on it, and must not be called by the owner's thread. The
/// rest never waits.
class CurrentServerHolder {
public:
    explicit CurrentServerHolder(IRequestContext& context);

    /// The protocol of the current server, which is searched for first when there is none or it is stale. Throws
    /// Tesvil::exception "Can't find server" after a pause of 3 s; the servers are then excluded, unless it was the
    /// proxy that refused.
    UpdateServerLib::ProtocolVersion SelectServer(HANDLE stopEvent);

    /// Throws Tesvil::exception "no current server". A stale one is current until the next selection.
    AtlHttpClient::up_server_descr GetCurrentServer(HANDLE stopEvent) const;

    /// Makes it stale, and with `exclude` keeps it out of the searches for a while.
    void MarkCurrentServerFailed(bool exclude);

    /// Puts another server in the place of the current one, which is kept out as a failed one. False when no other
    /// answers, and then nothing changes.
    bool LeaveForAnother(HANDLE stopEvent);

    /// True when the user has given new credentials for the proxy; the current server then has them.
    bool RefreshAuthentication(HANDLE stopEvent);

    /// All servers are excluded.
    bool HasNoServers() const;
    /// Ends all exclusions.
    void ClearServerLists();

private:
    struct Server {
        AtlHttpClient::up_server_descr description;
        UpdateServerLib::ProtocolVersion protocol;
    };

    std::optional<Server> FindFastestServer(HANDLE stopEvent);
    void DropStaleServer();
    void SetServer(Server server);

    ExcludedServers m_excluded;

    /// Taken first. A mutex of the platform, so that the wait for it can be stopped. It guards the keeper.
    const Tesvil::unique_handle m_selectionLock;
    ProxyKeeper m_keeper;

    std::mutex m_stateLock;
    bool m_isStale = false;
    std::optional<Server> m_server; ///< Changed under both locks, and read under either.
};

} // namespace UpdateUtil
