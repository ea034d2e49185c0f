#pragma once

#include "platform/Types.h"

namespace UpdateUtil {

class UpdateUtilContextInternal;

class StatSender {
public:
    explicit StatSender(UpdateUtilContextInternal& context) : m_context(context) {}

    /// Sends the usage statistics once a week. A failure is logged, and the next call tries again. Throws only
    /// InterruptedException.
    void UploadStatistics(HANDLE stopEvent) const;

private:
    bool TryUpload(HANDLE stopEvent) const;

    UpdateUtilContextInternal& m_context;
};

} // namespace UpdateUtil
