#include "tools/probe/drive/Children.h"

#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Probe::Drive {
namespace {

constexpr int kSignalBase = 128;
constexpr int kStopSignals[] = {SIGTERM, SIGINT, SIGHUP, SIGQUIT, SIGPIPE};

volatile std::sig_atomic_t interrupted = 0;
volatile std::sig_atomic_t guarded = 0;

void HandleStopSignals(void (*handler)(int)) {
    for (const int signal : kStopSignals)
        std::signal(signal, handler);
}

Ending EndingFrom(int status) {
    return WIFSIGNALED(status) ? Ending{kSignalBase + WTERMSIG(status), true} : Ending{WEXITSTATUS(status)};
}

Ending AwaitEnd(int child) {
    int status = 0;
    TEMP_FAILURE_RETRY(waitpid(child, &status, 0));
    return EndingFrom(status);
}

/// 0 in the child, which gets the signal when its parent ends.
int ForkTied(int signal) {
    std::cout.flush();
    std::fflush(nullptr);
    const int parent = getpid();
    const int child = fork();
    if (child < 0)
        throw std::system_error(errno, std::generic_category(), "can't start a process");
    if (child == 0 && (prctl(PR_SET_PDEATHSIG, signal) != 0 || getppid() != parent))
        _exit(EXIT_FAILURE);
    return child;
}

std::string ReadProcessFile(int process, const char* name) {
    const int file = open(("/proc/" + std::to_string(process) + '/' + name).c_str(), O_RDONLY | O_CLOEXEC);
    char buffer[4096];
    const ssize_t length = read(file, buffer, sizeof buffer);
    close(file);
    return {buffer, static_cast<std::size_t>(std::max<ssize_t>(length, 0))};
}

/// Without `withEnded`, those that are only left to be waited for don't count.
std::vector<int> FindChildren(int parent, bool withEnded) {
    std::vector<int> children;
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator("/proc", ignored)) {
        const int process = std::atoi(entry.path().filename().c_str());
        const std::string status = process ? ReadProcessFile(process, "stat") : "";
        const std::size_t nameEnd = status.rfind(')');
        char state = 0;
        int itsParent = 0;
        if (nameEnd != status.npos && std::sscanf(&status[nameEnd], ") %c %d", &state, &itsParent) == 2 &&
            itsParent == parent && (withEnded || state != 'Z'))
            children.push_back(process);
    }
    return children;
}

} // namespace

std::string Ending::Describe() const {
    return bySignal ? std::string("crashed (") + strsignal(code - kSignalBase) + ')'
                    : "exited with code " + std::to_string(code);
}

int RunGuarded(const std::function<int()>& work) {
    guarded = ForkTied(SIGTERM);
    if (guarded == 0) {
        HandleStopSignals([](int) { interrupted = 1; });
        // Out of reach of a signal to the caller's group, and free to write to its terminal all the same.
        setpgid(0, 0);
        std::signal(SIGTTOU, SIG_IGN);
        const int result = work();
        std::cout.flush();
        _exit(result);
    }
    HandleStopSignals([](int) { kill(guarded, SIGTERM); });
    const Ending ending = AwaitEnd(guarded);
    HandleStopSignals(SIG_DFL);
    return ending.bySignal ? EXIT_FAILURE : ending.code;
}

void ThrowIfInterrupted() {
    if (interrupted)
        throw std::runtime_error("interrupted");
}

Children::Children() {
    prctl(PR_SET_CHILD_SUBREAPER, 1);
}

Children::~Children() {
    // The children of each that ends become ours.
    for (std::vector<int> children; !(children = FindChildren(getpid(), true)).empty();) {
        for (const int child : children)
            kill(child, SIGKILL);
        std::ranges::for_each(children, AwaitEnd);
    }
}

int Children::Fork(const std::function<void()>& work) {
    const int child = ForkTied(SIGKILL);
    if (child != 0) {
        m_ended.erase(child);
        return child;
    }
    HandleStopSignals(SIG_DFL);
    const int nothing = open("/dev/null", O_RDONLY | O_CLOEXEC);
    dup2(nothing, STDIN_FILENO);
    // An exception must not reach the parent's code, of which this is a copy.
    [&]() noexcept { work(); }();
    _exit(EXIT_FAILURE);
}

int Children::Spawn(const std::vector<std::string>& command) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::system_error(errno, std::generic_category(), "can't start " + command[0]);
    const int child = Fork([&] {
        std::vector<std::string> words = command;
        execvp(words[0].c_str(), ArgumentPointers(words).data());
        const int error = errno;
        std::ignore = write(ends[1], &error, sizeof error);
    });
    close(ends[1]);
    int error = 0;
    std::ignore = TEMP_FAILURE_RETRY(read(ends[0], &error, sizeof error));
    close(ends[0]);
    if (error)
        throw std::system_error(error, std::generic_category(), "can't start " + command[0]);
    return child;
}

std::optional<Ending> Children::EndingOf(int child) {
    int status = 0;
    for (int ended; (ended = waitpid(-1, &status, WNOHANG)) > 0;)
        m_ended[ended] = EndingFrom(status);
    const auto found = m_ended.find(child);
    return found == m_ended.end() ? std::nullopt : std::optional(found->second);
}

Ending Children::Kill(int child) {
    if (const std::optional<Ending> ending = EndingOf(child))
        return *ending;
    kill(child, SIGKILL);
    return m_ended[child] = AwaitEnd(child);
}

std::vector<int> ChildrenOf(int process) {
    return FindChildren(process, false);
}

std::string CommandLineOf(int process) {
    return ReadProcessFile(process, "cmdline");
}

std::vector<char*> ArgumentPointers(std::vector<std::string>& words) {
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);
    return pointers;
}

} // namespace Probe::Drive
