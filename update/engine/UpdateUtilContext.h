#pragma once

#include "update/engine/ErrorCallbacks.h"
#include "update/protocol/IRequestContext.h"

namespace UpdateUtil {

class IPackageDownloader;
class IPackageFilesStorage;
class IPackagesInfoStorage;
class IUpdateGlobalLocker;
class UpdateUtilContextInternal;

/// The update engine, of which a process has one. The thread that makes it is its owner: it starts, stops and destroys
/// the engine, and its message loop delivers all events. A listener may do any of these.
class UpdateUtilContext {
public:
    UpdateUtilContext(ErrorCallbacks callbacks, ProxyOptionsRequest proxyOptionsRequest);
    ~UpdateUtilContext();

    void Start();
    /// Ends synchronisation and download. No event is delivered until the next Start, not even one already raised.
    void Stop();
    bool IsStarted() const;

    // These live as long as the engine.
    IPackagesInfoStorage* GetPackagesCatalog() const;
    IPackageDownloader* GetPackageDownloader() const;
    IPackageFilesStorage* GetPackageFilesStorage() const;
    IUpdateGlobalLocker* GetGlobalLocker() const;

    /// The next request chooses its server, and asks for the proxy, anew.
    void ResetCurrentServer();
    /// All have failed lately.
    bool HasNoServers() const;
    /// Asks also those again that have failed.
    void ForgiveServers();
    /// The last synchronisation has failed for want of room, or a download could not begin. What a package lacks in the
    /// download itself is told of that package.
    bool IsDiskFull() const;

private:
    const std::unique_ptr<UpdateUtilContextInternal> m_internal;
};

} // namespace UpdateUtil
