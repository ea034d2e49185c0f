#pragma once

#include "platform/objects/bus/BusMessage.h"

#include <map>

namespace Platform {

/// The object's process has not answered in time.
constexpr HRESULT RPC_E_TIMEOUT = 0x8001011F;

class Bus;
class PeerObject;

/// Another connection of the bus, and the objects that each side holds of the other.
class BusPeer final : public ObjectPaths, public std::enable_shared_from_this<BusPeer> {
public:
    BusPeer(Bus& bus, std::string uniqueName) : m_bus(bus), m_name(std::move(uniqueName)) {}

    /// Gives the peer one more reference to an object of ours; one of its own goes home.
    std::string PathOf(IUnknown& object) override;
    /// One of ours that the peer holds, or a proxy for one of the peer's.
    ComPtr<IUnknown> ObjectAt(const std::string& path, const IID& iid) override;

    /// Throws BusError unless the peer holds it.
    ComPtr<IUnknown> HeldAt(const std::string& path) const;
    void Release(const std::string& path);
    void ReleaseAll();

    /// It holds nothing from now on, and its objects answer RPC_E_DISCONNECTED.
    void MarkGone();

    /// The result and the values in the reply to a call of that member.
    HRESULT ReadReply(const BusMessage& reply, const MemberInfo& member, CallValues& values);

private:
    friend class PeerObject;

    struct Held {
        std::shared_ptr<const struct ExportedObject> exported;
        std::size_t references = 0;
    };

    /// Waits for the reply without a limit, once the peer has shown that it listens; else throws RPC_E_TIMEOUT.
    BusMessage Call(const BusMessage& call);

    Bus& m_bus;
    const std::string m_name;
    bool m_gone = false;
    /// It has answered since it last brought a new object. One that is blocked in the call that brought it never will.
    bool m_listens = false;
    std::map<std::string, Held> m_held;
    std::map<std::string, PeerObject*> m_proxies; ///< Each takes itself out.
};

/// What a reply ends with when the call has failed and left a description of it.
extern const MemberInfo kErrorDescription;

/// Whether a member has a handle among its parameters.
bool IsForThisProcessOnly(const MemberInfo& member);

} // namespace Platform
