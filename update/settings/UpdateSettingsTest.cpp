#include "update/settings/UpdateSettings.h"

#include "platform/files/ShellFolders.h"
#include "testing/TestFiles.h"
#include "update/settings/NotifierAutostart.h"
#include "update/settings/OldUpdateCentre.h"
#include "update/settings/ServerList.h"
#include "update/settings/testing/SettingsFixture.h"

using namespace UpdateUtil;
using namespace UpdateUtil::RegistryHelper;
using namespace std::chrono;
using testing::ElementsAre;

namespace {

using UpdateSettingsTest = SettingsFixture;

ServerList ListOf(std::vector<std::wstring> servers) {
    return std::make_shared<std::vector<std::wstring>>(std::move(servers));
}

TEST_F(UpdateSettingsTest, AFlagWritesItsDefaultBackButLeavesNonsenseAlone) {
    const struct {
        const wchar_t* name;
        bool (*get)();
        void (*set)(bool);
        bool fallback;
    } flags[] = {
        {L"auto_check", GetAutoCheck, SetAutoCheck, true},
        {L"auto_install", GetAutoInstall, SetAutoInstall, false},
        {L"show_notifications", GetShowNotifications, SetShowNotifications, true},
        {L"default_servers", GetUseDefaultServers, SetUseDefaultServers, true},
        {L"store_packages", GetStorePackages, SetStorePackages, false},
        {L"default_install_path", GetUseDefaultInstallPath, SetUseDefaultInstallPath, true},
    };
    for (const auto& [name, get, set, fallback] : flags) {
        SCOPED_TRACE(testing::Message() << name);
        EXPECT_EQ(get(), fallback);
        EXPECT_EQ(Setting(name), fallback ? L"true" : L"false");
        set(!fallback);
        EXPECT_EQ(get(), !fallback);

        const wchar_t* nonsense = fallback ? L"FALSE" : L"TRUE";
        UserKey().SetString(name, nonsense);
        EXPECT_EQ(get(), fallback);
        EXPECT_EQ(Setting(name), nonsense);
    }
}

TEST_F(UpdateSettingsTest, OnlyTheAutomaticInstallationCanBeSilenced) {
    SetShowNotifications(false);
    SetAutoCheck(false);
    EXPECT_TRUE(IsManualUpdateMode());
    EXPECT_TRUE(IsNotificationWanted());

    SetAutoInstall(true);
    EXPECT_FALSE(IsManualUpdateMode());
    EXPECT_FALSE(IsNotificationWanted());
}

TEST_F(UpdateSettingsTest, AnUnknownPeriodIsAWeek) {
    EXPECT_EQ(GetUpdatePeriod(), UpdatePeriod::Weekly);
    EXPECT_EQ(Setting(L"update_period"), L"weekly");

    for (const auto& [text, period] : {std::pair{L"daily", UpdatePeriod::Daily},
                                       {L"monthly", UpdatePeriod::Monthly},
                                       {L"yearly", UpdatePeriod::Weekly}}) {
        UserKey().SetString(L"update_period", text);
        EXPECT_EQ(GetUpdatePeriod(), period);
        EXPECT_EQ(Setting(L"update_period"), text);
    }
    SetUpdatePeriod(static_cast<UpdatePeriod>(7));
    EXPECT_EQ(Setting(L"update_period"), L"weekly");
}

TEST_F(UpdateSettingsTest, PackagesAreKeptBelowTheProgramsFolderAsItWasAtFirst) {
    ProgramKey().SetString(L"path", L"C:\\Old\\");
    EXPECT_EQ(GetProgramFolder(), L"C:\\Old\\");
    SetProgramFolder(L"C:\\Prog\\");
    EXPECT_EQ(GetPackagesSaveDir(), L"C:\\Prog\\downloads\\");
    SetProgramFolder(L"C:\\Other\\");
    EXPECT_EQ(GetPackagesSaveDir(), L"C:\\Prog\\downloads\\");
}

TEST_F(UpdateSettingsTest, TimesAreStoredInTheExtendedIsoForm) {
    const LocalTime time = local_days(2010y / 3 / 5) + 14h + 7min + 9s;
    const std::pair<const wchar_t*, std::optional<LocalTime>> stamps[] = {
        {L"2010-03-05T14:07:09", time}, {L"2010-03-05T14:07:09.000250", time + 250us}, {L"not-a-date-time", {}}};
    for (const auto& [text, value] : stamps) {
        SetLastUpdateTime(value);
        EXPECT_EQ(Setting(L"last_update"), text);
        EXPECT_EQ(GetLastUpdateTime(), value);
    }

    for (const wchar_t* text : {L"", L"yesterday", L"2010-03-05", L"2010-02-30T00:00:00", L"1399-12-31T00:00:00",
                                L"67546-03-05T14:07:09", L"2010-03-05T14:07:09Z", L"+infinity"}) {
        UserKey().SetString(L"last_stat_dispatch", text);
        EXPECT_FALSE(GetLastStatDispatchTime()) << text;
    }
}

TEST_F(UpdateSettingsTest, TheVersionThatTheUserWasToldNeverGoesDown) {
    using Name = UpdateServerLib::V3::PackageParsedName;
    EXPECT_TRUE(IsNewerThanStatusVersion(Name("Walks-1.9")));
    StoreStatusVersion(Name("Walks-1.10"));
    StoreStatusVersion(Name("Walks-1.9"));

    EXPECT_EQ(UserKey(L"Updates\\Status").GetString(L"Walks"), L"1.10");
    EXPECT_FALSE(IsNewerThanStatusVersion(Name("Walks-1.10")));
    EXPECT_TRUE(IsNewerThanStatusVersion(Name("Walks-1.11")));
    EXPECT_TRUE(IsNewerThanStatusVersion(Name("Photos-1.0")));
}

TEST_F(UpdateSettingsTest, TheBuiltInServersStandInWhileTheUsersAreOffOrNone) {
    WriteCustomServers(ListOf({L"http://b/x", L"http://a/x", L"HTTP://B/X"}));
    UserKey(L"Settings\\Servers").SetDword(L"http://number", 1);
    UserKey(L"Settings\\Servers").SetString(L"", L"http://unnamed");
    WriteCustomServers(nullptr);
    EXPECT_THAT(*GetServerList(true), ElementsAre(L"http://b/x", L"http://a/x"));
    EXPECT_EQ(*GetServerList(false), *GetDefaultServers());

    SetUseDefaultServers(false);
    EXPECT_EQ(*GetServerList(false), *GetServerList(true));

    WriteCustomServers(ListOf({}));
    EXPECT_TRUE(GetServerList(true)->empty());
    EXPECT_EQ(*GetServerList(false), *GetDefaultServers());
    EXPECT_FALSE(GetDefaultServers()->empty());
}

TEST_F(UpdateSettingsTest, TheNotifiersEntryFollowsTheProgramsFolder) {
    EXPECT_EQ(GetTrayNotifierCommandLine(), L"");
    SetProgramFolder(L"/opt/vesk/");
    EXPECT_FALSE(IsTrayNotifierAutostartRegistered());

    RegisterTrayNotifierAutostart(true);
    const VeskCommon::RegistryRead run(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run");
    EXPECT_EQ(run.GetString(L"Velm Update Notifier"), L"\"/opt/vesk/VelmTrayNotifier.exe\" -delayed_start");
    EXPECT_TRUE(IsTrayNotifierAutostartRegistered());
    const auto entry = Platform::SystemRoot() / "etc/xdg/autostart/velm-update-notifier.desktop";
    const std::string text = Testing::ReadBytes(entry);
    EXPECT_THAT(text, testing::HasSubstr("\nName=Оповещение об обновлениях Velm\n"));
    std::filesystem::remove(entry);
    EXPECT_TRUE(RegisterTrayNotifierAutostart(true));
    EXPECT_EQ(Testing::ReadBytes(entry), text);
    // So an administrator says that nobody's notifier is to start.
    std::filesystem::remove(entry);
    std::filesystem::create_symlink("/dev/null", entry);
    EXPECT_TRUE(RegisterTrayNotifierAutostart(true));
    EXPECT_TRUE(std::filesystem::is_symlink(entry));

    SetProgramFolder(L"/opt/other/");
    EXPECT_FALSE(IsTrayNotifierAutostartRegistered());
    RegisterTrayNotifierAutostart(false);
    EXPECT_EQ(run.GetString(L"Velm Update Notifier", L"gone"), L"gone");
}

TEST_F(UpdateSettingsTest, TheOldCentreIsKnownByItsUninstallCommand) {
    const auto product = [](const std::wstring& key) {
        return VeskCommon::RegistryWrite(
            HKEY_LOCAL_MACHINE,
            L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Installer\\UserData\\S-1-5-18\\Products\\" + key);
    };
    const std::wstring command = L"MsiExec.exe /X" + GetOldUpdateCentreProductCodes().back();
    EXPECT_FALSE(IsOldUpdateCentreInstalled());

    product(L"1");
    product(L"2\\InstallProperties").SetString(L"UninstallString", L"MsiExec.exe /X{0}");
    product(L"3\\InstallProperties").SetString(L"uninstallstring", command);
    EXPECT_FALSE(IsOldUpdateCentreInstalled());

    product(L"4\\InstallProperties").SetString(L"UninstallString", command);
    EXPECT_TRUE(IsOldUpdateCentreInstalled());
}

} // namespace
