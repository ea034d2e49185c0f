#include "core/Exceptions.h"
#include "testing/TestFiles.h"
#include "update/engine/RunningInstallation.h"
#include "update/engine/ServerChecker.h"
#include "update/engine/StorePaths.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilStrings.h"
#include "update/engine/testing/EngineFixture.h"
#include "update/engine/threads/DirectoryWatcher.h"
#include "update/engine/threads/Thread.h"
#include "update/settings/UpdateSettings.h"

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

using namespace UpdateUtil;
using namespace testing;

namespace {

void OnAnotherThread(const std::function<void()>& work) {
    Thread(work).Start();
}

TEST(UpdateUtilContext, DeliversNothingBetweenStopAndStart) {
    TestEngine engine;
    const Connection stopper = engine.Catalog().GetSignaller().ConnectCatalogUpdated([&] { engine.Context().Stop(); });
    engine.Catalog().Refresh();
    engine.Catalog().Refresh();
    EXPECT_THAT(engine.TakeEvents(), ElementsAre("updated"));

    stopper.disconnect();
    engine.Catalog().Refresh();
    engine.Context().Start();
    engine.Catalog().CancelSynchronize();
    engine.Context().Start();
    EXPECT_THAT(engine.TakeEvents(), ElementsAre("updated"));
}

TEST(UpdateUtilContext, ChecksNothingByItselfWhileItIsStopped) {
    const VirtualClock clock;
    TestEngine engine;
    RegistryHelper::SetAutoCheck(true);
    engine.Context().Stop();
    Sleep(3'600'000);
    engine.Context().Start();
    EXPECT_EQ(engine.Catalog().GetSynchronizeState(), SynchronizeOk);
}

TEST(UpdateGlobalLocker, ARunIsStartedOnlyWhileItsThreadLives) {
    UpdateGlobalLocker locker, other;
    {
        const UpdateScopedLock lock(locker, 0);
        locker.SetUpdateStarted(true);
        EXPECT_TRUE(other.IsUpdateStarted());
        OnAnotherThread([&] {
            EXPECT_TRUE(other.IsUpdateStarted());
            EXPECT_FALSE(other.WaitUpdateFinished(0));
            EXPECT_THROW(UpdateScopedLock(other, 0), Tesvil::exception);
        });
        locker.SetUpdateFinished(true);
        EXPECT_FALSE(other.IsUpdateStarted());
        EXPECT_TRUE(other.WaitUpdateFinished(0));
    }

    const auto dieInARun = [&] { other.SetUpdateStarted(other.TryLock(0)); };
    OnAnotherThread(dieInARun);
    EXPECT_FALSE(locker.IsUpdateStarted());

    OnAnotherThread(dieInARun);
    const auto lock = TryAcquireUpdateLock(locker, 0);
    EXPECT_TRUE(lock);
    OnAnotherThread([&] { EXPECT_FALSE(other.IsUpdateStarted()) << "the new holder only synchronises"; });
}

TEST(RunningInstallation, CountsAsAStartedUpdateForAllUntilItEndsOrIsKilled) {
    GetInstalledDir(); // makes the machine's folders
    std::optional<RunningInstallation> installation(std::in_place);
    EXPECT_TRUE(UpdateGlobalLocker().IsUpdateStarted());
    installation.reset();
    EXPECT_FALSE(UpdateGlobalLocker().IsUpdateStarted());

    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const pid_t installer = fork();
    if (installer == 0) {
        const RunningInstallation killed;
        if (write(ends[1], "x", 1) == 1)
            pause();
    }
    char byte = 0;
    ASSERT_EQ(read(ends[0], &byte, 1), 1);
    EXPECT_TRUE(RunningInstallation::Exists());
    kill(installer, SIGKILL);
    waitpid(installer, nullptr, 0);
    EXPECT_FALSE(RunningInstallation::Exists());
}

TEST(SettledChangeWaiter, ReturnsASecondAfterTheLastChangeOfABurst) {
    const VirtualClock clock;
    const std::filesystem::path folder = Testing::WriteScratchFile("watched/inner/old", "").parent_path().parent_path();
    Thread writer([] {
        for (int file = 0; file < 5; ++file) {
            Sleep(500);
            Testing::WriteScratchFile("watched/inner/" + std::to_string(file), "");
        }
    });
    const Tesvil::unique_handle stop(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    Helpers::SettledChangeWaiter waiter(AnsiToWide(folder.string()), stop.get()), blind(L"/no/such/folder", stop.get());

    const DWORD start = GetTickCount();
    writer.Start();
    EXPECT_TRUE(waiter.WaitForSettledChange());
    EXPECT_GE(GetTickCount() - start, 3500u);

    SetEvent(stop.get());
    EXPECT_THROW(waiter.WaitForSettledChange(), Tesvil::exception);
    EXPECT_THROW(blind.WaitForSettledChange(), Tesvil::exception);
}

TEST(ServerChecker, ReportsOnceTheFirstAnswerOrThatAllHaveFailed) {
    const VirtualClock clock;
    const auto answer = [](std::wstring text, DWORD delay) {
        return [=](const auto&, HANDLE cancel) { return WaitForSingleObject(cancel, delay), text; };
    };
    const auto crash = [](const auto&, HANDLE) -> std::wstring { throw 1; };
    const auto reports = [](const std::vector<ServerChecker::Check>& checks) {
        const auto heard = std::make_shared<std::vector<std::pair<bool, std::wstring>>>();
        auto checker = std::make_unique<ServerChecker>(AtlHttpClient::up_server_descr(), checks);
        const Connection listener = checker->Connect([=](bool found, auto text) { heard->emplace_back(found, text); });
        checker->Start();
        Sleep(1000);
        checker.reset();
        Sleep(1);
        return *heard;
    };

    EXPECT_THAT(reports({answer(L"", 0), answer(L"late", 20), answer(L"name", 10)}), ElementsAre(Pair(true, L"name")));
    EXPECT_THAT(reports({crash, answer(L"", 10)}), ElementsAre(Pair(false, L"")));
    EXPECT_THAT(reports({crash, answer(L"never", INFINITE)}), IsEmpty());
    EXPECT_THAT(reports({}), IsEmpty());
}

TEST(UpdateUtilStrings, CountUpdatesAndNameThreeOfThoseThatAreNews) {
    EXPECT_EQ(GetUpdatesAvailableTooltip(0), L"");
    EXPECT_EQ(GetUpdatesAvailableTooltip(21), L"Доступно 21 актуальное обновление.");
    EXPECT_EQ(GetUpdatesAvailableTooltip(3), L"Доступно 3 актуальных обновления.");
    EXPECT_EQ(GetUpdatesAvailableTooltip(11), L"Доступно 11 актуальных обновлений.");
    EXPECT_EQ(GetSyncStateTooltip(SynchronizeFail), L"Ошибка соединения с сервером.");

    const auto updates = std::make_shared<UpdateServerLib::V3::PackageMap>();
    for (const std::string name : {"A", "B", "C", "D"}) {
        (*updates)[name].title = AnsiToWide(name);
        (*updates)[name].parsedName = UpdateServerLib::V3::PackageParsedName(name + "-1.0");
    }
    std::wstring title, body;
    EXPECT_FALSE(BuildUpdatesBalloonText(nullptr, title, body));
    EXPECT_TRUE(BuildUpdatesBalloonText(updates, title, body));
    EXPECT_EQ(body, L"Доступны обновления: A, B, C, ...");

    RegistryHelper::StoreStatusVersion(updates->at("B").parsedName);
    BuildUpdatesBalloonText(updates, title, body);
    EXPECT_EQ(title + L'|' + body, L"Обновления Velm|Доступны обновления: A, C, D.");
}

} // namespace
