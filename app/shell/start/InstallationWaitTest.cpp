#include "app/shell/start/InstallationWait.h"

#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"
#include "update/engine/UpdateGlobalLocker.h"

#include <filesystem>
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

TEST(InstallationWait, NobodyHasGivenUpWhereThatCannotBeNoted) {
    const std::filesystem::path note =
        std::filesystem::path(std::getenv("VESK_OBJECTS_FOLDER")) / "vesk-local-VeskWaitGivenUp";
    std::filesystem::remove(note);
    std::filesystem::create_directory(note);
    TestDrive drive;
    UpdateUtil::UpdateGlobalLocker locker;
    const UpdateUtil::UpdateScopedLock lock(locker, 0);
    locker.SetUpdateStarted(true);

    int result = -1;
    WindowThread start;
    start.Start([&] { result = WaitForInstallation(true); });
    drive.Advance(10'000);
    EXPECT_EQ(result, -1);
    locker.SetUpdateFinished(true);
    drive.Advance(1000);
    EXPECT_EQ(result, 1);
    std::filesystem::remove(note);
}

} // namespace
