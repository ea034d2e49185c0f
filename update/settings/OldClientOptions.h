#pragma once

#include "core/registry/RegistryWrite.h"
#include "update/settings/LocalTime.h"
#include "update/settings/ServerList.h"

#include <cstdint>
#include <variant>

// The options that were carried over from the older update client into the machine's key
// "Software\Kestra\Vesk\Common\OldUpdateClientOptions". An option that is missing or of another type is absent.

namespace UpdateUtil::RegistryHelper {

enum class OldOption {
    AutoCheck,
    AutoInstall,
    ProxyType,
    ProxyAddress,
    ProxyPort,
    ProxyLogin,
    ProxyPassword,
    UseDefaultServers,
    CustomServers,
    UpdatePeriod,
    ShowNotifications,
    ImportStamp, ///< The day of the carry-over. It is never read.
};

/// The name of its value; "unknown_option_name" for a number that is no option.
std::wstring GetOldOptionName(OldOption option);

/// Null when there is no such key.
std::shared_ptr<VeskCommon::RegistryRead> OpenOldUpdateClientOptionsKey();

using OldOptionValue = std::variant<std::monostate, bool, std::int32_t, std::wstring>;
/// Of the option's own type, or empty when it is absent.
OldOptionValue ReadOldOption(const VeskCommon::RegistryRead& key, OldOption option);

struct OldUpdateOptions {
    std::optional<bool> autoCheck;
    std::optional<bool> autoInstall;
    ServerList customServers;
    std::optional<bool> showNotifications;
    std::optional<UpdatePeriod> period;
    std::optional<bool> useDefaultServers;
};

struct OldProxyOptions {
    enum Type : std::int32_t { kNone, kBrowser, kCustom };

    std::optional<Type> proxyType;
    std::optional<std::wstring> address;
    std::optional<std::int32_t> port;
    /// These two are deciphered, and empty when that fails.
    std::optional<std::wstring> login;
    std::optional<std::wstring> password;
};

/// These two fill a fresh record. True when at least one option is there.
bool ReadOldUpdateOptions(OldUpdateOptions& options);
/// True when the key is there.
bool ReadOldProxyOptions(OldProxyOptions& options);

/// Copies the update options that are there into the user's settings; false when there are none.
bool ApplyOldUpdateClientOptions();

/// Writes options. A write that fails leaves its option as it was.
class OldUpdateClientOptionsWriter {
public:
    /// As the older client's options file numbers them.
    enum class ProxyKind { None = 1, Browser, Custom };
    enum class Period { Day = 1, Week, Month };

    /// Throws std::runtime_error when the key cannot be made: without the rights, or without the installation's key
    /// "Common".
    OldUpdateClientOptionsWriter();

    void WriteFlag(OldOption option, bool value);
    void WriteNumber(OldOption option, std::int32_t number);
    void WriteText(OldOption option, const std::wstring& text);
    void WriteAnsiText(OldOption option, const std::string& text);
    /// An empty list is not written.
    void WriteServerList(const std::vector<std::wstring>& servers);
    void WriteProxyType(ProxyKind kind);
    void WritePeriod(Period period);

private:
    VeskCommon::RegistryWrite m_key;
};

} // namespace UpdateUtil::RegistryHelper
