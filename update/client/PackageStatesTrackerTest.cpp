#include "update/client/PackageStatesTracker.h"

#include "platform/system/Errors.h"
#include "platform/windows/Messages.h"
#include "testing/Eventually.h"
#include "testing/TestFiles.h"
#include "update/client/PackageSelection.h"
#include "update/client/ProxyLogin.h"
#include "update/client/UpdateRun.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/catalog/PackagesInfoStorageSignaller.h"
#include "update/engine/download/PackageDownloaderSignaller.h"
#include "update/engine/testing/SmallDisk.h"
#include "update/engine/testing/TestStore.h"
#include "update/installer/VeskUpdateInstaller.h"

#include <fstream>
#include <future>
#include <gmock/gmock.h>
#include <unistd.h>

using namespace UpdateUtil;
using namespace testing;
using Testing::kFirstIssue;
using Testing::kSecondIssue;
using Tracker = PackageStatesTracker;

namespace {

/// The second month's packages are on offer, and the first issue of the city is installed.
class UpdateRunTest : public Test {
protected:
    UpdateRunTest() {
        Testing::ClearStore();
        Testing::InstallSample(kFirstIssue);
        Testing::UseServer(server.Url());
        RegistryHelper::SetAutoInstall(false); // or its first reader stores that, perhaps after a test has set it

        client = std::make_unique<VeskUpdateClient>([](bool) {});
        Engine().Start();
        Catalogue().Synchronize(/*force*/ true);
        EXPECT_TRUE(Testing::Eventually([&] { return Deliver(), Catalogue().GetSnapshot()->HasUpdates(); }));
        Deliver();
    }

    static void Deliver() {
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
            DispatchMessageW(&message);
    }

    UpdateUtilContext& Engine() const { return client->GetContext()->GetEngine(); }
    IPackagesInfoStorage& Catalogue() const { return *Engine().GetPackagesCatalog(); }
    Tracker& States() const { return client->GetContext()->GetStatesTracker(); }

    PackageDownloaderSignaller& Downloads() const {
        return dynamic_cast<PackageDownloaderSignaller&>(Engine().GetPackageDownloader()->GetSignaller());
    }
    UpdateInstallerSignaller& Installations() const {
        return dynamic_cast<UpdateInstallerSignaller&>(client->GetContext()->GetInstaller().GetSignaller());
    }

    /// A state and the bytes done for each row.
    std::vector<std::pair<int, std::uint32_t>> Rows() const {
        Deliver();
        std::vector<std::pair<int, std::uint32_t>> rows;
        for (const Tracker::PackageCurrentState& row : *States().GetProcessedPackages())
            rows.emplace_back(row.state, row.done);
        return rows;
    }

    IPackageDownloaderSignaller::SharedInfo FileOf(const std::string& fullName, int size) const {
        const auto file = std::make_shared<UpdateServerLib::V3::PackageInfo>();
        file->fullName = fullName;
        file->dataSize = size;
        return file;
    }

