#pragma once

#include "platform/drawing/Drawing.h"
#include "platform/windows/WindowObject.h"

#include <atomic>
#include <map>
#include <mutex>
#include <vector>

namespace Testing {

struct Note {
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    bool operator==(const Note&) const = default;
};

std::ostream& operator<<(std::ostream& stream, const Note& note);

/// A window of one colour that notes its messages, for any thread to read.
class NotingWindow : public WindowObject {
public:
    explicit NotingWindow(COLORREF initialColour = RGB(255, 0, 0)) : colour(initialColour) {}
    ~NotingWindow() override { Destroy(); }

    /// Makes the window visible: a child when a parent is given.
    HWND Show(const RECT& rect, HWND parent = nullptr, DWORD style = 0);

    /// The notes of messages in a range. Reading forgets all notes.
    std::vector<Note> Take(UINT first, UINT last);
    std::vector<Note> Take(UINT message) { return Take(message, message); }

    bool Got(const Note& note) const;

    /// Calls `action` for each such message, before the window handles it. Set it before the messages come.
    void On(UINT message, std::function<void()> action) { m_actions[message] = std::move(action); }

    std::atomic<COLORREF> colour;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint();

    std::map<UINT, std::function<void()>> m_actions;
    mutable std::mutex m_mutex;
    std::vector<Note> m_notes;
};

} // namespace Testing
