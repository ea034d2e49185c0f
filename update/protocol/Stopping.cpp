#include "update/protocol/Stopping.h"

#include "platform/sync/Sync.h"

namespace UpdateUtil {

bool IsStopped(HANDLE stopEvent) {
    return stopEvent && WaitForSingleObject(stopEvent, 0) == WAIT_OBJECT_0;
}

void ThrowIfStopped(HANDLE stopEvent) {
    if (IsStopped(stopEvent))
        throw InterruptedException();
}

void PauseUnlessStopped(DWORD milliseconds, HANDLE stopEvent) {
    if (!stopEvent)
        Sleep(milliseconds);
    else if (WaitForSingleObject(stopEvent, milliseconds) == WAIT_OBJECT_0)
        throw InterruptedException();
}

void WaitUnlessStopped(HANDLE object, HANDLE stopEvent) {
    const HANDLE objects[] = {stopEvent, object};
    if (!stopEvent)
        WaitForSingleObject(object, INFINITE);
    else if (WaitForMultipleObjects(std::size(objects), objects, FALSE, INFINITE) == WAIT_OBJECT_0)
        throw InterruptedException();
}

StoppableLock::StoppableLock(HANDLE mutex, HANDLE stopEvent) : m_mutex(mutex) {
    WaitUnlessStopped(mutex, stopEvent);
}

StoppableLock::~StoppableLock() {
    ReleaseMutex(m_mutex);
}

} // namespace UpdateUtil
