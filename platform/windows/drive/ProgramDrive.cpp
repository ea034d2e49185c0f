#include "platform/windows/ProgramDrive.h"

#include "platform/drawing/Internal.h"
#include "platform/drawing/raster/Letters.h"
#include "platform/sync/BriefWait.h"
#include "platform/windows/dialog/FileQuestions.h"
#include "platform/windows/drive/ScreenReader.h"
#include "platform/windows/drive/ThreadWatch.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/tree/Window.h"

#include <thread>
#include <unistd.h>

using namespace Platform;
using namespace std::chrono_literals;

namespace {

constexpr Instant kFirstTick = 1000s;

// Real time.
constexpr auto kShortestNap = 20us;
constexpr auto kLongestNap = 2000us;
constexpr auto kPatienceWithFrozenThread = 2s;

/// Not while a sleep is to end, which may free the thread.
bool IsAnyFrozen(const std::vector<int>& threads) {
    const Lock lock = LockScheduler();
    return !IsSleeperDue() && std::ranges::any_of(threads, IsHeldUpElsewhere);
}

/// A frozen thread may wait for another's time-out.
void MoveClockToNextDeadline() {
    const Lock lock = LockScheduler();
    if (NearestDeadline() != kNever)
        MoveClockTo(NearestDeadline());
}

} // namespace

ProgramDrive::ProgramDrive(std::function<void()> onIdle, std::vector<int> helpers)
    : m_onIdle(std::move(onIdle)), m_processes(std::move(helpers)) {
    m_processes.push_back(getpid());
    StartRecordingLetters();
    const Lock lock = LockScheduler();
    TakeOverClock(kFirstTick);
}

void ProgramDrive::SetScale(int percent) {
    ReportFineness(Fineness(percent / 100.0), TheDisplay().ScreenSize());
}

void ProgramDrive::SetScreen(SIZE size) {
    const SIZE before = TheDisplay().ScreenSize();
    const RECT area{0, 0, size.cx, size.cy};
    TheDisplay().SetMonitors({{area, area}});
    ReportFineness(ScreenFineness(), before);
    for (const HWND window : TitledWindows())
        if (IsZoomed(window))
            ReportPlacement(window, area);
}

void ProgramDrive::AwaitRest() {
    int frozenLooks = 0;
    for (auto nap = kShortestNap;; nap = std::min(nap * 2, kLongestNap)) {
        const std::uint64_t briefWaitsEnded = BriefWait::CountEnded();
        std::optional<std::vector<int>> onFutex = FindAllWaiting(m_processes);
        if (BriefWait::CountBegun() != briefWaitsEnded)
            onFutex.reset();
        if (onFutex && !IsAnyFrozen(*onFutex))
            return;
        if (onFutex && ++frozenLooks > kPatienceWithFrozenThread / kLongestNap)
            MoveClockToNextDeadline();
        std::this_thread::sleep_for(nap);
    }
}

void ProgramDrive::Settle() {
    AwaitRest();
    for (Lock lock = LockScheduler();;) {
        const bool slept = IsSleeperDue();
        if (slept)
            MoveClockTo(NearestDeadline());
        // An object that is polled may be signalled without its waiter having noticed yet.
        const std::uint64_t taken = CountPolledObjectsTaken();
        WakePollers();

        lock.unlock();
        AwaitRest();
        lock.lock();
        if (!slept && !IsSleeperDue() && taken == CountPolledObjectsTaken())
            break;
    }
    m_onIdle();
}

std::vector<ShownWindow> ProgramDrive::ReadWindows() {
    Settle();
    return ReadShownWindows([this] { Settle(); });
}

std::optional<ShownPlane> ProgramDrive::ReadPlane(POINT point) {
    Settle();
    return ReadShownPlane(point, [this] { Settle(); });
}

std::vector<HWND> ProgramDrive::TitledWindows() const {
    const Lock lock = LockScheduler();
    std::vector<HWND> windows;
    for (const Window* window : Screen().windows)
        if (window->HasVisibleStyle() && (window->style & WS_CAPTION) == WS_CAPTION)
            windows.push_back(window->handle);
    return windows;
}

bool ProgramDrive::IsMouseTaken() const {
    const Lock lock = LockScheduler();
    return Screen().pointerGrab || std::ranges::any_of(Screen().windows, [](const Window* window) {
               return window->queue->capture != nullptr;
           });
}

void ProgramDrive::ForgetLastClick() {
    const Lock lock = LockScheduler();
    Screen().lastPress = {};
    for (const Window* window : Screen().windows)
        window->queue->lastPress = {};
}

void ProgramDrive::ClickTitle(HWND window) {
    if (IsWindowEnabled(window))
        ChangeWindow(window,
                     [&](const Window& found) { PostCall(*found.queue, std::bind(SetForegroundWindow, window)); });
    Settle();
}

void ProgramDrive::ResizeOnScreen(HWND window, SIZE size) {
    if (IsZoomed(window)) {
        ReportShowState(window, 0);
        Settle();
    }
    size = AskWindow(window, [](const Window& found) { return found.frame.sizeLimits; }).Apply(size);

    RECT rect{};
    GetWindowRect(window, &rect);
    const SIZE screen = TheDisplay().ScreenSize();
    const POINT corner{std::max(std::min(rect.left, screen.cx - size.cx), 0),
                       std::max(std::min(rect.top, screen.cy - size.cy), 0)};
    ReportPlacement(window, {corner.x, corner.y, corner.x + size.cx, corner.y + size.cy});
    Settle();
}

bool ProgramDrive::ChooseFile(const std::string& path) {
    const bool wasOpen = AnswerFileQuestion(path);
    Settle();
    return wasOpen;
}

bool ProgramDrive::IsChoosingFile() const {
    return IsFileQuestionOpen();
}
