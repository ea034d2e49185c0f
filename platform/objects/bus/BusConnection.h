#pragma once

#include "platform/objects/BusServer.h"
#include "platform/objects/bus/BusMessage.h"

#include <chrono>
#include <map>
#include <optional>
#include <thread>

namespace Platform {

class CallQueue;

/// One thread's connection to a bus. Messages are taken out of sd-bus and handled afterwards, each as a call
/// of the thread's CallQueue, so a handler may run a message loop or call out. A helper thread only tells when there is
/// something to read; the virtual clock does not know it.
class BusConnection : public std::enable_shared_from_this<BusConnection> {
public:
    BusConnection(const BusConnection&) = delete;
    BusConnection& operator=(const BusConnection&) = delete;
    virtual ~BusConnection();

    const std::string& UniqueName() const { return m_uniqueName; }

    /// How a name is to be taken that another connection has: not, when it is free again, or at once. The last works
    /// on the session bus.
    enum class Claim { IfFree, WhenFree, ByForce };

    /// False when another connection has it.
    bool TakeName(const std::string& name, Claim claim = Claim::IfFree);
    void ReleaseName(const std::string& name);

    BusMessage NewCall(const std::string& peer, const std::string& path, const std::string& interface,
                       const char* member);

    /// Sends a reply, or a call that expects none.
    void Send(const BusMessage& message);

    /// Waits for the reply while incoming calls run. Null when the patience, which counts in real time, is over first.
    /// An error reply throws _com_error: RPC_E_DISCONNECTED when the peer or its object is gone.
    BusMessage Call(const BusMessage& call, std::optional<std::chrono::milliseconds> patience = std::nullopt);

    /// The same while the thread's message loop goes on. Null when `isEnding` says so, or that loop meets WM_QUIT
    /// first.
    BusMessage CallInLoop(const BusMessage& call, const std::function<bool()>& isEnding);

    /// The number of the user that a connected peer belongs to, as the bus knows it. Throws BusError.
    DWORD UserOf(const std::string& peer);

protected:
    /// Throws RPC_E_DISCONNECTED when there is no bus.
    explicit BusConnection(BusKind kind);

    /// Once a shared pointer owns the object.
    void Start();

    /// After anything that has written to the connection directly.
    void Flush();
    /// What has come by now. It goes on by itself afterwards.
    void ReadAll();
    void Post(std::function<void()> work);

    /// Is told of a call the moment it is read, and gives what is to be done for it when its turn comes.
    virtual std::function<void()> OnCall(const BusMessage& call) = 0;
    /// The same for the end of a peer.
    virtual std::function<void()> OnPeerGone(const std::string& uniqueName) = 0;
    /// It has answered a call for which nobody waits any more.
    virtual void OnLateReply(const std::string& uniqueName) = 0;
    virtual void OnBusGone() = 0;

private:
    class Descriptor {
    public:
        explicit Descriptor(int number);
        Descriptor(const Descriptor&) = delete;
        Descriptor& operator=(const Descriptor&) = delete;
        ~Descriptor();

        const int number;
    };

    struct Awaited {
        std::string peer;
        BusMessage reply;
    };

    /// While one lives, the queue's waits look again at their conditions fifty times a second.
    class Alarm;

    void Watch();
    void PostReading();
    void Route(const BusMessage& message);
    void TakeReply(const BusMessage& reply);
    void SetAlarm(bool on);
    /// `wait` returns when what it is given is true, or gives up before.
    BusMessage Call(const BusMessage& call, const std::function<void(const std::function<bool()>& answered)>& wait);

    const BusKind m_kind;
    std::unique_ptr<sd_bus, sd_bus* (*)(sd_bus*)> m_bus;
    std::string m_uniqueName;
    std::shared_ptr<CallQueue> m_queue;
    std::map<std::uint64_t, Awaited> m_awaited;
    bool m_lost = false;

    Descriptor m_poller;
    Descriptor m_stop;
    Descriptor m_alarm;
    int m_alarms = 0;
    std::thread m_watcher;
};

} // namespace Platform
