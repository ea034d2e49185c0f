#include "update/engine/UpdateGlobalLocker.h"

#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/sync/SharedState.h"
#include "platform/sync/Sync.h"
#include "platform/system/Errors.h"
#include "update/engine/RunningInstallation.h"

#include <filesystem>

namespace UpdateUtil {
namespace {

/// Through any locker, since they all have the same mutex.
thread_local int timesLocked = 0;

HANDLE Checked(HANDLE object, const char* label) {
    if (const DWORD error = GetLastError(); !object)
        VeskLog::Log<VeskLog::lvl::ERROR>(L"UpdateLocker") << "Can't create " << label << ": " << error;
    return object;
}

HANDLE CreateAccessMutex() {
    return Checked(CreateMutexW(nullptr, FALSE, GetUpdateAccessMutexName()), "update access mutex");
}

HANDLE CreateSharedEvent(const wchar_t* name, const char* label) {
    return Checked(CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE, name), label);
}

bool IsSignalled(HANDLE event, DWORD milliseconds = 0) {
    return WaitForSingleObject(event, milliseconds) == WAIT_OBJECT_0;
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

std::optional<LockTrouble> FindLockTrouble() {
    const Tesvil::unique_handle mutex(CreateMutexW(nullptr, FALSE, GetUpdateAccessMutexName()));
    const DWORD error = GetLastError();
    if (mutex)
        return std::nullopt;
    std::filesystem::path folder = Platform::SharedState::PathOf(GetUpdateAccessMutexName());
    std::error_code missing;
    do
        folder = folder.parent_path();
    while (folder.has_relative_path() && !exists(folder, missing));
    return LockTrouble{AnsiToWide(folder.native()), error};
}

HANDLE UpdateGlobalLocker::NamedObject::Get() {
    const std::lock_guard lock(m_mutex);
    if (!m_handle)
        m_handle.reset(m_create());
    return m_handle.get();
}

UpdateGlobalLocker::UpdateGlobalLocker()
    : m_accessMutex(CreateAccessMutex),
      m_startedEvent([] { return CreateSharedEvent(GetUpdateStartedEventName(), "update started event"); }),
      m_finishedEvent([] { return CreateSharedEvent(GetUpdateFinishedEventName(), "update stopped event"); }) {}

bool UpdateGlobalLocker::TryLock(DWORD milliseconds) {
    const DWORD result = WaitForSingleObject(m_accessMutex.Get(), milliseconds);
    if (result != WAIT_OBJECT_0 && result != WAIT_ABANDONED)
        return false;

    // The lock was free, so a run that is still marked as started has died.
    if (timesLocked++ == 0)
        SetUpdateStarted(false);
    return true;
}

void UpdateGlobalLocker::Unlock() {
    if (ReleaseMutex(m_accessMutex.Get()))
        --timesLocked;
}

bool UpdateGlobalLocker::IsUpdateStarted() {
    if (RunningInstallation::Exists())
        return true;
    if (!m_accessMutex.Get() || !IsSignalled(m_startedEvent.Get()))
        return false;

    // Taking the lock clears the mark of a dead run.
    if (TryLock(0))
        Unlock();
    return IsSignalled(m_startedEvent.Get());
}

void UpdateGlobalLocker::SetUpdateStarted(bool started) {
    if (started) {
        SetUpdateFinished(false);
        SetEvent(m_startedEvent.Get());
    } else {
        ResetEvent(m_startedEvent.Get());
    }
}

void UpdateGlobalLocker::SetUpdateFinished(bool finished) {
    if (finished) {
        SetUpdateStarted(false);
        SetEvent(m_finishedEvent.Get());
    } else {
        ResetEvent(m_finishedEvent.Get());
    }
}

bool UpdateGlobalLocker::WaitUpdateFinished(DWORD milliseconds) {
    return IsSignalled(m_finishedEvent.Get(), milliseconds);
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
