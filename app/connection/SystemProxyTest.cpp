#include "app/connection/SystemProxy.h"

#include "app/connection/system/ProxyExceptions.h"
#include "core/registry/RegistryWrite.h"
#include "testing/FreshProcess.h"

#include <gtest/gtest.h>

// Hosts that no exception names are this machine, so that no name server is asked.

namespace {

std::wstring Route(const std::wstring& url, const std::wstring& scheme = L"HTTP") {
    const SystemProxy proxy = GetSystemProxyForScheme(url, scheme);
    if (proxy.kind == SystemProxy::kProxy)
        return proxy.host + L' ' + std::to_wstring(proxy.port);
    return proxy.kind == SystemProxy::kDirect ? L"direct" : L"failure";
}

TEST(SystemProxyTest, AnExceptionMatchesTheWholeName) {
    const std::tuple<std::string, std::string, bool> cases[] = {
        {"*", "", true},
        {"*.vesk.test", "a.b.vesk.test", true},
        {"*.vesk.test", "vesk.test", false},
        {"VESK.TEST", "vesk.test", false},
        {"vesk", "vesk.test", false},
        {"10.0.0.1", "10.0.0x1", false},
        {"{a}[+^$|\\", "{a}[+^$|\\", true},
        {"vesks?.test", "vesk.test", true},
        {"?vesk", "vesk", false},
        {"(vesk", "(vesk", false},
        {"", "vesk", false},
    };
    for (const auto& [entry, host, matches] : cases)
        EXPECT_EQ(CheckUrlMatchIEProxyExceptions(entry, host), matches) << entry << " and " << host;
}

TEST(SystemProxyTest, TheEnvironmentNamesProxiesAndExceptions) {
    Testing::InFreshProcess([] {
        for (const char* name : {"http_proxy", "https_proxy", "no_proxy"})
            unsetenv(name);
        EXPECT_EQ(Route(L"http://vesk.test/"), L"direct");

        setenv("http_proxy", "http://ivan:p@ss/w@proxy.test:3128/", 1);
        setenv("https_proxy", "socks5://socks.test:1080", 1);
        EXPECT_EQ(Route(L"http://vesk.test/"), L"proxy.test 3128");
        EXPECT_EQ(Route(L"https://vesk.test/", L"https"), L"failure");
        setenv("https_proxy", "secure.test", 1);
        EXPECT_EQ(Route(L"vesk.test", L"HTTPS"), L"secure.test 80");

        setenv("no_proxy", "Vesk.test, .other.test,::1", 1);
        for (const wchar_t* url :
             {L"vesk.test", L"http://me@Update.VESK.test:8080/a?b", L"other.test", L"http://[::1]/"})
            EXPECT_EQ(Route(url), L"direct") << url;
        setenv("no_proxy", "host", 1);
        EXPECT_EQ(Route(L"localhost"), L"proxy.test 3128");
        setenv("no_proxy", "localhost", 1);
        EXPECT_EQ(Route(L"http://127.0.0.1/"), L"direct");
    });
}

TEST(SystemProxyTest, StoredSettingsMayNameOneProxyForAllSchemes) {
    const wchar_t* path = L"Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";
    VeskCommon::RegistryWrite key(HKEY_CURRENT_USER, path);
    key.SetDword(L"ProxyEnable", 1);
    key.SetString(L"ProxyServer", L"all.test:81;ftp=ftp.test:21");
    key.SetString(L"ProxyOverride", L"<local>");

    EXPECT_EQ(Route(L"vesk.test"), L"all.test 81");
    EXPECT_EQ(Route(L"vesk.test", L"FTP"), L"ftp.test 21");
    EXPECT_EQ(Route(L"http://intranet/a.b"), L"direct");
    RegDeleteTreeW(HKEY_CURRENT_USER, path);
}

} // namespace
