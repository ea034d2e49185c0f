#include "testing/SessionBus.h"

#include "testing/TestFiles.h"

#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Testing {
namespace {

/// The policy is that of the daemon's own configuration.
std::string SystemConfiguration() {
    const std::string root = std::getenv("VESK_MACHINE_FOLDER");
    return "<busconfig><type>system</type><listen>unix:tmpdir=/tmp</listen><auth>EXTERNAL</auth><servicedir>" + root +
           "/usr/local/share/dbus-1/system-services</servicedir><policy context='default'><allow user='*'/>"
           "<deny own='*'/><deny send_type='method_call'/><allow send_type='signal'/>"
           "<allow send_requested_reply='true' send_type='method_return'/>"
           "<allow send_requested_reply='true' send_type='error'/>"
           "<allow receive_type='method_call'/><allow receive_type='method_return'/><allow receive_type='error'/>"
           "<allow receive_type='signal'/><allow send_destination='org.freedesktop.DBus'/></policy><includedir>" +
           root + "/etc/dbus-1/system.d</includedir></busconfig>";
}

/// The daemon writes its address and a line end to `report` when it is ready.
pid_t StartDaemon(const std::string& name, const std::string& text, int report) {
    const std::string configuration = "--config-file=" + WriteScratchFile(name + ".conf", text).string();
    const std::string printAddress = "--print-address=" + std::to_string(report);
    const pid_t daemon = fork();
    if (daemon != 0)
        return daemon;

    setpgid(0, 0);
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    fcntl(report, F_SETFD, 0);
    execlp("dbus-daemon", "dbus-daemon", "--nofork", "--syslog-only", configuration.c_str(), printAddress.c_str(),
           nullptr);
    _exit(EXIT_FAILURE);
}

} // namespace

std::string SessionBusConfiguration(const std::filesystem::path& home) {
    return "<busconfig><type>session</type><listen>unix:tmpdir=/tmp</listen><servicedir>" +
           (home / ".local/share/dbus-1/services").string() +
           "</servicedir><policy context='default'><allow own='*'/><allow send_destination='*'/>"
           "<allow receive_sender='*'/></policy><limit name='service_start_timeout'>300000</limit></busconfig>";
}

PrivateBus::PrivateBus(const std::string& configuration, const char* addressVariable)
    : m_addressVariable(addressVariable) {
    if (const char* before = std::getenv(addressVariable))
        m_addressBefore = before;
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("can't make a pipe");
    m_daemon = StartDaemon(addressVariable, configuration, ends[1]);
    close(ends[1]);

    char address[512];
    FILE* report = fdopen(ends[0], "r");
    const bool started = std::fscanf(report, "%511s", address) == 1;
    std::fclose(report);
    if (!started)
        throw std::runtime_error("can't start dbus-daemon");
    setenv(m_addressVariable, address, 1);
}

PrivateBus::~PrivateBus() {
    if (m_addressBefore)
        setenv(m_addressVariable, m_addressBefore->c_str(), 1);
    else
        unsetenv(m_addressVariable);
    kill(-m_daemon, SIGTERM);
    waitpid(m_daemon, nullptr, 0);
}

SessionBus::SessionBus() : PrivateBus(SessionBusConfiguration(ScratchFolder()), "DBUS_SESSION_BUS_ADDRESS") {}

SystemBus::SystemBus() : PrivateBus(SystemConfiguration(), "DBUS_SYSTEM_BUS_ADDRESS") {}

} // namespace Testing
