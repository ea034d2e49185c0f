#include "update/engine/catalog/PackagesCatalog.h"
#include "platform/files/FileObject.h"
#include "platform/sync/Sync.h"
#include "stat/files/StatDirs.h"
#include "testing/Eventually.h"
#include "testing/TestFiles.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/testing/EngineFixture.h"
#include "update/packages/PackageArchive.h"
#include "update/settings/UpdateSettings.h"

#include <fcntl.h>
#include <sys/mman.h>

using namespace Testing;
using namespace UpdateUtil;
using namespace testing;
using UpdateServerLib::V3::PackageParsedName;

namespace {

using Synchronisation = EngineFixture;
INSTANTIATE_TEST_SUITE_P(Protocol, Synchronisation, Values(1, 2));

bool AsksForDescriptions(const UpdateServer::Request& request) {
    return request.target.ends_with(".info") || request.target.ends_with("/filteredinfolist");
}

TEST_P(Synchronisation, OffersAllButTheHiddenPackageAndFetchesEachDescriptionOnce) {
    TestEngine engine({m_server.Url()});
    EXPECT_FALSE(engine.Catalog().GetSnapshot()->IsBuilt());

    EXPECT_THAT(engine.Synchronize(), ElementsAre("SynchronizeWithServer", "updated", "SynchronizeOk"));
    EXPECT_THAT(engine.Offered(), ElementsAre(kSecondIssue, "Photos-1.2", "Sosnovka-01.12.2011", "Walks-1.0"));
    EXPECT_THAT(ReadBytes(InFolder(GetInfolistPath())),
                AllOf(StartsWith("<rv_il full_name=\"Maintenance-1.0\" />\n<"), EndsWith("\"Walks-1.0\" />\n")));
    EXPECT_THAT(m_server.TakeRequests(), Contains(Truly(AsksForDescriptions)));

    engine.Synchronize();
    EXPECT_THAT(m_server.TakeRequests(), Not(Contains(Truly(AsksForDescriptions))));
}

TEST_P(Synchronisation, FollowsTheServerToItsNextMonthAndItsOtherProtocol) {
    TestEngine engine({m_server.Url()});
    engine.Synchronize();

    m_server.Tell("tree " + UpdateServer::SampleTree(3).string());
    engine.Synchronize();
    EXPECT_THAT(FilesIn(GetInfoDir()), AllOf(Contains("Olkhovets-03.02.2012.info"), SizeIs(5)));

    m_server.Tell(IsPreparing() ? "protocol 2" : "protocol 1");
    engine.Context().ResetCurrentServer();
    engine.Synchronize();
    EXPECT_EQ(ReadBytes(InFolder(GetInfoDir(), "Walks-1.0.info")),
              ReadBytes(SampleFile(IsPreparing() ? "download/Walks-1.0.info" : "format2/Walks-1.0.info")));
}

TEST_P(Synchronisation, AMalformedNameOrABadSignatureCostsOnlyThatPackage) {
    m_server.Tell("/infolist replace Photos-1.2 Photos");
    m_server.Tell("* replace Прогулки Подделка");
    TestEngine engine({m_server.Url()});
    EXPECT_EQ(engine.Synchronize().back(), "SynchronizeOk");
    EXPECT_THAT(FilesIn(GetInfoDir()),
                UnorderedElementsAre("Maintenance-1.0.info", kSecondIssue + ".info", "Sosnovka-01.12.2011.info"));
    // It isn't passed over as if there were nothing new.
    EXPECT_THAT(*engine.Catalog().GetSnapshot()->GetUntrusted(), ElementsAre(Key("Walks")));
}

TEST_P(Synchronisation, SendsWaitingStatisticsOnceAndThenNotForAWeek) {
    TestEngine engine({m_server.Url()});
    const auto leavePackage = [] {
        std::filesystem::create_directories(InFolder(GetStatUploadDir()));
        std::ofstream(InFolder(GetStatUploadDir(), "/20120101_1.ulstat")) << "#VC:U:v1#counts";
    };
    const auto uploads = [&] {
        EXPECT_EQ(engine.Synchronize().back(), "SynchronizeOk");
        const auto& catalog = static_cast<PackagesCatalog&>(engine.Catalog());
        EXPECT_TRUE(Eventually([&] { return !catalog.IsSynchronizing(); }));
        return std::ranges::count_if(m_server.TakeRequests(), [](const auto& request) {
            return request.body.find("counts") != std::string::npos;
        });
    };

    leavePackage();
    m_server.Tell("*stat hang-up times=1");
    EXPECT_EQ(uploads(), 1);
    EXPECT_EQ(uploads(), 1) << "silence is tried again";
    EXPECT_THAT(FilesIn(GetStatUploadDir()), IsEmpty());

    leavePackage();
    EXPECT_EQ(uploads(), 0);
    RegistryHelper::SetLastStatDispatchTime(std::nullopt);
    m_server.Tell("*stat status 501");
    EXPECT_EQ(uploads(), 1);
    EXPECT_EQ(uploads(), 0) << "a refusal is not";
}

TEST_P(Synchronisation, SilenceOfTheStatisticsHoldsNobodyUp) {
    m_server.Tell("*stat* silent");
    TestEngine engine({m_server.Url()});
    std::filesystem::create_directories(InFolder(GetStatUploadDir()));
    std::ofstream(InFolder(GetStatUploadDir(), "/20120101_1.ulstat")) << "#VC:U:v1#counts";

    EXPECT_EQ(engine.Synchronize().back(), "SynchronizeOk");
    EXPECT_TRUE(TryAcquireUpdateLock(*engine.Context().GetGlobalLocker(), 0));
    EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
}

TEST_P(Synchronisation, AFailureKeepsTheSnapshotAndAForcedOneForgivesTheServer) {
    const VirtualClock clock;
    TestEngine engine({m_server.Url()});
    engine.Synchronize();

    m_server.Tell("/infolist status 500");
    EXPECT_THAT(engine.Synchronize(), ElementsAre("SynchronizeWithServer", "connection-failed", "SynchronizeFail"));
    EXPECT_THAT(engine.Offered(), SizeIs(4));
    EXPECT_TRUE(engine.Context().HasNoServers());

    m_server.Tell("clear");
    EXPECT_EQ(engine.Synchronize().back(), "SynchronizeOk");
}

TEST(Catalogue, AMissingDescriptionCostsOnlyItsPackage) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    const VirtualClock clock;
    for (const std::string trouble : {"status 404", "hang-up", "endless"}) {
        server.Tell("*/Photos-1.2.info " + trouble);
        TestEngine engine({server.Url()});
        EXPECT_EQ(engine.Synchronize().back(), "SynchronizeOk");
        EXPECT_THAT(engine.Offered(), ElementsAre(kSecondIssue, "Sosnovka-01.12.2011", "Walks-1.0")) << trouble;
        EXPECT_THAT(*engine.Catalog().GetSnapshot()->GetUndescribed(), ElementsAre(Key("Photos")));
        EXPECT_THAT(*engine.Catalog().GetSnapshot()->GetUntrusted(), IsEmpty());

        server.Tell("clear");
        engine.Synchronize();
        EXPECT_THAT(engine.Offered(), SizeIs(4));
    }
}

