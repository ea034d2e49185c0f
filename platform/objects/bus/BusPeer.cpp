#include "platform/objects/bus/BusPeer.h"

#include "platform/objects/ErrorInfo.h"
#include "platform/objects/bus/Bus.h"
#include "platform/objects/remote/RemoteObject.h"

#include <set>

namespace Platform {
namespace {

constexpr ParameterInfo kDescription[] = {{"description", VT_BSTR, true}};

/// Nobody can learn anything from the sink of such an event. Not waiting for it lets a client subscribe that makes
/// blocking calls itself.
bool IsNotice(const TypeInfo& type, const MemberInfo& member) {
    const auto answers = [](const ParameterInfo& parameter) { return parameter.isOut || parameter.type == VT_UNKNOWN; };
    return type.kind == TKIND_DISPATCH && std::ranges::none_of(member.parameters, answers);
}

/// The names in the "interface" tags of an introspection.
std::set<std::string> InterfaceNames(std::string_view xml) {
    constexpr std::string_view kTag = "<interface";
    std::set<std::string> names;
    for (std::size_t tag = 0; (tag = xml.find(kTag, tag)) != xml.npos; tag += kTag.size()) {
        const std::size_t open = xml.find_first_of("\"'", tag);
        if (open != xml.npos)
            names.emplace(xml.substr(open + 1, xml.find(xml[open], open + 1) - open - 1));
    }
    return names;
}

} // namespace

const MemberInfo kErrorDescription{"ErrorDescription", 0, kDescription};

/// An object of a peer, of which this holds one reference.
class PeerObject final : public RemoteObject {
public:
    PeerObject(BusPeer& peer, std::string path)
        : m_bus(peer.m_bus.Shared()), m_peer(peer.shared_from_this()), m_path(std::move(path)) {
        m_peer->m_proxies[m_path] = this;
    }

    BusPeer& Owner() const { return *m_peer; }
    const std::string& Path() const { return m_path; }
    std::vector<Additions*> GetOwnersAdditions() override { return {&m_peer->m_additions}; }

    void GiveBackReference() noexcept try {
        m_bus->Send(NewCall(Bus::kUnknownInterface, "Release"));
    } catch (const _com_error&) {
        // With the peer or the bus, the reference has gone too.
    }

    HRESULT Call(const TypeInfo& type, const MemberInfo& member, CallValues& values) override {
        if (IsForThisProcessOnly(member))
            return E_NOTIMPL;

        const BusMessage call = NewCall(FullName(type), member.name);
        WriteValues(call.get(), member, Direction::In, values, *m_peer);
        if (!IsNotice(type, member))
            return m_peer->ReadReply(m_peer->Call(call, member.unhurried), member, values);
        m_bus->Send(call);
        return S_OK;
    }

private:
    ~PeerObject() override {
        m_peer->m_proxies.erase(m_path);
        GiveBackReference();
    }

    BusMessage NewCall(const std::string& interface, const char* member) const {
        if (m_peer->m_gone)
            throw _com_error(RPC_E_DISCONNECTED);
        return m_bus->NewCall(m_peer->m_name, m_path, interface, member);
    }

    /// A sink is taken at its word: its owner may be blocked in the call that subscribes it.
    bool Has(const TypeInfo& type) override {
        if (type.kind == TKIND_DISPATCH)
            return true;
        if (!m_interfaces) {
            const BusMessage reply = m_peer->Call(NewCall(Bus::kIntrospectable, "Introspect"));
            const char* xml = "";
            CheckBus(sd_bus_message_read(reply.get(), "s", &xml));
            m_interfaces = InterfaceNames(xml);
        }
        return m_interfaces->contains(FullName(type));
    }

