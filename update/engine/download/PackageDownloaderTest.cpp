#include "platform/sync/Sync.h"
#include "platform/windows/Messages.h"
#include "testing/Damage.h"
#include "testing/Eventually.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/testing/EngineFixture.h"
#include "update/packages/testing/SignedFiles.h"

#include <sys/resource.h>

#include <csignal>

using namespace Testing;
using namespace UpdateUtil;
using namespace testing;
namespace fs = std::filesystem;

namespace {

const std::string kWhole = kSecondIssue + ".msiz";
const std::string kDeltaName = kSecondIssue + "-from-01.12.2011";
const std::string kDelta = kDeltaName + ".delta";
const std::string kSign = kSecondIssue + ".sign";

std::string Published(const std::string& file) {
    return ReadBytes(SampleFile("download/" + file));
}

std::string AllOfFile(const std::string& name, const std::string& file) {
    const std::string size = std::to_string(Published(file).size());
    return name + ' ' + size + " of " + size;
}

/// While it lives, no file of this process may grow beyond that size.
class FullDisk {
public:
    explicit FullDisk(std::size_t room) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_usual);
        const rlimit limit{room, m_usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_usual); }

private:
    rlimit m_usual{};
};

/// The installer's traces, once the catalogue has seen them.
void InstallAndWait(TestEngine& engine, const std::string& fullName) {
    InstallSample(fullName);
    engine.AwaitEvents({"updated"});
}

using Download = EngineFixture;
INSTANTIATE_TEST_SUITE_P(Protocol, Download, Values(1, 2));

TEST_P(Download, LeavesTheMakersPackageAndTellsOfEachStep) {
    TestEngine engine({m_server.Url()});
    engine.Synchronize();

    EXPECT_THAT(engine.Download({"Maintenance-1.0", kSecondIssue}),
                ElementsAre("started " + kSecondIssue, "file " + kWhole, "received " + kSecondIssue,
                            "downloaded " + kSecondIssue, "completed"));
    EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
    EXPECT_EQ(engine.Progress(), AllOfFile(kSecondIssue, kWhole));
    EXPECT_THAT(ReadBytes(InFolder(GetDownloadsLogPath())),
                HasSubstr("<bytes_begin>0</bytes_begin><bytes_end>" + std::to_string(Published(kWhole).size())));

    m_server.TakeRequests();
    EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
    EXPECT_THAT(TakeDownloads(m_server), IsEmpty());
    EXPECT_THAT(engine.Download({}), ElementsAre("stopped"));
}

TEST_P(Download, TakesTheDeltaUnlessTheKeptPackageIsDamagedOrTheServerHasNone) {
    TestEngine engine({m_server.Url()});
    InstallAndWait(engine, kFirstIssue);
    engine.Synchronize();
    const auto lastFileOfDownload = [&] {
        fs::remove(TempFile(kSecondIssue + ".msi"));
        EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
        EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
        const std::vector<std::string> files = TakeDownloads(m_server);
        return files.empty() ? "" : files.back();
    };

    std::shared_ptr<const IPackageDownloader::RealSizeMap> sizes;
    engine.Downloader().DescribeRealSizes({kSecondIssue, "Walks-1.0"}, [&](auto answer) { sizes = answer; });
    ASSERT_TRUE(Eventually([&] { return engine.TakeEvents(), sizes != nullptr; }));
    EXPECT_THAT(*sizes, ElementsAre(Pair(kSecondIssue, FieldsAre(Published(kDelta).size(), true)),
                                    Pair("Walks-1.0", FieldsAre(Published("Walks-1.0.msiz").size(), false))));
    engine.Downloader().Stop();

    EXPECT_EQ(lastFileOfDownload(), kDelta);
    EXPECT_EQ(engine.Progress(), AllOfFile(kDeltaName, kDelta));

    const fs::path withoutDelta = ScratchFolder() / ("without-delta-" + std::to_string(GetParam()));
    fs::copy(UpdateServer::SampleTree(2), withoutDelta, fs::copy_options::recursive);
    fs::remove(withoutDelta / "download" / kDelta);
    m_server.Tell("tree " + withoutDelta.string());
    EXPECT_EQ(lastFileOfDownload(), kWhole);

    m_server.Tell("tree " + UpdateServer::SampleTree(2).string());
    std::fstream(InFolder(GetInstallDir(), kFirstIssue + ".msi")).seekp(5000) << "damage";
    EXPECT_EQ(lastFileOfDownload(), kWhole);
}

