#include "update/engine/server/StatSender.h"

#include "core/log/Log.h"
#include "update/engine/context/UpdateUtilContextInternal.h"
#include "update/engine/server/ServerConnection.h"
#include "update/protocol/Stopping.h"
#include "update/settings/Schedule.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil {

void StatSender::UploadStatistics(HANDLE stopEvent) const {
    if (!RegistryHelper::IsStatDispatchDue())
        return;

    const bool hasArrived = TryUpload(stopEvent);
    ThrowIfStopped(stopEvent);
    if (hasArrived)
        RegistryHelper::SetLastStatDispatchTimeNow();
    else
        VeskLog::Log<VeskLog::lvl::ERROR>(L"StatSender") << "Failed upload statistics.";
}

bool StatSender::TryUpload(HANDLE stopEvent) const try {
    return m_context.GetServerConnection()->UploadStatistics(stopEvent);
} catch (const std::exception&) {
    return false;
}

} // namespace UpdateUtil
