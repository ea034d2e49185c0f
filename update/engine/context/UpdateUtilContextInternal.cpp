#include "update/engine/context/UpdateUtilContextInternal.h"

#include "core/system/PostponedExec.h"
#include "update/engine/UpdateUtilStrings.h"
#include "update/engine/catalog/PackagesCatalog.h"
#include "update/engine/download/PackageDownloader.h"
#include "update/engine/server/ServerConnection.h"
#include "update/engine/server/StatSender.h"
#include "update/engine/store/FilesForRoot.h"
#include "update/engine/store/PackageFilesStorage.h"
#include "update/packages/PublicKey.h"

#include <boost/signals2/signal.hpp>

namespace UpdateUtil {

using AtlHttpClient::up_server_descr;
using VeskCommon::PostponedExec;

struct UpdateUtilContextInternal::StoppingSignal {
    boost::signals2::signal<void()> signal;
};

UpdateUtilContextInternal::UpdateUtilContextInternal(ErrorCallbacks callbacks, ProxyOptionsRequest proxyOptionsRequest)
    : m_stopping(std::make_unique<StoppingSignal>()), m_poster(std::make_unique<PostponedExec>()),
      m_callbacks(*this, std::move(callbacks)), m_proxyOptionsRequest(std::move(proxyOptionsRequest)) {
    m_connection = std::make_unique<ServerConnection>(*this);
    m_statSender = std::make_unique<StatSender>(*this);
    m_storage = std::make_unique<PackageFilesStorage>(*this);
    // Made first, so that it is the first to be stopped.
    m_downloader = std::make_unique<PackageDownloader>(*this);
    m_catalog = std::make_unique<PackagesCatalog>(*this);
}

UpdateUtilContextInternal::~UpdateUtilContextInternal() {
    Stop();
    ReplacePoster(nullptr);
}

void UpdateUtilContextInternal::Start() {
    if (m_isStarted)
        return;
    // One from the construction still has to deliver what it holds.
    if (!m_poster)
        ReplacePoster(std::make_unique<PostponedExec>());
    Platform::TempFolder::DeleteAbandoned(kHandOverFolder);
    m_isStarted = true;
}

void UpdateUtilContextInternal::Stop() {
    if (!m_isStarted)
        return;
    m_stopping->signal();
    ReplacePoster(nullptr);
    m_isStarted = false;
}

Connection UpdateUtilContextInternal::ConnectStopping(const Slot& slot) {
    return m_stopping->signal.connect(slot);
}

void UpdateUtilContextInternal::ReplacePoster(std::unique_ptr<PostponedExec> poster) {
    std::unique_lock lock(m_posterMutex);
    m_poster.swap(poster);
    lock.unlock();

    if (poster)
        poster->StopAndDrop();
}

void UpdateUtilContextInternal::PostToOwnerThread(std::function<void()> work) {
    const std::lock_guard lock(m_posterMutex);
    if (m_poster)
        m_poster->Post(std::move(work));
}

const std::string& UpdateUtilContextInternal::GetPublicKeyText() const {
    return UpdateServerLib::PackagePublicKey();
}

std::wstring UpdateUtilContextInternal::GetNeedAuthText() const {
    return UpdateUtil::GetNeedAuthText();
}

void UpdateUtilContextInternal::ReportAuthenticationFailure(const up_server_descr& server, const std::wstring& error) {
    m_callbacks.OnAuthenticationFailed(server, AppendExceptionDescription(GetAuthFailText(), error));
}

void UpdateUtilContextInternal::ReportConnectionFailure(const up_server_descr& server, const std::wstring& error) {
    m_callbacks.OnConnectionFailed(server, AppendExceptionDescription(GetConnectFailText(), error));
}

std::wstring AppendExceptionDescription(std::wstring text, const std::wstring& error) {
    if (error.empty())
        return text;
    if (!text.empty())
        text += L' ';
    return text.append(L"Exception description:").append(error);
}

} // namespace UpdateUtil
