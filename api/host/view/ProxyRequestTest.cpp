#include "api/idl/BaseView.h"
#include "api/util/ClientIdentity.h"
#include "app/connection/ConnectionOptions.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/connection/VeskConnectionOptionsCallback.h"
#include "core/text/Conversion.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/TestDrive.h"
#include "testing/TestFiles.h"
#include "ui/frame/VeskBaseViewFrame.h"

#include <gmock/gmock.h>

namespace {

using namespace VeskCore;
using VeskUtil::ConnectionOptions;

constexpr int kMessage = 1152;
const std::wstring kNothing = L"nothing", kStored = L"иван:пароль";

class ProxyRequestTest : public testing::Test {
protected:
    ProxyRequestTest() {
        ConnectionOptions::Set({ConnectionOptions::ProxyMode::Custom, L"proxy.test", 3128,
                                ConnectionOptions::AuthType::Custom, L"иван", L"пароль"});
        thread.Run([&] {
            context.emplace(AnsiToWide(Testing::SampleTownPath().string()));
            context->OpenView();
        });
    }

    ~ProxyRequestTest() override {
        thread.Run([&] { context.reset(); });
    }

    ComPtr<IVeskProxyOptions> Request(const ClientIdentityPtr& client) {
        ComPtr<IVeskProxyOptions> answer;
        thread.Run([&] {
            Tell(context->GetBaseViewThread(client).As<IVeskConnectionOptions>(),
                 &IVeskConnectionOptions::RequestProxyOptions, L"vesk.test", L"http",
                 MakeObject<VeskConnectionOptionsCallback>([&](IVeskProxyOptions* options) { answer = options; }));
        });
        drive.Settle();
        return answer;
    }

    /// Returns the dialog, if the user is asked.
    HWND AskForCredentials(const ComPtr<IVeskProxyOptions>& proxy, VARIANT_BOOL force = VARIANT_FALSE,
                           const std::wstring& reason = {}) {
        credentials.clear();
        thread.Start([=, this] {
            const auto data = Ask(proxy, &IVeskProxyOptions::RequestProxyAuthData, force, reason);
            credentials =
                data ? Ask(data, &IVeskAuthData::get_Login) + L':' + Ask(data, &IVeskAuthData::get_Password) : kNothing;
        });
        return FindWindowW(WC_DIALOG, L"Требуется авторизация");
    }

    const ClientIdentityPtr plugin = std::make_shared<COMClientPlugin>(L"Слои");
    TestDrive drive;
    WindowThread thread;
    std::optional<BaseViewThreadContext> context;
    std::wstring credentials;
};

TEST_F(ProxyRequestTest, TheProgramGetsTheCredentialsAndAnOutsideClientOnlyTheAddress) {
    EXPECT_FALSE(AskForCredentials(Request(std::make_shared<COMClientInternal>())));
    EXPECT_EQ(credentials, kStored);

    auto trusting = *ConnectionOptions::Get();
    trusting.trustAllModules = true;
    ConnectionOptions::Set(trusting);
    const auto proxy = Request(std::make_shared<COMClientUnknown>());
    EXPECT_TRUE(Ask(proxy, &IVeskProxyOptions::get_UseProxy));
    EXPECT_EQ(Ask(proxy, &IVeskProxyOptions::get_ProxyAddr), L"proxy.test");
    EXPECT_EQ(Ask(proxy, &IVeskProxyOptions::get_ProxyPort), 3128);
    EXPECT_EQ(Ask(proxy, &IVeskProxyOptions::get_AuthType), ProxyAuthTypeCustom);
    EXPECT_FALSE(AskForCredentials(proxy, VARIANT_TRUE));
    EXPECT_EQ(credentials, kNothing);

    ConnectionOptions::Set({});
    ComPtr<IVeskAuthData> data;
    EXPECT_EQ(Request(plugin)->RequestProxyAuthData(VARIANT_FALSE, nullptr, data.Receive()), E_FAIL);
}

TEST_F(ProxyRequestTest, AClientHearsOnlyOfProxiesThatSpeakPlainHttp) {
    const std::tuple<std::wstring, std::wstring, LONG> cases[] = {
        {L"proxy.test", L"proxy.test", 3128}, {L"http://[::1]", L"[::1]", 3128}, {L"socks5h://proxy.test", L"", 0},
        {L"https://proxy.test", L"", 0},      {L"ftp://proxy.test", L"", 0},
    };
    for (const auto& [address, expectedAddress, expectedPort] : cases) {
        ConnectionOptions::Set({ConnectionOptions::ProxyMode::Custom, address, 3128});
        const auto proxy = Request(plugin);
        EXPECT_EQ(Ask(proxy, &IVeskProxyOptions::get_UseProxy), ToVariantBool(!expectedAddress.empty())) << address;
        EXPECT_EQ(Ask(proxy, &IVeskProxyOptions::get_ProxyAddr), expectedAddress);
        EXPECT_EQ(Ask(proxy, &IVeskProxyOptions::get_ProxyPort), expectedPort) << address;
    }
}

TEST_F(ProxyRequestTest, APluginHasTheUserAskedUntilAllModulesAreTrusted) {
    const auto proxy = Request(plugin);
    const HWND dialog = AskForCredentials(proxy);
    EXPECT_EQ(GetDlgItemTextW(dialog, kMessage), L"Введите логин и пароль для подключения модуля «Слои» к интернету.");
    EXPECT_FALSE(IsWindowEnabled(context->GetFrame()->Handle()));
    drive.TapKey(VK_ESCAPE);
    EXPECT_EQ(credentials, kNothing);
    EXPECT_TRUE(IsWindowEnabled(context->GetFrame()->Handle()));

    ASSERT_TRUE(AskForCredentials(proxy));
    drive.TapKey(VK_TAB);
    drive.TypeText(L"новый");
    for (const int key : {VK_TAB, VK_SPACE, VK_RETURN})
        drive.TapKey(key);
    EXPECT_EQ(credentials, L"иван:новый");

    EXPECT_FALSE(AskForCredentials(proxy));
    EXPECT_EQ(credentials, L"иван:новый");
}

TEST_F(ProxyRequestTest, ALongReasonIsShortenedAndMakesRoomForItself) {
    std::wstring reason;
    while (reason.size() < 250)
        reason += L"Сервер & прокси не приняли пароль. ";
    EnableWindow(context->GetFrame()->Handle(), FALSE);
    const HWND dialog = AskForCredentials(Request(std::make_shared<COMClientInternal>()), VARIANT_TRUE, reason);
    EXPECT_THAT(GetDlgItemTextW(dialog, kMessage),
                testing::EndsWith(L"...\nВведите логин и пароль для подключения Velm к интернету."));

    RECT frame{}, message{}, button{};
    GetWindowRect(dialog, &frame);
    GetWindowRect(GetDlgItem(dialog, kMessage), &message);
    GetWindowRect(GetDlgItem(dialog, IDOK), &button);
    EXPECT_GT(Height(message), 80);
    EXPECT_EQ(button.top - message.bottom, 116);
    EXPECT_EQ(frame.bottom - button.bottom, 16);

    drive.TapKey(VK_ESCAPE);
    EXPECT_FALSE(IsWindowEnabled(context->GetFrame()->Handle()));
}

TEST_F(ProxyRequestTest, OptionsThatOutliveTheirViewAskNobody) {
    const auto proxy = Request(plugin);
    thread.Run([&] { context.reset(); });
    EXPECT_FALSE(AskForCredentials(proxy));
    EXPECT_EQ(credentials, kNothing);
}

} // namespace
