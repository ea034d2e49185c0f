#include "display/Presence.h"

#include <atomic>
#include <gio/gio.h>
#include <glib-unix.h>
#include <string_view>
#include <wayland-client.h>

namespace Platform {
namespace {

// Most desktops have Wayland's ext_idle_notifier_v1, which GTK's libraries don't know.

/// In milliseconds. Who rests for less is at work.
constexpr std::uint32_t kPause = 1000;

constexpr std::uint32_t kGetNotification = 1; ///< The number of the request.

const wl_message kPauseRequests[] = {{"destroy", "", nullptr}};
const wl_message kPauseEvents[] = {{"idled", "", nullptr}, {"resumed", "", nullptr}};
const wl_interface kPauseInterface{"ext_idle_notification_v1", 1, 1, kPauseRequests, 2, kPauseEvents};

const wl_interface* kNotificationTypes[] = {&kPauseInterface, nullptr, &wl_seat_interface};
const wl_message kNotifierRequests[] = {{"destroy", "", nullptr}, {"get_idle_notification", "nuo", kNotificationTypes}};
const wl_interface kNotifierInterface{"ext_idle_notifier_v1", 1, 2, kNotifierRequests, 0, nullptr};

constexpr gint64 kUnknown = -1, kAtWork = 0;

/// When the user last did something, by g_get_monotonic_time, or one of these.
std::atomic<gint64> lastInput = kUnknown;

void OnPause() {
    lastInput = g_get_monotonic_time() - kPause * G_TIME_SPAN_MILLISECOND;
}

void OnWork() {
    lastInput = kAtWork;
}

struct Offers {
    void* notifier = nullptr;
    void* seat = nullptr;
};

void OnOffer(void* data, wl_registry* registry, std::uint32_t name, const char* interface, std::uint32_t) {
    Offers& offers = *static_cast<Offers*>(data);
    if (interface == std::string_view(kNotifierInterface.name))
        offers.notifier = wl_registry_bind(registry, name, &kNotifierInterface, 1);
    else if (interface == std::string_view(wl_seat_interface.name))
        offers.seat = wl_registry_bind(registry, name, &wl_seat_interface, 1);
}

gboolean ReadNews(gint, GIOCondition, gpointer server) {
    const bool isThere = wl_display_dispatch(static_cast<wl_display*>(server)) >= 0;
    if (!isThere)
        lastInput = kUnknown;
    return isThere;
}

/// GNOME tells it over the session bus instead.
std::optional<std::uint32_t> AskGnome() {
    constexpr const char* kMonitor = "org.gnome.Mutter.IdleMonitor";
    constexpr int kPatience = 1000;
    static GDBusConnection* const bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
    if (!bus)
        return std::nullopt;
    g_dbus_connection_set_exit_on_close(bus, FALSE);
    g_autoptr(GVariant) answer = g_dbus_connection_call_sync(
        bus, kMonitor, "/org/gnome/Mutter/IdleMonitor/Core", kMonitor, "GetIdletime", nullptr, G_VARIANT_TYPE("(t)"),
        G_DBUS_CALL_FLAGS_NO_AUTO_START, kPatience, nullptr, nullptr);
    if (!answer)
        return std::nullopt;
    guint64 time = 0;
    g_variant_get(answer, "(t)", &time);
    return static_cast<std::uint32_t>(time);
}

} // namespace

void WatchPresence() {
    wl_display* server = wl_display_connect(nullptr);
    if (!server)
        return;
    static const wl_registry_listener kOfferListener{OnOffer, [](void*, wl_registry*, std::uint32_t) {}};
    Offers offers;
    wl_registry_add_listener(wl_display_get_registry(server), &kOfferListener, &offers);
    wl_display_roundtrip(server);
    if (!offers.notifier || !offers.seat)
        return wl_display_disconnect(server);

    static void (*pauseListener[])() = {OnPause, OnWork};
    wl_proxy* pauses = wl_proxy_marshal_constructor(static_cast<wl_proxy*>(offers.notifier), kGetNotification,
                                                    &kPauseInterface, nullptr, kPause, offers.seat);
    wl_proxy_add_listener(pauses, pauseListener, nullptr);
    wl_display_flush(server);
    OnWork();
    g_unix_fd_add(wl_display_get_fd(server), static_cast<GIOCondition>(G_IO_IN | G_IO_HUP), ReadNews, server);
}

std::optional<std::uint32_t> ReadDesktopIdleTime() {
    const gint64 last = lastInput;
    if (last == kUnknown)
        return AskGnome();
    return last == kAtWork ? 0 : static_cast<std::uint32_t>((g_get_monotonic_time() - last) / G_TIME_SPAN_MILLISECOND);
}

} // namespace Platform
