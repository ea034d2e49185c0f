#include "display/Presence.h"

#include "platform/sync/Clock.h"

#include <algorithm>
#include <atomic>
#include <gio/gio.h>
#include <glib-unix.h>
#include <string_view>
#include <utility>
#include <wayland-client.h>

namespace Platform {
namespace {

// Most desktops have Wayland's ext_idle_notifier_v1, which GTK's libraries don't know.

// In milliseconds
constexpr DWORD kPause = 1000;         ///< Who rests for less is at work.
constexpr DWORD kLongestWork = 60'000; ///< Nobody goes on for longer without a pause: it is a film or a video call.
constexpr DWORD kRenewal = 10'000;     ///< After which a rest is found anew.
constexpr DWORD kLongestTrust = 15'000;

// The numbers of the requests
constexpr std::uint32_t kDestroy = 0;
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

struct News {
    enum { kNone, kRest, kWork } state = kNone;
    DWORD since = 0;

    std::uint32_t IdleTime() const { return state == kRest ? GetTickCount() - since : 0; }
};

/// What the desktop tells of one kind of rest. In Plasma 5 one that has begun before a film doesn't end with it, nor by
/// what the user then does; but no other begins either. So a rest is believed only while the desktop finds it anew.
class Watch {
public:
    /// On the display thread, as all that changes it.
    void Begin(const Offers& offers, std::uint32_t request) {
        m_offers = offers;
        m_request = request;
        AskForPause(kPause);
        m_news = {News::kWork, GetTickCount()};
    }

    void End() { m_news = News(); }

    /// From any thread.
    News Read() const {
        const News news = m_news;
        const DWORD lastFound = m_lastFound;
        const bool isOver = news.state == News::kRest && GetTickCount() - lastFound > kLongestTrust;
        return isOver ? News{News::kWork, lastFound} : news;
    }

private:
    wl_proxy* AskForPause(DWORD length) {
        static void (*listener[])() = {reinterpret_cast<void (*)()>(OnPause), reinterpret_cast<void (*)()>(OnWork)};
        wl_proxy* pause = wl_proxy_marshal_constructor(m_offers.notifier, m_request, &kPauseInterface, nullptr, length,
                                                       m_offers.seat);
        wl_proxy_add_listener(pause, listener, this);
        return pause;
    }

    static void OnPause(Watch* self, wl_proxy*) {
        const bool goesOn = self->Read().state == News::kRest;
        self->m_lastFound = GetTickCount();
        if (!goesOn)
            self->m_news = {News::kRest, self->m_lastFound - kPause};
        self->DropRenewal();
        self->m_renewal = self->AskForPause(kRenewal);
    }

    static void OnWork(Watch* self, wl_proxy*) {
        self->DropRenewal();
        self->m_news = {News::kWork, GetTickCount()};
    }

    void DropRenewal() {
        if (wl_proxy* renewal = std::exchange(m_renewal, nullptr))
            wl_proxy_marshal_flags(renewal, kDestroy, nullptr, 1, WL_MARSHAL_FLAG_DESTROY);
    }

    Offers m_offers;
    std::uint32_t m_request = 0;
    wl_proxy* m_renewal = nullptr; ///< Tells whether the rest goes on.
    std::atomic<News> m_news;
    std::atomic<DWORD> m_lastFound = 0;
};

Watch presence; ///< Whoever watches a film is at work.
Watch input;

gboolean ReadNews(gint, GIOCondition, gpointer connection) {
    auto* server = static_cast<wl_display*>(connection);
    const bool isThere = wl_display_dispatch(server) >= 0;
    if (isThere) {
        wl_display_flush(server);
    } else {
        presence.End();
        input.End();
    }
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

    presence.Begin(offers, kGetNotification);
    if (wl_proxy_get_version(offers.notifier) >= 2)
        input.Begin(offers, kGetInputNotification);
    wl_display_flush(server);
    g_unix_fd_add(wl_display_get_fd(server), static_cast<GIOCondition>(G_IO_IN | G_IO_HUP), ReadNews, server);
}

std::optional<std::uint32_t> ReadDesktopIdleTime() {
    if (const News news = input.Read(); news.state != News::kNone)
        return news.IdleTime();
    if (const News news = presence.Read(); news.state == News::kWork && GetTickCount() - news.since > kLongestWork)
        return std::nullopt;
    return ReadDesktopAbsenceTime();
}

std::optional<std::uint32_t> ReadDesktopAbsenceTime() {
    const News news = presence.Read();
    return news.state == News::kNone ? AskGnome() : news.IdleTime();
}

} // namespace Platform
