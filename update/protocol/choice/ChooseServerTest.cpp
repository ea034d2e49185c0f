#include "update/protocol/choice/ChooseServer.h"

#include "core/file/UniqueHandle.h"
#include "platform/sync/Sync.h"
#include "testing/FreshProcess.h"
#include "testing/UpdateServer.h"
#include "update/protocol/choice/ServerFreshness.h"

#include <gmock/gmock.h>

using namespace UpdateServerLib;
using namespace UpdateServerLib::FastestServerLookup;
using namespace testing;
using enum ProtocolVersion;
using Testing::UpdateServer;

namespace {

/// Nothing listens there.
const std::wstring kDeadServer = L"http://127.0.0.1:1/ver3";

struct Peer : UpdateServer {
    explicit Peer(int protocol = 2) : UpdateServer(SampleTree(1), protocol) {}
};

Candidate Failing(const wchar_t* server, auto error) {
    return {server, [error](auto) { throw error; }, PlainFiles};
}

Candidate Answering(const wchar_t* server, DWORD milliseconds) {
    const auto check = [milliseconds](const Curl::StopPredicate& stop) {
        for (DWORD waited = 0; waited < milliseconds; ++waited, Sleep(1))
            if (stop())
                throw Curl::Error::Interruption();
    };
    return {server, check, PlainFiles};
}

TEST(FastestServerLookupTest, TheFirstAnswerWinsAndEndsTheOtherChecks) {
    const VirtualClock clock;
    const DWORD start = GetTickCount();
    const LookupResult result = FindFastestServer(
        {Answering(L"slow", 5000), Failing(L"quick", Curl::Error::HttpFailed(500)), Answering(L"quick", 10),
         Failing(L"locked", Curl::Error::Authentication()), Failing(L"busy", Curl::Error::Unavailiable())},
        nullptr);
    EXPECT_THAT(result, FieldsAre(L"quick", PlainFiles, false, false, ElementsAre(L"busy")));
    EXPECT_LT(GetTickCount() - start, 20u);
}

TEST(FastestServerLookupTest, WithoutAWinnerItTellsWhatTheFailuresShowed) {
    EXPECT_THAT(FindFastestServer({}, nullptr), FieldsAre(L"", Preparing, false, false, IsEmpty()));
    EXPECT_THAT(FindFastestServer({Failing(L"a", Curl::Error::NotFound()), Failing(L"b", Curl::Error::HttpFailed(599)),
                                   Failing(L"b", Curl::Error::HttpFailed(500)),
                                   Failing(L"c", Curl::Error::Authentication()), Failing(L"d", 7)},
                                  nullptr),
                FieldsAre(L"", _, true, false, ElementsAre(L"b")));
}

TEST(ChooseServerTest, ThePreferredServerComesFirstAndEndsTheList) {
    const auto is = [](const wchar_t* server, ProtocolVersion protocol) { return FieldsAre(server, _, protocol); };
    EXPECT_THAT(BuildServerCandidates({}, {L"a", L"b", L"c", L"LAN", L"d"},
                                      {Unknown, Preparing, PlainFiles, Unknown, Unknown}, L"lan"),
                ElementsAre(is(L"LAN", PlainFiles), is(L"a", Preparing), is(L"a", PlainFiles), is(L"b", Preparing),
                            is(L"c", PlainFiles)));
}

TEST(ChooseServerTest, OfADeadASlowAndAQuickServerTheQuickOneWinsWithItsProtocol) {
    Peer slow, quick;
    slow.Tell("* slow 600000");
    for (const ProtocolVersion protocol : {Preparing, PlainFiles}) {
        quick.Tell("protocol " + std::to_string(static_cast<int>(protocol)));
        const ServerChoice choice =
            ChooseServer({kDeadServer, slow.Url(), quick.Url()}, {Unknown, Unknown, Unknown}, {}, nullptr);
        EXPECT_EQ(choice.server, quick.Url());
        EXPECT_EQ(choice.protocol, protocol);
    }
}

TEST(ChooseServerTest, AStopEndsTheChoice) {
    Peer silent;
    silent.Tell("* slow 600000");
    const Tesvil::unique_handle stop(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    const std::jthread stopper([&] {
        while (silent.TakeRequests().empty())
            Sleep(1);
        SetEvent(stop.get());
    });

    const ServerChoice choice = ChooseServer({silent.Url()}, {Unknown}, {}, stop.get());
    EXPECT_TRUE(choice.stopped);
    EXPECT_EQ(choice.server, L"");
}

TEST(ChooseServerTest, AWrongPasswordReachesTheProxyOnlyOnce) {
    const VirtualClock clock; // however slow this machine is, the proxy answers in time
    Peer proxy;
    proxy.Tell("* proxy-login ann:right");
    const std::vector<std::wstring> servers{L"http://a.test/ver3", L"http://b.test/ver3"};
    AtlHttpClient::up_proxy_descr way{L"127.0.0.1", proxy.Port(), false, true, false, L"ann", L"wrong"};

    EXPECT_TRUE(ChooseServer(servers, {Unknown, Unknown}, way, nullptr).authenticationFailed);
    EXPECT_THAT(proxy.TakeRequests(), SizeIs(2)); // the first asks which kind of login the proxy wants

    way.password = L"right";
    const ServerChoice choice = ChooseServer(servers, {Unknown, Unknown}, way, nullptr);
    EXPECT_THAT(servers, Contains(choice.server));
    EXPECT_EQ(choice.proxy.password, L"right");
}

TEST(ChooseServerTest, TheLanServerIsTakenDirectlyWhileItIsFresh) {
    Testing::InFreshProcess([] {
        // Every name below "localhost" is loopback to the transport. The server is also its own proxy.
        Peer peer;
        const std::string domain = "localhost:" + std::to_string(peer.Port());
        setenv("USERDNSDOMAIN", domain.c_str(), 1);
        const std::wstring lan = L"http://velmupdate.localhost:" + std::to_wstring(peer.Port()) + L"/ver3";
        ASSERT_EQ(GetLanServerAddress(), lan);

        const ServerChoice fresh = ChooseServer({lan}, {Unknown}, {L"127.0.0.1", peer.Port()}, nullptr);
        EXPECT_EQ(fresh.server, lan);
        EXPECT_EQ(fresh.proxy.host, L"");

        peer.Tell("/infolist header Expires 'Sun, 06 Nov 1994 08:49:37 GMT'");
        const ServerChoice stale = ChooseServer({kDeadServer, lan}, {PlainFiles, Unknown}, {}, nullptr);
        EXPECT_EQ(stale.server, L"");
        EXPECT_THAT(stale.unavailableServers, ElementsAre(lan));

        peer.Tell("/infolist hang-up");
        EXPECT_THAT(ChooseServer({kDeadServer, lan}, {PlainFiles, Unknown}, {}, nullptr).unavailableServers,
                    ElementsAre(lan));
    });
}

TEST(ServerFreshnessTest, AListMayHaveExpiredSixHoursAgo) {
    Peer peer;
    const std::pair<const char*, bool> cases[] = {
        {"'Mon, 02 Jan 2012 05:00:00 GMT'", true},
        {"'Mon, 02 Jan 2012 04:59:59 GMT'", false},
        {"'Mon, 02 Jan 2012 05:00:00'", false},
        {"'Mon, 31 Feb 2012 05:00:00 GMT'", false},
        {"0", false},
        {"''", false},
    };
    for (const auto& [expires, fresh] : cases) {
        peer.Tell("clear");
        peer.Tell("* header Date 'Mon, 02 Jan 2012 11:00:00 GMT'");
        peer.Tell(std::string("* header Expires ") + expires);
        EXPECT_EQ(CheckServerFreshness(peer.Url(), {}, nullptr), fresh) << expires;
    }
    EXPECT_THAT(peer.TakeRequests().back(), FieldsAre("HEAD", "/ver3/infolist?platform=win32", "", ""));
}

} // namespace
