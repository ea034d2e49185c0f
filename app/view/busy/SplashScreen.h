#pragma once

#include "map/engine/device/GdiObject.h"
#include "platform/windows/WindowObject.h"

#include <vector>

/// The busy indicator's animation: a translucent window that never becomes active and lets the mouse through.
class SplashScreen final : public WindowObject {
public:
    static constexpr const wchar_t* kClassName = L"SplashScreen";

    /// Loads the frames, and throws when one is missing.
    SplashScreen();

    /// Makes the window, unless it exists, and goes on with the frame after the one drawn last. Without `visible` it
    /// runs unseen until its owner shows it.
    void Show(POINT centre, bool visible);
    /// Destroys the window.
    void Hide() { Destroy(); }
    void BringToTop() const;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnTimer();
    void DrawFrame(std::size_t index) const;

    std::vector<jqMap::GdiObject> m_frames;
    SIZE m_size{};
    std::size_t m_nextFrame = 0;
};
