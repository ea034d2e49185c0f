#include "update/settings/OldClientOptions.h"

#include "testing/TestFiles.h"
#include "update/settings/StoredPassword.h"
#include "update/settings/UpdateSettings.h"
#include "update/settings/testing/Enciphered.h"
#include "update/settings/testing/SettingsFixture.h"

using namespace UpdateUtil;
using namespace UpdateUtil::RegistryHelper;
using testing::ElementsAre;

namespace {

using OldClientOptionsTest = SettingsFixture;
using Writer = OldUpdateClientOptionsWriter;

TEST_F(OldClientOptionsTest, TheWriterNeedsAnInstallationAndWritesTheStoredWords) {
    EXPECT_THROW(Writer(), std::runtime_error);
    ProgramKey(L"Common");

    Writer writer;
    writer.WriteFlag(OldOption::UseDefaultServers, true);
    writer.WriteProxyType(Writer::ProxyKind::Browser);
    writer.WritePeriod(Writer::Period::Month);
    writer.WriteServerList({L"http://a", L"http://b"});
    writer.WriteServerList({});
    writer.WriteAnsiText(OldOption::ImportStamp, "2012-01-02");

    const auto key = OldOptionsKey();
    EXPECT_EQ(key.GetDword(L"use_default_servers"), 1u);
    EXPECT_EQ(key.GetString(L"proxy_type"), L"ie");
    EXPECT_EQ(key.GetString(L"update_period"), L"month");
    EXPECT_EQ(key.GetString(L"custom_servers"), L"http://a http://b");
    EXPECT_EQ(key.GetString(L"options_import_stamp"), L"2012-01-02");
    EXPECT_EQ(ReadOldOption(key, OldOption::ImportStamp), OldOptionValue());
}

TEST_F(OldClientOptionsTest, TheyAreTakenOverAtTheFirstCheckedReadOnly) {
    auto key = OldOptionsKey();
    key.SetDword(L"auto_check", 0);
    key.SetDword(L"auto_install", 5);
    key.SetString(L"show_notifications", L"0");
    key.SetDword(L"use_default_servers", 0);
    key.SetString(L"custom_servers", L"http://a   http://b");
    key.SetString(L"update_period", L"day");

    EXPECT_FALSE(GetAutoCheck());
    EXPECT_TRUE(GetAutoInstall());
    EXPECT_TRUE(GetShowNotifications());
    EXPECT_EQ(GetUpdatePeriod(), UpdatePeriod::Daily);
    EXPECT_THAT(*GetServerList(false), ElementsAre(L"http://a", L"http://b"));

    SetAutoCheck(true);
    EXPECT_TRUE(GetAutoCheck());

    RegDeleteTreeW(HKEY_CURRENT_USER, L"Software");
    EXPECT_THAT(*GetServerList(true), ElementsAre(L"http://a", L"http://b"));
}

TEST_F(OldClientOptionsTest, WithoutAnyThatCanBeReadNothingIsApplied) {
    OldProxyOptions proxy;
    EXPECT_FALSE(ReadOldProxyOptions(proxy));
    EXPECT_FALSE(ApplyOldUpdateClientOptions());

    OldOptionsKey().SetString(L"update_period", L"weekly");
    EXPECT_FALSE(ApplyOldUpdateClientOptions());
    EXPECT_TRUE(ReadOldProxyOptions(proxy));
    EXPECT_FALSE(proxy.login);
}

TEST_F(OldClientOptionsTest, TheProxysCredentialsAreDecipheredOrEmpty) {
    auto key = OldOptionsKey();
    key.SetString(L"proxy_type", L"custom");
    key.SetString(L"proxy_address", L"gate");
    key.SetDword(L"proxy_port", 3128);
    key.SetString(L"proxy_login", Enciphered("Пётр", BuildStoredPasswordPassphrase()));
    key.SetString(L"proxy_password", Enciphered("secret", "another passphrase"));

    OldProxyOptions proxy;
    ASSERT_TRUE(ReadOldProxyOptions(proxy));
    EXPECT_EQ(proxy.proxyType, OldProxyOptions::kCustom);
    EXPECT_EQ(proxy.address, L"gate");
    EXPECT_EQ(proxy.port, 3128);
    EXPECT_EQ(proxy.login, L"Пётр");
    EXPECT_EQ(proxy.password, L"");
    EXPECT_EQ(DecryptStoredPassword("no digits"), L"");
}

TEST_F(OldClientOptionsTest, ThePassphraseIsThatOfTheBuildSetting) {
    EXPECT_THAT(Testing::ReadBytes(Testing::BuildPath("CMakeCache.txt")),
                testing::HasSubstr("VESK_OLD_CLIENT_PASSPHRASE:STRING=" + BuildStoredPasswordPassphrase() + '\n'));
}

} // namespace