TEST(Catalogue, AFailedCheckIsStillDue) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    const VirtualClock clock;
    TestEngine engine({server.Url()});
    server.Tell("*.info hang-up");
    EXPECT_EQ(engine.Synchronize().back(), "SynchronizeFail");
    EXPECT_FALSE(exists(InFolder(GetInfolistPath())));
}

TEST(Catalogue, OfADeadASlowAndAQuickServerTheQuickOneWins) {
    UpdateServer slow(UpdateServer::SampleTree(1), 2), quick(UpdateServer::SampleTree(2), 1);
    slow.Tell("* slow 600000");
    TestEngine engine({L"http://127.0.0.1:1/ver3", slow.Url(), quick.Url()});
    engine.Synchronize();
    EXPECT_THAT(engine.Offered(), Contains(kSecondIssue));
}

TEST(Catalogue, TellsOfAnUpdateUntilItIsReportedAndNoticesItsInstallation) {
    UpdateServer server(UpdateServer::SampleTree(3), 2);
    const VirtualClock clock;
    TestEngine engine({server.Url()});
    IPackagesInfoStorage& catalog = engine.Catalog();

    InstallSample(kSecondIssue);
    EXPECT_THAT(engine.AwaitEvents({"updated"}), ElementsAre("updated"));
    EXPECT_TRUE(catalog.IsInstalled(PackageParsedName(kFirstIssue)));
    EXPECT_TRUE(catalog.IsInstalled(PackageParsedName(kSecondIssue)));
    EXPECT_FALSE(catalog.IsInstalled(PackageParsedName(kThirdIssue)));

    EXPECT_THAT(engine.Synchronize(),
                ElementsAre("SynchronizeWithServer", "list-changed", "updated", "new-packages", "SynchronizeOk"));
    catalog.Refresh();
    EXPECT_THAT(engine.TakeEvents(), ElementsAre("updated", "new-packages"));

    const auto snapshot = catalog.GetSnapshot();
    InstallSample(kThirdIssue);
    EXPECT_THAT(engine.AwaitEvents({"updated"}), ElementsAre("list-changed", "updated"));
    EXPECT_THAT(engine.Offered(), Not(Contains(kThirdIssue)));
    EXPECT_TRUE(snapshot->HasUnreportedPackages());
    snapshot->MarkPackagesReported();
    EXPECT_FALSE(snapshot->HasUnreportedPackages());
}

