#pragma once

#include "platform/objects/BusServer.h"
#include "platform/objects/GlobalInterfaceTable.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

/// The program as a server of objects. Except where noted, it is used on the UI thread.
class VeskModule {
public:
    /// The name on the session bus, which is also the root class's name in the registry.
    static constexpr const char* kBusName = "VeskCore.Vesk";

    /// Any thread. From its first call on, the API's interfaces can cross threads and processes.
    static VeskModule& Instance();

    /// The objects that exist in this process.
    LONG GetLockCount() const;

    /// Any thread.
    HRESULT GetGITPtr(IGlobalInterfaceTable** table);

    /// Writes what is missing of the registry keys and the bus's service file; nothing when all is there. The keys go
    /// to the machine's registry for root, else or failing that to the user's.
    HRESULT RegisterCOMServer();
    HRESULT UnregisterCOMServer();

    struct Handlers {
        /// The arguments of a second start, which waits for the answer: whether they were taken.
        std::function<bool(const std::vector<std::wstring>& arguments)> onArguments;
        /// No other process holds an object any more.
        std::function<void()> onLastClientGone;
        /// One that had not answered for seconds does so again.
        std::function<void()> onClientBack;
        /// Whether the program is ending, and waits for no other process any more.
        std::function<bool()> isEnding;
    };

    /// Offers the root class in this process and, under these names, on the session bus; calls arrive through the
    /// thread's message loop. S_FALSE when there is no bus. CO_E_OBJISREG when another process has the first name: the
    /// class is then offered in this one only, and the call may be repeated.
    HRESULT RegisterClassObjects(Handlers handlers, const Platform::BusServer::Names& names);
    /// Gives up the names, but goes on answering. RegisterClassObjects takes them again; it keeps handlers and names.
    void SuspendClassObjects();
    /// Gives up the names, then drops what other processes hold.
    void RevokeClassObjects();
    bool HasClients() const;

private:
    VeskModule();
    ~VeskModule();

    DWORD m_classCookie = 0;
    std::unique_ptr<Platform::BusServer> m_server;
};
