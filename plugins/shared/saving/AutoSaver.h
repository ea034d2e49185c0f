#pragma once

#include "platform/windows/WindowObject.h"
#include "plugins/shared/saving/UserFiles.h"

#include <atomic>
#include <mutex>

/// Saves what the user changes: a moment after each change, on a thread of its own, and once more at the end. A failure
/// is told once, and then tried again until it succeeds. For a window's thread.
class AutoSaver final : WindowObject {
public:
    /// Writes what it has taken. One runs at a time.
    using Writer = std::function<SaveResult()>;

    /// `what` completes "Не удалось сохранить". `take` copies what is to be saved, on any thread while the window's own
    /// waits for it; what takes longer than a few milliseconds has to call Pause. Without a writer nothing is saved.
    AutoSaver(std::wstring what, std::function<Writer()> take);
    ~AutoSaver();

    /// Does nothing after the end.
    void Changed();

    /// The user reads the text soon, once he pauses. For any thread.
    void Tell(const std::wstring& text);

    /// Inside `take`: lets the window's thread go on for a moment, if it has waited long enough. Throws when something
    /// has changed then, as Changed or the given state tells: nothing that `take` has looked at need exist any more.
    static void Pause(const std::function<std::uint64_t()>& state);
    /// Inside `take`: does a longer piece of work that needs nothing of the window's thread, which goes on meanwhile.
    /// Throws like Pause.
    static void DoAside(const std::function<void()>& work, const std::function<std::uint64_t()>& state);

    /// Ends the timed saves and saves for the last time. When that would lose changes, the user may try it again and
    /// again; messages are handled meanwhile. Whether all is saved.
    bool Finish();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool SaveLast();
    Writer Take() const;
    void Begin();
    /// The thread's work.
    void Save(HWND window);
    /// Lets the thread take what is to be saved, until it pauses or is done with it.
    void GiveTurn();
    void End();
    void TellFailure(const SaveFailure& failure);
    void ShowTexts();
    void Schedule(UINT milliseconds);
    /// Waits for the thread's end. What it still takes is dropped.
    void Join();

    static constexpr UINT_PTR kTimer = 1;
    static constexpr UINT_PTR kTextTimer = 2;

    const std::wstring m_what;
    const std::function<Writer()> m_take;
    /// Since what was last taken, or that could not be saved.
    bool m_isChanged = false;
    bool m_isFailureTold = false;
    bool m_isDetailTold = false;
    HANDLE m_thread = nullptr;

    // Of the window's thread and the other one in turns, until that has taken what is to be saved.
    const HANDLE m_turn, m_turnEnd;
    bool m_isTaking = false;
    /// What is being taken has changed.
    bool m_isStale = false;
    DWORD m_turnStart = 0;
    DWORD m_turnLength = 0;
    /// The other thread is busy, and takes no turn yet.
    std::atomic<bool> m_isAside = false;

    /// The thread's until it has ended.
    SaveResult m_result;

    /// What other threads send messages to, which go nowhere after the end.
    HWND m_window = nullptr;
    std::mutex m_textsMutex;
    std::vector<std::wstring> m_texts;
};
