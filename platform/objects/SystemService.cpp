#include "platform/objects/SystemService.h"

#include "platform/files/ShellFolders.h"
#include "platform/objects/bus/ServiceFiles.h"

#include <csignal>
#include <cstdlib>
#include <memory>
#include <systemd/sd-bus.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Platform {
namespace {

using Connection = std::unique_ptr<sd_bus, sd_bus* (*)(sd_bus*)>;

/// The machine's own bus has nothing to do with files below another root. Null also when there is none.
Connection BusOfTheseFiles() {
    sd_bus* bus = nullptr;
    if (SystemRoot() == "/" || std::getenv("DBUS_SYSTEM_BUS_ADDRESS"))
        sd_bus_open_system(&bus);
    return {bus, sd_bus_flush_close_unref};
}

/// The bus watches only the folders that were there when it started, and systemd none.
void AnnounceChange() {
    const Connection bus = BusOfTheseFiles();
    if (!bus)
        return;
    sd_bus_call_method(bus.get(), "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus",
                       "ReloadConfig", nullptr, nullptr, nullptr);
    sd_bus_call_method(bus.get(), "org.freedesktop.systemd1", "/org/freedesktop/systemd1",
                       "org.freedesktop.systemd1.Manager", "Reload", nullptr, nullptr, nullptr);
}

/// 0 when nobody has the name.
pid_t OwnerOf(const std::string& busName) {
    const Connection bus = BusOfTheseFiles();
    sd_bus_creds* credentials = nullptr;
    pid_t process = 0;
    if (bus && sd_bus_get_name_creds(bus.get(), busName.c_str(), SD_BUS_CREDS_PID, &credentials) >= 0)
        sd_bus_creds_get_pid(credentials, &process);
    sd_bus_creds_unref(credentials);
    return process;
}

/// systemd accepts no program with a quote or backslash in its path.
std::string UnitCommand(const std::string& program) {
    std::string command = "\"";
    for (const char letter : program)
        command.append(letter == '%' ? 2 : 1, letter);
    return command + '"';
}

} // namespace

SystemService::SystemService(std::string busName, std::string description, fs::path program)
    : m_busName(std::move(busName)), m_description(std::move(description)), m_program(std::move(program)) {}

fs::path SystemService::PolicyFile() const {
    return SystemRoot() / "etc/dbus-1/system.d" / (m_busName + ".conf");
}

fs::path SystemService::ActivationFile() const {
    return SystemRoot() / "usr/local/share/dbus-1/system-services" / (m_busName + ".service");
}

fs::path SystemService::UnitFile() const {
    return SystemRoot() / "etc/systemd/system" / (m_program.filename().native() + ".service");
}

std::string SystemService::PolicyText() const {
    return "<!DOCTYPE busconfig PUBLIC \"-//freedesktop//DTD D-BUS Bus Configuration 1.0//EN\"\n"
           " \"http://www.freedesktop.org/standards/dbus/1.0/busconfig.dtd\">\n"
           "<busconfig>\n"
           "  <policy user=\"root\">\n"
           "    <allow own=\"" +
           m_busName +
           "\"/>\n"
           "  </policy>\n"
           "  <policy context=\"default\">\n"
           "    <allow send_destination=\"" +
           m_busName +
           "\"/>\n"
           "  </policy>\n"
           "</busconfig>\n";
}

/// It gives up its name before it ends, and says so. Whatever it has started is left alone while it finishes a call.
/// Anybody may have it started as often as he likes, and must not use up the starts of the others.
std::string SystemService::UnitText() const {
    return "[Unit]\nDescription=" + m_description +
           "\nStartLimitIntervalSec=0\n\n[Service]\nType=dbus\nBusName=" + m_busName +
           "\nNotifyAccess=main\nExecStart=" + UnitCommand(m_program) + "\nKillMode=mixed\nTimeoutStopSec=infinity\n";
}

bool SystemService::IsInstalled() const {
    return fs::exists(ActivationFile());
}

bool SystemService::MayBeRemoved() const {
    return access(ActivationFile().parent_path().c_str(), W_OK) == 0;
}

bool SystemService::Install() const {
    const std::string activation =
        ActivationText(m_busName, {m_program}) + "User=root\nSystemdService=" + UnitFile().filename().native() + '\n';
    const bool written = WriteForDaemons(PolicyFile(), PolicyText()) && WriteForDaemons(UnitFile(), UnitText()) &&
                         WriteForDaemons(ActivationFile(), activation);
    AnnounceChange();
    return written;
}

bool SystemService::Remove() const {
    bool removed = true;
    for (const fs::path& file : {ActivationFile(), UnitFile(), PolicyFile()}) {
        std::error_code error;
        fs::remove(file, error);
        removed = removed && !error;
    }
    AnnounceChange();
    return removed;
}

bool SystemService::Stop() const {
    const pid_t process = OwnerOf(m_busName);
    return process == 0 || kill(process, SIGTERM) == 0;
}

} // namespace Platform