TEST_P(Download, AsksOnlyForWhatAnEarlierRunHasNotLeft) {
    const std::string whole = Published(kWhole), part = kWhole + ".part", msi = kSecondIssue + ".msi";
    const std::pair<std::map<std::string, std::string>, std::vector<std::string>> cases[] = {
        {{{part, whole.substr(0, 1000)}}, {kWhole + " bytes=1000-"}},
        {{{part, whole}}, {}},
        {{{part, whole + '!'}}, {kWhole}},
        {{{kWhole, whole}, {msi + ".temp", "half unpacked"}}, {}},
        {{{kWhole, whole.substr(1)}}, {kWhole}},
        {{{msi, "not the signed one"}}, {kWhole}},
    };
    TestEngine engine({m_server.Url()});
    engine.Synchronize();

    for (const auto& [files, downloads] : cases) {
        SCOPED_TRACE(files.begin()->first + " of " + std::to_string(files.begin()->second.size()));
        fs::remove(TempFile(msi));
        for (const auto& [name, bytes] : files)
            std::ofstream(TempFile(name)) << bytes;

        const TestEngine::Events events = engine.Download({kSecondIssue});
        EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
        EXPECT_EQ(TakeDownloads(m_server, ".msiz"), downloads);
        EXPECT_EQ(std::ranges::count(events, "file " + kWhole), downloads == std::vector{kWhole});
    }
}

TEST_P(Download, GoesOnWhereTheConnectionWasCut) {
    const std::string size = std::to_string(Published(kWhole).size());
    const std::pair<std::vector<std::string>, std::vector<std::string>> cases[] = {
        {{"cut 1000 times=1"}, {kWhole, kWhole + " bytes=1000-"}},
        {{"cut 1000 times=1", "no-ranges"}, {kWhole, kWhole + " bytes=1000-"}},
        {{"chunked", "cut " + size}, {kWhole}},
    };
    const VirtualClock clock;
    for (const auto& [rules, downloads] : cases) {
        SCOPED_TRACE(rules.back());
        TestEngine engine({m_server.Url()});
        engine.Synchronize();
        m_server.Tell("clear");
        for (const std::string& rule : rules)
            m_server.Tell("*.msiz " + rule);

        EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
        EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
        EXPECT_EQ(TakeDownloads(m_server, ".msiz"), downloads);
    }
}

TEST_P(Download, ARunThatIsCutTooOftenLeavesItsBytesToTheNext) {
    const VirtualClock clock;
    TestEngine engine({m_server.Url()});
    engine.Synchronize();
    m_server.Tell("*.msiz cut 1000");
    EXPECT_THAT(engine.Download({kSecondIssue}), ElementsAre(_, _, "connection-failed", "stopped", "aborted"));

    m_server.Tell("clear");
    engine.Synchronize();
    m_server.TakeRequests();
    engine.Download({kSecondIssue});
    EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
    EXPECT_THAT(TakeDownloads(m_server, ".msiz"), ElementsAre(kWhole + " bytes=5000-"));
}

TEST_P(Download, AFullDiskIsNotTheServersFault) {
    TestEngine engine({m_server.Url()});
    engine.Synchronize();
    const std::size_t packed = Published(kWhole).size();
    const std::string reason = "На диске не хватает места.";
    {
        const FullDisk disk(packed / 2);
        EXPECT_THAT(engine.Download({kSecondIssue, "Walks-1.0"}),
                    ElementsAre(_, _, reason, _, _, _, "downloaded Walks-1.0", "completed"));
        EXPECT_THAT(FilesIn(GetTempDir()), ElementsAre("Walks-1.0.msi"));
    }
    {
        const FullDisk disk(packed + 1);
        EXPECT_THAT(engine.Download({kSecondIssue}),
                    ElementsAre(_, _, "received " + kSecondIssue, reason, "completed"));
        EXPECT_THAT(FilesIn(GetTempDir()), IsEmpty()) << "another run has left Walks";
    }
    {
        const FullDisk disk(10);
        EXPECT_THAT(engine.Synchronize(), ElementsAre("SynchronizeWithServer", "SynchronizeFail"));
        EXPECT_TRUE(engine.Context().IsDiskFull());
    }
    EXPECT_FALSE(engine.Context().HasNoServers());

    EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
    EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
    EXPECT_FALSE(engine.Context().IsDiskFull());
}

