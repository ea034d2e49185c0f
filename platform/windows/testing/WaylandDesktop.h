#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>
#include <vector>

namespace Testing {

/// A Wayland desktop that only tells who is at work (ext_idle_notifier_v1), to this process once that connects to its
/// display.
class WaylandDesktop {
public:
    /// Before version 2 the notifier doesn't tell of input.
    explicit WaylandDesktop(std::uint32_t notifierVersion);
    ~WaylandDesktop();
    WaylandDesktop(const WaylandDesktop&) = delete;
    WaylandDesktop& operator=(const WaylandDesktop&) = delete;

    /// Whoever watches a film rests only by his input.
    enum class Kind { Presence = 1, Input = 2 };
    /// A rest is told to whoever has asked last, and returns once it is asked anew; its end to whoever was told first.
    void Tell(Kind kind, bool rests);

    void OfferSeat();

    /// How many of its seats were in use.
    int End();

private:
    using Words = std::vector<std::uint32_t>;

    void Serve();
    void Answer(std::uint32_t object, std::uint32_t request, const Words& arguments);
    void Send(std::uint32_t object, std::uint32_t event, const Words& arguments) const;
    void Offer(const std::string& interface, std::uint32_t version);

    const std::uint32_t m_notifierVersion;
    const int m_listener;
    std::atomic<int> m_client = -1;
    std::uint32_t m_registry = 0;
    std::uint32_t m_offers = 0;
    /// By their kind.
    std::atomic<std::uint32_t> m_awaitingRest[3]{};
    std::uint32_t m_awaitingWork[3]{};
    int m_seatsInUse = 0;
    std::thread m_thread;
};

} // namespace Testing
