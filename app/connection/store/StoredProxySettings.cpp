#include "app/connection/store/StoredProxySettings.h"

#include "app/connection/ServerAddress.h"
#include "core/Exceptions.h"
#include "core/crypto/Digests.h"
#include "core/log/Log.h"
#include "core/registry/SettingsKeys.h"
#include "core/text/Conversion.h"
#include "core/text/LongNum.h"
#include "platform/settings/UserSecret.h"

#include <array>

namespace VeskUtil {
namespace {

using ProxySettings = ConnectionOptions::ProxySettings;
using ProxyMode = ConnectionOptions::ProxyMode;
using AuthType = ConnectionOptions::AuthType;

// What the settings hold (FROZEN.md).
constexpr const wchar_t* kSection = L"Common\\Connection";
constexpr const wchar_t* kMode = L"UseProxy";
constexpr const wchar_t* kAddress = L"ProxyAddr";
constexpr const wchar_t* kAuthType = L"ProxyAuth";
constexpr const wchar_t* kLogin = L"ProxyLogin";
constexpr const wchar_t* kPassword = L"ProxyPassword";
constexpr const wchar_t* kTrustSalt = L"Random";
constexpr const wchar_t* kTrustDigest = L"Dummy";

/// In the order of the enumeration's values.
using Names = std::array<const wchar_t*, 3>;
constexpr Names kModeNames{L"no", L"ie", L"custom"};
constexpr Names kAuthTypeNames{L"no", L"ntlm", L"custom"};

constexpr unsigned kCipherBase = 16;
constexpr unsigned kStoredBase = 33;
constexpr std::size_t kSaltBytes = 16;
constexpr std::size_t kSecretBytes = 32;

struct Secret {
    std::string passphrase;
    std::string markerWord;
};

Secret GetSecret() {
    const auto secret = Platform::UserSecret("connection.key", HexEncode(kSecretBytes));
    if (!secret)
        throw Tesvil::exception("can't keep the secret of the proxy password");
    return {secret->substr(0, secret->size() / 2), secret->substr(secret->size() / 2)};
}

/// The "1" keeps leading zeros of the cipher text in the number.
std::wstring EncodePassword(const std::wstring& password) {
    const std::string cipher = EncryptString(WideToAnsi(password), GetSecret().passphrase);
    return LangService::CLongNum(kCipherBase, L"1" + AnsiToWide(cipher)).ToText(kStoredBase);
}

std::wstring DecodePassword(const std::wstring& stored) {
    const std::wstring cipher = LangService::CLongNum(kStoredBase, stored).ToText(kCipherBase).substr(1);
    return AnsiToWide(DecryptString(WideToAnsi(cipher), GetSecret().passphrase));
}

std::wstring TrustDigest(const std::wstring& password, const std::wstring& salt) {
    return AnsiToWide(Sha256HexOfString(WideToAnsi(password + salt) + GetSecret().markerWord));
}

template <class Choice>
Choice ChoiceOf(const Names& names, const std::wstring& text) {
    const auto found = std::find(names.begin(), names.end(), text);
    return static_cast<Choice>(found == names.end() ? 0 : found - names.begin());
}

void ReadCredentials(const VeskCommon::RegistryRead& key, ProxySettings& settings) {
    settings.login = key.GetString(kLogin, {});
    const std::wstring password = key.GetString(kPassword, {});
    if (settings.login.empty() || password.empty())
        return;
    settings.password = DecodePassword(password);

    const std::wstring salt = key.GetString(kTrustSalt, {});
    settings.trustAllModules = !salt.empty() && key.GetString(kTrustDigest, {}) == TrustDigest(settings.password, salt);
}

void ReadInto(ProxySettings& settings) {
    const auto key = VeskCommon::OpenSettingsKeyRead(kSection);
    settings.mode = ChoiceOf<ProxyMode>(kModeNames, key->GetString(kMode, {}));
    const ServerAddress server = ServerAddress::Parse(key->GetString(kAddress, {}));
    settings.address = server.host;
    settings.port = server.port.value_or(ProxySettings::kDefaultPort);

    if (settings.mode != ProxyMode::None)
        settings.authType = ChoiceOf<AuthType>(kAuthTypeNames, key->GetString(kAuthType, {}));
    if (settings.authType == AuthType::Custom)
        ReadCredentials(*key, settings);
}

/// Nothing for a value that is to be deleted.
using Value = std::pair<const wchar_t*, std::optional<std::wstring>>;

std::optional<std::wstring> OnlyIf(bool condition, std::wstring text) {
    return condition ? std::optional(std::move(text)) : std::nullopt;
}

std::vector<Value> ValuesOf(const ProxySettings& settings) {
    std::vector<Value> values{
        {kMode, kModeNames[static_cast<int>(settings.mode)]},
        {kAddress, OnlyIf(!settings.address.empty(), settings.address + L':' + IntToWString(settings.port))}};
    if (settings.mode == ProxyMode::None)
        return values;

    const bool hasLogin = settings.authType == AuthType::Custom;
    const bool hasPassword = hasLogin && !settings.login.empty();
    const bool trusts = hasPassword && settings.trustAllModules;
    const std::wstring salt = trusts ? AnsiToWide(HexEncode(kSaltBytes)) : L"";
    values.emplace_back(kAuthType, kAuthTypeNames[static_cast<int>(settings.authType)]);
    values.emplace_back(kLogin, OnlyIf(hasLogin, settings.login));
    values.emplace_back(kPassword, hasPassword ? std::optional(EncodePassword(settings.password)) : std::nullopt);
    values.emplace_back(kTrustSalt, OnlyIf(hasPassword, salt));
    values.emplace_back(kTrustDigest, OnlyIf(hasPassword, trusts ? TrustDigest(settings.password, salt) : L""));
    return values;
}

} // namespace

ProxySettings ReadProxySettings() {
    ProxySettings settings;
    try {
        if (HasProxySettingsKey())
            ReadInto(settings);
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"ConnectionOptions") << "Can't read the proxy settings: " << error.what();
    }
    return settings;
}

void WriteProxySettings(const ProxySettings& settings) {
    const auto key = VeskCommon::OpenSettingsKeyWrite(kSection);
    for (const auto& [name, text] : ValuesOf(settings)) {
        if (!text)
            key->DeleteValue(name);
        else if (key->SetString(name, *text) != ERROR_SUCCESS)
            throw Tesvil::exception("can't write the proxy settings");
    }
}

bool HasProxySettingsKey() try {
    VeskCommon::OpenSettingsKeyRead(kSection);
    return true;
} catch (const std::runtime_error&) {
    return false;
}

} // namespace VeskUtil
