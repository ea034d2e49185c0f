#include "update/client/TrayNotificationManager.h"

#include "app/shell/VeskApp.h"
#include "app/view/ProgramTray.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/display/Display.h"
#include "testing/Eventually.h"
#include "testing/FreshProcess.h"
#include "testing/UpdateServer.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/testing/TestStore.h"

#include <gtest/gtest.h>

using namespace Testing;

namespace {

/// Whether a user who was away when updates were found then gets a notice of them.
bool IsNoticeShown(bool opensCentre) {
    const UpdateServer server{UpdateServer::SampleTree(2), 2};
    ClearStore();
    InstallSample(kFirstIssue);
    UseServer(server.Url());
    UpdateUtil::RegistryHelper::SetAutoCheck(true);

    TestDrive drive;
    Platform::TheDisplay().SetTellsIdleTime(true);
    drive.MoveMouse({1, 1});
    ProgramTray::Instance().CreateTrayWindow();
    VeskUpdateClient client([](bool) {});
    client.StartBackgroundChecks();
    const auto advance = [&](int milliseconds) {
        drive.Advance(milliseconds);
        VeskApp::Instance().RunUntilIdle();
    };
    const auto& catalogue = *client.GetContext()->GetEngine().GetPackagesCatalog();
    EXPECT_TRUE(Eventually([&] {
        advance(1000);
        return catalogue.GetSnapshot()->HasUpdates() && catalogue.GetSynchronizeState() == UpdateUtil::SynchronizeOk;
    }));

    drive.MoveMouse({1, 1});
    if (opensCentre) {
        client.ShowUpdateCentre();
        EXPECT_TRUE(Eventually([&] {
            advance(1000);
            return catalogue.GetSynchronizeState() == UpdateUtil::SynchronizeOk;
        }));
        SendMessageW(GetForegroundWindow(), WM_CLOSE, 0, 0);
        client.RefreshPackagesCatalog();
    }
    constexpr POINT kInBalloon{1800, 1050};
    bool isShown = false;
    for (int second = 0; second < 30; ++second) {
        advance(1000);
        isShown |= WindowFromPoint(kInBalloon) != nullptr;
    }
    return isShown;
}

TEST(NoticeOfUpdates, DoesNotComeWhenTheUserHasSeenThemInTheCentre) {
    InFreshProcess([] { EXPECT_TRUE(IsNoticeShown(/*opensCentre*/ false)); });
    InFreshProcess([] { EXPECT_FALSE(IsNoticeShown(/*opensCentre*/ true)); });
}

} // namespace
