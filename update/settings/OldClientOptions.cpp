#include "update/settings/OldClientOptions.h"

#include "core/text/Conversion.h"
#include "update/settings/StoredPassword.h"
#include "update/settings/UpdateSettings.h"

#include <boost/algorithm/string/classification.hpp>
#include <boost/algorithm/string/join.hpp>
#include <boost/algorithm/string/split.hpp>

namespace UpdateUtil::RegistryHelper {

using VeskCommon::RegistryRead;

namespace {

constexpr const wchar_t* kParentPath = L"Software\\Kestra\\Vesk\\Common";
constexpr const wchar_t* kKeyName = L"OldUpdateClientOptions";

enum class Type { Unreadable, Flag, Number, Text };

struct OptionInfo {
    const wchar_t* name;
    Type type;
};

/// In the order of OldOption.
constexpr OptionInfo kOptions[] = {
    {L"auto_check", Type::Flag},     {L"auto_install", Type::Flag},        {L"proxy_type", Type::Text},
    {L"proxy_address", Type::Text},  {L"proxy_port", Type::Number},        {L"proxy_login", Type::Text},
    {L"proxy_password", Type::Text}, {L"use_default_servers", Type::Flag}, {L"custom_servers", Type::Text},
    {L"update_period", Type::Text},  {L"show_notifications", Type::Flag},  {L"options_import_stamp", Type::Unreadable},
};
static_assert(std::size(kOptions) == static_cast<std::size_t>(OldOption::ImportStamp) + 1);

constexpr const wchar_t* kNoProxy = L"none";
constexpr const wchar_t* kBrowserProxy = L"ie";
constexpr const wchar_t* kCustomProxy = L"custom";

constexpr const wchar_t* kDay = L"day";
constexpr const wchar_t* kWeek = L"week";
constexpr const wchar_t* kMonth = L"month";

OptionInfo InfoOf(OldOption option) {
    const auto index = static_cast<std::size_t>(option);
    return index < std::size(kOptions) ? kOptions[index] : OptionInfo{L"unknown_option_name", Type::Unreadable};
}

template <class Value>
std::optional<Value> Read(const RegistryRead& key, OldOption option) {
    const OldOptionValue value = ReadOldOption(key, option);
    const Value* held = std::get_if<Value>(&value);
    return held ? std::optional(*held) : std::nullopt;
}

ServerList ReadServers(const RegistryRead& key) {
    const std::wstring text = Read<std::wstring>(key, OldOption::CustomServers).value_or(L"");
    if (text.empty())
        return nullptr;

    const ServerList servers = std::make_shared<std::vector<std::wstring>>();
    boost::split(*servers, text, boost::is_any_of(L" "), boost::token_compress_on);
    return servers;
}

std::optional<UpdatePeriod> ReadPeriod(const RegistryRead& key) {
    const auto text = Read<std::wstring>(key, OldOption::UpdatePeriod);
    if (text == kDay)
        return UpdatePeriod::Daily;
    if (text == kWeek)
        return UpdatePeriod::Weekly;
    if (text == kMonth)
        return UpdatePeriod::Monthly;
    return std::nullopt;
}

std::optional<OldProxyOptions::Type> ReadProxyType(const RegistryRead& key) {
    const auto text = Read<std::wstring>(key, OldOption::ProxyType);
    if (!text)
        return std::nullopt;
    return text == kCustomProxy    ? OldProxyOptions::kCustom
           : text == kBrowserProxy ? OldProxyOptions::kBrowser
                                   : OldProxyOptions::kNone;
}

std::optional<std::wstring> ReadEnciphered(const RegistryRead& key, OldOption option) {
    const auto text = Read<std::wstring>(key, option);
    return text ? std::optional(DecryptStoredPassword(WideToAnsi(*text))) : std::nullopt;
}

} // namespace

std::wstring GetOldOptionName(OldOption option) {
    return InfoOf(option).name;
}

std::shared_ptr<RegistryRead> OpenOldUpdateClientOptionsKey() try {
    return std::make_shared<RegistryRead>(RegistryRead(HKEY_LOCAL_MACHINE, kParentPath).Key(), kKeyName);
} catch (const std::exception&) {
    return nullptr;
}

OldOptionValue ReadOldOption(const RegistryRead& key, OldOption option) try {
    const auto [name, type] = InfoOf(option);
    switch (type) {
    case Type::Flag: return key.GetDword(name) != 0;
    case Type::Number: return static_cast<std::int32_t>(key.GetDword(name));
    case Type::Text: return key.GetString(name);
    default: return {};
    }
} catch (const std::exception&) {
    return {};
}

bool ReadOldUpdateOptions(OldUpdateOptions& options) {
    const auto key = OpenOldUpdateClientOptionsKey();
    if (!key)
        return false;

    options.autoCheck = Read<bool>(*key, OldOption::AutoCheck);
    options.autoInstall = Read<bool>(*key, OldOption::AutoInstall);
    options.showNotifications = Read<bool>(*key, OldOption::ShowNotifications);
    options.useDefaultServers = Read<bool>(*key, OldOption::UseDefaultServers);
    options.customServers = ReadServers(*key);
    options.period = ReadPeriod(*key);
    return options.autoCheck.has_value() || options.autoInstall.has_value() || options.showNotifications.has_value() ||
           options.useDefaultServers.has_value() || options.customServers || options.period;
}

bool ReadOldProxyOptions(OldProxyOptions& options) {
    const auto key = OpenOldUpdateClientOptionsKey();
    if (!key)
        return false;

    options.proxyType = ReadProxyType(*key);
    options.address = Read<std::wstring>(*key, OldOption::ProxyAddress);
    options.port = Read<std::int32_t>(*key, OldOption::ProxyPort);
    options.login = ReadEnciphered(*key, OldOption::ProxyLogin);
    options.password = ReadEnciphered(*key, OldOption::ProxyPassword);
    return true;
}

bool ApplyOldUpdateClientOptions() {
    OldUpdateOptions options;
    if (!ReadOldUpdateOptions(options))
        return false;

    if (options.autoCheck.has_value())
        SetAutoCheck(*options.autoCheck);
    if (options.autoInstall.has_value())
        SetAutoInstall(*options.autoInstall);
    if (options.showNotifications.has_value())
        SetShowNotifications(*options.showNotifications);
    if (options.useDefaultServers.has_value())
        SetUseDefaultServers(*options.useDefaultServers);
    WriteCustomServers(options.customServers);
    if (options.period)
        SetUpdatePeriod(*options.period);
    return true;
}

OldUpdateClientOptionsWriter::OldUpdateClientOptionsWriter()
    : m_key(RegistryRead(HKEY_LOCAL_MACHINE, kParentPath).Key(), kKeyName) {}

void OldUpdateClientOptionsWriter::WriteFlag(OldOption option, bool value) {
    WriteNumber(option, value ? 1 : 0);
}

void OldUpdateClientOptionsWriter::WriteNumber(OldOption option, std::int32_t number) {
    m_key.SetDword(GetOldOptionName(option), static_cast<DWORD>(number));
}

void OldUpdateClientOptionsWriter::WriteText(OldOption option, const std::wstring& text) {
    m_key.SetString(GetOldOptionName(option), text);
}

void OldUpdateClientOptionsWriter::WriteAnsiText(OldOption option, const std::string& text) {
    WriteText(option, AnsiToWide(text));
}

void OldUpdateClientOptionsWriter::WriteServerList(const std::vector<std::wstring>& servers) {
    if (const std::wstring text = boost::join(servers, L" "); !text.empty())
        WriteText(OldOption::CustomServers, text);
}

void OldUpdateClientOptionsWriter::WriteProxyType(ProxyKind kind) {
    WriteText(OldOption::ProxyType, kind == ProxyKind::Custom    ? kCustomProxy
                                    : kind == ProxyKind::Browser ? kBrowserProxy
                                                                 : kNoProxy);
}

void OldUpdateClientOptionsWriter::WritePeriod(Period period) {
    WriteText(OldOption::UpdatePeriod, period == Period::Month ? kMonth : period == Period::Week ? kWeek : kDay);
}

} // namespace UpdateUtil::RegistryHelper
