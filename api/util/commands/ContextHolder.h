#pragma once

#include "api/idl/Contexts.h"
#include "api/util/VeskMessageLoopImitation.h"
#include "platform/objects/ComPtr.h"

/// Holds the bag of values that belongs to the user's current action. The bag is dropped at the first message after an
/// idle turn unless it is kept, so store there only what can be made again.
class ContextHolder : public CMessageFilter, public CIdleHandler {
public:
    /// Keeps whichever bag is current while it exists; afterwards that lasts until the next idle turn has passed.
    class Keeper {
    public:
        explicit Keeper(ContextHolder& holder) : m_holder(holder) { ++m_holder.m_keepers; }
        Keeper(const Keeper&) = delete;
        Keeper& operator=(const Keeper&) = delete;
        ~Keeper();

    private:
        ContextHolder& m_holder;
    };

    /// Null only when there is no bag and none is to be made. The program's own bags are IContextBase2 too.
    ComPtr<VeskCore::IContextBase> GetContext(bool create = true);
    void SetContext(ComPtr<VeskCore::IContextBase> context);

    /// Never handles the message.
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnIdle() override;

protected:
    ~ContextHolder() = default;

private:
    ComPtr<VeskCore::IContextBase> m_context;
    bool m_idlePassed = false;
    int m_keepers = 0;
};