TEST(Catalogue, OffersACityAgainThatWasDeletedDamagedOrReplacedByAnOlderCopyButNotByALaterOne) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    TestEngine engine({server.Url()});
    InstallSample(kSecondIssue);
    rename(InFolder(GetInstalledDir(), kSecondIssue + ".mark"), InFolder(GetInstalledDir(), "Olkhovets.mark"));
    const std::filesystem::path city = WriteScratchFile("program/Olkhovets.jqdat", "");
    RegistryHelper::SetProgramFolder(AnsiToWide((city.parent_path() / "").native()));
    const auto put = [&](const std::string& issue) {
        std::filesystem::remove(city);
        const UpdateServerLib::PackageArchive package(SampleFile("kept/" + issue + ".msi"));
        package.Unpack(package.GetFiles().front(), city);
    };
    const std::function<void()> losses[] = {[&] { std::filesystem::remove(city); },
                                            [&] { std::filesystem::resize_file(city, 9999); },
                                            [&] { std::ofstream(city, std::ios::in) << "damaged"; },
                                            [&] {
                                                const auto date = last_write_time(city) - std::chrono::hours(1);
                                                std::ofstream(city, std::ios::in).seekp(400'000) << "damaged";
                                                last_write_time(city, date);
                                            },
                                            [&] { put(kFirstIssue); },
                                            [&] {
                                                put(kThirdIssue);
                                                std::filesystem::resize_file(city,
                                                                             std::filesystem::file_size(city) - 1);
                                            },
                                            [&] { put("Sosnovka-01.12.2011"); }};
    engine.Synchronize();
    IPackagesInfoStorage& catalog = engine.Catalog();
    for (const auto& lose : losses) {
        put(kSecondIssue);
        catalog.Refresh();
        EXPECT_TRUE(catalog.IsInstalled(PackageParsedName(kSecondIssue)));
        EXPECT_THAT(engine.Offered(), Not(Contains(kSecondIssue)));

        lose();
        catalog.Refresh();
        EXPECT_FALSE(catalog.IsInstalled(PackageParsedName(kSecondIssue)));
        EXPECT_THAT(engine.Offered(), Contains(kSecondIssue));
        EXPECT_FALSE(catalog.GetSnapshot()->HasUpdates()) << "it would come by itself";
    }

    put(kThirdIssue);
    catalog.Refresh();
    EXPECT_TRUE(catalog.IsInstalled(PackageParsedName(kSecondIssue)));

    put(kSecondIssue);
    const std::filesystem::path kept = InFolder(GetInstallDir(), kSecondIssue + ".msi");
    const auto offset = UpdateServerLib::PackageArchive(kept).GetFiles().front().offset;
    std::fstream(kept).seekp(static_cast<std::streamoff>(offset)) << "damaged";
    catalog.Refresh();
    EXPECT_TRUE(catalog.IsInstalled(PackageParsedName(kSecondIssue))) << "a damaged package tells nothing";
    RegistryHelper::SetProgramFolder(L"");
}

