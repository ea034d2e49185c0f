#include "display/Scale.h"

#include "display/X11.h"

#include <gtk/gtk.h>

namespace Platform {
namespace {

constexpr double kUsualResolution = 96;

Fineness unitLength;
Fineness scaleOfUnits;

} // namespace

void ReadScale() {
    GdkDisplay* display = gdk_display_get_default();
    GdkMonitor* main = gdk_display_get_primary_monitor(display);
    const int scale = gdk_monitor_get_scale_factor(main ? main : gdk_display_get_monitor(display, 0));
    unitLength = Fineness(gdk_screen_get_resolution(gdk_screen_get_default()) / kUsualResolution);
    scaleOfUnits = Fineness(scale * unitLength.PixelsInUnit());
}

Fineness ScaleOfUnits() {
    return scaleOfUnits;
}

Fineness UnitLength() {
    return unitLength;
}

RECT ToUnits(const GdkRectangle& area) {
    const int left = ToUnits(area.x), top = ToUnits(area.y);
    return {left, top, left + ToUnits(area.width), top + ToUnits(area.height)};
}

POINT UnitAt(double x, double y) {
    const double length = unitLength.PixelsInUnit();
    return {static_cast<LONG>(std::floor(x / length)), static_cast<LONG>(std::floor(y / length))};
}

/// When the desktop is enlarged, Plasma 6 goes on telling the area in the pixels of before, often until the next login.
/// No panels take so much of both sides.
GdkRectangle ReadWorkArea(GdkMonitor* monitor) {
    GdkRectangle whole{}, area{};
    gdk_monitor_get_geometry(monitor, &whole);
    gdk_monitor_get_workarea(monitor, &area);
    const bool isOutdated = area.width < whole.width * 7 / 8 && area.height < whole.height * 7 / 8;
    return isOutdated ? whole : area;
}

void WatchScale(std::function<void()> onChange) {
    static auto& call = *new std::function(std::move(onChange)); // news still comes while the process ends
    for (const char* signal : {"monitors-changed", "size-changed", "notify::resolution"})
        g_signal_connect_swapped(gdk_screen_get_default(), signal, G_CALLBACK(+[] { call(); }), nullptr);
    WatchWorkArea([] { call(); }); // the desktop tells it after the screen's new size
}

} // namespace Platform
