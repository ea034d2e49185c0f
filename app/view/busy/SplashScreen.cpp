#include "app/view/busy/SplashScreen.h"

#include "core/Exceptions.h"
#include "core/drawing/LoadImage.h"
#include "core/drawing/WindowPainting.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "platform/windows/Input.h"

namespace {

constexpr UINT kFirstFrame = 795;
constexpr UINT kLastFrame = 814;

constexpr UINT_PTR kFrameTimer = 201;
constexpr UINT kFramePeriod = 67;

} // namespace

SplashScreen::SplashScreen() {
    for (UINT resource = kFirstFrame; resource <= kLastFrame; ++resource) {
        const auto picture = LoadImageFromMemory(Platform::ResourceBytes(nullptr, MAKEINTRESOURCEW(resource), L"PNG"));
        if (!picture)
            throw Tesvil::exception("a frame of the busy indicator is missing");
        m_frames.emplace_back(picture->createBitmap());
        m_size = {std::max(m_size.cx, picture->getSize().cx), std::max(m_size.cy, picture->getSize().cy)};
    }
}

void SplashScreen::Show(POINT centre, bool visible) {
    const POINT corner{centre.x - m_size.cx / 2, centre.y - m_size.cy / 2};
    if (Handle() || !Create({.style = WS_POPUP,
                             .exStyle = WS_EX_LAYERED | WS_EX_TOOLWINDOW | WS_EX_TRANSPARENT | WS_EX_NOACTIVATE,
                             .rect = {corner.x, corner.y, corner.x + m_size.cx, corner.y + m_size.cy},
                             .className = kClassName}))
        return;

    SetTimer(Handle(), kFrameTimer, kFramePeriod, nullptr);
    OnTimer();
    if (visible)
        ShowWindow(Handle(), SW_SHOWNA);
}

void SplashScreen::BringToTop() const {
    SetWindowPos(Handle(), HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

LRESULT SplashScreen::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_TIMER)
        return WindowObject::OnMessage(message, wParam, lParam);
    OnTimer();
    return 0;
}

void SplashScreen::OnTimer() {
    // There is no foreground window while the user is with another program.
    if (IsWindowVisible(Handle()) && GetForegroundWindow())
        BringToTop();
    DrawFrame(m_nextFrame);
    m_nextFrame = (m_nextFrame + 1) % m_frames.size();
}

void SplashScreen::DrawFrame(std::size_t index) const {
    ShowLayeredBitmap(Handle(), nullptr, m_size, static_cast<HBITMAP>(m_frames[index].get()));
}
