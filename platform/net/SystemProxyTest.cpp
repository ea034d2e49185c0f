#include "platform/net/SystemProxy.h"

#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace {

/// "LOGIN:PASSWORD HOST:PORT", or "direct".
std::string Route(const std::string& url) {
    const auto proxy = Platform::FindSystemProxy(url);
    if (!proxy)
        return "direct";
    const std::string login = proxy->login.empty() ? "" : proxy->login + ':' + proxy->password + ' ';
    return login + proxy->Address() + ':' + std::to_string(proxy->port);
}

using Variables = std::vector<std::pair<const char*, const char*>>;

TEST(SystemProxy, TheEnvironmentNamesProxiesLoginsAndExceptions) {
    const std::tuple<Variables, std::string, std::string> cases[] = {
        {{}, "http://vesk.test/", "direct"},
        {{{"http_proxy", "proxy.test:3128"}}, "vesk.test", "proxy.test:3128"},
        {{{"http_proxy", "proxy.test"}}, "http://vesk.test/", "proxy.test:80"},
        {{{"http_proxy", "proxy.test"}}, "https://vesk.test/", "direct"},
        {{{"HTTPS_PROXY", "http://[::1]:81/"}}, "https://vesk.test/", "[::1]:81"},
        {{{"http_proxy", "http://ivan:p%40ss@proxy.test:3128/"}}, "http://vesk.test/", "ivan:p@ss proxy.test:3128"},
        {{{"http_proxy", "http://ivan:p@ss@proxy.test"}}, "http://vesk.test/", "ivan:p@ss proxy.test:80"},
        {{{"all_proxy", "socks5://socks.test"}}, "http://vesk.test/", "socks5h://socks.test:1080"},
        {{{"ALL_PROXY", "socks://[::1]:1081/"}}, "http://vesk.test/", "socks5h://[::1]:1081"},
        {{{"all_proxy", "socks5://socks.test"}, {"http_proxy", "p:1"}}, "http://vesk.test/", "p:1"},
        {{{"http_proxy", "https://ivan:p@proxy.test"}}, "http://vesk.test/", "ivan:p https://proxy.test:443"},
        {{{"http_proxy", "HTTP://proxy.test"}}, "http://vesk.test/", "proxy.test:80"},
        {{{"http_proxy", "ftp://proxy.test"}}, "http://vesk.test/", "direct"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "other.test, .vesk.test"}}, "http://update.vesk.test:8080/a", "direct"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "vesk.test"}}, "http://nvesk.test/", "p:1"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "10.0.0.0/8,::1"}}, "http://10.1.2.3/", "direct"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "10.0.0.0/8,::1"}}, "http://[::1]/", "direct"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "велм.рф"}}, "http://me@карта.Велм.рф.:80/а", "direct"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "vesk.test:8080"}}, "http://vesk.test:8080/", "direct"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "vesk.test:8080"}}, "http://vesk.test/", "p:1"},
        {{{"http_proxy", "p:1"}, {"no_proxy", "*"}}, "http://vesk.test/", "direct"},
    };
    for (const auto& [variables, url, expected] : cases) {
        for (const auto& [name, value] : variables)
            setenv(name, value, 1);
        EXPECT_EQ(Route(url), expected) << url;
        for (const auto& [name, value] : variables)
            unsetenv(name);
    }
}

TEST(SystemProxy, TheDesktopsSettingsComeFirst) {
    const std::string general = "[system/proxy]\nmode='manual'\nignore-hosts=['own.test', '10.0.0.0/8']\n";
    const std::string http = "[system/proxy/http]\nhost='desktop.test'\nport=3128\n";
    const std::string login = "use-authentication=true\nauthentication-user='i:n'\nauthentication-password='p@s'\n";
    const std::string socks = "[system/proxy/socks]\nhost='socks.test'\nport=1080\n";
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"", "http://vesk.test/", "environment.test:80"},
        {general, "http://vesk.test/", "environment.test:80"},
        {general + http, "http://vesk.test/", "desktop.test:3128"},
        {general + http, "https://vesk.test/", "desktop.test:3128"},
        {general + http, "http://a.own.test/", "direct"},
        {general + http, "http://10.1.1.1/", "direct"},
        {general + http + login, "http://vesk.test/", "i:n:p@s desktop.test:3128"},
        {general + socks, "http://vesk.test/", "socks5h://socks.test:1080"},
        {http, "http://vesk.test/", "environment.test:80"},
        {"[system/proxy]\nmode='auto'\n", "http://vesk.test/", "direct"},
    };
    for (const auto& [settings, url, expected] : cases)
        Testing::InFreshProcess([&] {
            Testing::WriteScratchFile("desktop/glib-2.0/settings/keyfile", settings);
            setenv("XDG_CONFIG_HOME", (Testing::ScratchFolder() / "desktop").c_str(), 1);
            setenv("GSETTINGS_BACKEND", "keyfile", 1);
            setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", 1);
            setenv("http_proxy", "environment.test", 1);
            EXPECT_EQ(Route(url), expected) << settings;
            EXPECT_EQ(Platform::IsProxyScriptIgnored(), settings.find("auto") != settings.npos) << settings;
        });
}

