#include "tray/CVeskTrayNotifyApp.h"

#include "app/tray/TrayWindow.h"
#include "core/log/Config.h"
#include "core/system/SystemHelpers.h"
#include "core/text/Utf8.h"
#include "platform/sync/WallClock.h"
#include "platform/text/CodePages.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Menus.h"
#include "platform/windows/Session.h"
#include "platform/windows/TestDrive.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "testing/Eventually.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/testing/TestStore.h"
#include "update/settings/UpdateRoot.h"
#include "update/settings/UpdateSettings.h"
#include "update/settings/testing/SettingsFixture.h"

#include <fstream>

namespace fs = std::filesystem;
using namespace UpdateUtil;
using testing::ElementsAre;
using testing::IsEmpty;
using Words = std::vector<std::string>;

namespace {

/// The notifier, for a user who has an old issue of the sample city. The newer one is already known, so nobody needs to
/// ask a server. In place of the main program there is a note of its start.
class Notifier : public SettingsFixture {
protected:
    Notifier() {
        Testing::WriteScratchFile("Desktop/tray_test_Log/log.cfg", "VeskTrayNotify{INFO } RunFromVeskDir{ERROR}");
        TakeLog();

        Testing::UseServer(L"http://127.0.0.1:1");
        RegistryHelper::SetAutoCheck(true);

        const fs::path program =
            Testing::WriteScratchFile("Папка программы/vesk", "#!/bin/sh\necho \"vesk $*\" >> \"$0.starts\"\n");
        fs::permissions(program, fs::perms::owner_all);
        fs::remove(program.native() + ".starts");
        RegistryHelper::SetProgramFolder(AnsiToWide((program.parent_path() / "").native()));

        Testing::ClearStore();
        Testing::InstallSample(Testing::kFirstIssue);
        std::ofstream(WideToAnsi(GetInfolistPath()));
        Offer(Testing::kSecondIssue);
    }

    ~Notifier() override { thread.reset(); }

    static void Offer(const std::string& fullName) {
        copy_file(Testing::SampleFile("download/" + fullName + ".info"),
                  Testing::InFolder(GetInfoDir(), fullName + ".info"));
    }

    void Start(const std::vector<std::wstring>& arguments = {}) {
        thread = std::make_unique<WindowThread>();
        thread->Start([this, arguments] {
            CVeskTrayNotifyApp notifier;
            app = &notifier;
            if (notifier.InitInstance(arguments))
                notifier.Run();
            notifier.ExitInstance();
            app = nullptr;
            PostQuitMessage(0);
        });
    }

    /// What the main program does at its start and at its end.
    void RunMainProgram(bool runs) {
        mainProgram.reset(runs ? CreateMutexW(nullptr, FALSE, L"Local\\Vesk") : nullptr);
        SetEvent(informEvent.get());
        drive.Settle();
    }

    void LookAnew() {
        RunMainProgram(true);
        RunMainProgram(false);
    }

    /// Does nothing when the icon is not shown.
    void ClickIcon(UINT click) {
        Platform::ReportTrayClick({app->GetTrayWindow()->Handle(), 0}, click, {900, 500});
        drive.Settle();
    }

    static WindowParts PartsIn(HWND window) {
        WindowParts parts;
        SendMessageW(window, WM_GETPARTS, 0, reinterpret_cast<LPARAM>(&parts));
        return parts;
    }

    std::vector<int> OpenMenu() {
        ClickIcon(WM_CONTEXTMENU);
        std::vector<int> commands;
        for (const WindowPart& item : PartsIn(FindWindowW(WC_MENU, nullptr)))
            commands.push_back(item.id.value_or(0));
        return commands;
    }

    void ClickPart(HWND window, int id) {
        const WindowParts parts = PartsIn(window);
        const auto part = std::ranges::find(parts, id, &WindowPart::id);
        ASSERT_NE(part, parts.end());
        POINT point{part->rect.left + 1, part->rect.top + 1};
        ClientToScreen(window, &point);
        drive.Click(point);
    }

    void ChooseFromMenu(int command) { ClickPart(FindWindowW(WC_MENU, nullptr), command); }

    static constexpr DWORD kDay = 24 * 3600 * 1000;
    static constexpr POINT kInBalloon{1800, 1050};
    static bool IsBalloonShown() { return WindowFromPoint(kInBalloon); }

