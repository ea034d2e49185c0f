#include "update/installer/VeskUpdateInstaller.h"

#include "core/system/PostponedExec.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/testing/TestStore.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using Testing::kFirstIssue;
using Testing::kSecondIssue;
using UpdateServerLib::V3::PackageParsedName;

namespace {

const std::string kWalks = "Walks-1.0";
constexpr DWORD kInstallationTime = 60'000;

/// The package is marked as installed when the installer's answer is "done".
class VeskUpdateInstallerTest : public testing::Test {
protected:
    VeskUpdateInstallerTest() {
        Testing::ClearStore();
        std::filesystem::remove_all(Testing::InFolder(UpdateUtil::GetInstalledDir()));
        std::filesystem::remove_all(Testing::InFolder(UpdateUtil::GetInstallDir()));

        IUpdateInstallerSignaller& events = installer->GetSignaller();
        const auto note = [this](const std::string& event) {
            return [this, event](const std::string& name) { log.push_back(event + ' ' + name); };
        };
        connections.push_back(events.ConnectPackageInstallStarted(note("started")));
        connections.push_back(events.ConnectPackageInstalled(note("installed")));
        connections.push_back(events.ConnectPackageInstallFailed(note("failed")));
        connections.push_back(events.ConnectInstallError([this] { NoteEnd("error"); }));
        connections.push_back(events.ConnectInstallFinished(
            [this] { NoteEnd(installer->IsRestartRequired() ? "restart" : "finished"); }));
    }

    void NoteEnd(const std::string& end) {
        EXPECT_FALSE(installer->IsRunning());
        log.push_back(end);
    }

    PackageInstaller Fake(const std::string& name) {
        return [this, name](const PackageParsedName& package) {
            Sleep(kInstallationTime);
            const std::string answer = answers[name + ' ' + package.name];
            calls.push_back(name + ' ' + package.name);
            if (answer == "throws")
                throw std::runtime_error("");
            if (answer == "done")
                Testing::InstallSample(package.GetFullName());
            return InstallationAttempt{.hasRun = !answer.empty(), .failure = failures[name]};
        };
    }

    std::vector<std::string> Run(const std::vector<std::string>& packages) {
        for (const std::string& package : packages)
            installer->AddPackage(package);
        EXPECT_TRUE(installer->StartInstall());
        return Await();
    }

    std::vector<std::string> Await() {
        drive.Advance(10 * kInstallationTime);
        return std::exchange(log, {});
    }

    struct Check final : IPackageRestartCheck {
        Check(bool needsRestart, DWORD thread) : answer(needsRestart), uiThread(thread) {}
        bool IsRestartNeeded() override {
            EXPECT_EQ(GetCurrentThreadId(), uiThread);
            return answer;
        }
        const bool answer;
        const DWORD uiThread;
    };