TEST(SystemProxy, InKdeItsOwnSettingsComeFirst) {
    const std::string type = "Persistent=false\n[$Version]\nProxyType=0\n[Proxy Settings][$i]\nProxyType[$i]=";
    const std::string http = "1\nhttpProxy=http://i:p%40s@kde.test 3128\n", socks = "socksProxy=http://s.test 1081\n";
    const std::string reversed = "NoProxyFor=own.test, 10.0.0.0/8\nReversedException=true\n";
    const std::tuple<const char*, std::string, std::string, std::string> cases[] = {
        {"KDE", "", "http://vesk.test/", "gnome.test:80"},
        {"KDE", type + "0\nhttpProxy=http://kde.test 3128\n", "http://vesk.test/", "gnome.test:80"},
        {"KDE", type + "1\n[Other]\nhttpProxy=http://kde.test 3128\n", "http://vesk.test/", "gnome.test:80"},
        {"KDE", type + "1\nhttpProxy=kde.test:3128\n", "http://vesk.test/", "kde.test:3128"},
        {"KDE", type + http, "http://vesk.test/", "i:p@s kde.test:3128"},
        {"GNOME", type + http, "http://vesk.test/", "gnome.test:80"},
        {"KDE", type + http, "https://vesk.test/", "direct"},
        {"KDE", type + http + socks, "https://vesk.test/", "socks5h://s.test:1081"},
        {"KDE", type + http, "http://a.all.test/", "direct"},
        {"KDE", type + http + reversed, "http://10.1.1.1/", "i:p@s kde.test:3128"},
        {"KDE", type + http + reversed, "http://vesk.test/", "direct"},
        {"KDE", type + "2\nProxy Config Script=http://auto/\n", "http://vesk.test/", "direct"},
        {"KDE", type + "3\n", "http://vesk.test/", "direct"},
    };
    for (const auto& [desktop, settings, url, expected] : cases)
        Testing::InFreshProcess([&] {
            const std::string gnome =
                "[system/proxy]\nmode='manual'\n[system/proxy/http]\nhost='gnome.test'\nport=80\n";
            Testing::WriteScratchFile("user/glib-2.0/settings/keyfile", gnome);
            Testing::WriteScratchFile("user/kioslaverc", settings);
            Testing::WriteScratchFile("all/kioslaverc", "[Proxy Settings]\nNoProxyFor=all.test\n");
            setenv("XDG_CONFIG_HOME", (Testing::ScratchFolder() / "user").c_str(), 1);
            setenv("XDG_CONFIG_DIRS", ("/nowhere:" + (Testing::ScratchFolder() / "all").string()).c_str(), 1);
            setenv("XDG_CURRENT_DESKTOP", desktop, 1);
            setenv("GSETTINGS_BACKEND", "keyfile", 1);
            setenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere", 1);
            EXPECT_EQ(Route(url), expected) << settings;
            const bool hasScript = settings.find("ProxyType[$i]=2") != settings.npos || settings.ends_with("=3\n");
            EXPECT_EQ(Platform::IsProxyScriptIgnored(), hasScript) << settings;
        });
}

TEST(SystemProxy, KdesFilesAreReadByItsOwnRules) {
    const std::tuple<std::string, std::string, std::string> cases[] = {
        {"httpProxy=mine.test", "httpProxy=all.test", "mine.test:80"},
        {"httpProxy=mine.test", "httpProxy[$i]=all.test", "all.test:80"},
        {"httpProxy=mine.test", "[Proxy Settings][$i]\nhttpProxy=all.test", "all.test:80"},
        {"httpProxy=mine.test", "[Proxy Settings][$i]", "direct"},
        {"httpProxy=mine.test", "[$i]\n[Proxy Settings]\nProxyType=1\nhttpProxy=all.test", "all.test:80"},
        {"httpProxy[$d]", "httpProxy=all.test", "direct"},
        {"# httpProxy=x.test\n httpProxy = http://mine.test 3128 \r", "", "mine.test:3128"},
        {"httpProxy=old.test\nhttpProxy=mine.test", "", "mine.test:80"},
        {"httpProxy=mine.test\n[Proxy Settings][Old]\nhttpProxy=old.test", "", "mine.test:80"},
        {"httpProxy[$e]=http://$VESK_NAME:${VESK_NAME}$$@mine.test", "", "ann:ann$ mine.test:80"},
        {"httpProxy=http://ann:a\\\\b\\x41@mine.test", "", "ann:a\\bA mine.test:80"},
    };
    for (const auto& [own, all, expected] : cases)
        Testing::InFreshProcess([&] {
            const std::string start = "[Proxy Settings]\nProxyType=1\n";
            Testing::WriteScratchFile("user/kioslaverc", start + own + '\n');
            Testing::WriteScratchFile("all/kioslaverc", start + all + '\n');
            setenv("XDG_CONFIG_HOME", (Testing::ScratchFolder() / "user").c_str(), 1);
            setenv("XDG_CONFIG_DIRS", (Testing::ScratchFolder() / "all").c_str(), 1);
            setenv("XDG_CURRENT_DESKTOP", "KDE", 1);
            setenv("GSETTINGS_BACKEND", "memory", 1);
            setenv("VESK_NAME", "ann", 1);
            EXPECT_EQ(Route("http://vesk.test/"), expected) << own << " | " << all;
        });
}

TEST(SystemProxy, AHostIsANameOrAnAddressAlone) {
    for (const wchar_t* host : {L"proxy", L"proxy.test", L"127.0.0.1", L"[::1]", L"прокси.рф", L"a_b-c.test."})
        EXPECT_TRUE(Platform::IsHostName(host)) << host;
    for (const wchar_t* host : {L"", L" ", L"http://127.0.0.1", L"proxy:3128", L"proxy/", L"me@proxy", L"127.0.0",
                                L"::1", L"300.1.1.1", L"a..b", L"два слова"})
        EXPECT_FALSE(Platform::IsHostName(host)) << host;
}

} // namespace
