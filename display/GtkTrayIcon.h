#pragma once

#include "platform/windows/display/Display.h"

using GtkStatusIcon = struct _GtkStatusIcon;
using GdkEventButton = struct _GdkEventButton;
using GtkTooltip = struct _GtkTooltip;

namespace Platform {

/// The desktop's tray icon for one of ours. For the display thread.
class GtkTrayIcon {
public:
    explicit GtkTrayIcon(TrayIconId id);
    ~GtkTrayIcon();
    GtkTrayIcon(const GtkTrayIcon&) = delete;
    GtkTrayIcon& operator=(const GtkTrayIcon&) = delete;

    void Update(const TrayIconState& state);

    /// To be called when the screen has another scale.
    void FollowScale();

private:
    void OnButton(const GdkEventButton& event) const;
    void OnDocking() const;
    /// False while a menu is open: the tip would hide it.
    bool DescribeTip(GtkTooltip* tip) const;

    TrayIconId m_id;
    GtkStatusIcon* m_icon;
    std::string m_tip;
};

} // namespace Platform
