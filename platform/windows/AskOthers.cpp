#include "platform/windows/AskOthers.h"

#include "platform/sync/BriefWait.h"
#include "platform/windows/LastInput.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/queue/InputReader.h"

#include <atomic>
#include <future>
#include <thread>

namespace Platform {
namespace {

constexpr std::chrono::milliseconds kTurn(100);

/// So long the user may type ahead.
constexpr int kTurnsForTypingAhead = 3;

enum class Stage { Begun, Slow, Over };

/// Shared by the asking thread and the one that watches the time.
struct Question {
    void Enter(Stage next) {
        stage = next;
        PostThreadMessageW(asker, WM_NULL, 0, 0);
    }

    const DWORD asker = GetCurrentThreadId();
    std::atomic<Stage> stage = Stage::Begun;
    std::atomic<int> answers = 0;
    std::future<void> answer; ///< For the watching thread until all is over, and then for the asking one.
};

/// Turns are counted, not the time: when the whole machine stands still for seconds, so do the others.
void WatchTime(Question& question, std::chrono::milliseconds patience) {
    const BriefWait wait;
    const auto turnsForAnswer = std::max<std::int64_t>(patience / kTurn, 1);
    std::int64_t end = turnsForAnswer;
    int answersBefore = 0;
    for (int turn = 1; question.answer.wait_for(kTurn) != std::future_status::ready && turn < end; ++turn) {
        const int answers = question.answers;
        if (std::exchange(answersBefore, answers) != answers)
            end = turn + turnsForAnswer;
        if (turn == kTurnsForTypingAhead)
            question.Enter(Stage::Slow);
    }
    question.Enter(Stage::Over);
}

/// While it holds, the calling thread reads nothing of what the user does next.
class HeldActions {
public:
    HeldActions() { Count(1); }
    HeldActions(const HeldActions&) = delete;
    HeldActions& operator=(const HeldActions&) = delete;
    ~HeldActions() { LetGo(); }

    bool AreHeld() const { return m_held; }
    void LetGo() {
        if (std::exchange(m_held, false))
            Count(-1);
    }

private:
    static void Count(int change) {
        const Lock lock = LockScheduler();
        CurrentQueue().waitsForOthers += change;
    }

    bool m_held = true;
};

} // namespace

bool AwaitOthers(std::function<void()> question, std::chrono::milliseconds patience) {
    return AwaitAnswers([question = std::move(question)](std::atomic<int>&) { question(); }, patience);
}

bool AwaitAnswers(std::function<void(std::atomic<int>&)> ask, std::chrono::milliseconds patience) {
    const auto question = std::make_shared<Question>();
    std::packaged_task<void(std::atomic<int>&)> task(std::move(ask));
    question->answer = task.get_future();
    std::thread([question, task = std::move(task)]() mutable { task(question->answers); }).detach();
    const HANDLE watcher = CreateThread([=] { WatchTime(*question, patience); });
    if (!watcher)
        return false;
    CloseHandle(watcher);

    // They are let go even if another wait must end before this one.
    HeldActions actions;
    const auto goesOn = [&] {
        if (question->stage == Stage::Over || (question->stage == Stage::Slow && HasUserGoneOn()))
            actions.LetGo();
        return actions.AreHeld();
    };
    WaitInLoop({.goesOn = goesOn});
    if (question->stage != Stage::Over || question->answer.wait_for(kTurn * 0) != std::future_status::ready)
        return false;
    question->answer.get();
    return true;
}

bool HasUserGoneOn() {
    if (IsPressWaiting())
        return true;
    const Lock lock = LockScheduler();
    return std::ranges::count(CurrentQueue().posted, WM_CLOSE, &MSG::message) != 0;
}

} // namespace Platform
