#pragma once

#include "platform/files/ShellFolders.h"
#include "platform/objects/ClassObjects.h"
#include "platform/objects/ComPtr.h"

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

/// Another process has not answered in time.
constexpr HRESULT RPC_E_TIMEOUT = 0x8001011F;

class Bus;

/// The user's bus, or the machine's.
enum class BusKind { Session, System };

/// Offers a class to other processes under a name on a bus (api/idl/BUS.md). Calls arrive through the message
/// loop of the thread that made the server, which is the only one to use it. A thread has one server on a bus at most.
class BusServer {
public:
    struct Service {
        ComPtr<IClassFactory> factory;
        /// For HandOverArguments; says whether the arguments were taken.
        std::function<bool(const std::vector<std::wstring>& arguments)> onArguments;
        /// The last reference of other processes has gone, or a caller has ended and none has any.
        std::function<void()> onLastClientGone;
        /// Whether the user with that number may call, asked at each call. Without it all may.
        std::function<bool(DWORD user)> admits{};
        /// A call that an object has refused, such as "VeskCore.IMap.ShowPos".
        std::function<void(const std::string& call, HRESULT result)> onRefusal{};
        /// How long an object of another process may take to answer this one, apart from what its user may keep
        /// waiting: meanwhile this thread's message loop goes on. Without it all may take for ever.
        std::optional<std::chrono::milliseconds> patience{};
        /// Whether the program is ending: then it waits no longer for the users of other processes either.
        std::function<bool()> isEnding{};
        /// A client answers again that hadn't for longer than that: what was asked of it meanwhile has failed.
        std::function<void()> onClientBack{};
    };

    struct Names {
        std::string first;
        std::string second;      ///< It comes as soon as nobody else has it.
        bool fromSilent = false; ///< The first is taken also from a process that has it, but doesn't answer; on the
                                 ///< session bus only.
    };

    /// Throws _com_error: CO_E_OBJISREG when another process has the name, E_ACCESSDENIED when this one may not have
    /// it, RPC_E_DISCONNECTED when there is no bus.
    BusServer(std::string name, Service service, BusKind bus = BusKind::Session);
    BusServer(Names names, Service service, BusKind bus = BusKind::Session);
    BusServer(const BusServer&) = delete;
    BusServer& operator=(const BusServer&) = delete;
    /// Gives up its names, then drops what other processes hold.
    ~BusServer();

    bool HasClients() const;

    /// Without its names the server still answers its clients, and the calls that are on their way. On the machine's
    /// bus nobody else may call it then, and it must end, for systemd starts no other before that.
    void ReleaseName();
    /// False when another process has it. A factory may then answer CO_E_SERVER_STOPPING, and that process is asked.
    bool TakeName();

private:
    const Names m_names;
    BusKind m_kind;
    std::shared_ptr<Bus> m_bus;
    bool m_hasName = false;
};

/// The number of the user whose call this thread is answering; that of the process for its own calls, and for those to
/// a server that admits all.
DWORD CallingUser();

/// Waits for the server of that name to take the arguments (S_OK) or refuse them (S_FALSE). It is not started for this:
/// RPC_E_DISCONNECTED when it does not run, or ends first. RPC_E_TIMEOUT when it has shown no sign of life for so long.
HRESULT HandOverArguments(const std::string& name, const std::vector<std::wstring>& arguments, DWORD milliseconds);

/// The file by which the session bus starts the server of a name.
class BusServiceFile {
public:
    /// The command is the program's path and its arguments. The folder is one for XDG data; by default the user's own.
    BusServiceFile(const std::string& name, const std::vector<std::string>& command,
                   const std::filesystem::path& dataFolder = UserSharedFilesFolder());

    /// Whether it exists and says just this.
    bool IsCurrent() const;
    HRESULT Write() const;
    /// Succeeds also when there is none.
    HRESULT Remove() const;

private:
    std::filesystem::path m_path;
    std::string m_text;
};

} // namespace Platform
