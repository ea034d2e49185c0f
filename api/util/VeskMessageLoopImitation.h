#pragma once

#include "platform/windows/Messages.h"

#include <cstdint>
#include <map>
#include <memory>

class CMessageFilter {
public:
    /// TRUE keeps the message from being dispatched.
    virtual BOOL PreTranslateMessage(MSG* message) = 0;

protected:
    ~CMessageFilter() = default;
};

class CIdleHandler {
public:
    virtual BOOL OnIdle() = 0;

protected:
    ~CIdleHandler() = default;
};

/// The filters and idle handlers of one frame, which forwards its own two steps here. They are not owned, and may be
/// added more than once. While being called they may add and remove any of them, or end this object: a removed one is
/// not called again, and an added one waits for the next turn. For the UI thread.
class VeskMessageLoopImitation {
public:
    VeskMessageLoopImitation() = default;
    VeskMessageLoopImitation(const VeskMessageLoopImitation&) = delete;
    VeskMessageLoopImitation& operator=(const VeskMessageLoopImitation&) = delete;

    void AddMessageFilter(CMessageFilter* filter);
    void AddIdleHandler(CIdleHandler* handler);

    /// These remove the first occurrence; false when there is none.
    bool RemoveMessageFilter(CMessageFilter* filter);
    bool RemoveIdleHandler(CIdleHandler* handler);

    /// Asks the filters, the one added last first, until one answers TRUE.
    BOOL PreTranslateMessage(MSG* message);

    /// Calls every handler once, in the order of adding. Always FALSE: no further idle turn is wanted.
    BOOL OnIdle(int idleCount = 0);

    /// For those who may outlive the frame, and must then not remove themselves. Locking it prolongs nothing.
    std::weak_ptr<VeskMessageLoopImitation> GetWeak() const { return m_self; }

private:
    // Keyed by a running number, so that a walk finds its place again whatever a call has changed.
    std::map<std::uint64_t, CMessageFilter*> m_messageFilters;
    std::map<std::uint64_t, CIdleHandler*> m_idleHandlers;
    std::uint64_t m_nextNumber = 0;
    std::shared_ptr<VeskMessageLoopImitation> m_self{this, [](VeskMessageLoopImitation*) {}};
};
