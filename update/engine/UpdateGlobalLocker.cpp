#include "update/engine/UpdateGlobalLocker.h"

#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "platform/sync/Sync.h"
#include "platform/system/Errors.h"
#include "update/engine/RunningInstallation.h"

namespace UpdateUtil {
namespace {

/// Through any locker, since they all have the same mutex.
thread_local int timesLocked = 0;

HANDLE Checked(HANDLE object, const char* label) {
    if (const DWORD error = GetLastError(); !object)
        VeskLog::Log<VeskLog::lvl::ERROR>(L"UpdateLocker") << "Can't create " << label << ": " << error;
    return object;
}

HANDLE CreateSharedEvent(const wchar_t* name, const char* label) {
    return Checked(CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE, name), label);
}

bool IsSignalled(const Tesvil::unique_handle& event, DWORD milliseconds = 0) {
    return WaitForSingleObject(event.get(), milliseconds) == WAIT_OBJECT_0;
}

} // namespace

const wchar_t* GetUpdateAccessMutexName() {
    return L"Global\\VeskUpdateAccess";
}

const wchar_t* GetUpdateStartedEventName() {
    return L"Global\\VeskUpdateStarted";
}

const wchar_t* GetUpdateFinishedEventName() {
    return L"Global\\VeskUpdateFinished";
}

UpdateGlobalLocker::UpdateGlobalLocker()
    : m_accessMutex(Checked(CreateMutexW(nullptr, FALSE, GetUpdateAccessMutexName()), "update access mutex")),
      m_startedEvent(CreateSharedEvent(GetUpdateStartedEventName(), "update started event")),
      m_finishedEvent(CreateSharedEvent(GetUpdateFinishedEventName(), "update stopped event")) {}

bool UpdateGlobalLocker::TryLock(DWORD milliseconds) {
    const DWORD result = WaitForSingleObject(m_accessMutex.get(), milliseconds);
    if (result != WAIT_OBJECT_0 && result != WAIT_ABANDONED)
        return false;

    // The lock was free, so a run that is still marked as started has died.
    if (timesLocked++ == 0)
        SetUpdateStarted(false);
    return true;
}

void UpdateGlobalLocker::Unlock() {
    if (ReleaseMutex(m_accessMutex.get()))
        --timesLocked;
}

bool UpdateGlobalLocker::IsUpdateStarted() {
    if (RunningInstallation::Exists())
        return true;
    if (!m_accessMutex || !IsSignalled(m_startedEvent))
        return false;

    // Taking the lock clears the mark of a dead run.
    if (TryLock(0))
        Unlock();
    return IsSignalled(m_startedEvent);
}

void UpdateGlobalLocker::SetUpdateStarted(bool started) {
    if (started) {
        SetUpdateFinished(false);
        SetEvent(m_startedEvent.get());
    } else {
        ResetEvent(m_startedEvent.get());
    }
}

void UpdateGlobalLocker::SetUpdateFinished(bool finished) {
    if (finished) {
        SetUpdateStarted(false);
        SetEvent(m_finishedEvent.get());
    } else {
        ResetEvent(m_finishedEvent.get());
    }
}

bool UpdateGlobalLocker::WaitUpdateFinished(DWORD milliseconds) {
    return IsSignalled(m_finishedEvent, milliseconds);
}

UpdateScopedLock::UpdateScopedLock(IUpdateGlobalLocker& locker, DWORD milliseconds) : m_locker(locker) {
    if (!locker.TryLock(milliseconds))
        throw Tesvil::exception("Can't lock UpdateGlobalLocker");
}

std::shared_ptr<UpdateScopedLock> TryAcquireUpdateLock(IUpdateGlobalLocker& locker, DWORD milliseconds) try {
    return std::make_shared<UpdateScopedLock>(locker, milliseconds);
} catch (const std::exception&) {
    return nullptr;
}

} // namespace UpdateUtil
