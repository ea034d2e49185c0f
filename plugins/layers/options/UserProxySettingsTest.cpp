#include "plugins/layers/options/UserProxySettings.h"

#include "platform/files/ShellFolders.h"
#include "platform/settings/Registry.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/http/RegistryValues.h"
#include "plugins/layers/options/TOptionForm.h"

#include <gtest/gtest.h>

#include <fstream>

namespace LumoLayer {
namespace {

constexpr const wchar_t* kPath = L"Software\\Kestra\\VelmVCL\\Proxy";

const TRegRecord kOwn{TRegRecord::kOwnProxy, L"proxy", 3128, true, L"user", L"пароль"};

class ProxySettings : public testing::Test {
protected:
    ProxySettings() { RegDeleteTreeW(HKEY_CURRENT_USER, kPath); }

    ~ProxySettings() override { RegCloseKey(key); }

    void OpenKey() {
        RegCreateKeyExW(HKEY_CURRENT_USER, kPath, 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_READ | KEY_WRITE, nullptr,
                        &key, nullptr);
    }

    HKEY key = nullptr;
};

TEST_F(ProxySettings, ComeBackAsTheyWereStored) {
    EXPECT_EQ(LoadProxySettings(), TRegRecord());
    SaveProxySettings(kOwn);
    EXPECT_EQ(LoadProxySettings(), kOwn);

    TRegRecord forgetful = kOwn;
    forgetful.saveCredentials = false;
    SaveProxySettings(forgetful);
    forgetful.user = forgetful.password = L"";
    EXPECT_EQ(LoadProxySettings(), forgetful);

    OpenKey();
    WriteText(key, L"ProxyPort", L"3128");
    EXPECT_EQ(LoadProxySettings(), TRegRecord()) << "with a value of the wrong type";
}

TEST_F(ProxySettings, KeepThePasswordFromOthers) {
    SaveProxySettings(kOwn);
    OpenKey();
    const std::wstring stored = ReadText(key, L"ProxyPass").value();
    EXPECT_EQ(stored.find(kOwn.password), stored.npos);

    for (const wchar_t* older : {L"", L"secret", L"abcd", L"пароль", L"c2VjcmV0"}) {
        WriteText(key, L"ProxyPass", older);
        EXPECT_EQ(LoadProxySettings().password, older);
    }
    WriteText(key, L"ProxyPass", stored);
    std::ofstream(Platform::UserDataFolder() / "vesk/protection.key") << "another user's";
    EXPECT_EQ(LoadProxySettings().password, L"") << "not what can't be read";
}

TEST_F(ProxySettings, SurviveAnotherCitysWindow) {
    const ProxyAccess first = UserProxyAccess();
    const ProxyAccess second = UserProxyAccess();
    TRegRecord unchanged = first.load();
    second.load();
    second.save(kOwn);
    unchanged.server = L"the.system's";
    first.save(unchanged);
    EXPECT_EQ(LoadProxySettings(), kOwn);
    unchanged.proxyType = TRegRecord::kNoProxy;
    first.save(unchanged);
    EXPECT_EQ(LoadProxySettings(), unchanged);
}

TEST(TOptionForm, ChangesTheWayToTheWeb) {
    constexpr int rbNoProxy = 10, rbIEProxy = 11, rbCustomProxy = 12, edProxyServer = 14, edProxyPort = 16;
    struct Case {
        TRegRecord before;
        int choice;
        const wchar_t* port;
        int type;
        std::wstring server;
        int newPort;
    };
    const Case cases[] = {{{}, 0, L"", TRegRecord::kSystemProxy, L"127.0.0.1", 80},
                          {{}, rbCustomProxy, nullptr, TRegRecord::kOwnProxy, L"127.0.0.1", 8080},
                          {kOwn, 0, nullptr, TRegRecord::kOwnProxy, L"proxy", 3128},
                          {kOwn, 0, L"abc", TRegRecord::kOwnProxy, L"proxy", 8080},
                          {kOwn, 0, L" 81 ", TRegRecord::kOwnProxy, L"proxy", 81},
                          {kOwn, 0, L"65536", TRegRecord::kOwnProxy, L"proxy", 8080},
                          {kOwn, rbNoProxy, L"81", TRegRecord::kNoProxy, L"", 3128},
                          {kOwn, rbIEProxy, L"81", TRegRecord::kSystemProxy, L"proxy", 3128}};
    TestDrive drive;
    WindowThread thread;
    for (const Case& test : cases) {
        TOptionForm form;
        TRegRecord settings = test.before;
        thread.Start([&] { form.Run(nullptr, settings, {}, {}); });
        if (test.choice)
            SendMessageW(GetDlgItem(form.Handle(), test.choice), BM_CLICK, 0, 0);
        if (test.port)
            SetDlgItemTextW(form.Handle(), edProxyPort, test.port);
        EXPECT_EQ(IsWindowEnabled(GetDlgItem(form.Handle(), edProxyServer)), test.type == TRegRecord::kOwnProxy);
        drive.TapKey(VK_ESCAPE);
        EXPECT_FALSE(form.Handle());

        TRegRecord expected = test.before;
        expected.proxyType = test.type;
        expected.server = test.server;
        expected.port = test.newPort;
        EXPECT_EQ(settings, expected);
    }
}

} // namespace
} // namespace LumoLayer
