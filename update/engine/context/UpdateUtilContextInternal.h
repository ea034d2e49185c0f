#pragma once

#include "update/engine/Connection.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/context/UpdateUtilCallbacksWrapper.h"

#include <atomic>
#include <mutex>

namespace UpdateUtil {

class PackageDownloader;
class PackageFilesStorage;
class PackagesCatalog;
class ServerConnection;
class StatSender;

/// Owns the engine's parts, which find each other through it. Its promises are those of UpdateUtilContext; the getters
/// and the members of IRequestContext are for any thread.
class UpdateUtilContextInternal final : public IRequestContext {
public:
    UpdateUtilContextInternal(ErrorCallbacks callbacks, ProxyOptionsRequest proxyOptionsRequest);
    ~UpdateUtilContextInternal();

    void Start();
    void Stop();
    bool IsStarted() const { return m_isStarted; }

    /// Stop calls the slots itself, in the order in which they were connected.
    [[nodiscard]] Connection ConnectStopping(const Slot& slot);

    const UpdateUtilCallbacksWrapper& GetCallbacks() const { return m_callbacks; }
    UpdateGlobalLocker* GetGlobalLocker() { return &m_locker; }
    ServerConnection* GetServerConnection() const { return m_connection.get(); }
    StatSender* GetStatSender() const { return m_statSender.get(); }
    PackageFilesStorage* GetPackageFilesStorage() const { return m_storage.get(); }
    PackagesCatalog* GetPackagesCatalog() const { return m_catalog.get(); }
    PackageDownloader* GetPackageDownloader() const { return m_downloader.get(); }

    const std::string& GetPublicKeyText() const override;
    ProxyOptionsRequest GetProxyOptionsRequest() const override { return m_proxyOptionsRequest; }
    std::wstring GetNeedAuthText() const override;
    void PostToOwnerThread(std::function<void()> work) override;
    void ReportAuthenticationFailure(const AtlHttpClient::up_server_descr& server, const std::wstring& error) override;
    void ReportConnectionFailure(const AtlHttpClient::up_server_descr& server, const std::wstring& error) override;
    void ReportFullDisk() override { m_isDiskFull = true; }

    /// Whether it has been reported since the last synchronisation or download began, and concerns more than one
    /// package.
    bool IsDiskFull() const { return m_isDiskFull; }
    void ForgetFullDisk() { m_isDiskFull = false; }

private:
    struct StoppingSignal;

    /// Drops what the former one has not run yet. Without a poster nothing is delivered.
    void ReplacePoster(std::unique_ptr<VeskCommon::PostponedExec> poster);

    const std::unique_ptr<StoppingSignal> m_stopping;
    std::atomic<bool> m_isStarted = false;
    std::atomic<bool> m_isDiskFull = false;
    UpdateGlobalLocker m_locker;

    std::mutex m_posterMutex;
    std::unique_ptr<VeskCommon::PostponedExec> m_poster;
    const UpdateUtilCallbacksWrapper m_callbacks;
    const ProxyOptionsRequest m_proxyOptionsRequest;

    // The threads of each use only those above it, which so outlive them.
    std::unique_ptr<ServerConnection> m_connection;
    std::unique_ptr<StatSender> m_statSender;
    std::unique_ptr<PackageFilesStorage> m_storage;
    std::unique_ptr<PackagesCatalog> m_catalog;
    std::unique_ptr<PackageDownloader> m_downloader;
};

/// The text, and what an exception has said, if anything.
std::wstring AppendExceptionDescription(std::wstring text, const std::wstring& error);

} // namespace UpdateUtil