TEST(Catalogue, ReadsACityWholeOnlyOnceAfterEachChange) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    TestEngine engine({server.Url()});
    engine.Synchronize();
    InstallSample(kSecondIssue);
    // There a page that is being written to gets no new date until it is unmapped.
    const std::filesystem::path folder = "/dev/shm/vesk-city-" + std::to_string(getpid()),
                                city = folder / "Olkhovets.jqdat";
    const std::shared_ptr<void> end(nullptr, [&](void*) {
        RegistryHelper::SetProgramFolder(L"");
        std::filesystem::remove_all(folder);
    });
    std::filesystem::create_directory(folder);
    RegistryHelper::SetProgramFolder(AnsiToWide((folder / "").native()));
    const UpdateServerLib::PackageArchive package(SampleFile("kept/" + kThirdIssue + ".msi"));
    package.Unpack(package.GetFiles().front(), city);

    const Platform::Descriptor file(open(city.c_str(), O_RDWR));
    const auto size = std::filesystem::file_size(city);
    char* const bytes = static_cast<char*>(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.Get(), 0));
    ASSERT_NE(bytes, MAP_FAILED);
    std::atomic_ref middle(bytes[size / 2]);
    const auto isThere = [&] {
        engine.Catalog().Refresh();
        return engine.Catalog().IsInstalled(PackageParsedName(kSecondIssue));
    };
    middle ^= 1;
    middle ^= 1;
    EXPECT_TRUE(isThere());
    middle ^= 1;
    EXPECT_TRUE(isThere()) << "it has been read again";
    std::filesystem::permissions(city, std::filesystem::perms::owner_all);
    EXPECT_FALSE(isThere());
    munmap(bytes, size);
}

TEST(Catalogue, ChecksByItselfAfterAMinuteWhenTheSettingsWantIt) {
    UpdateServer server(UpdateServer::SampleTree(1), 2);
    const VirtualClock clock;
    const DWORD start = GetTickCount();
    TestEngine engine({server.Url()});
    RegistryHelper::SetAutoCheck(true);
    RegistryHelper::SetAutoInstall(true);
    RegistryHelper::SetLastUpdateTime(std::nullopt);

    engine.AwaitEvents({"SynchronizeOk"});
    EXPECT_GE(GetTickCount() - start, 60'000u);
    EXPECT_TRUE(RegistryHelper::GetLastUpdateTime()) << "there was nothing to install";
}

TEST(Catalogue, TellsOfKnownUpdatesAgainOnceTheirInstallationIsDue) {
    UpdateServer server(UpdateServer::SampleTree(3), 2);
    TestEngine engine({server.Url()});
    InstallSample(kSecondIssue);
    RegistryHelper::SetAutoInstall(true);
    RegistryHelper::SetLastUpdateTimeNow();
    const auto isListChanged = [&] { return std::ranges::count(engine.Synchronize(), "list-changed") == 1; };
    EXPECT_TRUE(isListChanged());
    EXPECT_FALSE(isListChanged());

    RegistryHelper::SetLastUpdateTime(std::nullopt);
    EXPECT_TRUE(isListChanged());
    EXPECT_FALSE(isListChanged()) << "a failing installation would be tried all the time";
}

TEST(Catalogue, OnlyAForcedCheckWaitsForTheLock) {
    UpdateServer server(UpdateServer::SampleTree(1), 2);
    TestEngine engine({server.Url()});
    auto& catalog = static_cast<PackagesCatalog&>(engine.Catalog());
    auto lock = TryAcquireUpdateLock(*engine.Context().GetGlobalLocker(), 0);
    catalog.Synchronize(/*force*/ false);
    ASSERT_TRUE(Eventually([&] { return !catalog.IsSynchronizing(); }));
    EXPECT_THAT(engine.TakeEvents(), IsEmpty());

    catalog.Synchronize(/*force*/ true);
    EXPECT_THAT(engine.AwaitEvents({"SynchronizeLocked"}), ElementsAre("SynchronizeLocked"));
    lock.reset();
    EXPECT_THAT(engine.AwaitEvents({"SynchronizeOk"}),
                ElementsAre("SynchronizeWithServer", "updated", "SynchronizeOk"));

    lock = TryAcquireUpdateLock(*engine.Context().GetGlobalLocker(), 0);
    catalog.Synchronize(/*force*/ true);
    engine.AwaitEvents({"SynchronizeLocked"});
    catalog.CancelSynchronize();
    EXPECT_EQ(catalog.GetSynchronizeState(), SynchronizeOk);
}

TEST(Catalogue, AForcedSynchronisationReplacesOneThatHangs) {
    UpdateServer server(UpdateServer::SampleTree(1), 2);
    server.Tell("*.info stall 0 times=1");
    TestEngine engine({server.Url()});
    engine.Catalog().Synchronize(/*force*/ false);
    ASSERT_TRUE(Eventually([&] { return exists(InFolder(GetInfoDir(), "Maintenance-1.0.info")); }));

    engine.Catalog().Synchronize(/*force*/ false);
    EXPECT_THAT(engine.Synchronize(), ElementsAre("SynchronizeWithServer", "updated", "SynchronizeOk"));
}

} // namespace
