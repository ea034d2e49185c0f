#pragma once

#include "platform/objects/ClassObjects.h"
#include "platform/objects/ComPtr.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Platform {

class Bus;

/// Offers a class to other processes under a name on the session bus (api/idl/BUS.md). Calls arrive through the message
/// loop of the thread that made the server, which is the only one to use it. A thread has one server at most.
class BusServer {
public:
    struct Service {
        ComPtr<IClassFactory> factory;
        /// For HandOverArguments; says whether the arguments were taken.
        std::function<bool(const std::vector<std::wstring>& arguments)> onArguments;
        /// The last reference of other processes has gone, or a caller has ended and none has any.
        std::function<void()> onLastClientGone;
    };

    /// Throws _com_error: CO_E_OBJISREG when another process has the name, RPC_E_DISCONNECTED when there is no bus.
    BusServer(std::string name, Service service);
    BusServer(const BusServer&) = delete;
    BusServer& operator=(const BusServer&) = delete;
    /// Gives up the name, then drops what other processes hold.
    ~BusServer();

    bool HasClients() const;

    /// Without its name the server still answers its clients, and the calls that are on their way.
    void ReleaseName();
    /// False when another process has it.
    bool TakeName();

private:
    std::string m_name;
    std::shared_ptr<Bus> m_bus;
    bool m_hasName = false;
};

/// Waits, without a limit, for the server of that name to take the arguments (S_OK) or refuse them (S_FALSE). It is not
/// started for this: RPC_E_DISCONNECTED when it does not run, or ends first.
HRESULT HandOverArguments(const std::string& name, const std::vector<std::wstring>& arguments);

/// The file, in the user's XDG data folder, by which the session bus starts the server of a name.
class BusServiceFile {
public:
    /// The command is the program's path and its arguments.
    BusServiceFile(const std::string& name, const std::vector<std::string>& command);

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
