#include "platform/windows/testing/NotingWindow.h"

#include <ostream>

namespace Testing {

std::ostream& operator<<(std::ostream& stream, const Note& note) {
    return stream << std::hex << '{' << note.message << ", " << note.wParam << ", " << note.lParam << '}' << std::dec;
}

HWND NotingWindow::Show(const RECT& rect, HWND parent, DWORD style) {
    Create({.style = style | WS_VISIBLE | (parent ? WS_CHILD : WS_OVERLAPPEDWINDOW), .rect = rect, .parent = parent});
    return Handle();
}

std::vector<Note> NotingWindow::Take(UINT first, UINT last) {
    const std::lock_guard lock(m_mutex);
    std::erase_if(m_notes, [&](const Note& note) { return note.message < first || note.message > last; });
    return std::exchange(m_notes, {});
}

bool NotingWindow::Got(const Note& note) const {
    const std::lock_guard lock(m_mutex);
    return std::ranges::count(m_notes, note) > 0;
}

LRESULT NotingWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    {
        const std::lock_guard lock(m_mutex);
        m_notes.push_back({message, wParam, lParam});
    }
    if (const auto action = m_actions.find(message); action != m_actions.end())
        action->second();
    if (message != WM_PAINT)
        return WindowObject::OnMessage(message, wParam, lParam);
    Paint();
    return 0;
}

/// Far more than the window, to show up faults of clipping.
void NotingWindow::Paint() {
    PAINTSTRUCT paint;
    const HBRUSH brush = CreateSolidBrush(colour);
    const RECT everything{-5000, -5000, 5000, 5000};
    FillRect(BeginPaint(Handle(), &paint), &everything, brush);
    EndPaint(Handle(), &paint);
    DeleteObject(brush);
}

} // namespace Testing
