#include "plugins/layers/options/UserProxySettings.h"

#include "platform/settings/DataProtection.h"
#include "platform/text/CodePages.h"
#include "platform/windows/Input.h"
#include "plugins/layers/http/RegistryValues.h"
#include "plugins/layers/options/TProxyForm.h"
#include "plugins/shared/text/Base64.h"

namespace LumoLayer {
namespace {

constexpr const wchar_t* kKey = L"Software\\Kestra\\VelmVCL\\Proxy";

/// Empty when it can't be kept from others.
std::wstring ProtectPassword(const std::wstring& password) {
    const auto bytes = CryptProtectData(Platform::ToUtf8(password));
    return bytes ? Platform::FromUtf8(EncodeBase64(*bytes)) : L"";
}

/// What isn't protected is an older version's password itself.
std::wstring UnprotectPassword(const std::wstring& stored) {
    const std::string bytes = DecodeBase64(Platform::ToUtf8(stored));
    return Platform::IsProtectedData(bytes) ? Platform::FromUtf8(CryptUnprotectData(bytes).value_or("")) : stored;
}

/// Nothing when one of the values is missing.
std::optional<TRegRecord> ReadSettings(HKEY key) {
    const auto type = ReadNumber(key, L"ProxyType");
    const auto server = ReadText(key, L"ProxyServer");
    const auto port = ReadNumber(key, L"ProxyPort");
    const auto save = ReadNumber(key, L"ProxySave");
    const auto user = ReadText(key, L"ProxyUser");
    const auto password = ReadText(key, L"ProxyPass");
    if (!type || !server || !port || !save || !user || !password)
        return std::nullopt;
    return TRegRecord{*type, *server, *port, *save != 0, *user, UnprotectPassword(*password)};
}

/// The system's proxy is no choice of the user.
bool IsSameChoice(TRegRecord settings, const TRegRecord& other) {
    if (settings.proxyType == TRegRecord::kSystemProxy && other.proxyType == TRegRecord::kSystemProxy) {
        settings.server = other.server;
        settings.port = other.port;
    }
    return settings == other;
}

bool AskLogin(TRegRecord& settings) {
    TProxyForm form;
    form.Remember = settings.saveCredentials;
    if (!form.Ask(GetActiveWindow(), settings.user, settings.password))
        return false;
    settings.saveCredentials = form.Remember;
    return true;
}

} // namespace

TRegRecord LoadProxySettings() {
    HKEY key = nullptr;
    if (RegOpenKeyExW(HKEY_CURRENT_USER, kKey, 0, KEY_READ, &key) != ERROR_SUCCESS)
        return {};
    const auto settings = ReadSettings(key);
    RegCloseKey(key);
    return settings.value_or(TRegRecord());
}

void SaveProxySettings(const TRegRecord& settings) {
    HKEY key = nullptr;
    if (RegCreateKeyExW(HKEY_CURRENT_USER, kKey, 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_WRITE, nullptr, &key,
                        nullptr) != ERROR_SUCCESS)
        return;
    const bool hasPassword = settings.saveCredentials && !settings.password.empty();
    WriteNumber(key, L"ProxyType", settings.proxyType);
    WriteText(key, L"ProxyServer", settings.server);
    WriteNumber(key, L"ProxyPort", settings.port);
    WriteNumber(key, L"ProxySave", settings.saveCredentials);
    WriteText(key, L"ProxyUser", settings.saveCredentials ? settings.user : L"");
    WriteText(key, L"ProxyPass", hasPassword ? ProtectPassword(settings.password) : L"");
    RegCloseKey(key);
}

ProxyAccess UserProxyAccess() {
    const auto loaded = std::make_shared<TRegRecord>();
    const auto save = [loaded](const TRegRecord& settings) {
        // Another city's window may have stored what the user has chosen there.
        if (!IsSameChoice(settings, *loaded) || LoadProxySettings() == *loaded)
            SaveProxySettings(settings);
    };
    return {[loaded] { return *loaded = LoadProxySettings(); }, save, AskLogin};
}

} // namespace LumoLayer
