#include "plugins/lan/api/OnceTimer.h"

#include "api/util/ApiCall.h"
#include "platform/windows/Messages.h"

namespace LumoLan {
namespace {

constexpr UINT_PTR kTimer = 1;
constexpr UINT kMoment = 100;

} // namespace

void OnceTimer::Start(std::function<void()> action) {
    m_action = std::move(action);
    if (!Handle())
        Create({.parent = HWND_MESSAGE});
    SetTimer(Handle(), kTimer, kMoment, nullptr);
}

LRESULT OnceTimer::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_TIMER)
        return WindowObject::OnMessage(message, wParam, lParam);
    KillTimer(Handle(), kTimer);
    ApiCall(std::exchange(m_action, nullptr));
    return 0;
}

} // namespace LumoLan
