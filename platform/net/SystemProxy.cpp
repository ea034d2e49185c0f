#include "platform/net/SystemProxy.h"

#include "platform/files/FileContent.h"
#include "platform/files/Paths.h"
#include "platform/files/TempFolder.h"
#include "platform/net/KdeSettings.h"
#include "platform/system/FreeWith.h"
#include "platform/windows/AskOthers.h"

#include <gio/gio.h>

#include <arpa/inet.h>

#include <algorithm>
#include <charconv>
#include <memory>
#include <vector>

namespace Platform {
namespace {

constexpr const char* kSettings = "org.gnome.system.proxy";
constexpr std::string_view kSchemeEnd = "://";
constexpr char kDirectly[] = "direct://", kSearchForScript[] = "wpad://";
constexpr const char* kSchemes[] = {"http", "https", "ftp"};
constexpr int kScriptPatience = 20'000;
constexpr std::chrono::milliseconds kTrialPatience{3'000};

template <class Type>
using Owned = std::unique_ptr<Type, FreeWith<g_object_unref>>;
using Texts = std::unique_ptr<char*, FreeWith<g_strfreev>>; ///< Null at their end.

std::string Take(char* text) {
    const std::unique_ptr<char, FreeWith<g_free>> owner(text);
    return text ? text : "";
}

std::vector<std::string> Copy(const Texts& texts) {
    std::vector<std::string> copies;
    for (char** text = texts.get(); text && *text; ++text)
        copies.emplace_back(*text);
    return copies;
}

std::string Text(GSettings* settings, const char* key) {
    return Take(g_settings_get_string(settings, key));
}

std::string Escaped(const std::string& text) {
    return Take(g_uri_escape_string(text.c_str(), nullptr, false));
}

std::string Unescaped(const std::string& text) {
    const std::string plain = Take(g_uri_unescape_string(text.c_str(), nullptr));
    return plain.empty() ? text : plain; // somebody's password that isn't escaped at all
}

/// The text with the name that begins there as exceptions and hosts are compared: "ВЕЛМ.рф." becomes
/// "xn--b1agse.xn--p1ai".
std::string WithPlainName(std::string text, std::size_t start) {
    const std::size_t length = std::min(text.find_first_of(":/?#", start), text.size()) - start;
    std::string name = text.substr(start, length);
    name.erase(name.find_last_not_of('.') + 1);
    const std::string ascii = Take(g_hostname_to_ascii(name.c_str()));
    return text.replace(start, length, ascii.empty() ? name : ascii);
}

std::string UrlWithPlainHost(const std::string& url) {
    const std::size_t authority = url.find(kSchemeEnd) + kSchemeEnd.size();
    const std::size_t at = url.substr(0, url.find_first_of("/?#", authority)).rfind('@');
    return WithPlainName(url, at == url.npos ? authority : at + 1);
}

/// At commas and blanks.
std::vector<std::string> SplitList(const std::string& text) {
    std::vector<std::string> entries;
    std::string entry;
    for (const char letter : text + ',') {
        if (letter != ',' && letter != ' ')
            entry += letter;
        else if (!entry.empty())
            entries.push_back(std::exchange(entry, {}));
    }
    return entries;
}

constexpr int DefaultPort(ProxyKind kind) {
    return kind == ProxyKind::Socks ? 1080 : kind == ProxyKind::Https ? 443 : 80;
}

/// "http://LOGIN:PASSWORD@HOST:PORT/", of which only the host must be there.
std::optional<ProxyServer> ParseProxy(std::string url) {
    const std::optional<ProxyKind> kind = TakeProxyKind(url);
    if (!kind)
        return std::nullopt;
    ProxyServer proxy{.kind = *kind};
    if (const std::size_t at = url.rfind('@'); at != url.npos) {
        const std::size_t colon = std::min(url.find(':'), at);
        proxy.login = Unescaped(url.substr(0, colon));
        proxy.password = colon < at ? Unescaped(url.substr(colon + 1, at - colon - 1)) : "";
        url.erase(0, at + 1);
    }
    url.resize(std::min(url.find('/'), url.size()));

    const std::size_t colon = url.find(':', url.find(']') + 1); // those inside an IPv6 address come before
    proxy.host = url.substr(0, colon);
    proxy.port = DefaultPort(proxy.kind);
    if (colon != url.npos)
        std::from_chars(url.data() + colon + 1, url.data() + url.size(), proxy.port);
    return proxy.host.empty() ? std::nullopt : std::optional(proxy);
}

/// One system's choice for each scheme, with its exceptions.
class Resolver {
public:
    explicit Resolver(std::vector<std::string> exceptions = {}) {
        std::vector<char*> list;
        for (std::string& exception : exceptions) {
            exception = WithPlainName(exception, 0);
            list.push_back(exception.data());
        }
        list.push_back(nullptr);
        m_resolver.reset(g_simple_proxy_resolver_new(kDirectly, list.data()));
    }

    /// Null for all schemes that have none of their own.
    void Set(const char* scheme, const std::string& proxy) {
        auto* resolver = G_SIMPLE_PROXY_RESOLVER(m_resolver.get());
        if (proxy.empty())
            return;
        m_hasProxies = true;
        if (scheme)
            g_simple_proxy_resolver_set_uri_proxy(resolver, scheme, proxy.c_str());
        else
            g_simple_proxy_resolver_set_default_proxy(resolver, proxy.c_str());
    }

    bool HasProxies() const { return m_hasProxies; }

    std::vector<std::string> Find(const std::string& url) const {
        return Copy(Texts(g_proxy_resolver_lookup(m_resolver.get(), url.c_str(), nullptr, nullptr)));
    }

private:
    Owned<GProxyResolver> m_resolver;
    bool m_hasProxies = false;
};

// The desktop

/// Null where the desktop has no such settings.
Owned<GSettings> OpenSettings(const char* schema) {
    GSettingsSchemaSource* source = g_settings_schema_source_get_default();
    GSettingsSchema* found = source ? g_settings_schema_source_lookup(source, schema, true) : nullptr;
    if (!found)
        return nullptr;
    Owned<GSettings> settings(g_settings_new_full(found, nullptr, nullptr));
    g_settings_schema_unref(found);
    return settings;
}

/// Empty when none is named.
std::string ProxyOf(GSettings* all, const char* kind, const char* proxyScheme) {
    const Owned<GSettings> settings(g_settings_get_child(all, kind));
    const std::string host = Text(settings.get(), "host");
    const int port = g_settings_get_int(settings.get(), "port");
    if (host.empty())
        return {};

    std::string login;
    if (std::string_view(kind) == "http" && g_settings_get_boolean(settings.get(), "use-authentication"))
        login = Escaped(Text(settings.get(), "authentication-user")) + ':' +
                Escaped(Text(settings.get(), "authentication-password")) + '@';
    const bool isBareIpV6 = host.find(':') != host.npos && !host.starts_with('[');
    return std::string(proxyScheme) + "://" + login + (isBareIpV6 ? '[' + host + ']' : host) +
           (port ? ':' + std::to_string(port) : "");
}

/// One without a script and without proxies leaves it to the environment.
struct DesktopChoice {
    std::string script;
    Resolver proxies = Resolver();
    /// When the proxies are only for some hosts, it finds one for all others.
    Resolver others = Resolver();
};

DesktopChoice ReadGnomeSettings() {
    const Owned<GSettings> settings = OpenSettings(kSettings);
    const std::string mode = settings ? Text(settings.get(), "mode") : "none";
    if (mode == "auto") {
        const std::string script = Text(settings.get(), "autoconfig-url");
        return {.script = script.empty() ? kSearchForScript : script};
    }
    if (mode != "manual")
        return {};
    Resolver resolver(Copy(Texts(g_settings_get_strv(settings.get(), "ignore-hosts"))));
    for (const char* scheme : kSchemes)
        resolver.Set(scheme, ProxyOf(settings.get(), scheme, "http"));
    if (g_settings_get_boolean(settings.get(), "use-same-proxy"))
        resolver.Set(nullptr, ProxyOf(settings.get(), "http", "http"));
    resolver.Set(nullptr, ProxyOf(settings.get(), "socks", "socks5"));
    return {.proxies = std::move(resolver)};
}

DesktopChoice ReadKdeSettings() {
    std::map<std::string, std::string> values = ReadKdeGroup("kioslaverc", "Proxy Settings");
    const std::string& type = values["ProxyType"];
    if (type == "2")
        return {.script = values["Proxy Config Script"]};
    if (type == "3")
        return {.script = kSearchForScript};
    if (type != "1")
        return {};

    const std::vector<std::string> hosts = SplitList(values["NoProxyFor"]);
    const bool isOnlyForThem = values["ReversedException"] == "true";
    DesktopChoice choice{.proxies = Resolver(isOnlyForThem ? std::vector<std::string>() : hosts)};
    if (isOnlyForThem) {
        choice.others = Resolver(hosts);
        choice.others.Set(nullptr, "http://any");
    }
    // "http://HOST PORT"
    const auto proxy = [&](const std::string& name) {
        std::string& value = values[name + "Proxy"];
        std::ranges::replace(value, ' ', ':');
        return value;
    };
    for (const char* scheme : kSchemes)
        choice.proxies.Set(scheme, proxy(scheme));
    std::string socks = proxy("socks");
    TakeProxyKind(socks); // it may have any
    choice.proxies.Set(nullptr, socks.empty() ? "" : "socks5://" + socks);
    return choice;
}

DesktopChoice ReadDesktop() {
    const char* desktop = std::getenv("XDG_CURRENT_DESKTOP");
    if (desktop && std::string_view(desktop).find("KDE") != std::string_view::npos)
        if (DesktopChoice choice = ReadKdeSettings(); !choice.script.empty() || choice.proxies.HasProxies())
            return choice;
    return ReadGnomeSettings();
}

/// The desktop has a service that runs these scripts. Empty without it.
std::vector<std::string> AskScript(const std::string& script, const std::string& url, int patience) {
    const std::string address = Take(g_dbus_address_get_for_bus_sync(G_BUS_TYPE_SESSION, nullptr, nullptr));
    if (address.empty())
        return {};
    constexpr auto kFlags = static_cast<GDBusConnectionFlags>(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                              G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    const Owned<GDBusConnection> bus(
        g_dbus_connection_new_for_address_sync(address.c_str(), kFlags, nullptr, nullptr, nullptr));
    if (!bus)
        return {};

    GVariant* answer = g_dbus_connection_call_sync(
        bus.get(), "org.gtk.GLib.PACRunner", "/org/gtk/GLib/PACRunner", "org.gtk.GLib.PACRunner", "Lookup",
        g_variant_new("(ss)", script.c_str(), url.c_str()), G_VARIANT_TYPE("(as)"), G_DBUS_CALL_FLAGS_NONE, patience,
        nullptr, nullptr);
    if (!answer)
        return {};
    char** proxies = nullptr;
    g_variant_get(answer, "(^as)", &proxies);
    g_variant_unref(answer);
    return Copy(Texts(proxies));
}

/// Nothing when the desktop leaves it to the environment.
std::optional<std::vector<std::string>> AskDesktop(const std::string& url) {
    const DesktopChoice choice = ReadDesktop();
    if (!choice.script.empty())
        return AskScript(choice.script, url, kScriptPatience);
    if (!choice.proxies.HasProxies())
        return std::nullopt;
    const bool isOther = choice.others.Find(url) != std::vector<std::string>{kDirectly};
    return isOther ? std::vector<std::string>() : choice.proxies.Find(url);
}

// The environment

/// Some programs read only the one spelling, and so users set only that.
std::string Variable(std::string name) {
    const char* value = std::getenv(name.c_str());
    if (!value || !*value) {
        std::ranges::transform(name, name.begin(), [](char letter) { return g_ascii_toupper(letter); });
        value = std::getenv(name.c_str());
    }
    return value ? value : "";
}

std::vector<std::string> AskEnvironment(const std::string& url) {
    std::vector<std::string> exceptions = SplitList(Variable("no_proxy"));
    if (std::ranges::count(exceptions, "*"))
        return {};

    Resolver resolver(std::move(exceptions));
    resolver.Set(nullptr, Variable("all_proxy"));
    for (const char* scheme : kSchemes)
        resolver.Set(scheme, Variable(std::string(scheme) + "_proxy"));
    return resolver.Find(url);
}

/// Without an interpreter the desktop's service answers any question with "directly".
bool DoesTrialScriptRun() {
    const TempFolder folder;
    const std::wstring script = folder.Path() + L"/trial.pac";
    ReplaceFileContent(script, "function FindProxyForURL(url, host) { return \"PROXY trial.invalid:1\"; }");
    const auto answer =
        AskScript("file://" + NativePath(script), "http://vesk.invalid/", static_cast<int>(kTrialPatience.count()));
    return !answer.empty() && answer.front() == "http://trial.invalid:1";
}

bool IsNumericAddress(const std::string& text) {
    in6_addr address{};
    if (text.starts_with('[') && text.ends_with(']'))
        return inet_pton(AF_INET6, text.substr(1, text.size() - 2).c_str(), &address) == 1;
    return inet_pton(AF_INET, text.c_str(), &address) == 1;
}

} // namespace

std::string ProxyServer::Address() const {
    return (kind == ProxyKind::Socks ? "socks5h://" : kind == ProxyKind::Https ? "https://" : "") + host;
}

std::optional<ProxyKind> TakeProxyKind(std::string& address) {
    const std::size_t end = address.find(kSchemeEnd);
    if (end == address.npos)
        return ProxyKind::Http;
    std::string scheme = address.substr(0, end);
    std::ranges::transform(scheme, scheme.begin(), [](char letter) { return g_ascii_tolower(letter); });
    address.erase(0, end + kSchemeEnd.size());
    if (scheme.starts_with("socks"))
        return ProxyKind::Socks;
    if (scheme == "https")
        return ProxyKind::Https;
    return scheme == "http" ? std::optional(ProxyKind::Http) : std::nullopt;
}

std::optional<ProxyServer> FindSystemProxy(const std::string& url) {
    const std::string whole = url.find(kSchemeEnd) == url.npos ? "http://" + url : url;
    const std::string plain = UrlWithPlainHost(whole);
    const auto chosen = AskDesktop(plain);
    for (const std::string& proxy : chosen ? *chosen : AskEnvironment(plain)) {
        if (proxy == kDirectly)
            return std::nullopt;
        if (const auto server = ParseProxy(proxy))
            return server;
    }
    return std::nullopt;
}

bool IsProxyScriptIgnored() {
    if (ReadDesktop().script.empty())
        return false;
    return !AskOthers(DoesTrialScriptRun, kTrialPatience).value_or(HasUserGoneOn());
}

bool IsHostName(const std::wstring& text) {
    constexpr std::size_t kLongestName = 253;
    constexpr std::wstring_view kNever = L" \t\r\n:/\\@?#%[]<>\"'(),;&=+*!|{}^`~";
    const std::string narrow(text.begin(), text.end()); // of other letters nothing is asked
    if (IsNumericAddress(narrow))
        return true;
    if (text.empty() || text.size() > kLongestName || text.find_first_of(kNever) != text.npos || text.front() == L'.' ||
        text.find(L"..") != text.npos)
        return false;
    // All digits and dots, and yet no address
    return text.find_first_not_of(L"0123456789.") != text.npos;
}

} // namespace Platform
