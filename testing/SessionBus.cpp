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

constexpr const char* kAddressVariable = "DBUS_SESSION_BUS_ADDRESS";

std::string Configuration() {
    return "<busconfig><type>session</type><listen>unix:tmpdir=/tmp</listen><servicedir>" +
           (ScratchFolder() / ".local/share/dbus-1/services").string() +
           "</servicedir><policy context='default'><allow own='*'/><allow send_destination='*'/>"
           "<allow receive_sender='*'/></policy><limit name='service_start_timeout'>120000</limit></busconfig>";
}

/// The daemon writes its address and a line end to `report` when it is ready.
pid_t StartDaemon(int report) {
    const std::string configuration = "--config-file=" + WriteScratchFile("bus.conf", Configuration()).string();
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

SessionBus::SessionBus() {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("can't make a pipe");
    m_daemon = StartDaemon(ends[1]);
    close(ends[1]);

    char address[512];
    FILE* report = fdopen(ends[0], "r");
    const bool started = std::fscanf(report, "%511s", address) == 1;
    std::fclose(report);
    if (!started)
        throw std::runtime_error("can't start dbus-daemon");
    setenv(kAddressVariable, address, 1);
}

SessionBus::~SessionBus() {
    unsetenv(kAddressVariable);
    kill(-m_daemon, SIGTERM);
    waitpid(m_daemon, nullptr, 0);
}

} // namespace Testing
