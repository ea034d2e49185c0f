#include "update/settings/OldUpdateConfig.h"

#include "core/Exceptions.h"
#include "core/system/SystemHelpers.h"
#include "core/text/Conversion.h"
#include "core/text/ParseXml.h"
#include "core/text/Utf8.h"
#include "update/packages/files/FileHelpers.h"
#include "update/settings/UpdateSettings.h"
#include "update/settings/store/Keys.h"

#include <boost/date_time/gregorian/gregorian.hpp>
#include <boost/lexical_cast.hpp>
#include <tinyxml.h>

namespace UpdateUtil::RegistryHelper {
namespace {

using Config = OldUpdateConfig;

std::string TextOf(const TiXmlElement* element) {
    const char* text = element ? element->GetText() : nullptr;
    return text ? text : "";
}

std::string AttributeOf(const TiXmlElement* element, const char* name) {
    const char* value = element ? element->Attribute(name) : nullptr;
    return value ? value : "";
}

std::wstring FolderFromUtf8(const std::string& text) {
    if (!text.empty() && Utf8ToWide(text).empty())
        throw Tesvil::exception("Error converting UTF to ustring");
    return DecodeUtf8Text(text);
}

void ReadServers(TiXmlHandle server, Config& config) {
    const std::string useDefault = TextOf(server.FirstChildElement("use_default").ToElement());
    config.useDefaultServers = useDefault.empty() || useDefault == "true";

    constexpr const char* kServer = "custom_server";
    const TiXmlElement* custom = server.FirstChildElement("custom_servers").FirstChildElement(kServer).ToElement();
    for (; custom; custom = custom->NextSiblingElement(kServer))
        if (const std::string address = TextOf(custom); !address.empty())
            config.customServers.push_back(AnsiToWide(address));
}

void ReadProxy(TiXmlHandle proxy, Config& config) {
    const std::string kind = AttributeOf(proxy.ToElement(), "sel_type");
    config.proxyKind = kind == "iexplorer" ? Config::ProxyKind::Browser
                       : kind == "custom"  ? Config::ProxyKind::Custom
                                           : Config::ProxyKind::None;
    config.proxyHost = TextOf(proxy.FirstChildElement("custom_proxy").ToElement());
    if (const std::string port = TextOf(proxy.FirstChildElement("custom_port").ToElement()); !port.empty())
        config.proxyPort = boost::lexical_cast<std::int32_t>(port);

    TiXmlHandle user = proxy.FirstChildElement("proxy_auth");
    config.proxyAuthentication = AttributeOf(user.ToElement(), "enabled") == "true";
    config.proxyLogin = TextOf(user.FirstChildElement("login").ToElement());
    config.proxyPassword = TextOf(user.FirstChildElement("password").ToElement());
}

void ReadMode(TiXmlHandle mode, Config& config) {
    const TiXmlElement* element = mode.ToElement();
    config.automatic = !element || !element->Attribute("sel_type") || AttributeOf(element, "sel_type") == "automatic";

    const std::string period = TextOf(mode.FirstChildElement("period").ToElement());
    config.period = period == "month"  ? Config::Period::Month
                    : period == "week" ? Config::Period::Week
                                       : Config::Period::Day;

    const auto isOn = [&](const char* name) {
        const TiXmlElement* flag = mode.FirstChildElement(name).ToElement();
        return !flag || TextOf(flag) == "true";
    };
    config.notifications = isOn("notifications");
    config.autoInstall = isOn("auto_install");
}

bool ParseFile(const std::wstring& path, TiXmlDocument& document) try {
    return TryParseXml(document, ReadWholeFile(path));
} catch (const std::exception&) {
    return false;
}

std::string TodayInUtc() {
    return to_iso_extended_string(boost::gregorian::day_clock::universal_day());
}

void Save(const Config& config, OldUpdateClientOptionsWriter& writer) {
    writer.WriteFlag(OldOption::AutoCheck, config.automatic);
    writer.WriteFlag(OldOption::AutoInstall, config.autoInstall);
    writer.WriteFlag(OldOption::UseDefaultServers, config.useDefaultServers);
    writer.WriteFlag(OldOption::ShowNotifications, config.notifications);
    writer.WriteServerList(config.customServers);
    writer.WritePeriod(config.period);
    writer.WriteProxyType(config.proxyKind);
    writer.WriteAnsiText(OldOption::ProxyAddress, config.proxyHost);
    writer.WriteNumber(OldOption::ProxyPort, config.proxyPort);
    writer.WriteAnsiText(OldOption::ProxyLogin, config.proxyLogin);
    writer.WriteAnsiText(OldOption::ProxyPassword, config.proxyPassword);
    writer.WriteAnsiText(OldOption::ImportStamp, TodayInUtc());
}

} // namespace

bool FindOldUpdateConfig(std::wstring& path) {
    std::wstring program;
    if (!FindOldUpdateClientPath(&program))
        return false;
    path = GetFileDirectory(program) + L"VelmUpdate.config";
    return true;
}

OldUpdateConfig ReadOldUpdateConfig(const std::wstring& path) {
    OldUpdateConfig config;
    TiXmlDocument document;
    if (!ParseFile(path, document))
        return config;

    TiXmlHandle root = TiXmlHandle(&document).FirstChildElement("update_config");
    ReadServers(root.FirstChildElement("server"), config);
    ReadProxy(root.FirstChildElement("proxy"), config);
    config.packagesFolder =
        FolderFromUtf8(TextOf(root.FirstChildElement("dirs").FirstChildElement("installs_copy_dir").ToElement()));
    ReadMode(root.FirstChildElement("auto_update"), config);
    return config;
}

void ApplyOldConfig(const OldUpdateConfig& config) {
    SetUseDefaultServers(config.useDefaultServers);
    if (!config.customServers.empty())
        WriteCustomServers(std::make_shared<std::vector<std::wstring>>(config.customServers));
    SetUpdatePeriod(config.period == Config::Period::Month  ? UpdatePeriod::Monthly
                    : config.period == Config::Period::Week ? UpdatePeriod::Weekly
                                                            : UpdatePeriod::Daily);
    SetAutoCheck(config.automatic);
    SetAutoInstall(config.automatic && config.autoInstall);
    SetShowNotifications(config.notifications);
    SetPackagesSaveDir(config.packagesFolder);
}

void ApplyOldConfigOnce() try {
    constexpr const wchar_t* kApplied = L"old_config_applied";
    std::wstring path;
    if (ReadBoolValue(kApplied, false, /*noWriteBack*/ true) || !FindOldUpdateConfig(path))
        return;
    ApplyOldConfig(ReadOldUpdateConfig(path));
    WriteBoolValue(kApplied, true);
} catch (const std::exception&) {
    // A malformed file changes nothing.
}

bool ImportOldUpdateClientOptions() try {
    std::wstring path;
    if (!FindOldUpdateConfig(path))
        return false;

    const OldUpdateConfig config = ReadOldUpdateConfig(path);
    OldUpdateClientOptionsWriter writer;
    Save(config, writer);
    return true;
} catch (const std::exception&) {
    return false;
}

bool IsAutoCheckEnabled(bool& byOldClient) try {
    byOldClient = false;
    if (kSettingsKey.Exists())
        return ReadBoolValue(L"auto_check", true, /*noWriteBack*/ true);

    OldUpdateOptions carriedOver;
    if (ReadOldUpdateOptions(carriedOver))
        return carriedOver.autoCheck.value_or(true);

    std::wstring path;
    byOldClient = FindOldUpdateConfig(path);
    return !byOldClient || ReadOldUpdateConfig(path).automatic;
} catch (const std::exception&) {
    return true;
}

} // namespace UpdateUtil::RegistryHelper