    /// The texts since the last call.
    static Words TakeLog() {
        const std::string file = WideToUtf8(VeskLog::GetConfig().Path());
        if (!fs::exists(file))
            return {};
        std::istringstream text(WideToUtf8(Platform::FromUtf16Bytes(Testing::ReadBytes(file))));
        fs::remove(file);
        Words lines;
        for (std::string line; std::getline(text, line);)
            lines.push_back(line.substr(line.find("] ") + 2, line.size() - line.find("] ") - 3));
        return lines;
    }

    static bool HasStarted(const Words& commands) {
        return Testing::Eventually([&] {
            std::ifstream file(Testing::ScratchFolder() / "Папка программы/vesk.starts");
            Words started;
            for (std::string line; std::getline(file, line);)
                started.push_back(line);
            return started == commands;
        });
    }

    TestDrive drive;
    Tesvil::unique_handle mainProgram;
    const Tesvil::unique_handle informEvent{CreateEventW(nullptr, TRUE, FALSE, L"Local\\VeskInformNotifier")};
    std::unique_ptr<WindowThread> thread;
    CVeskTrayNotifyApp* app = nullptr;
};

const auto kVersion = testing::MatchesRegex("VelmTrayNotifier version: ([0-9]+\\.){3}[0-9]+");

TEST_F(Notifier, EndsAtOnceWhenItIsNotNeeded) {
    RunMainProgram(true);
    Start();
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "No run. Vesk is running."));
    RunMainProgram(false);

    RegistryHelper::SetAutoCheck(false);
    Start();
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "No run. Notifier is not required with current updates settings."));
    RegistryHelper::SetAutoCheck(true);

    const Tesvil::unique_handle other(CreateMutexW(nullptr, TRUE, L"Local\\VeskNotifier"));
    Start();
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "No run. Another Notifier is running."));
    EXPECT_FALSE(app);
}

TEST_F(Notifier, WaitsTwentyMinutesAfterTheLogOn) {
    const DWORD logOn = GetTickCount();
    Start({L"-unknown", L"/Delayed_Start"});
    EXPECT_EQ(GetTickCount() - logOn, 1'200'000u);
    EXPECT_TRUE(app);

    thread.reset();
    TakeLog();
    const Tesvil::unique_handle user(CreateThread([] {
        Sleep(600'000);
        RegistryHelper::SetAutoCheck(false);
    }));
    Start({L"-delayed_start"});
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "No run 2. Notifier is not required with current updates settings."));
}

