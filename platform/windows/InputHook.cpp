#include "platform/windows/InputHook.h"

#include "platform/windows/Swipe.h"
#include "platform/windows/queue/ThreadQueue.h"

#include <vector>

namespace {

/// The newest first.
std::vector<std::weak_ptr<InputHook::Function>>& ThreadHooks() {
    thread_local std::vector<std::weak_ptr<InputHook::Function>> hooks;
    return hooks;
}

bool IsInput(UINT message) {
    return (message >= WM_KEYFIRST && message <= WM_KEYLAST) || (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) ||
           (message >= WM_NCMOUSEMOVE && message <= WM_NCMBUTTONDBLCLK) || message == WM_MOUSELEAVE ||
           message == WM_SWIPE;
}

/// Not the hook itself, which may end while its function waits. Null when it has.
InputHook::Function FunctionOf(const std::weak_ptr<InputHook::Function>& hook) {
    const auto living = hook.lock();
    return living ? *living : nullptr;
}

} // namespace

InputHook::InputHook(Function function) : m_function(std::make_shared<Function>(std::move(function))) {
    auto& hooks = ThreadHooks();
    std::erase_if(hooks, [](const auto& hook) { return hook.expired(); });
    hooks.insert(hooks.begin(), m_function);
}

bool Platform::OfferToInputHooks(const MSG& message) {
    if (!IsInput(message.message) || ThreadHooks().empty())
        return false;

    Lock lock = LockScheduler();
    const HandlerScope scope;
    lock.unlock();

    const auto hooks = ThreadHooks();
    for (const auto& hook : hooks)
        if (const InputHook::Function function = FunctionOf(hook); function && function(message))
            return true;
    return false;
}
