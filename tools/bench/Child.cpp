#include "tools/bench/Child.h"

#include <csignal>
#include <filesystem>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace Bench {
namespace {

constexpr const char* kAddressVariable = "DBUS_SESSION_BUS_ADDRESS";

} // namespace

void Require(bool condition, const char* failure) {
    if (!condition)
        throw std::runtime_error(failure);
}

void Await(const std::function<bool()>& condition) {
    for (int attempts = 30'000; !condition(); std::this_thread::sleep_for(std::chrono::milliseconds(1)))
        Require(--attempts > 0, "a program did not start");
}

std::string ProgramPath() {
    return BesideThisProgram("vesk");
}

std::string BesideThisProgram(const char* name) {
    return fs::read_symlink("/proc/self/exe").replace_filename(name);
}

Child::Child(std::vector<std::string> command) {
    std::vector<char*> words;
    for (std::string& word : command)
        words.push_back(word.data());
    words.push_back(nullptr);
    Require(posix_spawnp(&m_id, words[0], nullptr, nullptr, words.data(), environ) == 0, "can't start a program");
}

Child::~Child() {
    if (m_id && kill(m_id, SIGTERM) == 0)
        Wait();
}

bool Child::Wait() {
    int status = 0;
    return waitpid(std::exchange(m_id, 0), &status, 0) > 0 && status == 0;
}

void RunProgram(std::vector<std::string> command) {
    Require(Child(std::move(command)).Wait(), "a program has failed");
}

SessionBus::SessionBus()
    : m_socket(fs::path(std::getenv("HOME")) / "bus"),
      m_daemon({"dbus-daemon", "--session", "--nofork", "--syslog-only", "--address=unix:path=" + m_socket}) {
    Await([&] { return fs::exists(m_socket); });
    setenv(kAddressVariable, ("unix:path=" + m_socket).c_str(), 1);
}

SessionBus::~SessionBus() {
    unsetenv(kAddressVariable);
}

} // namespace Bench
