#pragma once

#include <filesystem>
#include <optional>
#include <string>

namespace Testing {

/// A bus daemon of the test's own. A failure to start it throws.
class PrivateBus {
public:
    PrivateBus(const PrivateBus&) = delete;
    PrivateBus& operator=(const PrivateBus&) = delete;

protected:
    /// The variable tells this process and its children the address while the object exists.
    PrivateBus(const std::string& configuration, const char* addressVariable);
    ~PrivateBus();

private:
    const char* const m_addressVariable;
    std::optional<std::string> m_addressBefore;
    /// It leads a process group, which ends with it: the servers that it has started belong to it.
    int m_daemon = 0;
};

/// For a bus that starts only the servers whose service files lie in the home's ".local/share".
std::string SessionBusConfiguration(const std::filesystem::path& home);

/// It starts only the servers whose service files lie in the scratch folder's ".local/share".
class SessionBus : public PrivateBus {
public:
    SessionBus();
};

/// In place of the machine's, with its rules: it refuses what no policy file allows. It reads the policy and service
/// files that lie below the machine's folder of the test. The services run as the user of the test.
class SystemBus : public PrivateBus {
public:
    SystemBus();
};

} // namespace Testing
