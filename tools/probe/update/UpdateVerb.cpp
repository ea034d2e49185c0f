#include "app/connection/ServerAddress.h"
#include "core/text/Conversion.h"
#include "tools/probe/Verb.h"
#include "tools/probe/update/UpdateRun.h"
#include "update/settings/ServerList.h"
#include "update/settings/UpdateRoot.h"
#include "update/settings/UpdateSettings.h"

namespace Probe {
namespace {

namespace Settings = UpdateUtil::RegistryHelper;
using VeskUtil::ConnectionOptions;

/// The engine takes servers and proxy from the user's settings. The probe has its own, in the store, and leaves those
/// of the program alone. The store's place has been chosen by then, and stays.
void UseOwnSettings() {
    const std::filesystem::path folder = WideToAnsi(UpdateUtil::GetUpdateRootDir() + L"Probe");
    std::filesystem::create_directories(folder);
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
    setenv("XDG_CONFIG_HOME", folder.c_str(), /*overwrite*/ 1);

    Settings::SetAutoCheck(false);
    Settings::SetAutoInstall(false);
}

void SetServers(const std::vector<std::string>& urls) {
    const auto servers = std::make_shared<std::vector<std::wstring>>();
    for (const std::string& url : urls)
        servers->push_back(AnsiToWide(url));
    Settings::SetUseDefaultServers(false);
    Settings::WriteCustomServers(servers);
}

std::pair<std::string, std::string> SplitAtColon(const std::string& text) {
    const std::size_t colon = text.find(':');
    if (colon == text.npos)
        throw std::invalid_argument("a colon is missing");
    return {text.substr(0, colon), text.substr(colon + 1)};
}

ConnectionOptions::ProxySettings ReadProxy(const Arguments& arguments) {
    ConnectionOptions::ProxySettings proxy;
    if (!arguments.Has("--proxy"))
        return proxy;

    const ServerAddress server = ServerAddress::Parse(AnsiToWide(arguments.Required("--proxy")));
    if (!server.port)
        throw std::invalid_argument("the proxy's port is missing");
    proxy.mode = ConnectionOptions::ProxyMode::Custom;
    proxy.address = server.host;
    proxy.port = *server.port;

    if (arguments.Has("--ntlm")) {
        proxy.authType = ConnectionOptions::AuthType::Transparent;
    } else if (arguments.Has("--login")) {
        const auto [login, password] = SplitAtColon(arguments.Required("--login"));
        proxy.authType = ConnectionOptions::AuthType::Custom;
        proxy.login = AnsiToWide(login);
        proxy.password = AnsiToWide(password);
    }
    return proxy;
}

void RunUpdateEngine(const Arguments& arguments, std::ostream& out) {
    const std::string& action = arguments.Word(0);
    const std::vector<std::string> names(arguments.Words().begin() + 1, arguments.Words().end());
    if (action != (names.empty() ? "list" : "fetch"))
        throw std::invalid_argument("either list, or fetch with names");
    if (!arguments.Has("--server"))
        throw std::invalid_argument("--server is missing");

    UseOwnSettings();
    SetServers(arguments.All("--server"));
    ConnectionOptions::Set(ReadProxy(arguments));

    UpdateRun run(out);
    if (const auto time = arguments.Find("--stop-after"))
        run.StopAfter(ParseNumber(*time));

    run.Synchronize();
    if (names.empty())
        run.PrintPackages();
    else
        run.Fetch(names);
}

const Verb kUpdate("update",
                   "--server URL... [--proxy HOST:PORT [--login NAME:PASSWORD] [--ntlm]] [--stop-after MS] "
                   "list | fetch NAME...",
                   RunUpdateEngine, Verb::Subject::None);

} // namespace
} // namespace Probe
