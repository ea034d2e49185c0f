#pragma once

#include "core/file/UniqueHandle.h"

#include <functional>
#include <mutex>
#include <optional>
#include <string>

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

/// Why nobody can have the lock.
struct LockTrouble {
    std::wstring folder; ///< Where its file can't be made.
    DWORD error;
};

/// Nothing when the lock can be had, be it that somebody holds it.
std::optional<LockTrouble> FindLockTrouble();

/// Nothing throws. A named object that cannot be opened is logged, and is then never free or signalled; the next use
/// tries again.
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
    class NamedObject {
    public:
        explicit NamedObject(std::function<HANDLE()> create) : m_create(std::move(create)) { Get(); }
        HANDLE Get();

    private:
        const std::function<HANDLE()> m_create;
        std::mutex m_mutex;
        Tesvil::unique_handle m_handle;
    };

    NamedObject m_accessMutex;
    NamedObject m_startedEvent;
    NamedObject m_finishedEvent;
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
