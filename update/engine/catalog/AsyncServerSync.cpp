#include "update/engine/catalog/AsyncServerSync.h"

#include "core/file/FileWrite.h"
#include "platform/sync/Sync.h"
#include "update/engine/StorePaths.h"
#include "update/engine/catalog/KnownServerPackages.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/server/ServerConnection.h"
#include "update/engine/server/StatSender.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {

/// How soon it looks again whether others have finished.
constexpr DWORD kLockInterval = 1'000;

AsyncServerSync::AsyncServerSync(UpdateUtilContextInternal& context, Callbacks callbacks, bool waitsForLock)
    : m_context(context), m_callbacks(std::move(callbacks)), m_waitsForLock(waitsForLock), m_thread([this] { Run(); }) {
    m_thread.Start();
}

std::shared_ptr<UpdateScopedLock> AsyncServerSync::TakeLock() const {
    IUpdateGlobalLocker& locker = *m_context.GetGlobalLocker();
    std::shared_ptr<UpdateScopedLock> lock = TryAcquireUpdateLock(locker, 0);
    if (!lock && m_waitsForLock) {
        m_callbacks.onWaiting();
        while (!(lock = TryAcquireUpdateLock(locker, 0)))
            PauseUnlessStopped(kLockInterval, m_thread.GetStopEvent());
    }
    m_callbacks.onStarted(lock != nullptr);
    return lock;
}

void AsyncServerSync::Run() const {
    if (m_waitsForLock && FindLockTrouble()) { // or it would wait for ever
        m_callbacks.onStarted(true);
        return m_callbacks.onFailed();
    }
    std::shared_ptr<UpdateScopedLock> lock = TakeLock();
    if (!lock)
        return;

    const std::unique_ptr<KnownServerPackages> packages = AskServer();
    lock.reset();

    if (IsStopped(m_thread.GetStopEvent()))
        return;
    if (!packages)
        return m_callbacks.onFailed();
    m_callbacks.onPackages(*packages);
    m_context.GetStatSender()->UploadStatistics(m_thread.GetStopEvent());
}

std::unique_ptr<KnownServerPackages> AsyncServerSync::AskServer() const try {
    m_context.ForgetFullDisk();
    MakeStoreFolders();
    return m_context.GetServerConnection()->AskAnyServer(
        [&] { return std::make_unique<KnownServerPackages>(m_context, m_thread.GetStopEvent()); });
} catch (const Tesvil::disk_full_exception&) {
    m_context.ReportFullDisk();
    return nullptr;
} catch (...) {
    return nullptr;
}

void AsyncServerSyncHolder::Start(bool force) {
    const std::lock_guard lock(m_mutex);
    if (force ? m_isStarting : IsBusy())
        return;

    m_starter = Tesvil::unique_handle(CreateThread([=, this] { ReplaceCurrent(/*waitsForLock*/ force); }));
    m_isStarting = m_starter != nullptr;
}

void AsyncServerSyncHolder::ReplaceCurrent(bool waitsForLock) {
    TakeCurrent().reset();

    const std::lock_guard lock(m_mutex);
    m_current = std::make_unique<AsyncServerSync>(m_context, m_callbacks, waitsForLock);
    m_isStarting = false;
}

void AsyncServerSyncHolder::StopCurrent() {
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<void> starter = m_starter;
    lock.unlock();

    if (starter)
        WaitForSingleObject(starter.get(), INFINITE);
    TakeCurrent().reset();
}

bool AsyncServerSyncHolder::IsBusy() const {
    const std::lock_guard lock(m_mutex);
    return m_isStarting || (m_current && m_current->IsRunning());
}

std::unique_ptr<AsyncServerSync> AsyncServerSyncHolder::TakeCurrent() {
    const std::lock_guard lock(m_mutex);
    return std::move(m_current);
}

} // namespace UpdateUtil
