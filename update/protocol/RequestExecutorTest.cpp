#include "update/protocol/RequestExecutor.h"

#include "core/text/Conversion.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"
#include "testing/UpdateServer.h"
#include "update/http/Requests.h"
#include "update/protocol/ServerRequests.h"
#include "update/protocol/Stopping.h"
#include "update/protocol/testing/ConnectionFixture.h"

using namespace UpdateUtil;
using namespace testing;
using Testing::ErrorOf;
using Testing::UpdateServer;

namespace {

class RequestExecutorTest : public ConnectionFixture {
protected:
    RequestExecutorTest() { UseServers({m_peer.Url()}); }

    void Connect() {
        ASSERT_EQ(m_holder.SelectServer(m_stop), UpdateServerLib::ProtocolVersion::Preparing);
        m_peer.TakeRequests();
        m_start = GetTickCount();
    }

    /// The proxy takes the stored password for the search, and another from then on.
    void ConnectAndChangeTheProxysPassword() {
        UseProxy(m_peer.Port(), L"old");
        m_peer.Tell("* proxy-login ann:old");
        Connect();
        m_peer.Tell("clear");
        m_peer.Tell("* proxy-login ann:new");
    }

    /// The ping that has lost the search may reach the log at any time.
    std::vector<UpdateServer::Request> TakeRequests() {
        auto requests = m_peer.TakeRequests();
        std::erase_if(requests, [](const auto& request) { return request.target.ends_with("/ping"); });
        return requests;
    }

    DWORD Elapsed() const { return GetTickCount() - m_start; }

    UpdateServer m_peer{UpdateServer::SampleTree(1), 1};
    const RequestExecutor m_executor{*this, m_holder};
    const ServerRequests m_requests{m_executor, *this};
    DWORD m_start = 0;
};

TEST_F(RequestExecutorTest, TheFifthTryMayStillSucceed) {
    Connect();
    m_peer.Tell("/infolist status 500 times=4");
    m_peer.Tell("/infolist slow 30"); // in real time, which the virtual clock must wait out
    EXPECT_THAT(m_requests.RequestInfolist(m_stop), Contains("Walks-1.0"));
    EXPECT_EQ(Elapsed(), 4000u);
    EXPECT_THAT(m_events, IsEmpty());
    EXPECT_FALSE(m_holder.HasNoServers());
}

TEST_F(RequestExecutorTest, AfterFiveFailuresTheServerIsExcludedAndTheOwnerTold) {
    Connect();
    m_peer.Tell("/prepare status 500");
    EXPECT_EQ(ErrorOf([&] { m_requests.PreparePackages({{"Walks-1.0"}}, m_stop); }), "Repeater tries exhausted");
    EXPECT_THAT(TakeRequests(), SizeIs(5));
    EXPECT_THAT(m_events, ElementsAre(L"connection: " + m_peer.Url() + L" Repeater tries exhausted"));
    EXPECT_TRUE(m_holder.HasNoServers());
}

TEST_F(RequestExecutorTest, EachTryOfADownloadAsksOnlyForWhatIsMissing) {
    Connect();
    m_peer.Tell("*.msiz cut 1000 times=2");
    const auto part = Testing::ScratchFolder() / "repeated.part";
    m_requests.DownloadFile("Olkhovets-01.12.2011.msiz", {AnsiToWide(part.native())}, m_stop);

    EXPECT_EQ(file_size(part), file_size(UpdateServer::SampleTree(1) / "download/Olkhovets-01.12.2011.msiz"));
    const auto from = [](const char* range) { return Field(&UpdateServer::Request::range, range); };
    EXPECT_THAT(TakeRequests(), ElementsAre(from(""), from("bytes=1000-"), from("bytes=2000-")));
}

TEST_F(RequestExecutorTest, DescriptionsAreStoredAsTheyWereSigned) {
    Connect();
    const auto& folder = Testing::ScratchFolder();
    m_requests.RequestFilteredInfoList({"Walks-1.0"}, AnsiToWide(folder.native()) + L'/', m_stop);
    EXPECT_EQ(Testing::ReadBytes(folder / "Walks-1.0.info"),
              Testing::ReadBytes(UpdateServer::SampleTree(1) / "format2/Walks-1.0.info"));
}

TEST_F(RequestExecutorTest, AStopIsNobodysFailure) {
    Connect();
    m_peer.Tell("* status 500");
    StopAfter(1500);
    EXPECT_THROW(m_requests.RequestInfolist(m_stop), InterruptedException);
    EXPECT_EQ(Elapsed(), 1500u);

    ResetEvent(m_stop);
    const auto stoppedInTheLastTry = [&, tries = 0](const auto&) mutable {
        if (++tries == 5)
            SetEvent(m_stop);
        throw Tesvil::exception("no answer");
    };
    EXPECT_THROW(m_executor.Execute(stoppedInTheLastTry, m_stop), InterruptedException);
    EXPECT_THAT(m_events, IsEmpty());
    EXPECT_FALSE(m_holder.HasNoServers());
}

TEST_F(RequestExecutorTest, ARefusedRequestIsRepeatedWithTheNewPassword) {
    ConnectAndChangeTheProxysPassword();
    m_passwords = {L"typo", L"new"};
    EXPECT_THAT(*m_requests.QueryDeltaList({{"None-1", 1, "sha256", "00"}}, m_stop), IsEmpty());
    EXPECT_THAT(m_events, ElementsAre(L"asked: need auth", L"asked: need auth"));
    EXPECT_EQ(Elapsed(), 0u);
}

TEST_F(RequestExecutorTest, AServerThatSpeaksAsAProxyHasFailed) {
    Connect();
    m_peer.Tell("/infolist status 407");
    EXPECT_EQ(ErrorOf([&] { m_requests.RequestInfolist(m_stop); }), "Repeater tries exhausted");
    EXPECT_TRUE(m_holder.HasNoServers());
}

TEST_F(RequestExecutorTest, ACancelledQuestionEndsTheRequestButKeepsTheServer) {
    ConnectAndChangeTheProxysPassword();
    EXPECT_THROW(m_requests.RequestInfolist(m_stop), AtlHttpClient::auth_error_exception);
    EXPECT_THAT(m_events,
                ElementsAre(L"asked: need auth", L"authentication: " + m_peer.Url() + L" ошибка авторизации"));
    EXPECT_FALSE(m_holder.HasNoServers());
}

TEST_F(RequestExecutorTest, AQuestionThatAStopHasAbandonedIsNeverShown) {
    ConnectAndChangeTheProxysPassword();
    m_isOwnerBusy = true;
    StopAfter(50);
    const auto refused = [](const auto&) { throw AtlHttpClient::auth_error_exception(); };
    EXPECT_THROW(m_executor.Execute(refused, m_stop), InterruptedException);

    m_postponed.at(0)();
    EXPECT_THAT(m_events, IsEmpty());
}

TEST_F(RequestExecutorTest, WithoutASelectedServerNothingIsTried) {
    EXPECT_EQ(ErrorOf([&] { m_requests.RequestInfolist(m_stop); }), "no current server");
    EXPECT_THAT(m_events, IsEmpty());
}

} // namespace
