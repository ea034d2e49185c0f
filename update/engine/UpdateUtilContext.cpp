#include "update/engine/UpdateUtilContext.h"

#include "update/engine/catalog/PackagesCatalog.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/download/PackageDownloader.h"
#include "update/engine/server/ServerConnection.h"
#include "update/engine/store/PackageFilesStorage.h"

namespace UpdateUtil {

UpdateUtilContext::UpdateUtilContext(ErrorCallbacks callbacks, ProxyOptionsRequest proxyOptionsRequest)
    : m_internal(std::make_unique<UpdateUtilContextInternal>(std::move(callbacks), std::move(proxyOptionsRequest))) {}

UpdateUtilContext::~UpdateUtilContext() = default;

void UpdateUtilContext::Start() {
    m_internal->Start();
}

void UpdateUtilContext::Stop() {
    m_internal->Stop();
}

bool UpdateUtilContext::IsStarted() const {
    return m_internal->IsStarted();
}

IPackagesInfoStorage* UpdateUtilContext::GetPackagesCatalog() const {
    return m_internal->GetPackagesCatalog();
}

IPackageDownloader* UpdateUtilContext::GetPackageDownloader() const {
    return m_internal->GetPackageDownloader();
}

IPackageFilesStorage* UpdateUtilContext::GetPackageFilesStorage() const {
    return m_internal->GetPackageFilesStorage();
}

IUpdateGlobalLocker* UpdateUtilContext::GetGlobalLocker() const {
    return m_internal->GetGlobalLocker();
}

void UpdateUtilContext::ResetCurrentServer() {
    m_internal->GetServerConnection()->ResetCurrentServer(/*hasFailed*/ false);
}

bool UpdateUtilContext::HasNoServers() const {
    return m_internal->GetServerConnection()->HasNoServers();
}

void UpdateUtilContext::ForgiveServers() {
    m_internal->GetServerConnection()->ClearServerLists();
}

bool UpdateUtilContext::IsDiskFull() const {
    return m_internal->IsDiskFull();
}

} // namespace UpdateUtil
