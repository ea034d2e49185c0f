#pragma once

#include "core/Exceptions.h"
#include "platform/Types.h"

// A worker is stopped by a manual-reset event, which all its waits watch. Null is an event that is never set.

namespace UpdateUtil {

/// The stop event has ended the work. It is nobody's failure, and is never reported as one.
class InterruptedException : public Tesvil::exception {
public:
    explicit InterruptedException(const char* message = "interrupted") : exception(message) {}
};

bool IsStopped(HANDLE stopEvent);

// These throw InterruptedException as soon as the event is set.

void ThrowIfStopped(HANDLE stopEvent);
void PauseUnlessStopped(DWORD milliseconds, HANDLE stopEvent);
/// Waits for an event or a thread, or takes a mutex.
void WaitUnlessStopped(HANDLE object, HANDLE stopEvent);

/// Holds a mutex for its life.
class StoppableLock {
public:
    StoppableLock(HANDLE mutex, HANDLE stopEvent);
    ~StoppableLock();
    StoppableLock(const StoppableLock&) = delete;
    StoppableLock& operator=(const StoppableLock&) = delete;

private:
    const HANDLE m_mutex;
};

} // namespace UpdateUtil
