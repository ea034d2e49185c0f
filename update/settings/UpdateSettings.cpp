#include "update/settings/UpdateSettings.h"

#include "core/text/Conversion.h"
#include "platform/files/WholeSystem.h"
#include "update/settings/OldClientOptions.h"
#include "update/settings/store/Keys.h"
#include "update/settings/store/TimeStamp.h"

namespace UpdateUtil::RegistryHelper {
namespace {

constexpr const wchar_t* kAutoCheck = L"auto_check";
constexpr const wchar_t* kAutoInstall = L"auto_install";
constexpr const wchar_t* kShowNotifications = L"show_notifications";
constexpr const wchar_t* kUseDefaultServers = L"default_servers";
constexpr const wchar_t* kStorePackages = L"store_packages";
constexpr const wchar_t* kUseDefaultInstallPath = L"default_install_path";
constexpr const wchar_t* kUpdatePeriod = L"update_period";
constexpr const wchar_t* kSavePath = L"save_path";
constexpr const wchar_t* kLastUpdate = L"last_update";
constexpr const wchar_t* kLastStatDispatch = L"last_stat_dispatch";
constexpr const wchar_t* kUntoldEnd = L"untold_end";
constexpr const wchar_t* kMissedNotice = L"missed_notice";
constexpr const wchar_t* kMissedEnd = L"missed_end";

const wchar_t* PeriodName(UpdatePeriod period) {
    return period == UpdatePeriod::Daily ? L"daily" : period == UpdatePeriod::Monthly ? L"monthly" : L"weekly";
}

} // namespace

void WriteBoolValue(const std::wstring& name, bool value) {
    kSettingsKey.Write(name, value ? L"true" : L"false");
}

bool ReadBoolValue(const std::wstring& name, bool fallback, bool noWriteBack) {
    const auto text = kSettingsKey.Read(name);
    if (!text && !noWriteBack)
        WriteBoolValue(name, fallback);
    return text == L"true" || (text != L"false" && fallback);
}

bool ReadCheckedBoolValue(const std::wstring& name, bool fallback) {
    if (!kSettingsKey.Exists())
        ApplyOldUpdateClientOptions();
    return ReadBoolValue(name, fallback, false);
}

bool GetAutoCheck() {
    return ReadCheckedBoolValue(kAutoCheck, true);
}

bool GetAutoInstall() {
    return ReadCheckedBoolValue(kAutoInstall, false);
}

bool GetShowNotifications() {
    return ReadCheckedBoolValue(kShowNotifications, true);
}

bool GetUseDefaultServers() {
    return ReadCheckedBoolValue(kUseDefaultServers, true);
}

bool GetStorePackages() {
    return ReadBoolValue(kStorePackages, false, false);
}

bool GetUseDefaultInstallPath() {
    return ReadBoolValue(kUseDefaultInstallPath, true, false);
}

void SetAutoCheck(bool on) {
    WriteBoolValue(kAutoCheck, on);
}

void SetAutoInstall(bool on) {
    WriteBoolValue(kAutoInstall, on);
}

void SetShowNotifications(bool on) {
    WriteBoolValue(kShowNotifications, on);
}

void SetUseDefaultServers(bool on) {
    WriteBoolValue(kUseDefaultServers, on);
}

void SetStorePackages(bool on) {
    WriteBoolValue(kStorePackages, on);
}

void SetUseDefaultInstallPath(bool on) {
    WriteBoolValue(kUseDefaultInstallPath, on);
}

bool IsManualUpdateMode() {
    const bool checks = GetAutoCheck();
    const bool installs = GetAutoInstall();
    return !checks && !installs;
}

bool IsNotificationWanted() {
    const bool shows = GetShowNotifications();
    return !GetAutoInstall() || shows;
}

UpdatePeriod GetUpdatePeriod() {
    const auto text = kSettingsKey.Read(kUpdatePeriod);
    if (!text)
        SetUpdatePeriod(UpdatePeriod::Weekly);

    for (const UpdatePeriod period : {UpdatePeriod::Daily, UpdatePeriod::Monthly})
        if (text == PeriodName(period))
            return period;
    return UpdatePeriod::Weekly;
}

void SetUpdatePeriod(UpdatePeriod period) {
    kSettingsKey.Write(kUpdatePeriod, PeriodName(period));
}

std::wstring GetPackagesSaveDir() {
    if (const auto stored = kSettingsKey.Read(kSavePath))
        return *stored;

    const std::wstring folder = GetProgramFolder() + L"downloads\\";
    SetPackagesSaveDir(folder);
    return folder;
}

void SetPackagesSaveDir(const std::wstring& folder) {
    kSettingsKey.Write(kSavePath, folder);
}

std::wstring GetProgramFolder() {
    const auto folder = kProgramKey.Read(kProgramFolderValue);
    return Platform::PathOfSystemFile(folder ? *folder : GetProgramPathValue());
}

std::wstring GetProgramPathValue() {
    return kProgramKey.Read(L"path").value_or(L"");
}

void SetProgramFolder(const std::wstring& folder) {
    kProgramKey.Write(kProgramFolderValue, folder);
}

std::optional<LocalTime> GetLastUpdateTime() {
    return ParseTimeStamp(kSettingsKey.Read(kLastUpdate).value_or(L""));
}

void SetLastUpdateTime(const std::optional<LocalTime>& time) {
    kSettingsKey.Write(kLastUpdate, FormatTimeStamp(time));
}

void SetLastUpdateTimeNow() {
    SetLastUpdateTime(GetLocalNow());
}

std::optional<LocalTime> GetLastStatDispatchTime() {
    return ParseTimeStamp(kSettingsKey.Read(kLastStatDispatch).value_or(L""));
}

void SetLastStatDispatchTime(const std::optional<LocalTime>& time) {
    kSettingsKey.Write(kLastStatDispatch, FormatTimeStamp(time));
}

void SetLastStatDispatchTimeNow() {
    SetLastStatDispatchTime(GetLocalNow());
}

std::optional<LocalTime> GetStopTime(const UpdateServerLib::V3::PackageParsedName& package) {
    const auto stored = ParseTimeStamp(kStoppedKey.Read(AnsiToWide(package.name)).value_or(L""));
    const LocalTime now = GetLocalNow();
    if (!stored || *stored <= now)
        return stored;
    SetStopTime(package, now);
    return now;
}

void SetStopTime(const UpdateServerLib::V3::PackageParsedName& package, const std::optional<LocalTime>& time) {
    if (const std::wstring name = AnsiToWide(package.name); time || kStoppedKey.Read(name))
        kStoppedKey.Write(name, FormatTimeStamp(time));
}

std::optional<LocalTime> GetMissedNoticeTime() {
    return ParseTimeStamp(kSettingsKey.Read(kMissedNotice).value_or(L""));
}

void SetMissedNoticeTimeNow() {
    kSettingsKey.Write(kMissedNotice, FormatTimeStamp(GetLocalNow()));
}

std::optional<LocalTime> GetMissedEndTime() {
    return ParseTimeStamp(kSettingsKey.Read(kMissedEnd).value_or(L""));
}

void SetMissedEndTimeNow() {
    kSettingsKey.Write(kMissedEnd, FormatTimeStamp(GetLocalNow()));
}

void StoreUntoldEnd(const std::wstring& text) {
    if (text != GetUntoldEnd())
        kSettingsKey.Write(kUntoldEnd, text);
}

std::wstring GetUntoldEnd() {
    return kSettingsKey.Read(kUntoldEnd).value_or(L"");
}

bool IsNewerThanStatusVersion(const UpdateServerLib::V3::PackageParsedName& package) {
    const std::string told = WideToAnsi(kStatusKey.Read(AnsiToWide(package.name)).value_or(L""));
    return told.empty() || UpdateServerLib::V3::ParsePackageVersion(told) < package.version;
}

void StoreStatusVersion(const UpdateServerLib::V3::PackageParsedName& package) {
    if (IsNewerThanStatusVersion(package))
        kStatusKey.Write(AnsiToWide(package.name), AnsiToWide(package.version.GetText()));
}

} // namespace UpdateUtil::RegistryHelper
