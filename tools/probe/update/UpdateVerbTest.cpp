#include "testing/Eventually.h"
#include "testing/TestFiles.h"
#include "tools/probe/drive/Children.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/testing/TestStore.h"
#include "update/settings/UpdateSettings.h"

#include <gmock/gmock.h>

using namespace Testing;
using namespace testing;

namespace {

const std::string kWhole = kSecondIssue + ".msiz";

/// The probe in processes of its own, which share the test's store.
class UpdateVerb : public TestWithParam<int> {
protected:
    UpdateVerb() { ClearStore(); }

    int Start(const std::string& arguments) {
        std::filesystem::remove(m_output);
        const std::string command = "exec '" + BuildPath("bin/probe").string() + "' update --server " +
                                    WideToAnsi(m_server.Url()) + ' ' + arguments + " >" + m_output.string() + " 2>&1";
        return m_children.Spawn({"sh", "-c", command});
    }

    int ExitCodeOf(const std::string& arguments) {
        const int probe = Start(arguments);
        return Eventually([&] { return m_children.EndingOf(probe).has_value(); }) ? m_children.EndingOf(probe)->code
                                                                                  : -1;
    }

    std::string Output() const { return exists(m_output) ? ReadBytes(m_output) : ""; }

    /// Starts a fetch, and returns when the server has fallen silent after so many bytes, and they are on the disk.
    int StartStalledFetch(std::uintmax_t bytes) {
        m_server.Tell("*.msiz chunked");
        m_server.Tell("*.msiz stall " + std::to_string(bytes));
        const int probe = Start("fetch Olkhovets");
        std::error_code absent;
        EXPECT_TRUE(Eventually([&] { return file_size(TempFile(kWhole + ".part"), absent) == bytes; })) << Output();
        m_server.Tell("clear");
        return probe;
    }

    /// The requests for the package's file.
    std::vector<std::string> FetchToTheEnd() {
        m_server.TakeRequests();
        EXPECT_EQ(ExitCodeOf("fetch Olkhovets"), 0) << Output();
        EXPECT_TRUE(ReadBytes(TempFile(kSecondIssue + ".msi")) ==
                    ReadBytes(SampleFile("kept/" + kSecondIssue + ".msi")));
        std::filesystem::remove(TempFile(kSecondIssue + ".msi"));
        return TakeDownloads(m_server, ".msiz");
    }

    /// Ends last, since it takes with it every process that the test has started.
    Probe::Drive::Children m_children;
    UpdateServer m_server{UpdateServer::SampleTree(2), GetParam()};

private:
    const std::filesystem::path m_output = ScratchFolder() / "probe-output.txt";
};
INSTANTIATE_TEST_SUITE_P(Protocol, UpdateVerb, Values(1, 2));

TEST_P(UpdateVerb, ListsThroughAProxyAndLeavesTheUsersSettingsAlone) {
    InstallSample(kFirstIssue);
    m_server.Tell("* proxy-login ann:secret");
    const std::string proxy = "--proxy 127.0.0.1:" + std::to_string(m_server.Port());

    EXPECT_EQ(ExitCodeOf(proxy + " --login ann:secret list"), 0);
    EXPECT_EQ(Output(),
              "state SynchronizeWithServer\nlist-changed\ncatalog-updated\nnew-packages\nstate SynchronizeOk\n"
              "installed Olkhovets-01.12.2011 Ольховец\nupdate Olkhovets-02.01.2012 Ольховец\n"
              "new Photos-1.2 Фотографии\nnew Sosnovka-01.12.2011 Сосновка\nnew Walks-1.0 Прогулки\n");
    EXPECT_TRUE(UpdateUtil::RegistryHelper::GetUseDefaultServers());

    EXPECT_EQ(ExitCodeOf(proxy + " --login ann:secret fetch Maintenance"), 1);
    EXPECT_THAT(Output(), EndsWith("Maintenance is not on offer\n"));
}

TEST_P(UpdateVerb, AfterAKillTheLockIsFreeAndOnlyTheMissingBytesAreFetched) {
    // It keeps the named objects alive, as the notifier would.
    const UpdateUtil::UpdateGlobalLocker bystander;

    const int first = StartStalledFetch(100'000);
    EXPECT_EQ(ExitCodeOf("list"), 1);
    EXPECT_EQ(Output(), "probe: the update lock is taken\n");
    m_children.Kill(first);
    EXPECT_THAT(FetchToTheEnd(), ElementsAre(kWhole + " bytes=100000-"));

    m_children.Kill(StartStalledFetch(file_size(SampleFile("download/" + kWhole))));
    EXPECT_THAT(FetchToTheEnd(), IsEmpty());

    // The kill comes while it unpacks, or soon after.
    const int third = Start("fetch Olkhovets");
    EXPECT_TRUE(Eventually([&] { return Output().find("received") != std::string::npos; }));
    m_children.Kill(third);
    EXPECT_THAT(FetchToTheEnd(), IsEmpty());
}

} // namespace
