#include "update/settings/OldUpdateConfig.h"

#include "core/system/SystemHelpers.h"
#include "core/text/Conversion.h"
#include "testing/TestFiles.h"
#include "update/settings/UpdateSettings.h"
#include "update/settings/testing/SettingsFixture.h"

using namespace UpdateUtil::RegistryHelper;
using testing::ElementsAre;

namespace {

struct OldUpdateConfigTest : SettingsFixture {
    /// Beside the registered program of the older client.
    static std::wstring Write(const std::string& xml) {
        const std::wstring program = AnsiToWide(Testing::WriteScratchFile("Старый клиент/client.exe", "").native());
        VeskCommon::RegistryWrite(HKEY_CLASSES_ROOT, kOldUpdateClientKey).SetString(L"", L'"' + program + L'"');
        return AnsiToWide(Testing::WriteScratchFile("Старый клиент/VelmUpdate.config", xml).native());
    }

    static OldUpdateConfig Read(const std::string& elements) {
        return ReadOldUpdateConfig(Write("<update_config>" + elements + "</update_config>"));
    }

    /// Name and data of each carried-over option but the stamp.
    static std::map<std::wstring, std::wstring> CarriedOver() {
        std::map<std::wstring, std::wstring> options;
        const auto key = OldOptionsKey();
        for (int option = 0; option < static_cast<int>(OldOption::ImportStamp); ++option) {
            const std::wstring name = GetOldOptionName(static_cast<OldOption>(option));
            const std::wstring text = key.GetString(name, L"");
            options[name] = text.empty() ? std::to_wstring(static_cast<int>(key.GetDword(name, -1))) : text;
        }
        return options;
    }
};

constexpr char kEverything[] = R"(<update_config>
<server><use_default>false</use_default><custom_servers>
  <custom_server>http://a</custom_server><custom_server/><custom_server>http://б</custom_server></custom_servers></server>
<proxy sel_type="custom"><custom_proxy>gate</custom_proxy><custom_port>8080</custom_port>
  <proxy_auth enabled="true"><login>0A</login><password>0B</password></proxy_auth></proxy>
<dirs><installs_copy_dir>/копии</installs_copy_dir></dirs>
<auto_update sel_type="manual"><period>month</period><notifications/><auto_install>true</auto_install></auto_update>
</update_config>)";

TEST_F(OldUpdateConfigTest, GoesIntoTheUsersSettings) {
    ApplyOldConfig(ReadOldUpdateConfig(Write(kEverything)));
    EXPECT_EQ(Setting(L"default_servers"), L"false");
    EXPECT_THAT(*GetServerList(/*customOnly*/ true), ElementsAre(L"http://a", L"http://б"));
    EXPECT_EQ(Setting(L"update_period"), L"monthly");
    EXPECT_EQ(Setting(L"auto_check"), L"false");
    EXPECT_EQ(Setting(L"auto_install"), L"false");
    EXPECT_EQ(Setting(L"show_notifications"), L"false");
    EXPECT_EQ(Setting(L"save_path"), L"/копии");

    ApplyOldConfig(ReadOldUpdateConfig(L"/absent"));
    EXPECT_THAT(*GetServerList(/*customOnly*/ true), ElementsAre(L"http://a", L"http://б"));
    EXPECT_EQ(Setting(L"update_period"), L"daily");
    EXPECT_EQ(Setting(L"auto_install"), L"true");
    EXPECT_EQ(Setting(L"save_path"), L"");
}

TEST_F(OldUpdateConfigTest, LeavesWhatTheUserHasChosenSince) {
    ApplyOldConfigOnce();
    Write(kEverything);
    for (const wchar_t* expected : {L"monthly", L"daily"}) {
        ApplyOldConfigOnce();
        EXPECT_EQ(Setting(L"update_period"), expected);
        SetUpdatePeriod(UpdateUtil::UpdatePeriod::Daily);
    }
}

TEST_F(OldUpdateConfigTest, IsCarriedOverToTheMachine) {
    EXPECT_FALSE(ImportOldUpdateClientOptions());
    Write(kEverything);
    EXPECT_FALSE(ImportOldUpdateClientOptions()) << "the program is not installed";

    ProgramKey(L"Common");
    EXPECT_TRUE(ImportOldUpdateClientOptions());
    const std::map<std::wstring, std::wstring> expected = {
        {L"auto_check", L"0"},        {L"auto_install", L"1"},       {L"custom_servers", L"http://a http://б"},
        {L"proxy_address", L"gate"},  {L"proxy_login", L"0A"},       {L"proxy_password", L"0B"},
        {L"proxy_port", L"8080"},     {L"proxy_type", L"custom"},    {L"show_notifications", L"0"},
        {L"update_period", L"month"}, {L"use_default_servers", L"0"}};
    EXPECT_EQ(CarriedOver(), expected);
    EXPECT_EQ(OldOptionsKey().GetString(L"options_import_stamp").size(), std::size("2012-01-02") - 1);

    for (const char* damaged : {"<proxy><custom_port>80a</custom_port></proxy>",
                                "<dirs><installs_copy_dir>\xFF</installs_copy_dir></dirs>"}) {
        Write("<update_config>" + std::string(damaged) + "</update_config>");
        EXPECT_FALSE(ImportOldUpdateClientOptions()) << damaged;
    }
    EXPECT_EQ(CarriedOver(), expected);
}

TEST_F(OldUpdateConfigTest, WhatIsMissingOrUnknownHasItsDefault) {
    for (const char* text : {"", "<other/>", "<update_config>"}) {
        const OldUpdateConfig config = ReadOldUpdateConfig(Write(text));
        EXPECT_TRUE(config.useDefaultServers && config.automatic && config.notifications && config.autoInstall) << text;
        EXPECT_EQ(config.proxyPort, 80) << text;
    }
    EXPECT_TRUE(Read("<server><use_default/></server>").useDefaultServers);
    EXPECT_FALSE(Read("<server><use_default>TRUE</use_default></server>").useDefaultServers);
    EXPECT_EQ(Read("<proxy sel_type='IExplorer'/>").proxyKind, OldUpdateConfig::ProxyKind::None);
    EXPECT_TRUE(Read("<auto_update/>").automatic);
    EXPECT_EQ(Read("<auto_update><period>year</period></auto_update>").period, OldUpdateConfig::Period::Day);
}

TEST_F(OldUpdateConfigTest, DecidesOnChecksOnlyWithoutNewerSettings) {
    bool byOldClient = true;
    EXPECT_TRUE(IsAutoCheckEnabled(byOldClient));
    EXPECT_FALSE(byOldClient);

    Write(kEverything);
    EXPECT_FALSE(IsAutoCheckEnabled(byOldClient));
    EXPECT_TRUE(byOldClient);

    OldOptionsKey().SetString(L"update_period", L"day");
    EXPECT_TRUE(IsAutoCheckEnabled(byOldClient));
    EXPECT_FALSE(byOldClient);
    OldOptionsKey().SetDword(L"auto_check", 0);
    EXPECT_FALSE(IsAutoCheckEnabled(byOldClient));

    UserKey();
    EXPECT_TRUE(IsAutoCheckEnabled(byOldClient));
    EXPECT_EQ(Setting(L"auto_check"), L"(missing)");
}

} // namespace
