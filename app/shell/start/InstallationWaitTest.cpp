#include "app/shell/start/InstallationWait.h"

#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"
#include "update/engine/UpdateGlobalLocker.h"

#include <gmock/gmock.h>

namespace {

TEST(InstallationWait, OfSeveralStartsOneTellsTheUserWhoGivesUpAll) {
    TestDrive drive;
    UpdateUtil::UpdateGlobalLocker locker;
    const UpdateUtil::UpdateScopedLock lock(locker, 0);
    locker.SetUpdateStarted(true);

    std::vector<int> results(3, -1);
    WindowThread starts[3];
    for (int i = 0; i < 3; ++i)
        starts[i].Start([&results, i] { results[i] = WaitForInstallation(true); });
    drive.Advance(10'000);
    std::vector<HWND> dialogs;
    EnumWindows([&](HWND window) {
        if (GetClassNameW(window) == WC_DIALOG)
            dialogs.push_back(window);
        return true;
    });
    ASSERT_EQ(dialogs.size(), 1u);

    drive.CloseWindow(dialogs[0]);
    drive.Advance(1000);
    EXPECT_THAT(results, testing::Each(0));
}

} // namespace
