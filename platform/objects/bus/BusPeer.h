#pragma once

#include "platform/objects/Additions.h"
#include "platform/objects/bus/BusMessage.h"

#include <chrono>
#include <map>
#include <optional>

namespace Platform {

class Bus;
class PeerObject;

/// Another connection of the bus, and the objects that each side holds of the other.
class BusPeer final : public ObjectPaths, public std::enable_shared_from_this<BusPeer> {
public:
    BusPeer(Bus& bus, std::string uniqueName) : m_bus(bus), m_name(std::move(uniqueName)) {}

    /// The number of its user. Throws BusError when the bus doesn't know the peer.
    DWORD User();

    /// Gives the peer one more reference to an object of ours; one of its own goes home.
    std::string PathOf(IUnknown& object) override;
    /// One of ours that the peer holds, or a proxy for one of the peer's.
    ComPtr<IUnknown> ObjectAt(const std::string& path, const IID& iid) override;

    /// Throws BusError unless the peer holds it.
    ComPtr<IUnknown> HeldAt(const std::string& path) const;
    void Release(const std::string& path);
    Additions& GetAdditions() { return m_additions; }
    void ReleaseAll();

    /// It holds nothing from now on, its objects answer RPC_E_DISCONNECTED, and what it has added goes.
    void MarkGone();
    /// It has answered a call for which nobody waits any more. Tells how long it hadn't.
    std::chrono::steady_clock::duration EndSilence();

    /// The result and the values in the reply to a call of that member.
    HRESULT ReadReply(const BusMessage& reply, const MemberInfo& member, CallValues& values);

private:
    friend class PeerObject;

    struct Held {
        std::shared_ptr<const struct ExportedObject> exported;
        std::size_t references = 0;
    };

    /// Throws RPC_E_TIMEOUT when the bus has lost its patience, and then at once until the peer has answered.
    BusMessage Call(const BusMessage& call, bool unhurried = false);

    Bus& m_bus;
    const std::string m_name;
    std::optional<DWORD> m_user;
    bool m_gone = false;
    /// Since when it has left a call unanswered.
    std::optional<std::chrono::steady_clock::time_point> m_silentSince;
    /// Its user may be keeping it from answering.
    bool m_unhurried = false;
    Additions m_additions;
    std::map<std::string, Held> m_held;
    std::map<std::string, PeerObject*> m_proxies; ///< Each takes itself out.
};

/// What a reply ends with when the call has failed and left a description of it.
extern const MemberInfo kErrorDescription;

/// Whether a member has a handle among its parameters.
bool IsForThisProcessOnly(const MemberInfo& member);

} // namespace Platform
