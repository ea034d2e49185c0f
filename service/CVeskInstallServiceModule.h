#pragma once

#include "platform/Results.h"
#include "service/ProgramFiles.h"

#include <memory>
#include <string>
#include <vector>

namespace Platform {
class BusServer;
}

/// The program: registers itself, or serves its one class to other processes. As a service of the machine it ends with
/// its last object, as an ordinary server some seconds later. All calls run on the thread of Main, one at a time.
class CVeskInstallServiceModule {
public:
    static CVeskInstallServiceModule& Instance();

    /// Takes the words of the command line, and gives the exit code.
    int Main(const std::vector<std::string>& arguments);

    /// Ends after the call at work when an update has replaced the program, whoever still has an object. Or any user
    /// could keep the old one running, with its faults, its publisher and the key that it trusts.
    void EndIfReplaced();

private:
    CVeskInstallServiceModule() = default;

    class Factory;

    HRESULT Start();
    HRESULT Run();

    /// When nobody has an object any more.
    void OnLastClientGone();
    /// After some seconds, unless somebody has an object by then.
    void WithdrawWithoutClients();
    void Withdraw();

    bool m_isService = false;
    const ProgramFiles m_files;
    bool m_isReplaced = false;
    std::unique_ptr<Platform::BusServer> m_server;
    UINT_PTR m_delay = 0; ///< The timer of a server without clients.
};
