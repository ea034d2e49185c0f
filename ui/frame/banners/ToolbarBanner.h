#pragma once

#include "ui/frame/banners/BannerRotation.h"
#include "ui/frame/view/IEmbeddedControl.h"

/// The banner on a panel of the map. It turns with the city's own period, and keeps the size of its first picture, into
/// which the others are fitted; in a city without one that size is 0 by 0.
class ToolbarBanner final : public IEmbeddedControl {
public:
    /// The window is the one that the control is drawn on.
    ToolbarBanner(HWND window, City& city, std::function<void(const BannerClick&)> onClick);

    void Draw(HDC dc) override;
    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    SIZE GetSize() const override { return m_size; }
    void UpdateState() override {}
    void SetPosition(int x, int y) override { m_rect = {x, y, x + m_size.cx, y + m_size.cy}; }
    std::unique_ptr<EmbeddedToolTipInfo> GetToolTip(POINT) override { return nullptr; }

private:
    bool IsUnderPointer() const;

    HWND m_window;
    BannerRotation m_rotation;
    SIZE m_size;
    RECT m_rect{}; ///< empty until it is placed
    bool m_pressed = false;
};
