#include "display/Presence.h"

#include "platform/sync/Clock.h"

#include <algorithm>
#include <atomic>
#include <gio/gio.h>
#include <glib-unix.h>
#include <string_view>
#include <wayland-client.h>

namespace Platform {
namespace {

// Most desktops have Wayland's ext_idle_notifier_v1, which GTK's libraries don't know.

// In milliseconds
constexpr DWORD kPause = 1000;         ///< Who rests for less is at work.
constexpr DWORD kLongestWork = 60'000; ///< Nobody goes on for longer without a pause: it is a film or a video call.

// The numbers of the requests
constexpr std::uint32_t kGetNotification = 1;
constexpr std::uint32_t kGetInputNotification = 2; ///< A film is no work for this one. Since version 2.

const wl_message kPauseRequests[] = {{"destroy", "", nullptr}};
const wl_message kPauseEvents[] = {{"idled", "", nullptr}, {"resumed", "", nullptr}};
const wl_interface kPauseInterface{"ext_idle_notification_v1", 2, 1, kPauseRequests, 2, kPauseEvents};

const wl_interface* kNotificationTypes[] = {&kPauseInterface, nullptr, &wl_seat_interface};
const wl_message kNotifierRequests[] = {{"destroy", "", nullptr},
                                        {"get_idle_notification", "nuo", kNotificationTypes},
                                        {"get_input_idle_notification", "2nuo", kNotificationTypes}};
const wl_interface kNotifierInterface{"ext_idle_notifier_v1", 2, 3, kNotifierRequests, 0, nullptr};

/// What the desktop has told last, and since when it is so.
struct News {
    enum { kNone, kRest, kWork } state = kNone;
    DWORD since = 0;

    std::uint32_t IdleTime() const { return state == kRest ? GetTickCount() - since : 0; }
};

std::atomic<News> presence; ///< Whoever watches a film is at work.
std::atomic<News> input;

template <std::atomic<News>& news>
void OnPause() {
    news = {News::kRest, GetTickCount() - kPause};
}

template <std::atomic<News>& news>
void OnWork() {
    news = {News::kWork, GetTickCount()};
}

struct Offers {
    wl_proxy* notifier = nullptr;
    void* seat = nullptr;
};

void OnOffer(void* data, wl_registry* registry, std::uint32_t name, const char* interface, std::uint32_t version) {
    Offers& offers = *static_cast<Offers*>(data);
    if (interface == std::string_view(kNotifierInterface.name))
        offers.notifier = static_cast<wl_proxy*>(
            wl_registry_bind(registry, name, &kNotifierInterface, std::min<std::uint32_t>(version, 2)));
    else if (interface == std::string_view(wl_seat_interface.name))
        offers.seat = wl_registry_bind(registry, name, &wl_seat_interface, 1);
}

Offers ReadOffers(wl_display* server) {
    static const wl_registry_listener kOfferListener{OnOffer, [](void*, wl_registry*, std::uint32_t) {}};
    Offers offers;
    wl_registry* registry = wl_display_get_registry(server);
    wl_registry_add_listener(registry, &kOfferListener, &offers);
    wl_display_roundtrip(server);
    wl_registry_destroy(registry); // nothing hears of later offers
    return offers;
}

template <std::atomic<News>& news>
void Watch(const Offers& offers, std::uint32_t request) {
    static void (*listener[])() = {OnPause<news>, OnWork<news>};
    wl_proxy* pauses =
        wl_proxy_marshal_constructor(offers.notifier, request, &kPauseInterface, nullptr, kPause, offers.seat);
    wl_proxy_add_listener(pauses, listener, nullptr);
    OnWork<news>();
}

gboolean ReadNews(gint, GIOCondition, gpointer server) {
    const bool isThere = wl_display_dispatch(static_cast<wl_display*>(server)) >= 0;
    if (!isThere)
        presence = input = News();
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
    static wl_display* const server = wl_display_connect(nullptr); // until the program ends
    if (!server)
        return;
    const Offers offers = ReadOffers(server);
    if (!offers.notifier || !offers.seat)
        return wl_display_disconnect(server);

    Watch<presence>(offers, kGetNotification);
    if (wl_proxy_get_version(offers.notifier) >= 2)
        Watch<input>(offers, kGetInputNotification);
    wl_display_flush(server);
    g_unix_fd_add(wl_display_get_fd(server), static_cast<GIOCondition>(G_IO_IN | G_IO_HUP), ReadNews, server);
}

std::optional<std::uint32_t> ReadDesktopIdleTime() {
    if (const News news = input; news.state != News::kNone)
        return news.IdleTime();
    if (const News news = presence; news.state == News::kWork && GetTickCount() - news.since > kLongestWork)
        return std::nullopt;
    return ReadDesktopAbsenceTime();
}

std::optional<std::uint32_t> ReadDesktopAbsenceTime() {
    const News news = presence;
    return news.state == News::kNone ? AskGnome() : news.IdleTime();
}

} // namespace Platform
