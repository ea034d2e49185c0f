// The status icon is deprecated, but GTK 3 has no other.
#define GDK_DISABLE_DEPRECATION_WARNINGS

#include "display/GtkTrayIcon.h"

#include "display/GtkPictures.h"
#include "display/Scale.h"
#include "platform/text/CodePages.h"
#include "platform/windows/queue/DisplayEvents.h"

#include <gtk/gtk.h>

namespace Platform {
namespace {

/// GTK gives an icon a new window when a tray lets go of it, but not when a tray destroys it together with its own, as
/// some do at log-off. It would then free the icon's widget, and go on using it.
void KeepIconsThatTraysDestroy() {
    GtkWidgetClass* const icons = GTK_WIDGET_CLASS(g_type_class_peek(g_type_from_name("GtkTrayIcon")));
    icons->destroy_event = icons->delete_event;
}

} // namespace

GtkTrayIcon::GtkTrayIcon(TrayIconId id) : m_id(id), m_icon(gtk_status_icon_new()) {
    KeepIconsThatTraysDestroy();
    const auto onButton = +[](GtkStatusIcon*, GdkEventButton* event, GtkTrayIcon* self) -> gboolean {
        self->OnButton(*event);
        return TRUE;
    };
    const auto onTip = +[](GtkStatusIcon*, int, int, gboolean, GtkTooltip* tip, GtkTrayIcon* self) -> gboolean {
        return self->DescribeTip(tip);
    };
    const auto onDocking = +[](GObject*, GParamSpec*, GtkTrayIcon* self) { self->OnDocking(); };
    g_signal_connect(m_icon, "button-press-event", G_CALLBACK(onButton), this);
    g_signal_connect(m_icon, "button-release-event", G_CALLBACK(onButton), this);
    g_signal_connect(m_icon, "query-tooltip", G_CALLBACK(onTip), this);
    g_signal_connect(m_icon, "notify::embedded", G_CALLBACK(onDocking), this);
}

GtkTrayIcon::~GtkTrayIcon() {
    g_signal_handlers_disconnect_by_data(m_icon, this);
    g_object_unref(m_icon);
}

void GtkTrayIcon::Update(const TrayIconState& state) {
    gtk_status_icon_set_from_pixbuf(m_icon, ToPixbuf(state.picture.get()).get());
    m_tip = ToUtf8(state.tip);
    gtk_status_icon_set_has_tooltip(m_icon, !m_tip.empty());
}

/// Its window would keep the size that it was made with, so it gets a new one. To the program it stays docked.
void GtkTrayIcon::FollowScale() {
    g_signal_handlers_block_matched(m_icon, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
    gtk_status_icon_set_visible(m_icon, FALSE);
    gtk_status_icon_set_visible(m_icon, TRUE);
    g_signal_handlers_unblock_matched(m_icon, G_SIGNAL_MATCH_DATA, 0, 0, nullptr, nullptr, this);
}

bool GtkTrayIcon::DescribeTip(GtkTooltip* tip) const {
    GdkDisplay* display = gdk_display_get_default();
    if (gdk_display_device_is_grabbed(display, gdk_seat_get_pointer(gdk_display_get_default_seat(display))))
        return false;
    gtk_tooltip_set_text(tip, m_tip.c_str());
    return true;
}

void GtkTrayIcon::OnButton(const GdkEventButton& event) const {
    const POINT point = UnitAt(event.x_root, event.y_root);
    if (event.button == GDK_BUTTON_PRIMARY && event.type == GDK_BUTTON_PRESS)
        ReportTrayClick(m_id, WM_LBUTTONDOWN, point);
    else if (event.button == GDK_BUTTON_PRIMARY && event.type == GDK_2BUTTON_PRESS)
        ReportTrayClick(m_id, WM_LBUTTONDBLCLK, point);
    else if (event.button == GDK_BUTTON_SECONDARY && event.type == GDK_BUTTON_RELEASE)
        ReportTrayClick(m_id, WM_CONTEXTMENU, point);
}

void GtkTrayIcon::OnDocking() const {
    ReportTrayDocking(m_id, gtk_status_icon_is_embedded(m_icon));
}

} // namespace Platform
