#pragma once

namespace Testing {

/// A session bus of the test's own, which this process and its children use while the object exists. It starts only the
/// servers whose service files lie in the scratch folder's ".local/share". A failure to start it throws.
class SessionBus {
public:
    SessionBus();
    ~SessionBus();
    SessionBus(const SessionBus&) = delete;
    SessionBus& operator=(const SessionBus&) = delete;

private:
    /// It leads a process group, which ends with it: the servers that it has started belong to it.
    int m_daemon = 0;
};

} // namespace Testing