TEST(Downloader, WaitsWhileTheServerPreparesAndGivesUpOnAFault) {
    UpdateServer server(UpdateServer::SampleTree(2), 1);
    const VirtualClock clock;
    TestEngine engine({server.Url()});
    engine.Synchronize();

    const DWORD start = GetTickCount();
    server.Tell("/prepare prepare prepare times=2");
    EXPECT_EQ(engine.Download({"Walks-1.0"}).back(), "completed");
    EXPECT_GE(GetTickCount() - start, 20'000u);

    server.Tell("/prepare prepare prepare");
    EXPECT_THAT(engine.Download({"Photos-1.2"}), ElementsAre("started Photos-1.2", "refused", "completed"));
    EXPECT_GE(GetTickCount() - start, 3'600'000u);

    server.Tell("clear");
    engine.Synchronize();
    server.Tell("/prepare prepare fault");
    EXPECT_THAT(engine.Download({"Photos-1.2"}), ElementsAre("started Photos-1.2", "refused", "completed"));
    EXPECT_TRUE(engine.Context().HasNoServers());
}

/// Each time Photos comes before Walks.
TEST(Downloader, APackageThatDoesNotComeCostsOnlyItself) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    const VirtualClock clock;
    for (const std::string trouble : {".msiz status 404", ".sign status 404", ".msiz flip 100", ".msiz hang-up"}) {
        SCOPED_TRACE(trouble);
        server.Tell("clear");
        server.Tell("*Photos-1.2" + trouble);
        TestEngine engine({server.Url()});
        engine.Synchronize();
        const TestEngine::Events events = engine.Download({"Photos-1.2", "Walks-1.0"});
        EXPECT_THAT(events, Contains(trouble == ".msiz hang-up" ? "broken off" : "refused"));
        EXPECT_THAT(events, Contains("downloaded Walks-1.0"));
        EXPECT_EQ(events.back(), "completed");
    }

    // But a dead server is not asked for one after the other.
    TestEngine engine({server.Url()});
    engine.Synchronize();
    server.Tell("*Photos-1.2.msiz hang-up");
    server.Tell("/ping hang-up");
    server.Tell("/infolist hang-up");
    EXPECT_THAT(engine.Download({"Photos-1.2", "Walks-1.0"}),
                ElementsAre(_, "started Photos-1.2", "connection-failed", "stopped", "aborted"));
}

TEST(Downloader, WhatTheConnectionHasBrokenOffComesAfterTheOthers) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    const VirtualClock clock;
    TestEngine engine({server.Url()});
    engine.Synchronize();
    server.Tell("*Photos-1.2.msiz cut 10 times=5");
    const TestEngine::Events events = engine.Download({"Photos-1.2", "Walks-1.0"});
    EXPECT_THAT(events, IsSupersetOf({"connection-failed", "downloaded Photos-1.2", "downloaded Walks-1.0"}));
    EXPECT_EQ(events.back(), "completed");

    // Nor is the last one given up for a bad file, when there is no server any more.
    fs::remove(TempFile("Walks-1.0.msi"));
    server.Tell("*Walks-1.0.msiz cut 10");
    server.Tell("/ping hang-up");
    server.Tell("/infolist hang-up");
    EXPECT_EQ(engine.Download({"Photos-1.2", "Walks-1.0"}).back(), "aborted");
}

