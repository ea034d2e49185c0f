#pragma once

#include "core/file/UniqueHandle.h"

namespace UpdateUtil {

const wchar_t* GetUpdateAccessMutexName();
const wchar_t* GetUpdateStartedEventName();
const wchar_t* GetUpdateFinishedEventName();

/// Lets one thread of all of a user's programs at a time change the package store, and tells the others of an
/// installation.
class IUpdateGlobalLocker {
public:
    /// True when the calling thread now holds the lock, also one whose holder has died. It may take it again, and must
    /// itself unlock it as often.
    virtual bool TryLock(DWORD milliseconds) = 0;
    virtual void Unlock() = 0;

    /// A run counts as started only while the lock is held under which it was started. So does any user's
    /// installation while it replaces files.
    virtual bool IsUpdateStarted() = 0;
    /// Setting either of the two clears the other.
    virtual void SetUpdateStarted(bool started) = 0;
    virtual void SetUpdateFinished(bool finished) = 0;
    virtual bool WaitUpdateFinished(DWORD milliseconds) = 0;

protected:
    ~IUpdateGlobalLocker() = default;
};

/// Nothing throws. A named object that cannot be opened is logged, and is then never free or signalled.
class UpdateGlobalLocker final : public IUpdateGlobalLocker {
public:
    UpdateGlobalLocker();

    bool TryLock(DWORD milliseconds) override;
    void Unlock() override;
    bool IsUpdateStarted() override;
    void SetUpdateStarted(bool started) override;
    void SetUpdateFinished(bool finished) override;
    bool WaitUpdateFinished(DWORD milliseconds) override;

private:
    const Tesvil::unique_handle m_accessMutex;
    const Tesvil::unique_handle m_startedEvent;
    const Tesvil::unique_handle m_finishedEvent;
};

/// Holds the lock for its life, which must end on the same thread.
class UpdateScopedLock {
public:
    /// Throws Tesvil::exception when the lock is not free within that time.
    UpdateScopedLock(IUpdateGlobalLocker& locker, DWORD milliseconds);
    ~UpdateScopedLock() { m_locker.Unlock(); }

    UpdateScopedLock(const UpdateScopedLock&) = delete;
    UpdateScopedLock& operator=(const UpdateScopedLock&) = delete;

private:
    IUpdateGlobalLocker& m_locker;
};

/// Null in place of the exception.
std::shared_ptr<UpdateScopedLock> TryAcquireUpdateLock(IUpdateGlobalLocker& locker, DWORD milliseconds);

} // namespace UpdateUtil
