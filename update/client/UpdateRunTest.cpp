#include "update/client/UpdateRun.h"

#include "core/system/PostponedExec.h"
#include "platform/windows/TestDrive.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/download/PackageDownloaderSignaller.h"
#include "update/engine/testing/TestStore.h"
#include "update/installer/VeskUpdateInstaller.h"

#include <gmock/gmock.h>

using namespace testing;
using State = UpdateRun::State;
using UpdateServerLib::V3::PackageParsedName;

namespace {

const std::string kWalks = "Walks-1.0";
constexpr DWORD kInstallationTime = 60'000;

struct FakeLocker final : UpdateUtil::IUpdateGlobalLocker {
    bool TryLock(DWORD) override {
        timesHeld += !isTaken;
        return !isTaken;
    }
    void Unlock() override { --timesHeld; }
    bool IsUpdateStarted() override { return isStarted; }
    void SetUpdateStarted(bool started) override { isStarted = started; }
    void SetUpdateFinished(bool finished) override { isStarted = !finished; }
    bool WaitUpdateFinished(DWORD) override { return !isStarted; }

    bool isTaken = false;
    bool isStarted = false;
    int timesHeld = 0;
};

/// Its events are the tests'.
struct FakeDownloader final : UpdateUtil::IPackageDownloader {
    explicit FakeDownloader(UpdateUtil::UpdateUtilContext& engine)
        : events(dynamic_cast<UpdateUtil::PackageDownloaderSignaller&>(engine.GetPackageDownloader()->GetSignaller())) {
    }

    void StartDownload(const std::vector<std::string>&) override { ++starts; }
    bool IsRunning() const override { return false; }
    void Stop() override {}
    void DescribeRealSizes(const std::vector<std::string>&, RealSizeCallback) override {}
    UpdateUtil::IPackageDownloaderSignaller& GetSignaller() override { return events; }

    void LoseConnection() {
        events.FireDownloadStopped();
        events.FireDownloadAborted();
    }

    UpdateUtil::PackageDownloaderSignaller& events;
    int starts = 0;
};

class RunOfUpdates : public Test {
protected:
    RunOfUpdates() {
        Testing::ClearStore();
        std::filesystem::remove_all(Testing::InFolder(UpdateUtil::GetInstalledDir()));
        std::filesystem::remove_all(Testing::InFolder(UpdateUtil::GetInstallDir()));
        m_ended = m_run.ConnectEnded([this](const RunEnd& end) {
            EXPECT_EQ(m_run.GetState(), State::Idle);
            ExpectFree();
            m_ends.push_back(end.isStopped ? "stopped" : "done");
        });
    }

    void ExpectFree() const { EXPECT_TRUE(m_locker.timesHeld == 0 && !m_locker.isStarted); }

    State After(DWORD milliseconds) {
        m_drive.Advance(milliseconds);
        return m_run.GetState();
    }

