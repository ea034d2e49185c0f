#include "tools/probe/drive/Program.h"

#include "tools/probe/drive/Player.h"

#include <poll.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace Probe::Drive {
namespace {

using Clock = std::chrono::steady_clock;

constexpr SIZE kScreen{1920, 1080};

/// Of a picture of the whole screen, at a scale of 300 %.
constexpr std::size_t kMostPixels = 3 * kScreen.cx * 3 * kScreen.cy;
constexpr int kPollMilliseconds = 20;

/// In place of a step's index.
constexpr std::size_t kOnlySettle = -1;

/// A text in shared memory; a longer one is cut.
template <std::size_t Capacity>
class FixedText {
public:
    void Set(std::string_view text) { m_length = text.copy(m_bytes, Capacity); }
    std::string Get() const { return {m_bytes, m_length}; }

private:
    std::size_t m_length;
    char m_bytes[Capacity];
};

/// Not after a step that leaves the screen alone, nor after each of a monkey's many.
bool IsWorthALook(Action action) {
    using enum Action;
    constexpr Action kOthers[] = {Expect, ExpectNot, ExpectClipboard, ExpectScale, Texts, Picture, Date, Monkey};
    return std::ranges::count(kOthers, action) == 0;
}

} // namespace

/// Memory that both processes see; all zero at first.
struct Program::Shared {
    std::atomic<WallTime> time;
    std::atomic<std::uint64_t> timesIdle;
    FixedText<1 << 16> failure; ///< Of the last step.
    FixedText<1 << 20> texts;
    SIZE pictureSize;
    DWORD pixels[kMostPixels]; ///< Memory is taken only for those that are set.
};

Program::Program(const Options& options, const std::vector<Step>& steps, Children& children)
    : m_options(options), m_steps(steps), m_children(children) {
    void* memory = mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED)
        throw std::bad_alloc();
    m_shared = new (memory) Shared;
}

Program::~Program() {
    if (IsRunning())
        Kill();
    munmap(m_shared, sizeof(Shared));
}

void Program::Start(const std::vector<std::string>& arguments, const std::vector<int>& helpers,
                    const std::function<void()>& prepare) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0)
        throw std::system_error(errno, std::generic_category(), "can't start the program");
    m_ending.reset();
    m_shared->texts.Set("");
    m_shared->pictureSize = {};
    m_process = m_children.Fork([&] { Live(arguments, helpers, prepare, ends[1]); });
    m_socket = ends[0];
    close(ends[1]);
}

void Program::Live(const std::vector<std::string>& arguments, const std::vector<int>& helpers,
                   const std::function<void()>& prepare, int socket) {
    const auto onIdle = [this] {
        m_shared->time = GetWallClock();
        ++m_shared->timesIdle;
    };
    ProgramDrive drive(onIdle, helpers);
    drive.SetScale(m_options.scale);
    SetWallClock(GetTime());
    prepare();
    std::thread player(&Program::Serve, this, std::ref(drive), socket);

    std::vector<std::string> words{m_options.programs / "vesk"};
    words.insert(words.end(), arguments.begin(), arguments.end());
    std::vector<char*> pointers = ArgumentPointers(words);
    // The player goes on meanwhile: what is destroyed at the exit may need the clock.
    std::exit(m_options.entry(static_cast<int>(words.size()), pointers.data()));
}

void Program::Serve(ProgramDrive& drive, int socket) {
    Player player(drive, m_options.out);
    for (std::size_t index; TEMP_FAILURE_RETRY(recv(socket, &index, sizeof index, 0)) == sizeof index;) {
        std::string failure;
        try {
            index == kOnlySettle ? drive.Settle() : player.Play(m_steps[index]);
        } catch (const std::exception& error) {
            failure = error.what();
        }
        m_shared->failure.Set(failure);
        if (!failure.empty() || (index != kOnlySettle && IsWorthALook(m_steps[index].action))) {
            m_shared->texts.Set(ListTexts(drive.ReadWindows()));
            if (const ScreenPicture picture = CaptureScreen(); picture.pixels.size() <= kMostPixels) {
                std::ranges::copy(picture.pixels, m_shared->pixels);
                m_shared->pictureSize = {picture.width, picture.height};
            }
        }
        send(socket, &index, sizeof index, MSG_NOSIGNAL);
    }
}

void Program::Kill() {
    NoteEnd(m_children.Kill(m_process));
}

void Program::NoteEnd(Ending ending) {
    m_ending = ending;
    m_process = 0;
    close(m_socket);
}

void Program::Play(const Step& step) {
    Request(&step - m_steps.data());
}

void Program::Settle() {
    Request(kOnlySettle);
}

void Program::Request(std::size_t index) {
    send(m_socket, &index, sizeof index, MSG_NOSIGNAL);
    std::uint64_t timesIdle = m_shared->timesIdle;
    Clock::time_point lastIdle = Clock::now();
    for (;;) {
        pollfd answer{m_socket, POLLIN};
        if (poll(&answer, 1, kPollMilliseconds) > 0) {
            if (recv(m_socket, &index, sizeof index, 0) == sizeof index)
                break;
            std::this_thread::sleep_for(std::chrono::milliseconds(1)); // it is about to end
        }
        if (const std::optional<Ending> ending = m_children.EndingOf(m_process))
            return NoteEnd(*ending);
        ThrowIfInterrupted();

        if (const std::uint64_t before = std::exchange(timesIdle, m_shared->timesIdle); before != timesIdle)
            lastIdle = Clock::now();
        if (Clock::now() - lastIdle > m_options.patience) {
            Kill();
            throw std::runtime_error("the program hangs: it has not been idle for " +
                                     std::to_string(m_options.patience.count()) + " seconds");
        }
    }
    if (const std::string failure = m_shared->failure.Get(); !failure.empty())
        throw std::runtime_error(failure);
}

WallTime Program::GetTime() const {
    return m_shared->time;
}

void Program::SetTime(WallTime time) {
    m_shared->time = time;
}

std::string Program::LastTexts() const {
    return m_shared->texts.Get();
}

ScreenPicture Program::LastPicture() const {
    const auto [width, height] = m_shared->pictureSize;
    if (width == 0)
        return {kScreen.cx, kScreen.cy, std::vector<DWORD>(kScreen.cx * kScreen.cy)};
    return {width, height, {m_shared->pixels, m_shared->pixels + std::size_t(width) * height}};
}

} // namespace Probe::Drive
