#pragma once

#include "update/settings/OldClientOptions.h"

// The options file of the older update client, "VelmUpdate.config" beside its program. It is only read.

namespace UpdateUtil::RegistryHelper {

/// A file that is missing or malformed, or lacks an option, stands for these values.
struct OldUpdateConfig {
    using ProxyKind = OldUpdateClientOptionsWriter::ProxyKind;
    using Period = OldUpdateClientOptionsWriter::Period;

    bool useDefaultServers = true;
    std::vector<std::wstring> customServers;
    ProxyKind proxyKind = ProxyKind::None;
    std::string proxyHost;
    std::int32_t proxyPort = 80;
    bool proxyAuthentication = false;
    /// These two are enciphered (StoredPassword.h).
    std::string proxyLogin;
    std::string proxyPassword;
    std::wstring packagesFolder;
    bool automatic = true;
    Period period = Period::Day;
    bool notifications = true;
    bool autoInstall = true;
};

/// False when no older client is registered whose program still exists. The file itself may be missing.
bool FindOldUpdateConfig(std::wstring& path);

/// Throws when the proxy's port is no number, or the packages' folder is no UTF-8.
OldUpdateConfig ReadOldUpdateConfig(const std::wstring& path);

/// Writes them into the user's settings. An empty list of servers leaves the user's own alone.
void ApplyOldConfig(const OldUpdateConfig& config);

/// Applies an older client's file the first time that one is found for this user: the older client may stay for long,
/// and what the user has chosen since then holds. Never throws.
void ApplyOldConfigOnce();

/// Carries the file's options over into the machine's settings (OldClientOptions.h). False when there is no older
/// client, and after a failure, which may leave some of them written.
bool ImportOldUpdateClientOptions();

/// Whether updates are looked for by themselves, by the first of these that there is: the user's settings, the options
/// that were carried over, and the file. It writes nothing, and tells whether the file decided.
bool IsAutoCheckEnabled(bool& byOldClient);

} // namespace UpdateUtil::RegistryHelper