TEST_F(Notifier, LeavesNothingBehindWhenTheSessionEndsDuringTheDelay) {
    Testing::InFreshProcess([this] {
        const DWORD logOn = GetTickCount();
        const Tesvil::unique_handle user(CreateThread([] {
            Sleep(600'000);
            EndSession();
        }));
        Start({L"-delayed_start"});
        EXPECT_EQ(GetTickCount() - logOn, 600'000u);
        EXPECT_FALSE(app);
    });
}

TEST_F(Notifier, WaitsInSilenceWhileUpdatesAreBeingInstalled) {
    const DWORD start = GetTickCount();
    const Tesvil::unique_handle installation(CreateThread([] {
        UpdateGlobalLocker locker;
        const UpdateScopedLock lock(locker, 0);
        locker.SetUpdateStarted(true);
        Sleep(90'000);
        locker.SetUpdateFinished(true);
    }));
    drive.Settle();
    Start();
    EXPECT_FALSE(FindWindowW(nullptr, L"Velm"));
    EXPECT_GE(GetTickCount() - start, 90'000u);
    EXPECT_TRUE(app);
}

TEST_F(Notifier, AnnouncesUpdatesOnceAndPausesWhileTheMainProgramRuns) {
    Start();
    ASSERT_TRUE(IsBalloonShown());
    drive.Click(kInBalloon);
    EXPECT_TRUE(HasStarted({"vesk -show_updates"}));

    RunMainProgram(true);
    ClickIcon(WM_LBUTTONDBLCLK);
    // The main program looks for a notifier when it ends.
    const Tesvil::unique_handle look(OpenMutexW(SYNCHRONIZE, FALSE, L"Local\\VeskNotifier"));
    RunMainProgram(false);
    EXPECT_FALSE(IsBalloonShown());
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "OnStopWork()", "OnStartWork()"));

    ClickIcon(WM_LBUTTONDBLCLK);
    EXPECT_TRUE(HasStarted({"vesk -show_updates", "vesk -show_updates"}));

    RegistryHelper::SetAutoCheck(false);
    RunMainProgram(true);
    EXPECT_THAT(TakeLog(), ElementsAre("OnStopWork(). Close, manual updates."));
    EXPECT_FALSE(app);
}

TEST_F(Notifier, ABalloonThatWasLeftAloneDoesNotComeAgainWhereTheIconStands) {
    Start();
    Platform::ReportTrayDocking({app->GetTrayWindow()->Handle(), 0}, true);
    EXPECT_TRUE(IsBalloonShown());
    drive.Advance(10'000);
    drive.Advance(kDay);
    LookAnew();
    EXPECT_FALSE(IsBalloonShown());
}

TEST_F(Notifier, WithoutAnIconABalloonComesOnceADayUntilItIsAnswered) {
    Start();
    for (const bool isAnswered : {false, true}) {
        EXPECT_TRUE(IsBalloonShown());
        if (isAnswered)
            ClickPart(WindowFromPoint(kInBalloon), IDCANCEL);
        drive.Advance(10'000);
        LookAnew();
        EXPECT_FALSE(IsBalloonShown());
        SetWallClock(GetWallClock() + std::chrono::days(1));
        drive.Advance(60'000); // until it looks by itself
    }
    EXPECT_FALSE(IsBalloonShown());
}

TEST_F(Notifier, WhatWasMissedComesEachDayWhenTheUserIsThere) {
    using namespace std::chrono;
    const LocalTime now = GetLocalNow();
    SetWallClock(GetWallClock() + (floor<days>(now) + days(1) + 18h - now));
    Platform::TheDisplay().SetTellsIdleTime(true);
    drive.MoveMouse({1, 1});
    Start();
    for (const int day : {1, 2, 3, 4}) {
        EXPECT_TRUE(IsBalloonShown()) << day;
        if (day == 4)
            ClickPart(WindowFromPoint(kInBalloon), IDCANCEL);
        drive.Advance(10'000);
        drive.Advance(kDay);
        EXPECT_FALSE(IsBalloonShown()) << day;
        drive.MoveMouse({1, 1});
        for (int second = 0; second < 20 && !IsBalloonShown(); ++second)
            drive.Advance(1000);
    }
    EXPECT_FALSE(IsBalloonShown());
    Platform::TheDisplay().SetTellsIdleTime(false);
}

TEST_F(Notifier, AWaitingNoticeOfUpdatesGoesWithTheLastOfThem) {
    Platform::TheDisplay().SetTellsIdleTime(true);
    drive.MoveMouse({1, 1});
    drive.Advance(60'000);
    Start();
    const auto awaitIcon = [&](bool isShown) {
        ASSERT_TRUE(Testing::Eventually([&] {
            drive.Advance(1000);
            Platform::ReportTrayDocking({app->GetTrayWindow()->Handle(), 0}, true);
            return app->GetTrayWindow()->IsDocked() == isShown;
        }));
    };
    awaitIcon(true);
    Testing::InstallSample(Testing::kSecondIssue);
    awaitIcon(false);
    RegistryHelper::StoreStatusVersion(UpdateServerLib::V3::PackageParsedName(Testing::kThirdIssue));
    Offer(Testing::kThirdIssue);
    std::ofstream(Testing::InFolder(GetInstalledDir(), "news"));
    awaitIcon(true);

    drive.MoveMouse({1, 1});
    drive.Advance(20'000);
    EXPECT_FALSE(IsBalloonShown());
    Platform::TheDisplay().SetTellsIdleTime(false);
}

TEST_F(Notifier, AFailedUpdateIsToldAlsoOnADayOnWhichNewOnesWereMissed) {
    Start();
    drive.Advance(10'000);
    RegistryHelper::StoreUntoldEnd(L"Не удалось установить обновления.");
    LookAnew();
    EXPECT_TRUE(IsBalloonShown());
}

TEST_F(Notifier, GoesOnAfterTheMainProgramWasKilled) {
    Start();
    RunMainProgram(true);
    EXPECT_THAT(OpenMenu(), IsEmpty()) << "the icon is hidden";
    mainProgram.reset();
    drive.Advance(60'000);
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "OnStopWork()", "OnStartWork()"));
}

TEST_F(Notifier, HearsOfTheMainProgramAlsoWhileItsMenuIsOpen) {
    Start();
    EXPECT_THAT(OpenMenu(), ElementsAre(94, 95, 99));
    RunMainProgram(true);
    drive.Click({1, 1});
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "OnStopWork()"));

    RunMainProgram(false);
    OpenMenu();
    ChooseFromMenu(99);
    EXPECT_FALSE(app);
}

TEST_F(Notifier, LeavesTheUpdatesToAnOlderClientUntilTheMainProgramHasRun) {
    RegDeleteTreeW(HKEY_CURRENT_USER, L"Software");
    const std::wstring client = AnsiToWide(Testing::WriteScratchFile("client.exe", "").native());
    VeskCommon::RegistryWrite(HKEY_CLASSES_ROOT, kOldUpdateClientKey).SetString(L"", client);
    Start();
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion, "Updates fuctionality blocked."));
    EXPECT_FALSE(IsBalloonShown());
    EXPECT_THAT(OpenMenu(), ElementsAre(94, 99));
    ChooseFromMenu(94);
    EXPECT_TRUE(HasStarted({"vesk "}));
    ClickIcon(WM_LBUTTONDBLCLK);
    EXPECT_TRUE(HasStarted({"vesk ", "vesk "}));

    RunMainProgram(true);
    RunMainProgram(false);
    EXPECT_THAT(TakeLog(), ElementsAre("OnStopWork()", "OnStartWork()", "Updates fuctionality unblocked."));
    EXPECT_TRUE(IsBalloonShown());
}

TEST_F(Notifier, HasTheMainProgramInstallOnceInAPeriodAndAfterAFailureTheNextDay) {
    RegistryHelper::SetAutoInstall(true);
    RegistryHelper::SetUpdatePeriod(UpdatePeriod::Weekly);
    Start();
    EXPECT_TRUE(HasStarted({"vesk -install_updates"}));
    EXPECT_FALSE(IsBalloonShown());

    // When the program is gone, the log tells of each further start at once.
    fs::remove(Testing::ScratchFolder() / "Папка программы/vesk");
    TakeLog();
    LookAnew();
    EXPECT_THAT(TakeLog(), ElementsAre("OnStopWork()", "OnStartWork()"));
    for (const bool hasFailed : {true, false}) {
        if (!hasFailed)
            RegistryHelper::SetLastUpdateTimeNow();
        drive.Advance(kDay);
        LookAnew();
        EXPECT_THAT(TakeLog(), testing::Contains("CreateProcess() error").Times(hasFailed));
    }
}

TEST_F(Notifier, LeavesAloneForTwelveHoursWhatTheUserHasStopped) {
    RegistryHelper::SetAutoInstall(true);
    RegistryHelper::SetStopTime(UpdateServerLib::V3::PackageParsedName(Testing::kSecondIssue), GetLocalNow());
    fs::remove(Testing::ScratchFolder() / "Папка программы/vesk");
    Start();
    EXPECT_THAT(TakeLog(), ElementsAre(kVersion));

    drive.Advance(12 * 3600 * 1000);
    RunMainProgram(true);
    RunMainProgram(false);
    EXPECT_THAT(TakeLog(), testing::Contains("CreateProcess() error"));
}

TEST_F(Notifier, TellsWhatAnUpdateWithoutWindowsCouldNotUntilItIsAnswered) {
    RegistryHelper::SetAutoInstall(true);
    RegistryHelper::SetLastUpdateTimeNow();
    RunMainProgram(true);
    RunMainProgram(false);
    Start();
    EXPECT_FALSE(IsBalloonShown());

    RegistryHelper::StoreUntoldEnd(L"Не удалось установить обновления.");
    LookAnew();
    ASSERT_TRUE(IsBalloonShown());
    LookAnew(); // the user has opened the program before he could read it
    ASSERT_TRUE(IsBalloonShown());
    drive.Advance(10'000); // where no icon stands
    LookAnew();
    EXPECT_FALSE(IsBalloonShown());

    drive.Advance(kDay);
    RegistryHelper::SetLastUpdateTimeNow();
    LookAnew();
    ASSERT_TRUE(IsBalloonShown());
    drive.Click(kInBalloon);
    EXPECT_TRUE(HasStarted({"vesk -retry_updates"}));
    drive.Advance(kDay);
    RegistryHelper::SetLastUpdateTimeNow();
    LookAnew();
    EXPECT_FALSE(IsBalloonShown());
}

TEST_F(Notifier, HearsOfOneInstallation) {
    Start();
    TakeLog();
    UpdateGlobalLocker locker;
    for (int run = 0; run < 2; ++run) {
        locker.SetUpdateStarted(true);
        drive.Settle();
        EXPECT_THAT(TakeLog(), IsEmpty());
        locker.SetUpdateFinished(true);
        drive.Settle();
        EXPECT_EQ(TakeLog().size(), run == 0 ? 1u : 0u);
    }
}

} // namespace
