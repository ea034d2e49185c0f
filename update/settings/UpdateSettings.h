#pragma once

#include "update/packages/PackageParsedName.h"
#include "update/settings/LocalTime.h"

// The user's update settings, "Software\Kestra\VeskUpdate\Settings", which the program and the notifier share. Nothing
// is cached, any thread may call, and nothing throws. A missing value has its default, which is then written, except
// for the times. A value that makes no sense has its default too, and stays as it is.

namespace UpdateUtil::RegistryHelper {

/// Flags are the texts "true" and "false".
void WriteBoolValue(const std::wstring& name, bool value);
bool ReadBoolValue(const std::wstring& name, bool fallback, bool noWriteBack);
/// While the user has no settings at all, those of the older update client are taken over first.
bool ReadCheckedBoolValue(const std::wstring& name, bool fallback);

// These four are read in the checked way.
bool GetAutoCheck();
bool GetAutoInstall();
bool GetShowNotifications();
bool GetUseDefaultServers();
bool GetStorePackages();
bool GetUseDefaultInstallPath();

void SetAutoCheck(bool on);
void SetAutoInstall(bool on);
void SetShowNotifications(bool on);
void SetUseDefaultServers(bool on);
void SetStorePackages(bool on);
void SetUseDefaultInstallPath(bool on);

/// Nothing is checked or installed by itself.
bool IsManualUpdateMode();
/// Only the automatic installation can be silenced.
bool IsNotificationWanted();

UpdatePeriod GetUpdatePeriod();
void SetUpdatePeriod(UpdatePeriod period);

/// Where copies of installed packages are kept; by default "downloads\" in the program's folder.
std::wstring GetPackagesSaveDir();
void SetPackagesSaveDir(const std::wstring& folder);

/// Where the program is installed, as the machine's settings tell it: "VeskRoot", or else its older name "path". Empty
/// when they don't.
std::wstring GetProgramFolder();
std::wstring GetProgramPathValue();
void SetProgramFolder(const std::wstring& folder);

/// The last completed check or installation.
std::optional<LocalTime> GetLastUpdateTime();
void SetLastUpdateTime(const std::optional<LocalTime>& time);
void SetLastUpdateTimeNow();

std::optional<LocalTime> GetLastStatDispatchTime();
void SetLastStatDispatchTime(const std::optional<LocalTime>& time);
void SetLastStatDispatchTimeNow();

/// When the user himself has stopped the package's update, if he hasn't begun it again since. After the clock was set
/// back it counts from the first question on.
std::optional<LocalTime> GetStopTime(const UpdateServerLib::V3::PackageParsedName& package);
void SetStopTime(const UpdateServerLib::V3::PackageParsedName& package, const std::optional<LocalTime>& time);

/// When a notice of new packages has run out that the user may have missed.
std::optional<LocalTime> GetMissedNoticeTime();
void SetMissedNoticeTimeNow();
/// The same for one of what an update without windows had to tell.
std::optional<LocalTime> GetMissedEndTime();
void SetMissedEndTimeNow();

/// What an update without windows has to tell the user: the notifier does that, and then stores an empty text.
void StoreUntoldEnd(const std::wstring& text);
std::wstring GetUntoldEnd();

/// Whether the version is above all of that package that the user has been told about.
bool IsNewerThanStatusVersion(const UpdateServerLib::V3::PackageParsedName& package);
/// Notes that the user has been told. The stored version never goes down.
void StoreStatusVersion(const UpdateServerLib::V3::PackageParsedName& package);

} // namespace UpdateUtil::RegistryHelper
