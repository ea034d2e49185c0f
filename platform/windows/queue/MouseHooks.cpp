#include "platform/windows/queue/MouseHooks.h"

#include "platform/system/Errors.h"
#include "platform/windows/queue/ThreadQueue.h"

#include <map>

using namespace Platform;

namespace {

/// Handles grow, so those below the running hook's are of the hooks that were set before it.
thread_local UINT_PTR runningHook = 0;

/// Guarded by the scheduler's lock.
std::map<HHOOK, DWORD>& HookThreads() {
    static auto& threads = *new std::map<HHOOK, DWORD>;
    return threads;
}

UINT_PTR NumberOf(const MouseHook& hook) {
    return reinterpret_cast<UINT_PTR>(hook.handle);
}

LRESULT CallHookBefore(UINT_PTR limit, int code, WPARAM wParam, LPARAM lParam) {
    Lock lock = LockScheduler();
    const std::vector<MouseHook>& hooks = CurrentQueue().mouseHooks;
    const auto after = std::ranges::lower_bound(hooks, limit, {}, NumberOf);
    if (after == hooks.begin())
        return 0;
    const MouseHook hook = *std::prev(after);
    lock.unlock();

    const UINT_PTR outer = std::exchange(runningHook, NumberOf(hook));
    const LRESULT answer = hook.procedure(code, wParam, lParam);
    runningHook = outer;
    return answer;
}

} // namespace

bool Platform::CallMouseHooks(const MSG& message) {
    MOUSEHOOKSTRUCT event{message.pt, message.hwnd};
    return CallHookBefore(UINTPTR_MAX, HC_ACTION, message.message, reinterpret_cast<LPARAM>(&event)) != 0;
}

HHOOK SetWindowsHookExW(int kind, HOOKPROC procedure, HINSTANCE, DWORD threadId) {
    static UINT_PTR lastNumber = 0;
    const bool own = threadId == GetCurrentThreadId();
    const Lock lock = LockScheduler();
    ThreadQueue* queue = own ? &CurrentQueue() : FindQueue(threadId);
    if (kind != WH_MOUSE || !procedure || !queue) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    const auto handle = reinterpret_cast<HHOOK>(++lastNumber);
    queue->mouseHooks.push_back({handle, procedure});
    HookThreads()[handle] = threadId;
    return handle;
}

BOOL UnhookWindowsHookEx(HHOOK handle) {
    const Lock lock = LockScheduler();
    const auto entry = HookThreads().extract(handle);
    if (!entry)
        return Fail(ERROR_INVALID_HANDLE);
    if (ThreadQueue* queue = FindQueue(entry.mapped()))
        std::erase_if(queue->mouseHooks, [&](const MouseHook& hook) { return hook.handle == handle; });
    return TRUE;
}

LRESULT CallNextHookEx(HHOOK, int code, WPARAM wParam, LPARAM lParam) {
    return CallHookBefore(runningHook, code, wParam, lParam);
}
