#include "app/view/busy/BusyIndicator.h"

#include "app/view/busy/SplashScreen.h"
#include "core/log/Log.h"
#include "core/system/UiLanguage.h"
#include "platform/windows/Session.h"

#include <optional>

namespace {

constexpr UINT kShowMessage = WM_USER + 101; ///< wParam: whether it is paused; lParam: the centre
constexpr UINT kHideMessage = WM_USER + 102;
constexpr UINT kPauseMessage = WM_USER + 103; ///< wParam: whether it is paused from now on

constexpr UINT_PTR kGraceTimer = 1;

/// For work that is over sooner, the indicator would only be a flash.
constexpr UINT kGraceTime = 100;

/// Takes the orders of other threads.
class IndicatorControlWindow final : public WindowObject {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case kShowMessage:
            m_paused = wParam;
            m_centre = PointFromLParam(lParam);
            SetTimer(Handle(), kGraceTimer, kGraceTime, nullptr);
            return 0;
        case WM_TIMER: Show(); return 0;
        case kHideMessage: Hide(); return 0;
        case kPauseMessage: Pause(wParam); return 0;
        case WM_CLOSE: PostQuitMessage(0); return 0;
        default: return WindowObject::OnMessage(message, wParam, lParam);
        }
    }

    void Show() {
        KillTimer(Handle(), kGraceTimer);
        if (!m_splash)
            m_splash.emplace();
        m_splash->Show(m_centre, !m_paused);
        m_splash->BringToTop();
    }

    void Hide() {
        KillTimer(Handle(), kGraceTimer);
        if (m_splash)
            m_splash->Hide();
    }

    void Pause(bool paused) {
        m_paused = paused;
        if (m_splash && m_splash->Handle())
            ShowWindow(m_splash->Handle(), paused ? SW_HIDE : SW_SHOWNA);
    }

    std::optional<SplashScreen> m_splash;
    POINT m_centre{};
    bool m_paused = false;
};

void RunIndicator(HWND& published, HANDLE ready) try {
    GetUiLanguage().Apply();
    IndicatorControlWindow window;
    if (!window.Create({.parent = HWND_MESSAGE}))
        return;
    published = window.Handle();
    SetEvent(ready);
    RunMessageLoop();
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"BusyIndicator") << "The indicator has failed: " << error.what();
}

} // namespace

void BusyIndicator::BeginWork(POINT centre) {
    const std::lock_guard lock(m_mutex);
    if (!m_thread && HasUser())
        StartThread();
    if (m_works++ == 0)
        Post(kShowMessage, m_pauses > 0, MAKELPARAM(centre.x, centre.y));
}

void BusyIndicator::EndWork() {
    const std::lock_guard lock(m_mutex);
    if (--m_works == 0)
        Post(kHideMessage);
}

void BusyIndicator::BeginPause() {
    const std::lock_guard lock(m_mutex);
    if (m_pauses++ == 0)
        Post(kPauseMessage, true);
}

void BusyIndicator::EndPause() {
    const std::lock_guard lock(m_mutex);
    if (--m_pauses == 0)
        Post(kPauseMessage, false);
}

void BusyIndicator::Stop() {
    const std::lock_guard lock(m_mutex);
    Post(WM_CLOSE);
    if (m_thread)
        WaitForSingleObject(m_thread.get(), INFINITE);
    m_thread.reset();
    m_window = nullptr;
}

void BusyIndicator::StartThread() {
    const Tesvil::unique_handle ready(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    m_thread.reset(CreateThread([this, event = ready.get()] { RunIndicator(m_window, event); }));
    const HANDLE outcomes[] = {ready.get(), m_thread.get()};
    if (m_thread)
        WaitForMultipleObjects(std::size(outcomes), outcomes, FALSE, INFINITE);
}

void BusyIndicator::Post(UINT message, WPARAM wParam, LPARAM lParam) const {
    if (m_window)
        PostMessageW(m_window, message, wParam, lParam);
}
