#pragma once

#include "platform/objects/BusServer.h"
#include "platform/objects/bus/BusConnection.h"
#include "platform/objects/bus/BusPeer.h"

#include <deque>

namespace Platform {

/// An object that peers hold. It keeps its path for as long as one of them does; a path is never used again.
struct ExportedObject {
    std::string path;
    ComPtr<IUnknown> object;
};

/// A thread's objects on a bus, and its way to those of others. It stays connected while a server or a proxy
/// holds it. Failures throw _com_error.
class Bus final : public BusConnection {
public:
    static constexpr const char* kUnknownInterface = "Objects.IUnknown";
    static constexpr const char* kIntrospectable = "org.freedesktop.DBus.Introspectable";

    static std::shared_ptr<Bus> OfThisThread(BusKind kind);
    ~Bus() override;
    std::shared_ptr<Bus> Shared() { return std::static_pointer_cast<Bus>(shared_from_this()); }

    /// What answers at the path "/".
    void Serve(BusServer::Service service);
    /// Also drops what peers hold.
    void StopServing();
    bool HasClients() const { return !m_exported.empty(); }

    /// Calls of the server with that name.
    ComPtr<IUnknown> CreateInstance(const std::string& name);
    HRESULT HandOverArguments(const std::string& name, const std::vector<std::wstring>& arguments,
                              std::chrono::milliseconds patience);

    std::shared_ptr<const ExportedObject> Export(const ComPtr<IUnknown>& identity);
    /// False for a path that Export has made for another connection: this one, or that of a server which has ended.
    static bool MayBePathOf(const std::string& uniqueName, const std::string& path);

    /// Whose call this thread is answering, if the server asks for that.
    static std::optional<DWORD> CallingUser();

    /// As the service has it that was served last.
    std::optional<std::chrono::milliseconds> GetPatience() const { return m_patience; }
    /// Null when the peer takes longer than this thread can still wait for all of them together. What it has waited
    /// comes back slowly: neither many that sleep nor one that always answers late can hold it up for long.
    BusMessage CallWithPatience(const BusMessage& call, bool isBusy);
    /// Waits for as long as the peer's user likes. Null when the program ends first.
    BusMessage CallUnhurried(const BusMessage& call);

private:
    using Handler = std::function<HRESULT(CallValues&)>;
    using Clock = std::chrono::steady_clock;

    struct WaitingCall {
        std::shared_ptr<BusPeer> caller;
        BusMessage call;
    };

    explicit Bus(BusKind kind);

    std::function<void()> OnCall(const BusMessage& call) override;
    std::function<void()> OnPeerGone(const std::string& uniqueName) override;
    void OnLateReply(const std::string& uniqueName) override;
    void OnBusGone() override;

    std::shared_ptr<BusPeer> PeerOf(const BusMessage& message);
    /// With a patience, the server is not started.
    HRESULT CallServer(const std::string& name, const MemberInfo& member, CallValues& values,
                       std::optional<std::chrono::milliseconds> patience = std::nullopt);

    void TakeTurn();
    void Handle(const BusMessage& call, const std::shared_ptr<BusPeer>& caller);
    void Dispatch(const BusMessage& call, BusPeer& caller);
    std::optional<DWORD> AdmittedUser(BusPeer& caller) const;
    void DispatchToServer(const BusMessage& call, BusPeer& caller);
    void DispatchToObject(const BusMessage& call, BusPeer& caller);
    void Introspect(const BusMessage& call);
    void Answer(const BusMessage& call, BusPeer& caller, const MemberInfo& member, const Handler& handler);
    void Reply(const BusMessage& call, BusPeer& caller, const MemberInfo& member, HRESULT result,
               const CallValues& values);
    void Refuse(const BusMessage& call, const char* name, const std::string& text) noexcept;
    void ReportIfWithoutClients();

    const std::string m_pathPrefix;
    std::uint64_t m_lastNumber = 0;
    std::optional<BusServer::Service> m_service;
    std::optional<std::chrono::milliseconds> m_patience;
    Clock::duration m_waited{}; ///< As of the end of the last wait.
    Clock::time_point m_lastWait;
    int m_depth = 0; ///< of calls that came while this thread waited for the end of others
    std::deque<std::function<void()>> m_putOff;
    /// The waiting calls of each user, when the service admits users. They go with their caller.
    std::map<DWORD, std::deque<WaitingCall>> m_waiting;
    DWORD m_lastUser = 0;
    std::map<IUnknown*, std::weak_ptr<const ExportedObject>> m_exported; ///< Each takes itself out.
    std::map<std::string, std::shared_ptr<BusPeer>> m_peers;
};

} // namespace Platform
