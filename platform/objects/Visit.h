#pragma once

namespace Platform {

class Additions;
class Guest;

/// What a thread is at: code of a guest's, the program's code for one or for a client on the bus, or the program's own.
struct Visit {
    Guest* guest = nullptr;
    bool isInProgram = false;
    Additions* ofClient = nullptr; ///< Only while the program works for a client.
};

/// Gives what the calling thread was at until now.
Visit ChangeVisit(Visit next);

/// The thread is at that until the end of this.
class VisitScope {
public:
    explicit VisitScope(Visit visit) : m_before(ChangeVisit(visit)) {}
    VisitScope(const VisitScope&) = delete;
    VisitScope& operator=(const VisitScope&) = delete;
    ~VisitScope() { ChangeVisit(m_before); }

private:
    const Visit m_before;
};

} // namespace Platform
