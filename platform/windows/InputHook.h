#pragma once

#include "platform/windows/Messages.h"

#include <functional>
#include <memory>

/// In place of a WH_MOUSE hook, and for keys too.
/// While it lives, its function sees each key and mouse message, and WM_MOUSELEAVE, that the thread which made it takes
/// from its queue, in whichever loop. When it answers true, the loop gets WM_NULL instead. The newest hook comes first.
/// The function may run loops of its own, and make and destroy hooks.
class InputHook {
public:
    using Function = std::function<bool(const MSG& message)>;

    explicit InputHook(Function function);
    InputHook(const InputHook&) = delete;
    InputHook& operator=(const InputHook&) = delete;

private:
    std::shared_ptr<Function> m_function;
};

namespace Platform {

/// For the queue, without its lock. True when a hook has taken the message.
bool OfferToInputHooks(const MSG& message);

} // namespace Platform
