#include "app/connection/store/StoredProxySettings.h"

#include "core/registry/SettingsKeys.h"
#include "core/text/Conversion.h"
#include "platform/files/ShellFolders.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace {

namespace fs = std::filesystem;
using namespace VeskUtil;
using testing::ElementsAre;
using ProxySettings = ConnectionOptions::ProxySettings;
using ProxyMode = ConnectionOptions::ProxyMode;
using AuthType = ConnectionOptions::AuthType;

const ProxySettings kFull{ProxyMode::Custom, L"proxy.test", 8080, AuthType::Custom, L"иван", L"пароль-2012", true};

class StoredProxySettingsTest : public testing::Test {
protected:
    StoredProxySettingsTest() { RegDeleteTreeW(HKEY_CURRENT_USER, L"Software\\Kestra"); }

    static auto Key() { return VeskCommon::OpenSettingsKeyWrite(L"Common\\Connection"); }

    static std::vector<std::wstring> Names() {
        std::vector<std::wstring> names;
        Key()->FindStringValue([&](const std::wstring& name, const std::wstring&) {
            names.push_back(name);
            return false;
        });
        return names;
    }

    const fs::path secretFile = Platform::UserDataFolder() / "vesk/connection.key";
};

TEST_F(StoredProxySettingsTest, ARecordReadsBackAndNoFileHoldsItsPassword) {
    EXPECT_EQ(ReadProxySettings(), ProxySettings());
    EXPECT_FALSE(HasProxySettingsKey());

    WriteProxySettings(kFull);
    EXPECT_EQ(ReadProxySettings(), kFull);
    EXPECT_THAT(Names(), ElementsAre(L"UseProxy", L"ProxyAddr", L"ProxyAuth", L"ProxyLogin", L"ProxyPassword",
                                     L"Random", L"Dummy"));
    EXPECT_EQ(Key()->GetString(L"ProxyAddr"), L"proxy.test:8080");
    EXPECT_THAT(WideToAnsi(Key()->GetString(L"ProxyPassword")), testing::MatchesRegex("[0-9A-W]{40,}"));
    EXPECT_THAT(WideToAnsi(Key()->GetString(L"Random")), testing::MatchesRegex("[0-9a-f]{32}"));

    EXPECT_EQ(fs::status(secretFile).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    for (const auto& file : fs::directory_iterator(secretFile.parent_path()))
        for (const std::string& clear : {WideToAnsi(kFull.password), Platform::ToUtf16Bytes(kFull.password)})
            EXPECT_EQ(Testing::ReadBytes(file).find(clear), std::string::npos) << file;
}

TEST_F(StoredProxySettingsTest, AddressesSplitAtTheirPort) {
    const std::tuple<std::wstring, std::wstring, int> cases[] = {
        {L"host:99999", L"host", 99999}, {L"host", L"host", 80},   {L"host:80x", L"host", 80},
        {L"[::1]:3128", L"[::1]", 3128}, {L"[::1]", L"[::1]", 80}, {L"http://host:81", L"http://host", 81},
    };
    for (const auto& [text, address, port] : cases) {
        Key()->SetString(L"ProxyAddr", text);
        EXPECT_EQ(ReadProxySettings(), (ProxySettings{.address = address, .port = port})) << text;
    }
}

TEST_F(StoredProxySettingsTest, WhatWasClearedDoesNotReturn) {
    WriteProxySettings(kFull);
    WriteProxySettings({});
    EXPECT_EQ(ReadProxySettings(), ProxySettings());
    EXPECT_THAT(Names(), ElementsAre(L"UseProxy", L"ProxyAuth", L"ProxyLogin", L"ProxyPassword", L"Random", L"Dummy"));

    WriteProxySettings({.mode = ProxyMode::System, .authType = AuthType::Custom, .password = L"без логина"});
    EXPECT_THAT(Names(), ElementsAre(L"UseProxy", L"ProxyAuth", L"ProxyLogin"));

    WriteProxySettings({.mode = ProxyMode::System, .authType = AuthType::Transparent, .login = L"иван"});
    EXPECT_THAT(Names(), ElementsAre(L"UseProxy", L"ProxyAuth"));
    EXPECT_EQ(Key()->GetString(L"UseProxy") + Key()->GetString(L"ProxyAuth"), L"ientlm");
}

TEST_F(StoredProxySettingsTest, TrustAndPasswordHoldOnlyAsTheyWereWritten) {
    ProxySettings expected = kFull;
    expected.password = L"другой";
    WriteProxySettings(expected);
    const std::wstring otherPassword = Key()->GetString(L"ProxyPassword");

    WriteProxySettings(kFull);
    Key()->SetString(L"ProxyPassword", otherPassword);
    expected.trustAllModules = false;
    EXPECT_EQ(ReadProxySettings(), expected);

    expected.password.clear();
    fs::remove(secretFile);
    for (const std::wstring& damaged : {otherPassword, std::wstring(L"0"), std::wstring(L"не число")}) {
        Key()->SetString(L"ProxyPassword", damaged);
        EXPECT_EQ(ReadProxySettings(), expected) << damaged;
    }
}

} // namespace