    const DWORD uiThread = GetCurrentThreadId();
    TestDrive drive;
    VeskCommon::PostponedExec poster;
    UpdateUtil::UpdateUtilContext engine{{}, {}};
    /// By installer and package: "done", "claims", "throws", or nothing for a failure.
    std::map<std::string, std::string> answers;
    /// By installer.
    std::map<std::string, std::string> failures;
    std::set<std::string> needingRestart;
    std::vector<std::string> calls;
    std::vector<std::string> log;
    std::optional<VeskUpdateInstaller> installer{VeskUpdateInstaller::Owner{
        .engine = engine,
        .post = [this](auto work) { poster.Post(std::move(work)); },
        .makeRestartCheck =
            [this](const PackageParsedName& package, const auto&) {
                return std::make_unique<Check>(needingRestart.contains(package.name), uiThread);
            },
        .makeInstallers =
            [this] {
                return PackageInstallers{Fake("service"), Fake("program")};
            },
        .manualInstaller = Fake("user"),
    }};
    std::vector<UpdateUtil::Connection> connections;
};

TEST_F(VeskUpdateInstallerTest, EachPackageIsInstalledByTheFirstWhoReallyDoes) {
    answers = {{"service Olkhovets", "claims"}, {"program Olkhovets", "done"}, {"service Walks", "done"}};
    EXPECT_FALSE(installer->StartInstall());
    EXPECT_THAT(Run({kSecondIssue, kWalks, "", kSecondIssue}),
                ElementsAre("started " + kSecondIssue, "installed " + kSecondIssue, "started " + kWalks,
                            "installed " + kWalks, "finished"));
    EXPECT_THAT(calls, ElementsAre("service Olkhovets", "program Olkhovets", "service Walks"));
    EXPECT_FALSE(installer->StartInstall());
}

TEST_F(VeskUpdateInstallerTest, AFailureEndsTheRun) {
    answers = {{"program Olkhovets", "claims"}, {"service Walks", "throws"}};
    EXPECT_THAT(Run({kSecondIssue, kWalks}), ElementsAre("started " + kSecondIssue, "failed " + kSecondIssue));
    EXPECT_THAT(Run({kWalks, kSecondIssue}), ElementsAre("started " + kWalks, "error"));
    EXPECT_THAT(Run({"no package's name"}), ElementsAre("error"));
    EXPECT_FALSE(installer->StartInstall());
}

TEST_F(VeskUpdateInstallerTest, TheFirstReasonForAFailureCounts) {
    failures = {{"service", "No space left"}, {"program", "Permission denied"}};
    std::string heard;
    connections.push_back(
        installer->GetSignaller().ConnectPackageInstallFailed([&](auto&) { heard = installer->GetLastFailure(); }));
    Run({kWalks});
    EXPECT_EQ(heard, "No space left");
    failures.erase("service");
    Run({kWalks});
    EXPECT_EQ(heard, "Permission denied");
    failures.clear();
    Run({kWalks});
    EXPECT_EQ(heard, "");
}

TEST_F(VeskUpdateInstallerTest, AWantedRestartIsNeverForgotten) {
    needingRestart = {"Olkhovets"};
    answers = {{"service Olkhovets", "done"}, {"service Walks", "done"}};
    EXPECT_EQ(Run({kFirstIssue}).back(), "restart");
    EXPECT_EQ(Run({kWalks}).back(), "restart");
}

TEST_F(VeskUpdateInstallerTest, StopWaitsForThePackageInWorkAndDropsTheOthers) {
    answers = {{"service Olkhovets", "done"}, {"service Walks", "done"}};
    installer->AddPackage(kSecondIssue);
    installer->AddPackage(kWalks);
    EXPECT_TRUE(installer->StartInstall());
    installer->AddPackage(kWalks);
    drive.Advance(kInstallationTime / 2);
    EXPECT_TRUE(installer->IsRunning());
    EXPECT_FALSE(installer->StartInstall());

    installer->Stop();
    EXPECT_FALSE(installer->IsRunning());
    EXPECT_THAT(calls, ElementsAre("service Olkhovets"));
    EXPECT_THAT(Await(), ElementsAre("started " + kSecondIssue, "installed " + kSecondIssue, "error"));
    EXPECT_FALSE(installer->StartInstall());
}

TEST_F(VeskUpdateInstallerTest, AManualInstallationWaitsForTheRun) {
    needingRestart = {"Walks"};
    answers = {{"service Olkhovets", "done"}};
    installer->AddPackage(kSecondIssue);
    EXPECT_TRUE(installer->StartInstall());
    drive.Advance(kInstallationTime / 2);

    WindowThread dialog;
    bool result = true;
    const auto installByHand = [&] { result = installer->ManualInstall(PackageParsedName(kWalks)); };
    dialog.Start(installByHand);
    EXPECT_THAT(Await(), ElementsAre("started " + kSecondIssue, "installed " + kSecondIssue, "finished",
                                     "started " + kWalks, "failed " + kWalks));
    EXPECT_FALSE(result);

    answers = {{"user Walks", "done"}};
    dialog.Start(installByHand);
    EXPECT_THAT(Await(), ElementsAre("started " + kWalks, "installed " + kWalks));
    EXPECT_TRUE(result);
    installer->FinishManualInstall();
    EXPECT_THAT(Await(), ElementsAre("restart"));
}

} // namespace