    const std::shared_ptr<Bus> m_bus;
    const std::shared_ptr<BusPeer> m_peer;
    const std::string m_path;
    std::optional<std::set<std::string>> m_interfaces;
};

DWORD BusPeer::User() {
    if (!m_user)
        m_user = m_bus.UserOf(m_name);
    return *m_user;
}

std::string BusPeer::PathOf(IUnknown& object) {
    const ComPtr<IUnknown> identity = IdentityOf(object);
    if (const auto* proxy = dynamic_cast<PeerObject*>(identity.Get()); proxy && &proxy->Owner() == this)
        return proxy->Path();

    const auto exported = m_bus.Export(identity);
    if (!m_gone) {
        Held& held = m_held[exported->path];
        held = {exported, held.references + 1};
    }
    return exported->path;
}

ComPtr<IUnknown> BusPeer::ObjectAt(const std::string& path, const IID& iid) {
    if (!Bus::MayBePathOf(m_name, path))
        return HeldAt(path);

    ComPtr<PeerObject> proxy;
    if (const auto known = m_proxies.find(path); known != m_proxies.end()) {
        proxy = known->second;
        proxy->GiveBackReference();
    } else {
        *proxy.Receive() = new PeerObject(*this, path);
    }
    if (const TypeInfo* declared = FindInterface(iid))
        proxy->Assume(*declared);
    return proxy;
}

ComPtr<IUnknown> BusPeer::HeldAt(const std::string& path) const {
    const auto found = m_held.find(path);
    if (found == m_held.end())
        throw BusError(SD_BUS_ERROR_UNKNOWN_OBJECT, "You hold no object at " + path);
    return found->second.exported->object;
}

void BusPeer::Release(const std::string& path) {
    // The object ends after the table is in order again: its end may call out.
    const ComPtr<IUnknown> object = HeldAt(path);
    if (--m_held[path].references == 0)
        m_held.erase(path);
}

void BusPeer::ReleaseAll() {
    std::exchange(m_held, {}).clear();
    m_additions.Forget();
}

void BusPeer::MarkGone() {
    m_gone = true;
    m_additions.TakeBack();
    ReleaseAll();
}

std::chrono::steady_clock::duration BusPeer::EndSilence() {
    const auto now = std::chrono::steady_clock::now();
    return now - std::exchange(m_silentSince, std::nullopt).value_or(now);
}

BusMessage BusPeer::Call(const BusMessage& call, bool unhurried) {
    if (!m_bus.GetPatience())
        return m_bus.Call(call);
    // Whose user is still busy with one command doesn't get the next: they would pile up on our stack.
    if (m_silentSince || (unhurried && m_unhurried))
        throw _com_error(RPC_E_TIMEOUT);

    BusMessage reply;
    if (unhurried) {
        m_unhurried = true;
        const std::shared_ptr<void> done(nullptr, [this](void*) { m_unhurried = false; });
        reply = m_bus.CallUnhurried(call);
    } else {
        const auto start = std::chrono::steady_clock::now();
        reply = m_bus.CallWithPatience(call, m_unhurried);
        if (!reply)
            m_silentSince = start;
    }
    if (!reply)
        throw _com_error(RPC_E_TIMEOUT);
    return reply;
}

HRESULT BusPeer::ReadReply(const BusMessage& reply, const MemberInfo& member, CallValues& values) {
    HRESULT result = S_OK;
    const std::string expected = 'u' + Signature(member, Direction::Out);
    const bool isDescribed = sd_bus_message_has_signature(reply.get(), (expected + 's').c_str()) > 0;
    if (!isDescribed && sd_bus_message_has_signature(reply.get(), expected.c_str()) <= 0)
        return RPC_E_INVALID_DATA;
    CheckBus(sd_bus_message_read_basic(reply.get(), 'u', &result));
    values = ReadValues(reply.get(), member, Direction::Out, *this);
    if (isDescribed) {
        const CallValues description = ReadValues(reply.get(), kErrorDescription, Direction::Out, *this);
        SetErrorInfo(0, MakeErrorInfo(description[0].AsText()).Get());
    }
    return result;
}

bool IsForThisProcessOnly(const MemberInfo& member) {
    return std::ranges::count(member.parameters, VT_INT_PTR, &ParameterInfo::type) != 0;
}

} // namespace Platform
