#include "core/file/UniqueHandle.h"
#include "core/registry/RegistryWrite.h"
#include "platform/sync/WallClock.h"
#include "testing/ErrorOf.h"
#include "testing/UpdateServer.h"
#include "update/protocol/Stopping.h"
#include "update/protocol/proxy/ProxyCandidates.h"
#include "update/protocol/servers/ServerAddresses.h"
#include "update/protocol/testing/ConnectionFixture.h"
#include "update/settings/ServerList.h"
#include "update/settings/StoredPassword.h"
#include "update/settings/testing/Enciphered.h"

using namespace UpdateUtil;
using namespace testing;
using Testing::ErrorOf;
using Testing::UpdateServer;
using UpdateServerLib::ProtocolVersion;

namespace {

class CurrentServerHolderTest : public ConnectionFixture {
protected:
    static void StoreOldClientsProxy(int port) {
        const std::string passphrase = RegistryHelper::BuildStoredPasswordPassphrase();
        VeskCommon::RegistryWrite key(HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk\\Common\\OldUpdateClientOptions");
        key.SetString(L"proxy_address", L"127.0.0.1");
        key.SetDword(L"proxy_port", port);
        key.SetString(L"proxy_login", Enciphered("ann", passphrase));
        key.SetString(L"proxy_password", Enciphered("old", passphrase));
    }

    std::string SelectionError() {
        return ErrorOf([&] { m_holder.SelectServer(m_stop); });
    }

    static UpdateServer StartPeer(int protocol = 2) { return {UpdateServer::SampleTree(1), protocol}; }

    /// Nothing listens there, so only a proxy can answer for it.
    const std::wstring m_dead = L"http://127.0.0.1:1/ver3";
};

TEST_F(CurrentServerHolderTest, AddressesTellHostAndProtocol) {
    EXPECT_EQ(GetServerHost(L"HTTP://Host:8080/ver3"), L"Host:8080");
    EXPECT_EQ(GetServerHost(L"http://host"), L"host");
    EXPECT_EQ(GetServerHost(L"https://host/ver3"), L"");
    EXPECT_THAT(GetProtocolVersions({L"http://own/ver3", RegistryHelper::GetDefaultServers()->back()}),
                ElementsAre(ProtocolVersion::Unknown, ProtocolVersion::PlainFiles));
}

TEST_F(CurrentServerHolderTest, TheSecondExclusionIsTheLongOneByWhateverClock) {
    ExcludedServers excluded;
    const auto expectExcludedFor = [&](DWORD seconds) {
        excluded.Exclude(L"b");
        excluded.Exclude(L"b"); // the same failure, seen twice
        SetWallClock(GetWallClock() - std::chrono::years(5));
        Sleep(seconds * 1000 - 1);
        EXPECT_THAT(excluded.Filter({L"c", L"b", L"a"}), ElementsAre(L"c", L"a"));
        Sleep(1);
        EXPECT_THAT(excluded.Filter({L"c", L"b", L"a"}), ElementsAre(L"c", L"b", L"a"));
    };
    expectExcludedFor(600);
    expectExcludedFor(10'800);
    excluded.Clear();
    expectExcludedFor(600);
}

TEST_F(CurrentServerHolderTest, AServerIsKeptUntilItFailsAndThenAnotherIsFound) {
    UpdateServer first = StartPeer(1), second = StartPeer(2);
    UseServers({first.Url()});
    EXPECT_EQ(m_holder.SelectServer(m_stop), ProtocolVersion::Preparing);
    UseServers({second.Url()});
    EXPECT_EQ(m_holder.SelectServer(m_stop), ProtocolVersion::Preparing);

    UseServers({first.Url(), second.Url()});
    m_holder.MarkCurrentServerFailed(true);
    EXPECT_EQ(m_holder.SelectServer(m_stop), ProtocolVersion::PlainFiles);
    EXPECT_EQ(m_holder.GetCurrentServer(m_stop).url, second.Url());

    m_holder.MarkCurrentServerFailed(false);
    EXPECT_EQ(m_holder.SelectServer(m_stop), ProtocolVersion::PlainFiles);
}

TEST_F(CurrentServerHolderTest, AFailedSearchPausesAndExcludesAll) {
    UseServers({m_dead});
    const DWORD start = GetTickCount();
    EXPECT_EQ(SelectionError(), "Can't find server");
    EXPECT_EQ(GetTickCount() - start, 3000u);
    EXPECT_TRUE(m_holder.HasNoServers());
    EXPECT_FALSE(Options::HasStoredSettings());

    StopAfter(100);
    EXPECT_THROW(m_holder.SelectServer(m_stop), InterruptedException);
    m_holder.ClearServerLists();
    EXPECT_FALSE(m_holder.HasNoServers());
}

TEST_F(CurrentServerHolderTest, WorkersThatWaitForTheOwnerOrForEachOtherCanBeStopped) {
    UseServers({m_dead});
    m_isOwnerBusy = true;
    const Tesvil::unique_handle searcherStop(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    const Tesvil::unique_handle searcher(
        CreateThread([&] { EXPECT_THROW(m_holder.SelectServer(searcherStop.get()), InterruptedException); }));
    Sleep(1);

    StopAfter(10);
    EXPECT_THROW(m_holder.GetCurrentServer(m_stop), InterruptedException);
    SetEvent(searcherStop.get());
    EXPECT_EQ(WaitForSingleObject(searcher.get(), 1), WAIT_OBJECT_0);

    m_postponed.at(0)();
    EXPECT_FALSE(m_holder.HasNoServers());
}

TEST_F(CurrentServerHolderTest, AQuestionThatTheOwnerDropsEndsTheWait) {
    UseServers({m_dead});
    m_isOwnerBusy = true;
    const Tesvil::unique_handle searcher(
        CreateThread([&] { EXPECT_THROW(m_holder.SelectServer(nullptr), InterruptedException); }));
    Sleep(1);
    m_postponed.clear();
    EXPECT_EQ(WaitForSingleObject(searcher.get(), 1), WAIT_OBJECT_0);
}

TEST_F(CurrentServerHolderTest, ARefusingProxyAsksTheUserAndExcludesNobody) {
    UpdateServer proxy = StartPeer();
    proxy.Tell("* proxy-login ann:right");
    UseServers({m_dead});
    const Options::ProxySettings system{Options::ProxyMode::System, L"127.0.0.1", proxy.Port(),
                                        Options::AuthType::Custom,  L"ann",       L"wrong"};
    Options::Set(system);

    EXPECT_EQ(SelectionError(), "Can't find server");
    EXPECT_FALSE(m_holder.HasNoServers());

    m_passwords = {L"right"};
    EXPECT_EQ(SelectionError(), "");
    EXPECT_THAT(m_events, SizeIs(2));
    EXPECT_EQ(m_holder.GetCurrentServer(m_stop).proxy.password, L"right");
    EXPECT_EQ(Options::Get()->mode, Options::ProxyMode::System);
}

TEST_F(CurrentServerHolderTest, AProxyThatWantsALoginIsRecognisedWithoutOne) {
    UpdateServer proxy = StartPeer();
    proxy.Tell("* proxy-login ann:right");
    UseServers({m_dead});
    for (const Options::AuthType type : {Options::AuthType::None, Options::AuthType::Custom}) {
        Options::Set({Options::ProxyMode::Custom, L"127.0.0.1", proxy.Port(), type});
        m_passwords = {L"typo", L"right"};
        EXPECT_EQ(SelectionError(), "");
        EXPECT_THAT(m_events, ElementsAre(L"asked: ", L"asked: need auth"));
        EXPECT_EQ(Options::Get()->authType, Options::AuthType::Custom);
        m_events.clear();
        m_holder.MarkCurrentServerFailed(false);
    }
}

TEST_F(CurrentServerHolderTest, AUserWithoutSettingsIsAskedForTheLoginOfTheSystemsProxy) {
    UpdateServer proxy = StartPeer();
    proxy.Tell("* proxy-login ann:right");
    setenv("http_proxy", ("http://127.0.0.1:" + std::to_string(proxy.Port())).c_str(), 1);
    UseServers({L"http://far.test/ver3"});
    EXPECT_EQ(SelectionError(), "Can't find server");
    m_passwords = {L"right"};
    EXPECT_EQ(SelectionError(), "");
    EXPECT_THAT(m_events, ElementsAre(L"asked: ", L"asked: "));
    EXPECT_EQ(Options::Get()->mode, Options::ProxyMode::System);
    unsetenv("http_proxy");
}

TEST_F(CurrentServerHolderTest, AUserWithoutSettingsGetsTheOldClientsProxy) {
    UpdateServer proxy = StartPeer();
    proxy.Tell("* proxy-login ann:old");
    UseServers({m_dead});
    StoreOldClientsProxy(proxy.Port());

    EXPECT_EQ(SelectionError(), "");
    EXPECT_THAT(m_events, IsEmpty());
    EXPECT_EQ(*Options::Get(), (Options::ProxySettings{Options::ProxyMode::Custom, L"127.0.0.1", proxy.Port(),
                                                       Options::AuthType::Custom, L"ann", L"old"}));
}

TEST_F(CurrentServerHolderTest, OfTheSystemsProxyOnlyTheChoiceIsStored) {
    ProxyKeeper::Adopt({.host = L"socks5h://gate.test", .port = 1080, .use_system_proxy = true});
    EXPECT_EQ(Options::Get()->mode, Options::ProxyMode::System);
    EXPECT_EQ(Options::Get()->address, L"");
}

TEST_F(CurrentServerHolderTest, EachKnownProxyIsTriedWithEachLoginWhileItRefuses) {
    setenv("http_proxy", "http://gate.test:81", 1);
    StoreOldClientsProxy(82);
    ProxyCandidateEnumerator proxies(m_dead);

    // Host, port, the system's, with a login, by NTLM, login, password.
    EXPECT_THAT(proxies.Next(true), Optional(FieldsAre(L"gate.test", 81, true, false, false, L"", L"")));
    EXPECT_THAT(proxies.Next(false), Optional(FieldsAre(L"gate.test", 81, true, true, true, L"", L"")));
    EXPECT_THAT(proxies.Next(false), Optional(FieldsAre(L"gate.test", 81, true, true, false, L"ann", L"old")));
    EXPECT_THAT(proxies.Next(false), Optional(FieldsAre(L"127.0.0.1", 82, false, false, false, L"", L"")));
    EXPECT_FALSE(proxies.Next(true));
    unsetenv("http_proxy");
}

} // namespace
