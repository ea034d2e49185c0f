#include "app/shell/OwnUpdates.h"

#include "app/shell/VeskApp.h"
#include "app/tray/TrayWindow.h"
#include "core/text/StringResource.h"
#include "strings/CityFileText.h"
#include "update/client/UpdateRun.h"
#include "update/client/VeskUpdateContext.h"
#include "update/settings/UpdateSettings.h"

static constexpr UINT kBalloonTime = 10'000;

bool IsInstallingOwnUpdates() {
    const VeskUpdateContext* context = VeskApp::Instance().GetUpdateContext();
    if (!context)
        return false;
    const UpdateRun::State state = context->GetRun().GetState();
    return state == UpdateRun::State::Installing || state == UpdateRun::State::Asking; // perhaps by hand
}

void TellOfNewIssue(const std::wstring& city, std::function<void()> onClick) {
    TrayWindow* tray = VeskApp::Instance().GetTrayWindow();
    if (tray && UpdateUtil::RegistryHelper::IsNotificationWanted())
        tray->ShowBalloon({city, LoadStringResource(CityFileText::kNewIssue), std::move(onClick), {}, kBalloonTime});
}
