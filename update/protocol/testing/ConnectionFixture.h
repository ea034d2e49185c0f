#pragma once

#include "platform/sync/Sync.h"
#include "update/protocol/CurrentServerHolder.h"

#include <gmock/gmock.h>

/// An engine's context around a holder, on the virtual clock, for a user without any settings. The test's thread is
/// both the owner and the worker: questions are answered at once, unless the owner is busy.
class ConnectionFixture : public testing::Test, public UpdateUtil::IRequestContext {
protected:
    using Options = VeskUtil::ConnectionOptions;

    ConnectionFixture();

    static void UseServers(std::vector<std::wstring> servers);
    /// With a stored login "ann".
    static void UseProxy(int port, const std::wstring& password);

    /// Sets the stop event after that time, from another thread.
    void StopAfter(DWORD milliseconds);

    const std::string& GetPublicKeyText() const override;
    UpdateUtil::ProxyOptionsRequest GetProxyOptionsRequest() const override;
    std::wstring GetNeedAuthText() const override { return L"need auth"; }
    void PostToOwnerThread(std::function<void()> work) override;
    void ReportAuthenticationFailure(const AtlHttpClient::up_server_descr& server, const std::wstring& error) override;
    void ReportConnectionFailure(const AtlHttpClient::up_server_descr& server, const std::wstring& error) override;
    void ReportFullDisk() override { m_events.push_back(L"full disk"); }

    const VirtualClock m_clock;
    const std::shared_ptr<void> m_stopEvent{CreateEventW(nullptr, TRUE, FALSE, nullptr), CloseHandle};
    const HANDLE m_stop = m_stopEvent.get();

    /// What the user types, one password for each question, before cancelling.
    std::deque<std::wstring> m_passwords;
    /// "asked: REASON", "authentication: URL ERROR" and "connection: URL ERROR", "full disk".
    std::vector<std::wstring> m_events;
    bool m_isOwnerBusy = false;
    std::vector<std::function<void()>> m_postponed;

    UpdateUtil::CurrentServerHolder m_holder{*this};

private:
    struct Program;
};
