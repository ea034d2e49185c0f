#pragma once

#include <functional>
#include <memory>
#include <string_view>

// Whose code a thread runs. Windows, timers and all else that outlasts a call remember it.

namespace Platform {

class Additions;

/// Code in the program's process that isn't the program's own (objects/Guest.h).
class GuestCode : public std::enable_shared_from_this<GuestCode> {
public:
    /// Called by each thread that begins to run this code, or the program's for it, with 1, and with -1 when it ceases.
    using CountThread = std::function<void(int change)>;

    /// `countThread` may be null, and must not throw.
    explicit GuestCode(CountThread countThread) : m_countThread(std::move(countThread)) {}
    GuestCode(const GuestCode&) = delete;
    GuestCode& operator=(const GuestCode&) = delete;
    virtual ~GuestCode() = default;

    /// The guest's that is running on this thread; null for the program's.
    static std::shared_ptr<GuestCode> GetRunning();

    /// Runs a part of the owner's code that isn't a method of an object; null is the program. What it throws never
    /// passes through others' code: a guest's failure ends here, and the program's comes out of ThrowKeptFailure.
    template <class Work>
    static void RunFor(const std::shared_ptr<GuestCode>& owner, std::string_view what, const Work& work) {
        if (IsRunning(owner.get()))
            work();
        else if (owner)
            owner->Run(what, std::cref(work));
        else
            RunForCaller(std::cref(work));
    }

private:
    friend struct Visit ChangeVisit(struct Visit next);
    friend Additions* GetCallersAdditions();

    virtual void Run(std::string_view what, const std::function<void()>& work) = 0;
    /// What notes the guest's additions at present; may be null.
    virtual Additions* GetAdditions() const = 0;

    /// Whether the thread runs code of this guest's; for null, of the program's.
    static bool IsRunning(const GuestCode* owner);
    /// Runs the program's code, which a guest has called.
    static void RunForCaller(const std::function<void()>& work) noexcept;

    const CountThread m_countThread;
};

/// What a thread is at: code of a guest's, the program's code for one or for a client on the bus, or the program's own.
struct Visit {
    GuestCode* guest = nullptr;
    bool isInProgram = false;
    Additions* ofClient = nullptr; ///< Only while the program works for a client.
};

/// Gives what the calling thread was at until now.
Visit ChangeVisit(Visit next);

/// Those of the guest or client for whom the program is working on this thread; null when it works for itself.
Additions* GetCallersAdditions();

/// Throws what the program's code on this thread has thrown to a guest, for the program's message loop to report.
void ThrowKeptFailure();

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
