#include "platform/objects/bus/Bus.h"

#include "platform/objects/ErrorInfo.h"
#include "platform/objects/SafeArray.h"
#include "platform/sync/Visit.h"
#include "platform/windows/queue/DisplayEvents.h"

#include <ranges>

namespace Platform {
namespace {

constexpr const char* kServerPath = "/";
constexpr const char* kServerInterface = "Objects.IServer";

constexpr ParameterInfo kNewObject[] = {{"object", VT_UNKNOWN, true, IUnknown::kIid}};
constexpr ParameterInfo kArguments[] = {{"arguments", VT_ARRAY, false}};
constexpr MemberInfo kCreateInstance{"CreateInstance", 0, kNewObject};
constexpr MemberInfo kHandOver{"HandOverArguments", 0, kArguments};
constexpr MemberInfo kRelease{"Release", 0, {}};

constexpr const char* kExportedPaths = "/objects/_";

/// A client that works answers sooner, also when others have used up the patience.
constexpr std::chrono::milliseconds kLeastPatience{100};
constexpr int kTimeToForget = 10; ///< That many times as long as the wait.

thread_local std::map<BusKind, std::weak_ptr<Bus>> threadBuses;
thread_local std::optional<DWORD> callingUser;

/// "/objects/_1_42/" for the connection ":1.42": whose object a path names can be seen from the path.
std::string PathPrefix(std::string_view uniqueName) {
    std::string prefix = kExportedPaths;
    for (const unsigned char letter : uniqueName | std::views::drop(1))
        prefix += std::isalnum(letter) ? letter : '_';
    return prefix + '/';
}

bool IsCallOf(const BusMessage& call, const char* interface, const char* member) {
    const bool namesInterface = sd_bus_message_get_interface(call.get()) != nullptr;
    return sd_bus_message_is_method_call(call.get(), namesInterface ? interface : nullptr, member) > 0;
}

[[noreturn]] void RefuseMember(const BusMessage& call) {
    throw BusError(SD_BUS_ERROR_UNKNOWN_METHOD, std::string("No member ") + sd_bus_message_get_member(call.get()));
}

std::vector<const TypeInfo*> InterfacesOf(IUnknown& object) {
    std::vector<const TypeInfo*> types = KnownInterfaces();
    std::erase_if(types, [&](const TypeInfo* type) {
        ComPtr<IUnknown> face;
        return FAILED(object.QueryInterface(type->guid, reinterpret_cast<void**>(face.Receive())));
    });
    return types;
}

/// The interface that a call names, or else the first one of the object that has such a member.
const TypeInfo& CalledInterface(const BusMessage& call, IUnknown& object) {
    if (const char* name = sd_bus_message_get_interface(call.get())) {
        if (const TypeInfo* type = FindInterface(name))
            return *type;
        throw BusError(SD_BUS_ERROR_UNKNOWN_INTERFACE, std::string("No interface ") + name);
    }
    for (const TypeInfo* type : InterfacesOf(object))
        if (FindMember(*type, sd_bus_message_get_member(call.get())))
            return *type;
    RefuseMember(call);
}

std::string ArgumentXml(const std::string& name, char type, bool isOut) {
    return "   <arg name=\"" + name + "\" type=\"" + type + "\" direction=\"" + (isOut ? "out" : "in") + "\"/>\n";
}

std::string InterfaceXml(const std::string& name, const std::vector<const MemberInfo*>& members) {
    std::string xml = " <interface name=\"" + name + "\">\n";
    for (const MemberInfo* member : members) {
        xml += std::string("  <method name=\"") + member->name + "\">\n" + ArgumentXml("result", 'u', true);
        for (const ParameterInfo& parameter : member->parameters)
            xml += ArgumentXml(parameter.name, WireType(parameter), parameter.isOut);
        xml += "  </method>\n";
    }
    return xml + " </interface>\n";
}

std::string ObjectXml(IUnknown& object) {
    std::string xml = InterfaceXml(Bus::kUnknownInterface, {&kRelease});
    for (const TypeInfo* type : InterfacesOf(object))
        xml += InterfaceXml(FullName(*type), AllMembers(*type));
    return xml;
}

std::vector<std::wstring> TextsOf(const Variant& array) {
    if (array.vt != (VT_ARRAY | VT_BSTR))
        throw BusError(SD_BUS_ERROR_INVALID_ARGS, "Expected an array of strings");
    std::vector<std::wstring> texts;
    for (std::size_t index = 0; index < ElementCount(*array.parray); ++index)
        texts.emplace_back(BstrView(PeekElement(*array.parray, index).bstrVal));
    return texts;
}

Variant ArrayOf(const std::vector<std::wstring>& texts) {
    Variant array;
    array.vt = VT_ARRAY | VT_BSTR;
    array.parray = SafeArrayCreateVector(VT_BSTR, 0, static_cast<ULONG>(texts.size()));
    if (!array.parray)
        throw std::bad_alloc();
    for (std::size_t index = 0; index < texts.size(); ++index)
        PutElement(*array.parray, index, texts[index]);
    return array;
}

} // namespace

Bus::Bus(BusKind kind) : BusConnection(kind), m_pathPrefix(PathPrefix(UniqueName())) {}

Bus::~Bus() {
    StopServing();
}

std::optional<DWORD> Bus::CallingUser() {
    return callingUser;
}

std::shared_ptr<Bus> Bus::OfThisThread(BusKind kind) {
    std::shared_ptr<Bus> bus = threadBuses[kind].lock();
    if (!bus) {
        threadBuses[kind] = bus = std::shared_ptr<Bus>(new Bus(kind));
        bus->Start();
    }
    return bus;
}

void Bus::Serve(BusServer::Service service) {
    m_patience = service.patience;
    m_service = std::move(service);
}

void Bus::StopServing() {
    m_service.reset();
    for (const auto& [name, peer] : std::map(m_peers))
        peer->ReleaseAll();
}

ComPtr<IUnknown> Bus::CreateInstance(const std::string& name) {
    CallValues values;
    HRESULT result = S_OK;
    do { // by now another process has the name
        values.assign(1, {});
        result = CallServer(name, kCreateInstance, values);
    } while (result == CO_E_SERVER_STOPPING);
    ThrowIfFailed(result);
    if (!values[0].punkVal)
        throw _com_error(RPC_E_INVALID_DATA);
    return values[0].punkVal;
}

HRESULT Bus::HandOverArguments(const std::string& name, const std::vector<std::wstring>& arguments,
                               std::chrono::milliseconds patience) {
    CallValues values{ArrayOf(arguments)};
    return CallServer(name, kHandOver, values, patience);
}

HRESULT Bus::CallServer(const std::string& name, const MemberInfo& member, CallValues& values,
                        std::optional<std::chrono::milliseconds> patience) {
    const BusMessage call = NewCall(name, kServerPath, kServerInterface, member.name);
    CheckBus(sd_bus_message_set_auto_start(call.get(), !patience));
    BusPeer unknownYet(*this, name);
    WriteValues(call.get(), member, Direction::In, values, unknownYet);

    const BusMessage reply = patience ? Call(call, patience) : m_patience ? CallUnhurried(call) : Call(call);
    return reply ? PeerOf(reply)->ReadReply(reply, member, values) : RPC_E_TIMEOUT;
}

std::shared_ptr<const ExportedObject> Bus::Export(const ComPtr<IUnknown>& identity) {
    std::weak_ptr<const ExportedObject>& known = m_exported[identity.Get()];
    if (auto exported = known.lock())
        return exported;

    const auto unlist = [this](const ExportedObject* ending) {
        m_exported.erase(ending->object.Get());
        delete ending;
    };
    const std::shared_ptr<const ExportedObject> exported(
        new ExportedObject{m_pathPrefix + std::to_string(++m_lastNumber), identity}, unlist);
    known = exported;
    return exported;
}

bool Bus::MayBePathOf(const std::string& uniqueName, const std::string& path) {
    return !path.starts_with(kExportedPaths) || path.starts_with(PathPrefix(uniqueName));
}

std::shared_ptr<BusPeer> Bus::PeerOf(const BusMessage& message) {
    const char* sender = sd_bus_message_get_sender(message.get());
    const std::string name = sender ? sender : "";
    std::shared_ptr<BusPeer>& peer = m_peers[name];
    if (!peer)
        peer = std::make_shared<BusPeer>(*this, name);
    return peer;
}

std::function<void()> Bus::OnCall(const BusMessage& call) {
    const std::shared_ptr<BusPeer> caller = PeerOf(call);
    try {
        if (m_service && m_service->admits) {
            m_waiting[caller->User()].push_back({caller, call});
            return [this] { TakeTurn(); };
        }
    } catch (const BusError&) {
        // Handle tells the caller.
    }
    return [this, call, caller] { Handle(call, caller); };
}

/// The users take turns, so that none can keep the others waiting with thousands of calls.
void Bus::TakeTurn() {
    ReadAll(); // during the last call others may have come
    std::erase_if(m_waiting, [](const auto& user) { return user.second.empty(); });
    if (m_waiting.empty())
        return;
    auto next = m_waiting.upper_bound(m_lastUser);
    if (next == m_waiting.end())
        next = m_waiting.begin();
    m_lastUser = next->first;
    const WaitingCall waiting = std::move(next->second.front());
    next->second.pop_front();
    Handle(waiting.call, waiting.caller);
}

void Bus::Handle(const BusMessage& call, const std::shared_ptr<BusPeer>& caller) {
    // One client can send thousands of calls that each wait for an answer of its own: the stack has an end.
    constexpr int kDeepest = 32;
    if (m_depth == kDeepest) {
        m_putOff.push_back([this, call, caller] { Handle(call, caller); });
        return;
    }

    ++m_depth;
    try {
        Dispatch(call, *caller);
    } catch (const BusError& error) {
        Refuse(call, error.name, error.text);
    } catch (const std::exception& error) {
        Refuse(call, SD_BUS_ERROR_FAILED, error.what());
    }
    --m_depth;
    if (!m_putOff.empty()) {
        Post(std::move(m_putOff.front()));
        m_putOff.pop_front();
    }
}

std::function<void()> Bus::OnPeerGone(const std::string& uniqueName) {
    if (const auto peer = m_peers.find(uniqueName); peer != m_peers.end())
        for (auto& [user, calls] : m_waiting)
            std::erase_if(calls, [&](const WaitingCall& waiting) { return waiting.caller == peer->second; });
    return [this, uniqueName] {
        if (const auto gone = m_peers.extract(uniqueName)) {
            gone.mapped()->MarkGone();
            ReportIfWithoutClients();
        }
    };
}

BusMessage Bus::CallWithPatience(const BusMessage& call, bool isBusy) {
    const Clock::time_point start = Clock::now();
    m_waited = std::max(m_waited - (start - m_lastWait) / kTimeToForget, Clock::duration::zero());
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(*m_patience - m_waited);
    const BusMessage reply = Call(call, isBusy ? kLeastPatience : std::max(left, kLeastPatience));

    m_lastWait = Clock::now();
    m_waited = std::min<Clock::duration>(m_waited + (m_lastWait - start), *m_patience);
    return reply;
}

BusMessage Bus::CallUnhurried(const BusMessage& call) {
    return CallInLoop(call, [this] { return m_service && m_service->isEnding && m_service->isEnding(); });
}

void Bus::OnLateReply(const std::string& uniqueName) {
    const auto peer = m_peers.find(uniqueName);
    if (peer == m_peers.end())
        return;
    const auto silence = peer->second->EndSilence();
    if (m_patience && silence > *m_patience && m_service && m_service->onClientBack)
        Post(m_service->onClientBack);
}

void Bus::OnBusGone() {
    for (const auto& [name, peer] : std::exchange(m_peers, {}))
        peer->MarkGone();
    ReportIfWithoutClients();
}

void Bus::ReportIfWithoutClients() {
    if (!HasClients() && m_service && m_service->onLastClientGone)
        std::function(m_service->onLastClientGone)();
}

std::optional<DWORD> Bus::AdmittedUser(BusPeer& caller) const {
    if (!m_service || !m_service->admits)
        return std::nullopt;
    const DWORD user = caller.User();
    if (!m_service->admits(user))
        throw BusError(SD_BUS_ERROR_ACCESS_DENIED, "This user may not call");
    return user;
}

void Bus::Dispatch(const BusMessage& call, BusPeer& caller) {
    if (IsCallOf(call, kIntrospectable, "Introspect"))
        return Introspect(call);

    // A call may come while this thread waits for the end of another.
    const std::shared_ptr<void> outer(nullptr, [before = callingUser](void*) { callingUser = before; });
    callingUser = AdmittedUser(caller);
    ReportCall();
    if (m_service && sd_bus_message_get_path(call.get()) == std::string_view(kServerPath))
        DispatchToServer(call, caller);
    else
        DispatchToObject(call, caller);
}

void Bus::DispatchToServer(const BusMessage& call, BusPeer& caller) {
    const BusServer::Service service = *m_service;
    if (IsCallOf(call, kServerInterface, kCreateInstance.name)) {
        Answer(call, caller, kCreateInstance, [&](CallValues& values) {
            values[0] = static_cast<IUnknown*>(nullptr);
            return service.factory->CreateInstance(nullptr, IUnknown::kIid, &values[0].handle);
        });
    } else if (IsCallOf(call, kServerInterface, kHandOver.name)) {
        Answer(call, caller, kHandOver, [&](CallValues& values) {
            return service.onArguments && service.onArguments(TextsOf(values[0])) ? S_OK : S_FALSE;
        });
    } else {
        RefuseMember(call);
    }
}

void Bus::DispatchToObject(const BusMessage& call, BusPeer& caller) {
    const std::string path = sd_bus_message_get_path(call.get());
    if (IsCallOf(call, kUnknownInterface, kRelease.name)) {
        Answer(call, caller, kRelease, [&](CallValues&) {
            caller.Release(path);
            return S_OK;
        });
        return ReportIfWithoutClients();
    }

    const ComPtr<IUnknown> object = caller.HeldAt(path);
    const TypeInfo& type = CalledInterface(call, *object.Get());
    const MemberInfo* member = FindMember(type, sd_bus_message_get_member(call.get()));
    if (!member)
        RefuseMember(call);
    Answer(call, caller, *member, [&](CallValues& values) {
        if (IsForThisProcessOnly(*member))
            return E_NOTIMPL;
        const VisitScope scope({.ofClient = &caller.GetAdditions()});
        const HRESULT result = CallMember(*object.Get(), type, *member, values);
        if (FAILED(result) && m_service && m_service->onRefusal)
            m_service->onRefusal(FullName(type) + '.' + member->name, result);
        return result;
    });
}

/// Anybody may look; only who holds an object may call it.
void Bus::Introspect(const BusMessage& call) {
    const std::string path = sd_bus_message_get_path(call.get());
    const auto liesThere = [&](const auto& entry) { return entry.second.lock()->path == path; };
    const auto found = std::ranges::find_if(m_exported, liesThere);

    std::string xml;
    if (found != m_exported.end())
        xml = ObjectXml(*ComPtr<IUnknown>(found->first).Get());
    else if (m_service && path == kServerPath)
        xml = InterfaceXml(kServerInterface, {&kCreateInstance, &kHandOver});
    else
        throw BusError(SD_BUS_ERROR_UNKNOWN_OBJECT, "No object at " + path);

    CheckBus(sd_bus_reply_method_return(call.get(), "s", ("<node>\n" + xml + "</node>\n").c_str()));
    Flush();
}

void Bus::Answer(const BusMessage& call, BusPeer& caller, const MemberInfo& member, const Handler& handler) {
    const std::string signature = Signature(member, Direction::In);
    if (sd_bus_message_has_signature(call.get(), signature.c_str()) <= 0)
        throw BusError(SD_BUS_ERROR_INVALID_ARGS, "Expected the arguments \"" + signature + '"');

    CallValues values = ReadValues(call.get(), member, Direction::In, caller);
    SetErrorInfo(0, nullptr);
    const HRESULT result = handler(values);
    if (!sd_bus_message_get_expect_reply(call.get()))
        return;
    try {
        Reply(call, caller, member, result, values);
    } catch (const _com_error& unsendable) {
        Reply(call, caller, member, unsendable.Error(), CallValues(values.size()));
    }
}

void Bus::Reply(const BusMessage& call, BusPeer& caller, const MemberInfo& member, HRESULT result,
                const CallValues& values) {
    sd_bus_message* made = nullptr;
    CheckBus(sd_bus_message_new_method_return(call.get(), &made));
    const BusMessage reply = OwnMessage(made);
    CheckBus(sd_bus_message_append_basic(made, 'u', &result));
    WriteValues(made, member, Direction::Out, values, caller);
    if (const std::wstring description = TakeErrorDescription(); FAILED(result) && !description.empty())
        WriteValues(made, kErrorDescription, Direction::Out, {description}, caller);
    Send(reply);
}

void Bus::Refuse(const BusMessage& call, const char* name, const std::string& text) noexcept {
    sd_bus_reply_method_errorf(call.get(), name, "%s", text.c_str());
    Flush();
}

} // namespace Platform
