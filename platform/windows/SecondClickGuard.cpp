#include "platform/windows/SecondClickGuard.h"

#include "platform/windows/Input.h"
#include "platform/windows/queue/InputReader.h"

SecondClickGuard::SecondClickGuard()
    : m_place(PointFromLParam(GetMessagePos())), m_time(GetMessageTime()),
      m_hook(std::bind_front(&SecondClickGuard::OnInput, this)) {}

bool SecondClickGuard::OnInput(const MSG& message) {
    switch (message.message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        m_awaits = m_awaits == Awaits::Press && RepeatsClick(message) ? Awaits::Release : Awaits::Nothing;
        return m_awaits == Awaits::Release;
    case WM_LBUTTONUP:
        if (m_awaits == Awaits::Press) // that of the click itself
            return false;
        return std::exchange(m_awaits, Awaits::Nothing) == Awaits::Release;
    case WM_KEYDOWN: m_awaits = Awaits::Nothing; return false;
    default: return false;
    }
}

bool SecondClickGuard::RepeatsClick(const MSG& press) const {
    return press.time - m_time < GetDoubleClickTime() && Platform::IsSamePlace(press.pt, m_place);
}
