#include "service/ControlSignals.h"

#include "platform/windows/Messages.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <system_error>
#include <unistd.h>

namespace {

constexpr int kSignals[] = {SIGTERM, SIGINT, SIGHUP};
constexpr char kEnd = 0;

/// A signal handler may do little more than write here.
int channel[2];

void Tell(char what) {
    const int error = errno;
    if (write(channel[1], &what, 1) < 0) {
        // The channel is full of the same.
    }
    errno = error;
}

void HandleWith(void (*handler)(int)) {
    struct sigaction action {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART;
    for (const int signal : kSignals)
        sigaction(signal, &action, nullptr);
}

} // namespace

ControlSignals::ControlSignals(std::function<void()> onBadRequest)
    : m_onBadRequest(std::move(onBadRequest)), m_loopThread(GetCurrentThreadId()) {
    if (pipe2(channel, O_CLOEXEC) != 0)
        throw std::system_error(errno, std::generic_category());
    m_listener = std::thread(&ControlSignals::Listen, this);
    HandleWith([](int signal) { Tell(static_cast<char>(signal)); });
}

ControlSignals::~ControlSignals() {
    HandleWith(SIG_DFL);
    Tell(kEnd);
    m_listener.join();
    close(channel[0]);
    close(channel[1]);
}

void ControlSignals::Listen() {
    for (char what = kEnd; TEMP_FAILURE_RETRY(read(channel[0], &what, 1)) == 1 && what != kEnd;) {
        if (what == SIGHUP) {
            m_onBadRequest();
            continue;
        }
        m_stopRequested = true;
        PostThreadMessageW(m_loopThread, WM_QUIT, 0, 0);
    }
}
