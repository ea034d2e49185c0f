#pragma once

#include "update/engine/threads/Thread.h"

#include <mutex>

namespace UpdateUtil {

class KnownServerPackages;
class UpdateScopedLock;
class UpdateUtilContextInternal;

/// One synchronisation, on a thread of its own: under the update lock it asks what is on offer, one server after the
/// other until one has told. When that is known to all, and others may update, it sends the statistics.
class AsyncServerSync {
public:
    /// They run on that thread. After a start with the lock, one of the last two follows when the lock is free again,
    /// unless it has been stopped by then.
    struct Callbacks {
        std::function<void()> onWaiting; ///< For others to release the lock.
        std::function<void(bool hasLock)> onStarted;
        std::function<void(const KnownServerPackages&)> onPackages;
        std::function<void()> onFailed;
    };

    /// Starts it; while others hold the lock, it waits for that or does nothing. The destructor stops it, and waits for
    /// its end.
    AsyncServerSync(UpdateUtilContextInternal& context, Callbacks callbacks, bool waitsForLock);

    bool IsRunning() const { return m_thread.IsWorking(); }

private:
    void Run() const;
    /// Null when others have it.
    std::shared_ptr<UpdateScopedLock> TakeLock() const;
    /// Null after a failure.
    std::unique_ptr<KnownServerPackages> AskServer() const;

    UpdateUtilContextInternal& m_context;
    const Callbacks m_callbacks;
    const bool m_waitsForLock;
    Thread m_thread;
};

/// Has at most one synchronisation. Any thread but that one's may use it.
class AsyncServerSyncHolder {
public:
    AsyncServerSyncHolder(UpdateUtilContextInternal& context, AsyncServerSync::Callbacks callbacks)
        : m_context(context), m_callbacks(std::move(callbacks)) {}
    ~AsyncServerSyncHolder() { StopCurrent(); }

    /// Never waits: a thread of its own stops the former synchronisation and starts the new one. A call is ignored
    /// while that thread is at work, and without `force` also while a synchronisation runs. Only a forced one waits for
    /// the update lock.
    void Start(bool force);
    /// Also one that is just being started. Returns when it has ended.
    void StopCurrent();

    bool IsBusy() const;

private:
    void ReplaceCurrent(bool waitsForLock);
    std::unique_ptr<AsyncServerSync> TakeCurrent();

    UpdateUtilContextInternal& m_context;
    const AsyncServerSync::Callbacks m_callbacks;

    /// Never held while a synchronisation is waited for.
    mutable std::recursive_mutex m_mutex;
    bool m_isStarting = false;
    std::shared_ptr<void> m_starter; ///< The thread's handle.
    std::unique_ptr<AsyncServerSync> m_current;
};

} // namespace UpdateUtil