    TestDrive m_drive;
    VeskCommon::PostponedExec m_poster;
    UpdateUtil::UpdateUtilContext m_engine{{}, {}};
    FakeLocker m_locker;
    FakeDownloader m_downloader{m_engine};
    bool m_canInstall = true;
    VeskUpdateInstaller m_installer{VeskUpdateInstaller::Owner{
        .engine = m_engine,
        .post = [this](auto work) { m_poster.Post(std::move(work)); },
        .makeRestartCheck =
            [](const auto&, const auto&) {
                struct Check final : IPackageRestartCheck {
                    bool IsRestartNeeded() override { return false; }
                };
                return std::make_unique<Check>();
            },
        .makeInstallers =
            [this] {
                return PackageInstallers{[this](const PackageParsedName& package) -> PackageInstaller::result_type {
                    Sleep(kInstallationTime);
                    if (m_canInstall)
                        Testing::InstallSample(package.GetFullName());
                    return {m_canInstall};
                }};
            },
    }};
    UpdateRun::Packages m_work{kWalks};
    UpdateRun::Packages m_installable{kWalks};
    bool m_isWatched = false;
    std::vector<bool> m_waits; ///< Whether others had the lock before, for each beginning.
    UpdateRun m_run{UpdateRun::Owner{
        .locker = m_locker,
        .downloader = m_downloader,
        .installer = m_installer,
        .post = [this](auto work) { m_poster.Post(std::move(work)); },
        .takeWork =
            [this](bool afterOthers) {
                EXPECT_EQ(m_locker.timesHeld, 1);
                m_waits.push_back(afterOthers);
                return m_work;
            },
        .takeInstallable = [this] { return std::exchange(m_installable, {}); },
        .isWatched = [this] { return m_isWatched; },
        .takeEnd = [](bool isStopped) { return RunEnd{.isStopped = isStopped}; },
    }};
    std::vector<std::string> m_ends;
    UpdateUtil::Connection m_ended;
};

TEST_F(RunOfUpdates, OnlyTheInstallationHoldsUpPrograms) {
    EXPECT_TRUE(m_run.Start());
    EXPECT_EQ(After(600'000), State::Downloading);
    EXPECT_FALSE(m_run.Start());
    EXPECT_TRUE(m_locker.timesHeld == 1 && !m_locker.isStarted);

    m_downloader.events.FireDownloadCompleted();
    EXPECT_EQ(After(kInstallationTime / 2), State::Installing);
    EXPECT_TRUE(m_locker.timesHeld == 1 && m_locker.isStarted);
    EXPECT_EQ(After(kInstallationTime), State::Idle);
    EXPECT_THAT(m_ends, ElementsAre("done"));
}

TEST_F(RunOfUpdates, BeginsByItselfWhenOthersHaveFinished) {
    m_locker.isTaken = true;
    EXPECT_TRUE(m_run.Start());
    EXPECT_EQ(After(600'000), State::Waiting);
    EXPECT_THAT(m_waits, IsEmpty());
    m_locker.isTaken = false;
    EXPECT_EQ(After(1000), State::Downloading);
    m_run.Stop();
    m_drive.Advance(0);

    m_work = {};
    m_run.Start();
    EXPECT_EQ(After(0), State::Idle);
    EXPECT_THAT(m_waits, ElementsAre(true, false));
    EXPECT_THAT(m_ends, ElementsAre("stopped", "done"));
}

TEST_F(RunOfUpdates, AFailureEndsItOrAsksWhoLooksOnAndTheNextStartGoesOn) {
    m_installable = {};
    const std::function<void()> failures[] = {
        [this] { m_downloader.events.FireDownloadCompleted(); },
        [this] { m_downloader.events.FireDownloadStopped(); },
        [this] { m_downloader.LoseConnection(); },
        [this] {
            m_canInstall = false;
            m_installable = {kWalks};
            m_downloader.events.FireDownloadCompleted();
        },
    };
    for (const auto& fail : failures) {
        EXPECT_TRUE(m_run.Start());
        fail();
        EXPECT_EQ(After(2 * kInstallationTime), State::Idle);
        EXPECT_THAT(std::exchange(m_ends, {}), ElementsAre("done"));
    }
    EXPECT_EQ(m_downloader.starts, 4);

    m_isWatched = true;
    for (const int failure : {0, 1, 3}) {
        EXPECT_TRUE(m_run.Start());
        failures[failure]();
        EXPECT_EQ(After(2 * kInstallationTime), State::Asking);
        ExpectFree();
    }
    EXPECT_THAT(m_ends, IsEmpty());
    m_run.Stop();
    m_drive.Advance(0);
    EXPECT_THAT(m_ends, ElementsAre("stopped"));
}

TEST_F(RunOfUpdates, WithoutTheUserItInstallsWhatCanBe) {
    m_run.Start();
    m_downloader.LoseConnection();
    EXPECT_EQ(After(kInstallationTime / 2), State::Installing);
    EXPECT_EQ(After(kInstallationTime), State::Idle);

    m_canInstall = false;
    m_installable = {kWalks};
    m_run.Start();
    m_downloader.events.FireDownloadCompleted();
    m_drive.Advance(kInstallationTime / 2);
    m_installable = {"Photos-1.2"};
    EXPECT_EQ(After(kInstallationTime), State::Installing) << "the next one";
    m_canInstall = true;
    EXPECT_EQ(After(kInstallationTime), State::Idle);
    EXPECT_THAT(m_ends, ElementsAre("done", "done"));
}

TEST_F(RunOfUpdates, TriesAgainAsLongAsTheUserLooksOn) {
    m_isWatched = true;
    m_run.Start();
    m_downloader.LoseConnection();
    EXPECT_EQ(After(4000), State::Pausing);
    ExpectFree();
    EXPECT_EQ(After(1500), State::Downloading);

    m_downloader.events.FireDownloadProgress({}, 100);
    m_downloader.LoseConnection();
    EXPECT_EQ(After(200), State::Downloading) << "something has come";

    m_downloader.LoseConnection();
    m_drive.Advance(0);
    m_isWatched = false;
    EXPECT_EQ(After(6000), State::Downloading) << "a last time";
    m_installable = {};
    m_downloader.LoseConnection();
    EXPECT_EQ(After(0), State::Idle);
    EXPECT_THAT(m_ends, ElementsAre("done"));
}

TEST_F(RunOfUpdates, AStopFreesTheLockWhateverIsUnderWay) {
    const auto stop = [this] {
        m_run.Stop();
        ExpectFree();
        EXPECT_EQ(After(600'000), State::Idle);
    };
    m_run.Start();
    m_downloader.events.FireDownloadStopped(); // on its way when the run stops
    stop();

    m_isWatched = true;
    m_run.Start();
    m_downloader.LoseConnection();
    m_drive.Advance(0);
    stop();

    m_run.Start();
    m_downloader.events.FireDownloadCompleted();
    m_drive.Advance(0);
    stop();
    EXPECT_THAT(m_ends, ElementsAre("stopped", "stopped", "done")) << "the package in work was the last one";
}

} // namespace
