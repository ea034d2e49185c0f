#pragma once

#include "ui/frame/banners/BannerRotation.h"

/// The banner at the foot of the side column. It turns every 30 seconds.
class MainBanner final : public WindowObject {
public:
    /// Makes its window in the parent. `resized` is called when a picture of another size has come.
    MainBanner(HWND parent, City& city, std::function<void(const BannerClick&)> onClick, std::function<void()> resized);

    /// Of the picture; 0 without one.
    WORD GetWidth() const { return static_cast<WORD>(m_rotation.GetSize().cx); }
    WORD GetHeight() const { return static_cast<WORD>(m_rotation.GetSize().cy); }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint();

    BannerRotation m_rotation;
};
