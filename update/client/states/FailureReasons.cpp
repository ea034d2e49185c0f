#include "update/client/states/FailureReasons.h"

#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "platform/system/Errors.h"
#include "strings/NotInstalledText.h"
#include "strings/UpdateCentreText.h"
#include "update/client/ProxyLogin.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/UpdateUtilContext.h"

std::wstring ExplainFailure(const VeskUpdateContext& context, PackageStatesTracker::StateType state) {
    if (context.GetEngine().IsDiskFull())
        return Platform::ErrorText(ERROR_DISK_FULL);
    if (PackageStatesTracker::IsInstallPhase(state))
        return ExplainSkipping();
    if (context.GetProxyLogin().IsQuestionOpen())
        return LoadStringResource(UpdateCentreText::kNeedsLogin);
    return LoadStringResource(state == PackageStatesTracker::UnpackFailed ? NotInstalledText::kNotOnServer
                                                                          : NotInstalledText::kNoConnection);
}

std::wstring ExplainBrokenOff(const VeskUpdateContext& context) {
    const bool isServerWell = context.GetEngine().IsDiskFull() || context.GetProxyLogin().IsQuestionOpen();
    return isServerWell ? ExplainFailure(context, PackageStatesTracker::DownloadFailed)
                        : LoadStringResource(NotInstalledText::kBrokenOff);
}

std::wstring ExplainSkipping() {
    return LoadStringResource(NotInstalledText::kSkipped);
}

std::wstring ExplainNeed(const UpdateServerLib::V3::PackageInfo& needed) {
    return StringResourceWithName(NotInstalledText::kNeedsPackage, needed.title);
}
