#include "tools/probe/drive/Home.h"

#include "testing/SessionBus.h"
#include "tools/probe/drive/Children.h"

#include <ctime>
#include <fstream>
#include <sstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Probe::Drive {
namespace {

constexpr char kOpenedLinks[] = ".drive/opened";

constexpr std::pair<const char*, const char*> kFolders[] = {
    {"XDG_CONFIG_HOME", ".config"},       {"XDG_DATA_HOME", ".local/share"}, {"XDG_CACHE_HOME", ".cache"},
    {"XDG_RUNTIME_DIR", ".drive/run"},    {"TMPDIR", ".drive/tmp"},          {"VESK_MACHINE_FOLDER", ".machine"},
    {"VESK_OBJECTS_FOLDER", ".drive/run"}};

constexpr const char* kLinkSchemes[] = {"http", "https", "mailto", "callto", "skype"};

fs::path MakeTemporaryFolder() {
    std::string name = fs::absolute(fs::temp_directory_path()) / "vesk-drive-XXXXXX";
    if (!mkdtemp(name.data()))
        throw std::system_error(errno, std::generic_category(), "can't make " + name);
    return name;
}

void Write(const fs::path& path, const std::string& text) {
    fs::create_directories(path.parent_path());
    if (!(std::ofstream(path) << text << std::flush))
        throw std::runtime_error("can't write " + path.string());
}

/// In place of the desktop's opener, and as the desktop's handler of all kinds of links.
void InstallLinkHandler(const fs::path& home, const fs::path& handler) {
    Write(home / kOpenedLinks, "");
    std::ostringstream script;
    script << "#!/bin/sh\nprintf '%s\\n' \"$1\" >> \"$HOME/" << kOpenedLinks << "\"\n";
    Write(handler, script.str());
    fs::permissions(handler, fs::perms::owner_all);
    setenv("PATH", (handler.parent_path().string() + ':' + std::getenv("PATH")).c_str(), 1);

    Write(home / ".local/share/applications/drive.desktop",
          "[Desktop Entry]\nType=Application\nName=Drive\nExec=xdg-open %u\n");
    std::string defaults = "[Default Applications]\n";
    for (const char* scheme : kLinkSchemes)
        defaults += std::string("x-scheme-handler/") + scheme + "=drive.desktop\n";
    Write(home / ".local/share/applications/mimeapps.list", defaults);
}

} // namespace

Home::Home(const std::optional<fs::path>& path)
    : m_path(path ? fs::weakly_canonical(fs::absolute(*path)) : MakeTemporaryFolder()), m_isTemporary(!path) {}

Home::~Home() {
    if (std::error_code ignored; m_isTemporary)
        fs::remove_all(m_path, ignored);
}

void Home::MoveIn() const {
    fs::create_directories(m_path / "Desktop");
    setenv("HOME", m_path.c_str(), 1);
    for (const auto& [variable, folder] : kFolders) {
        if (fs::create_directories(m_path / folder))
            fs::permissions(m_path / folder, fs::perms::owner_all);
        setenv(variable, (m_path / folder).c_str(), 1);
    }
    setenv("GSETTINGS_BACKEND", "keyfile", 1); // the desktop's settings lie in the home too
    InstallLinkHandler(m_path, LinkHandler());
}

int Home::StartBus(Children& children) const {
    int ends[2];
    if (pipe(ends) != 0)
        throw std::system_error(errno, std::generic_category(), "can't start the bus");
    // A socket's path may have some 100 bytes only, so it can't lie in any home.
    const std::string name = "vesk-drive-" + std::to_string(std::random_device()());
    const fs::path configuration = m_path / ".drive/bus.conf";
    Write(configuration, Testing::SessionBusConfiguration(m_path));
    const int bus = children.Spawn({"dbus-daemon", "--config-file=" + configuration.string(), "--nofork", "--nopidfile",
                                    "--syslog-only", "--address=unix:abstract=" + name,
                                    "--print-address=" + std::to_string(ends[1])});
    close(ends[1]);
    std::string address;
    for (char byte; TEMP_FAILURE_RETRY(read(ends[0], &byte, 1)) == 1 && byte != '\n';)
        address += byte;
    close(ends[0]);
    if (address.empty())
        throw std::runtime_error("can't start the bus");
    setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    return bus;
}

fs::path Home::LinkHandler() const {
    return m_path / ".drive/bin/xdg-open";
}

std::optional<std::string> Home::LastOpenedLink() const {
    std::ifstream links(m_path / kOpenedLinks);
    std::optional<std::string> last;
    for (std::string line; std::getline(links, line);)
        last = line;
    return last;
}

} // namespace Probe::Drive