TEST(Downloader, SilenceAfterTheListIsWaitedForOnceAndNotAtAllBesideAnotherServer) {
    UpdateServer silent(UpdateServer::SampleTree(2), 2), other(UpdateServer::SampleTree(2), 2);
    const VirtualClock clock;
    const auto download = [&](const std::vector<std::wstring>& servers) {
        TestEngine engine({silent.Url()});
        engine.Synchronize();
        RegistryHelper::WriteCustomServers(std::make_shared<std::vector<std::wstring>>(servers));
        silent.Tell("/download/* silent");
        const DWORD start = GetTickCount();
        const std::string end =
            engine.Download({kSecondIssue, "Photos-1.2", "Sosnovka-01.12.2011", "Walks-1.0"}).back();
        silent.Tell("clear");
        return std::pair(end, GetTickCount() - start);
    };
    EXPECT_THAT(download({silent.Url()}), Pair("description-failed", Lt(110'000u)));
    EXPECT_THAT(download({silent.Url(), L"http://127.0.0.1:1/ver3"}), Pair("description-failed", Lt(110'000u)));
    EXPECT_THAT(download({silent.Url(), other.Url()}), Pair("completed", Lt(10'000u)));
}

TEST(Downloader, WhatIsHereNeedsNoServerUnlessItIsFalse) {
    auto server = std::make_unique<UpdateServer>(UpdateServer::SampleTree(2), 2);
    const VirtualClock clock;
    TestEngine engine({server->Url()});
    engine.Synchronize();
    engine.Download({"Photos-1.2"});
    fs::copy_file(TempFile("Photos-1.2.msi"), TempFile("Walks-1.0.msi"));
    EXPECT_EQ(engine.Download({"Photos-1.2", "Walks-1.0"}).back(), "completed");
    EXPECT_TRUE(ReadBytes(TempFile("Walks-1.0.msi")) == ReadBytes(SampleFile("kept/Walks-1.0.msi")));

    server.reset();
    EXPECT_EQ(engine.Download({"Photos-1.2", "Walks-1.0"}).back(), "completed");
}

TEST(Downloader, ASilentDeltaCostsAMinuteAndSlowProgressIsNoFailure) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    const VirtualClock clock;
    TestEngine engine({server.Url()});
    InstallAndWait(engine, kFirstIssue);
    engine.Synchronize();
    server.Tell("*.delta stall 1000");
    // Seven tries
    server.Tell("*.msiz cut 70000");
    const DWORD start = GetTickCount();
    EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
    EXPECT_LT(GetTickCount() - start, 100'000u);
}

TEST(Downloader, TakesOneRequestUntilItIsStoppedAndForgetsWhatAStopHasOvertaken) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    TestEngine engine({server.Url()});
    engine.Synchronize();
    IPackageDownloader& downloader = engine.Downloader();
    const auto stopWithAnswerUnread = [&] {
        downloader.StartDownload({"Photos-1.2"});
        MsgWaitForMultipleObjects(0, nullptr, FALSE, INFINITE, QS_ALLINPUT);
        downloader.Stop();
    };

    stopWithAnswerUnread();
    EXPECT_THAT(engine.TakeEvents(), ElementsAre("description-failed"));
    EXPECT_FALSE(downloader.IsRunning());

    stopWithAnswerUnread();
    downloader.StartDownload({"Walks-1.0"});
    EXPECT_THAT(engine.AwaitEvents({"completed"}), ElementsAre("started Walks-1.0", _, _, _, "completed"));

    EXPECT_TRUE(downloader.IsRunning());
    downloader.StartDownload({"Photos-1.2"});
    EXPECT_THAT(engine.TakeEvents(), ElementsAre("Download process is already ran"));
}

TEST(Engine, AStopReturnsAtOnceInEveryPhase) {
    struct Phase {
        int protocol;
        std::string rule;
        std::string request; ///< The end of the target by which the phase is known.
        int count = 1;
        bool isOfDownload = true;
    };
    const Phase phases[] = {
        {2, "* slow 600000", "/ping", 1, false},      {2, "/infolist stall 10", "platform=win32", 1, false},
        {2, "*.info slow 600000", ".info", 1, false}, {1, "/filteredinfolist stall 10", "/filteredinfolist", 1, false},
        {2, "*.msiz slow 600000", ".msiz"},           {1, "/prepare prepare prepare", "/prepare"},
        {1, "*.sign slow 600000", ".sign"},           {2, "*.msiz stall 1000", ".msiz", 2},
    };
    // Far below the shortest wait that a stop has to end: the ten seconds between two questions after a preparation.
    constexpr DWORD kAtOnce = 5000;

    UpdateServer server(UpdateServer::SampleTree(2), 2);
    for (const Phase& phase : phases) {
        SCOPED_TRACE(phase.rule);
        server.Tell("clear");
        server.Tell("protocol " + std::to_string(phase.protocol));
        TestEngine engine({server.Url()});
        if (phase.isOfDownload)
            engine.Synchronize();

        server.Tell(phase.rule);
        server.TakeRequests();
        phase.isOfDownload ? engine.Downloader().StartDownload({kSecondIssue}) : engine.Catalog().Synchronize(true);
        int seen = 0;
        ASSERT_TRUE(Eventually([&] {
            engine.TakeEvents();
            for (const UpdateServer::Request& request : server.TakeRequests())
                seen += request.target.ends_with(phase.request);
            return seen >= phase.count;
        }));

        const DWORD start = GetTickCount();
        engine.Context().Stop();
        EXPECT_LT(GetTickCount() - start, kAtOnce);
        EXPECT_THAT(engine.TakeEvents(), IsEmpty());
        EXPECT_EQ(engine.Catalog().GetSynchronizeState(), SynchronizeOk);
        EXPECT_FALSE(engine.Downloader().IsRunning());
        EXPECT_FALSE(engine.Context().HasNoServers());
        EXPECT_TRUE(TryAcquireUpdateLock(*engine.Context().GetGlobalLocker(), 0));
    }
}

/// A server that lies, in one protocol directly and in the other after a redirect. Then it is honest.
class Lies : public EngineFixture {
protected:
    /// "refused", or the last event of the download, or "not offered". A false package is not left for the installer,
    /// and the next run brings the right one.
    std::string Outcome(const std::vector<std::string>& rules, bool wantsDelta = false) {
        m_server.Tell("clear");
        for (const std::string& rule : rules)
            m_server.Tell(rule);

        TestEngine engine({m_server.Url()});
        if (wantsDelta)
            InstallAndWait(engine, kFirstIssue);
        const std::set<fs::path> before = FilesOutsideTheStore();

        engine.Synchronize();
        const TestEngine::Events events = engine.Offered().contains(kSecondIssue) ? engine.Download({kSecondIssue})
                                                                                  : TestEngine::Events{"not offered"};
        const std::string outcome = std::ranges::count(events, "refused") ? "refused" : events.back();
        EXPECT_EQ(exists(TempFile(kSecondIssue + ".msi")), outcome == "completed");
        EXPECT_EQ(FilesOutsideTheStore(), before);

        m_server.Tell("clear");
        engine.Synchronize();
        EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
        EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
        return outcome;
    }

private:
    static std::set<fs::path> FilesOutsideTheStore() {
        std::set<fs::path> files;
        const std::string store = InFolder(GetUpdateRootDir());
        for (const fs::path& path : fs::recursive_directory_iterator(ScratchFolder())) {
            const std::string name = path;
            const bool isOfTheTest = name.find("/updateserver-") != name.npos || name.find("/vesk/") != name.npos;
            if (!is_directory(path) && !name.starts_with(store) && !isOfTheTest)
                files.insert(path);
        }
        return files;
    }

    const VirtualClock m_clock;
};
INSTANTIATE_TEST_SUITE_P(Protocol, Lies, Values(1, 2));

TEST_P(Lies, AreRefusedAndLeaveNoPackage) {
    const fs::path bomb = ScratchFolder() / "bomb.gz";
    ASSERT_EQ(std::system(("head -c 30000000 /dev/zero | gzip -1 >" + bomb.string()).c_str()), 0);
    const std::string descriptions = IsPreparing() ? "/filteredinfolist" : "*.info";
    const std::string falseSize =
        IsPreparing() ? "/prepare replace 'size=\"' 'size=\"100'" : "*.msiz header Content-Length 100000000";

    const std::string foreign = "file download/Sosnovka-01.12.2011";

    const struct {
        std::string rule;
        std::string outcome;
        bool wantsDelta = false;
        std::string secondRule = "* slow 0";
    } lies[] = {
        {"*.sign " + foreign + ".sign", "refused", false, "*.msiz " + foreign + ".msiz"},
        {"*.msiz " + foreign + ".msiz", "aborted", false, "*.msiz cut 1000"},
        {"*.msiz status 404", "refused"},
        {"*.msiz flip 100000", "refused"},
        {"*.msiz " + foreign + ".msiz", "refused"},
        {"*.msiz file " + bomb.string(), "refused"},
        {"*.msiz endless", "aborted"},
        {falseSize, "aborted"},
        {"*.delta flip -100", "completed", true},
        {"*.delta endless", "completed", true},
        {"*.delta cut 100", "completed", true},
        {"*.delta status 404", "completed", true},
        {"/querydeltalist hang-up", "completed", true},
        {"*" + kFirstIssue + ".sign status 404", "completed", true},
        {"*.sign flip -20", "aborted"},
        {"*.sign status 404", "refused"},
        {"*.sign " + foreign + ".sign", "refused"},
        {descriptions + " replace Ольховец Подделка", "not offered"},
        {"/infolist replace Olkhovets ../../../../../Olkhovets", "not offered"},
        {"/infolist replace Olkhovets '..\\..\\Olkhovets'", "not offered"},
        {"/infolist replace 02.01.2012 '*'", "not offered"},
    };
    bool isRedirected = IsPreparing();
    for (const auto& lie : lies) {
        isRedirected = !isRedirected;
        const std::string way = isRedirected ? "/download/* redirect" : "/download/* slow 0";
        EXPECT_EQ(Outcome({lie.rule, lie.secondRule, way}, lie.wantsDelta), lie.outcome) << lie.rule << ", " << way;
    }
}

TEST_P(Download, GoesOnWithAnotherServerWhenOneFails) {
    const VirtualClock clock;
    UpdateServer other(UpdateServer::SampleTree(2), IsPreparing() ? 2 : 1);
    for (const char* lie : {"*.msiz flip 100000", "*.msiz cut 1000", "*.sign status 404"}) {
        SCOPED_TRACE(lie);
        m_server.Tell("clear");
        m_server.Tell(lie);
        TestEngine engine({m_server.Url()});
        engine.Synchronize();
        RegistryHelper::WriteCustomServers(
            std::make_shared<std::vector<std::wstring>>(std::vector{m_server.Url(), other.Url()}));

        EXPECT_EQ(engine.Download({kSecondIssue}).back(), "completed");
        EXPECT_TRUE(HasOnlyPackage(kSecondIssue));
    }
}

TEST(Downloader, BelievesNoSizeOfAServerThatItHasLeft) {
    const VirtualClock clock;
    UpdateServer lying(UpdateServer::SampleTree(2), 2), honest(UpdateServer::SampleTree(2), 2);
    lying.Tell("*.msiz file infolist");
    TestEngine engine({lying.Url()});
    engine.Synchronize();
    RegistryHelper::WriteCustomServers(
        std::make_shared<std::vector<std::wstring>>(std::vector{lying.Url(), honest.Url()}));

    const TestEngine::Events events = engine.Download({"Photos-1.2", "Walks-1.0"});
    EXPECT_THAT(events, IsSupersetOf({"downloaded Photos-1.2", "downloaded Walks-1.0"}));
}

TEST_P(Lies, OfEndlessLengthOrInOtherAnswersEndToo) {
    EXPECT_EQ(Outcome({IsPreparing() ? "/filteredinfolist endless" : "*.info endless"}), "not offered");
    EXPECT_EQ(Outcome({"*.sign endless"}), "aborted");
    if (!IsPreparing())
        return;

    EXPECT_EQ(Outcome({"/prepare replace 02.01.2012 01.12.2011"}), "refused");
    EXPECT_EQ(Outcome({"/prepare replace 'src_ver=\"' 'src_ver=\"/../../../../x'"}), "refused");
    EXPECT_EQ(Outcome({"/prepare replace 'size=\"' 'size=\"-'"}), "aborted");
}

TEST_P(Download, NeverOffersWhatIsBelowTheInstalledVersion) {
    const VirtualClock clock;
    TestEngine engine({m_server.Url()});
    InstallAndWait(engine, "Olkhovets-03.02.2012");
    engine.Synchronize();
    EXPECT_THAT(engine.Offered(), ElementsAre("Photos-1.2", "Sosnovka-01.12.2011", "Walks-1.0"));
}

/// The damage is signed, so that it reaches the readers.
TEST(Engine, DamagedFilesGiveAnErrorOrTheRightPackage) {
    UpdateServer server(UpdateServer::SampleTree(2), 2);
    const std::string files[] = {"/infolist", "/download/" + kSecondIssue + ".info", "/download/" + kSign,
                                 "/download/" + kDelta};
    const std::string msi = kSecondIssue + ".msi";
    const VirtualClock clock;

    for (unsigned seed = 0; seed < DamageRounds(8); ++seed) {
        const std::string& file = files[seed % std::size(files)];
        SCOPED_TRACE(file + ", seed " + std::to_string(seed));
        const std::string honest = ReadBytes(UpdateServer::SampleTree(2).string() + file);
        const std::string damaged = file == "/infolist"
                                        ? Damaged(honest, seed)
                                        : Signer().Sign(Damaged(honest.substr(honest.find('\n') + 1), seed));
        server.Tell("clear");
        server.Tell(file + " file " + WriteScratchFile("damaged", damaged).string());

        TestEngine engine({server.Url()});
        InstallAndWait(engine, kFirstIssue);
        engine.Synchronize();
        if (engine.Offered().contains(kSecondIssue))
            engine.Download({kSecondIssue});
        EXPECT_TRUE(!exists(TempFile(msi)) || ReadBytes(TempFile(msi)) == ReadBytes(SampleFile("kept/" + msi)));
    }
}

} // namespace