    Testing::UpdateServer server{Testing::UpdateServer::SampleTree(2), 1};
    std::unique_ptr<VeskUpdateClient> client;
};

TEST_F(UpdateRunTest, WhatNobodyOffersIsToldWithoutAQuestion) {
    server.Tell("*/infolist replace Photos-1.2 Sosnovka-01.12.2011");
    Catalogue().Synchronize(/*force*/ true);
    EXPECT_TRUE(Testing::Eventually(
        [&] { return Deliver(), !Catalogue().GetSnapshot()->GetNotInstalled()->contains("Photos"); }));

    PackageSelection& selection = client->GetContext()->GetPackageSelection();
    selection.Refresh();
    selection.SetSelectedMany({"Walks-1.0", kSecondIssue}, true);
    EXPECT_THAT(selection.GetSelectedNames(), ElementsAre(kSecondIssue));
    EXPECT_EQ(selection.GetMissingText("Walks-1.0"), L"Нужен пакет «Photos» 1.0, которого нет на сервере.");
    EXPECT_EQ(selection.GetMissingText(kSecondIssue), L"");
}

TEST_F(UpdateRunTest, RowsFollowDownloaderAndInstaller) {
    EXPECT_FALSE(States().AddPackageToProcess(""));
    EXPECT_FALSE(States().AddPackageToProcess(kFirstIssue)) << "another version is on offer";
    for (const std::string& name : {kSecondIssue, kSecondIssue, std::string("Walks-1.0"), std::string("Photos-1.2")})
        EXPECT_TRUE(States().AddPackageToProcess(name));
    EXPECT_THAT(Rows(), ElementsAre(Pair(Tracker::WaitingForDownload, 0), Pair(Tracker::WaitingForDownload, 0),
                                    Pair(Tracker::WaitingForDownload, 0)));

    Downloads().FireDownloadProgress(FileOf(kSecondIssue + "-from-01.12.2011", 1000), 995);
    Downloads().FirePackageDownloadFailed("Walks-1.0");
    Downloads().FirePackageDownloaded("Photos-1.2");
    EXPECT_THAT(Rows(), ElementsAre(Pair(Tracker::Downloading, 995), Pair(Tracker::UnpackFailed, 0),
                                    Pair(Tracker::Downloaded, 0)));
    const Tracker::PackageCurrentState city = States().GetProcessedPackages()->front();
    EXPECT_EQ(city.GetPackageStatusValue("Percent"), "100%");
    EXPECT_EQ(city.GetPackageStatusValue("Status.Downloading"), "1");
    EXPECT_EQ(city.GetPackageStatusValue("Status.Unpacking"), "");
    EXPECT_EQ(city.GetPackageStatusValue("Title"), "Ольховец");
    EXPECT_TRUE(city.isUpdate);

    Installations().InstallError();
    Downloads().FireDownloadStopped();
    EXPECT_THAT(Rows(), ElementsAre(Pair(Tracker::DownloadFailed, 995), Pair(Tracker::UnpackFailed, 0),
                                    Pair(Tracker::InstallFailed, 0)));
    Installations().PackageInstalled("Photos-1.2");
    Deliver();
    States().ResetStatesForResume();
    EXPECT_THAT(Rows(), ElementsAre(Pair(Tracker::Downloading, 995), Pair(Tracker::WaitingForDownload, 0),
                                    Pair(Tracker::Complete, 0)));
    client->Shutdown();
    EXPECT_TRUE(client->WasPackageInstalled());
}

TEST_F(UpdateRunTest, GoesOnFromTheFilesOfAnEarlierRun) {
    for (const std::string& name : {kSecondIssue, kFirstIssue})
        copy_file(Testing::SampleFile("kept/" + name + ".msi"), Testing::TempFile(name + ".msi"));
    std::ofstream(Testing::TempFile("Walks-1.0.msiz.part")) << std::string(100, 'x');
    States().LoadStoredPackageStates(nullptr);
    States().AddPackageToProcess(kSecondIssue);
    States().AddPackageToProcess("Walks-1.0");
    EXPECT_THAT(Rows(), ElementsAre(Pair(Tracker::Downloaded, Gt(1000u)), Pair(Tracker::WaitingForDownload, 100)));

    const Tracker::States before = States().GetProcessedPackages();
    States().ExcludePackage(kSecondIssue);
    EXPECT_THAT(*before, SizeIs(2));
    EXPECT_THAT(*States().GetProcessedPackages(), SizeIs(1));
    EXPECT_THAT(*States().GetExcludedPackages(), SizeIs(1));
    EXPECT_THAT(Testing::FilesIn(GetTempDir()), ElementsAre(kFirstIssue + ".msi", "Walks-1.0.msiz.part"));

    States().ResetStatesForResume();
    EXPECT_THAT(Testing::FilesIn(GetTempDir()), ElementsAre("Walks-1.0.msiz.part")) << "the rest is of no use";
}

TEST_F(UpdateRunTest, ReadingTheStoreLeavesARunningDownloadAlone) {
    const std::set<std::string> files = {kSecondIssue + ".msiz", kSecondIssue + ".msi.temp", "Walks-1.0.msiz.part"};
    for (const std::string& file : files)
        std::ofstream(Testing::TempFile(file)) << "x";
    States().LoadStoredPackageStates(nullptr);
    EXPECT_EQ(Testing::FilesIn(GetTempDir()), files);
}

TEST_F(UpdateRunTest, WhatTheProxyKeepsBackIsNotTheServersFault) {
    struct Program final : VeskUtil::ConnectionOptions::IClientIdentity {
        bool IsAllowed(int /*kind*/) const override { return true; }
    };
    States().AddPackageToProcess("Photos-1.2");
    const auto reason = [&] {
        Downloads().FirePackageBrokenOff("Photos-1.2");
        Deliver();
        return States().GetReason("Photos-1.2");
    };
    EXPECT_EQ(reason(), L"Не загружен: сервер не отдал файл.");
    client->GetContext()->GetProxyLogin().AskCredentials(Program(), L"");
    EXPECT_EQ(reason(), L"Прокси-сервер требует логин и пароль.");
}

TEST_F(UpdateRunTest, OnlyAFullDiskCostsTheDownloads) {
    const auto remainsAfter = [this](const std::wstring& reason) {
        States().ClearProcessedPackages();
        States().ResetExcludedPackages();
        States().AddPackageToProcess("Photos-1.2");
        std::ofstream(Testing::TempFile("Photos-1.2.msi")) << "package";
        Downloads().FirePackageLacksRoom("Photos-1.2", reason);
        Deliver();
        EXPECT_EQ(States().TakeEnd(/*isStopped*/ false).front().reason, reason);
        return Testing::FilesIn(GetTempDir()).size();
    };
    EXPECT_EQ(remainsAfter(L"Нужно место на другом диске."), 1u);
    EXPECT_EQ(remainsAfter(Platform::ErrorText(ERROR_DISK_FULL)), 0u);

    const Testing::SmallDisk home(Testing::InFolder(GetTempDir()), "size=900k");
    EXPECT_EQ(remainsAfter(L"Нужно место на другом диске."), home.IsThere() ? 0u : 1u);
}

TEST_F(UpdateRunTest, AReasonStaysUntilTheNextAttempt) {
    States().AddPackageToProcess("Photos-1.2");
    States().AddPackageToProcess("Walks-1.0");
    Installations().PackageInstallFailed("Photos-1.2");
    Deliver();
    States().ExcludePackage("Walks-1.0");
    EXPECT_EQ(States().GetReason("Walks-1.0"), L"Пропущен после ошибки.");
    EXPECT_EQ(States().GetReason("Photos-1.2"), L"") << "nobody has told one";
    States().ResetStatesForResume();
    EXPECT_EQ(States().GetReason("Walks-1.0"), L"Пропущен после ошибки.") << "it is no part of that attempt";
    States().ResetExcludedPackages();
    EXPECT_EQ(States().GetReason("Walks-1.0"), L"");
}

TEST_F(UpdateRunTest, WhatNeedsASkippedPackageIsSkippedToo) {
    const auto leftOut = [this](const std::string& skipped) {
        States().ClearProcessedPackages();
        States().ResetExcludedPackages();
        for (const std::string& name : {std::string("Photos-1.2"), std::string("Walks-1.0"), kSecondIssue})
            States().AddPackageToProcess(name);
        States().ExcludePackage(skipped);
        std::vector<std::wstring> reasons;
        for (const Tracker::PackageCurrentState& row : *States().GetExcludedPackages())
            reasons.push_back(row.package.title + L": " + row.reason);
        return reasons;
    };
    const std::wstring afterFailure = L": Пропущен после ошибки.";
    EXPECT_THAT(leftOut("Photos-1.2"),
                ElementsAre(L"Фотографии" + afterFailure, L"Прогулки: Не установлен: ему нужен пакет «Фотографии»."));
    EXPECT_THAT(leftOut("Walks-1.0"), ElementsAre(L"Прогулки" + afterFailure));

    Testing::InstallSample("Photos-1.2");
    Catalogue().Refresh();
    EXPECT_THAT(leftOut("Photos-1.2"), IsEmpty()) << "it is installed";
    EXPECT_THAT(*States().GetProcessedPackages(), SizeIs(2));
}

TEST_F(UpdateRunTest, WhatFailsIsLeftOutUnlessNothingElseIsToDo) {
    for (const std::string& name : {std::string("Photos-1.2"), std::string("Walks-1.0"), kSecondIssue})
        States().AddPackageToProcess(name);
    Downloads().FirePackageDownloadFailed("Photos-1.2");
    Downloads().FirePackageDownloaded("Walks-1.0");
    Deliver();
    EXPECT_FALSE(States().LeaveOutFailedPackages()) << "Walks needs Photos";
    EXPECT_THAT(*States().GetProcessedPackages(), SizeIs(3));

    Downloads().FirePackageDownloaded(kSecondIssue);
    Deliver();
    EXPECT_TRUE(States().LeaveOutFailedPackages());
    EXPECT_THAT(States().GetUnfinishedPackages(), ElementsAre(kSecondIssue));
    EXPECT_EQ(States().GetReason("Photos-1.2"), L"Не загружен: на сервере нет исправного файла.");
    EXPECT_EQ(States().GetReason("Walks-1.0"), L"Не установлен: ему нужен пакет «Фотографии».");
}

TEST_F(UpdateRunTest, AnInstalledPackageIsKeptWhenTheUserWantsIt) {
    const std::string file = kSecondIssue + ".msi";
    const std::filesystem::path folder = Testing::ScratchFolder() / "kept";
    // Usually on another file system.
    const std::filesystem::path memory = "/dev/shm/vesk-kept-" + std::to_string(getpid());
    RegistryHelper::SetStorePackages(true);
    // The last one can't be made, since a file has its name.
    for (const std::filesystem::path& place : {folder, memory, folder / file}) {
        States().ClearProcessedPackages();
        States().AddPackageToProcess(kSecondIssue);
        std::ofstream(Testing::TempFile(file)) << "package";
        RegistryHelper::SetPackagesSaveDir(AnsiToWide(place.native()));
        Installations().PackageInstalled(kSecondIssue);
        EXPECT_THAT(Rows(), ElementsAre(Pair(Tracker::Complete, 0)));
        EXPECT_TRUE(is_regular_file((place == memory ? memory : folder) / file));
        EXPECT_THAT(Testing::FilesIn(GetTempDir()), IsEmpty());
    }
    EXPECT_TRUE(is_regular_file(Testing::InFolder(GetUpdateRootDir() + L"Kept/", file)));
    remove_all(memory);
    RegistryHelper::SetStorePackages(false);
}

TEST_F(UpdateRunTest, ARunTakesWhatItsPackagesNeedAndNothingThatIsTicked) {
    PackageSelection& selection = client->GetContext()->GetPackageSelection();
    selection.Refresh();
    selection.SetSelected(kSecondIssue, true);
    EXPECT_THAT(selection.CompleteInInstallOrder({"Walks-1.0"}), ElementsAre("Photos-1.2", "Walks-1.0"));
    EXPECT_THAT(selection.GetSelectedNames(), ElementsAre(kSecondIssue));
}

TEST_F(UpdateRunTest, AnAutomaticOneThatHasWaitedEndsWhenTheUserHasStoppedTheOther) {
    std::promise<void> begun, stopped;
    const auto other = std::async(std::launch::async, [&] {
        UpdateGlobalLocker locker;
        const UpdateScopedLock lock(locker, INFINITE);
        begun.set_value();
        stopped.get_future().wait();
    });
    begun.get_future().wait();
    UpdateRun& run = client->GetContext()->GetRun();
    std::optional<bool> isStopped;
    const Connection connection = run.ConnectEnded([&](const RunEnd& end) { isStopped = end.isStopped; });

    RegistryHelper::SetAutoInstall(true);
    RegistryHelper::SetLastUpdateTime(std::nullopt);
    dynamic_cast<PackagesInfoStorageSignaller&>(Catalogue().GetSignaller()).FirePackagesListChanged();
    Deliver();
    EXPECT_EQ(run.GetState(), UpdateRun::State::Waiting);
    RegistryHelper::SetStopTime(UpdateServerLib::V3::PackageParsedName(kSecondIssue), GetLocalNow());
    stopped.set_value();
    EXPECT_TRUE(Testing::Eventually([&] { return Deliver(), isStopped.has_value(); }));
    EXPECT_EQ(isStopped, true);
    RegistryHelper::SetAutoInstall(false);
}

TEST_F(UpdateRunTest, TheSelectionTellsOfItsChangesLater) {
    PackageSelection& selection = client->GetContext()->GetPackageSelection();
    std::vector<PackageSelection::Names> changes;
    const Connection connection = selection.ConnectSelectionChanged([&](auto& names) { changes.push_back(*names); });
    selection.Refresh();
    selection.SetSelected(kSecondIssue, true);
    selection.SetSelected(kSecondIssue, true);
    EXPECT_THAT(changes, IsEmpty());
    Deliver();
    EXPECT_THAT(changes, ElementsAre(ElementsAre(kSecondIssue)));

    selection.SetSelected(kSecondIssue, false);
    client->Shutdown();
    Deliver();
    EXPECT_THAT(changes, SizeIs(1));
}

} // namespace
