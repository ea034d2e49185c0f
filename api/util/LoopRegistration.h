#pragma once

#include "api/util/VeskMessageLoopImitation.h"

/// Keeps an idle handler or a message filter in a frame's loop for as long as it lives. The loop may end first.
template <class Handler, auto Add, auto Remove>
class LoopRegistration {
public:
    LoopRegistration(VeskMessageLoopImitation& loop, Handler* handler) : m_loop(loop.GetWeak()), m_handler(handler) {
        (loop.*Add)(handler);
    }
    LoopRegistration(const LoopRegistration&) = delete;
    LoopRegistration& operator=(const LoopRegistration&) = delete;

    ~LoopRegistration() {
        if (const auto loop = m_loop.lock())
            ((*loop).*Remove)(m_handler);
    }

private:
    std::weak_ptr<VeskMessageLoopImitation> m_loop;
    Handler* m_handler;
};

using IdleRegistration = LoopRegistration<CIdleHandler, &VeskMessageLoopImitation::AddIdleHandler,
                                          &VeskMessageLoopImitation::RemoveIdleHandler>;
using FilterRegistration = LoopRegistration<CMessageFilter, &VeskMessageLoopImitation::AddMessageFilter,
                                            &VeskMessageLoopImitation::RemoveMessageFilter>;
