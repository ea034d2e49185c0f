#pragma once

#include "update/packages/files/Checkpoint.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {

/// Ends long work on files with InterruptedException once the event is set.
inline UpdateServerLib::Checkpoint StopCheckpoint(HANDLE stopEvent) {
    return [stopEvent] { ThrowIfStopped(stopEvent); };
}

} // namespace UpdateUtil
