#pragma once

#include "platform/windows/WindowObject.h"
#include "plugins/shared/saving/UserFiles.h"

#include <mutex>

/// Saves what the user changes: a moment after each change, on a thread of its own, and once more at the end. A failure
/// is told once, and then tried again until it succeeds. That others are saving is told only if it lasts. For a
/// window's thread.
class AutoSaver final : WindowObject {
public:
    /// Writes what it has taken, on another thread. One runs at a time. `isLastChance` says that what it doesn't save
    /// is lost.
    using Writer = std::function<SaveResult(bool isLastChance)>;
    /// Copies what is to be saved. Without a writer nothing is saved. What takes longer than a few milliseconds lets
    /// the user work meanwhile, unless it is the last time. The saver may end then, and drops what comes too late.
    using Taker = std::function<Writer(bool isLast)>;

    /// `what` completes "Не удалось сохранить".
    AutoSaver(std::wstring what, Taker take);
    ~AutoSaver();

    /// Does nothing after the end.
    void Changed();

    /// The user reads the text soon, once he pauses. For any thread.
    void Tell(const std::wstring& text);

    /// Ends the timed saves and saves for the last time. When that would lose changes, the user may try it again and
    /// again; messages are handled meanwhile. Whether all is saved.
    bool Finish();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool SaveLast();
    Writer Take(bool isLast) const;
    void Begin();
    void End();
    void TellFailure(const SaveFailure& failure);
    void ShowTexts();
    void Schedule(UINT milliseconds);
    /// Waits for the thread's end.
    void Join();

    static constexpr UINT_PTR kTimer = 1;
    static constexpr UINT_PTR kTextTimer = 2;

    const std::wstring m_what;
    const Taker m_take;
    /// Since what was last taken, or that could not be saved.
    bool m_isChanged = false;
    bool m_isTaking = false;
    /// So many times in a row, others were saving.
    int m_refusals = 0;
    bool m_isFailureTold = false;
    bool m_isDetailTold = false;

    HANDLE m_thread = nullptr;
    /// The thread's until it has ended.
    SaveResult m_result;

    /// What other threads send messages to, which go nowhere after the end.
    HWND m_window = nullptr;
    std::mutex m_textsMutex;
    std::vector<std::wstring> m_texts;
};
