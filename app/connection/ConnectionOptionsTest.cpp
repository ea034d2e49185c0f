#include "app/connection/ConnectionOptions.h"

#include "core/system/PostponedExec.h"
#include "platform/sync/Sync.h"
#include "platform/windows/Messages.h"
#include "testing/FreshProcess.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

using VeskUtil::ConnectionOptions;
using ProxyMode = ConnectionOptions::ProxyMode;
using AuthType = ConnectionOptions::AuthType;

struct Program final : ConnectionOptions::IClientIdentity {
    bool IsAllowed(int) const override { return true; }
};

struct Context final : ConnectionOptions::IExtContext {
    std::shared_ptr<VeskCommon::PostponedExec> GetHandle() const override { return executor; }

    bool AskCredentials(const ConnectionOptions::IClientIdentity&, const std::wstring&) override {
        askedOn = GetCurrentThreadId();
        PostQuitMessage(0);
        return true;
    }

    std::shared_ptr<VeskCommon::PostponedExec> executor = std::make_shared<VeskCommon::PostponedExec>();
    DWORD askedOn = 0;
};

std::shared_ptr<ConnectionOptions::ProxyOptions> Request(const std::shared_ptr<Context>& context) {
    std::shared_ptr<ConnectionOptions::ProxyOptions> answer;
    ConnectionOptions(context).RequestProxyOptions(std::make_shared<Program>(), L"vesk.test", L"HTTP",
                                                   [&](auto options) {
                                                       answer = options;
                                                       PostQuitMessage(0);
                                                   });
    EXPECT_FALSE(answer);
    RunMessageLoop();
    return answer;
}

TEST(ConnectionOptionsTest, EachModeIsAnsweredFromTheMessageLoop) {
    Testing::InFreshProcess([] {
        setenv("http_proxy", "system.test:3128", 1);
        unsetenv("no_proxy");
        const std::tuple<ProxyMode, bool, std::wstring, int, AuthType> cases[] = {
            {ProxyMode::None, false, L"", 0, AuthType::None},
            {ProxyMode::System, true, L"system.test", 3128, AuthType::Transparent},
            {ProxyMode::Custom, true, L"own.test", 8080, AuthType::Transparent},
        };
        for (const auto& expected : cases) {
            const ProxyMode mode = std::get<ProxyMode>(expected);
            ConnectionOptions::Set({mode, L"own.test", 8080, AuthType::Transparent});
            const auto proxy = Request(std::make_shared<Context>());
            EXPECT_EQ(std::tie(mode, proxy->useProxy, proxy->address, proxy->port, proxy->authType), expected);
        }
    });
}

TEST(ConnectionOptionsTest, TheSystemsLoginServesUntilTheUserHasGivenOne) {
    Testing::InFreshProcess([] {
        setenv("http_proxy", "http://ann:secret@system.test", 1);
        ConnectionOptions::Set({.mode = ProxyMode::System});
        const auto proxy = Request(std::make_shared<Context>());
        EXPECT_EQ(proxy->authType, AuthType::Custom);
        EXPECT_EQ(proxy->RequestAuthData(false, {})->password, L"secret");
        ConnectionOptions::Set({.mode = ProxyMode::System, .login = L"ann", .password = L"new"});
        EXPECT_EQ(proxy->RequestAuthData(false, {})->password, L"new");
    });
}

TEST(ConnectionOptionsTest, AWorkerHasTheUserAskedOnTheUiThreadUnlessThatHasStopped) {
    const auto context = std::make_shared<Context>();
    const auto proxy = Request(context);
    {
        const std::jthread worker([&] { EXPECT_TRUE(proxy->RequestAuthData(true, {})); });
        RunMessageLoop();
    }
    EXPECT_EQ(context->askedOn, GetCurrentThreadId());

    context->executor->Stop();
    std::jthread([&] { EXPECT_FALSE(proxy->RequestAuthData(true, {})); }).join();
}

} // namespace
