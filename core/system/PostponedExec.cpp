#include "core/system/PostponedExec.h"

#include "core/Exceptions.h"
#include "platform/windows/WindowObject.h"

#include <utility>
#include <vector>

namespace VeskCommon {

class PostponedExec::Impl final : public WindowObject {
public:
    Impl() {
        if (!Create())
            throw Tesvil::exception("can't create the window for postponed work");
        m_target = Handle();
    }

    ~Impl() override {
        Destroy();
        RunAll();
    }

    void Post(std::function<void()> work) {
        std::unique_lock lock(m_queueMutex);
        m_queue.push_back(std::move(work));
        lock.unlock();
        PostMessageW(m_target, kRunMessage, 0, 0);
    }

    void Drop() { *m_isDropped = true; }

private:
    using Queue = std::vector<std::function<void()>>;
    static constexpr UINT kRunMessage = WM_USER + 43;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != kRunMessage)
            return WindowObject::OnMessage(message, wParam, lParam);
        RunAll();
        return 0;
    }

    Queue TakeQueue() {
        std::lock_guard lock(m_queueMutex);
        return std::exchange(m_queue, {});
    }

    /// Touches no member once the work runs: that may delete this object.
    void RunAll() {
        const std::shared_ptr<const bool> isDropped = m_isDropped;
        for (const auto& work : TakeQueue()) {
            if (*isDropped)
                return;
            try {
                work();
            } catch (...) {
                // Whoever posted it is no longer there to hear of it.
            }
        }
    }

    /// For other threads: Handle changes when the window ends with its thread.
    HWND m_target;
    std::mutex m_queueMutex;
    Queue m_queue;
    const std::shared_ptr<bool> m_isDropped = std::make_shared<bool>(false);
};

PostponedExec::PostponedExec() : m_impl(std::make_unique<Impl>()) {}

PostponedExec::~PostponedExec() {
    Stop();
}

void PostponedExec::Post(std::function<void()> work) {
    std::lock_guard lock(m_mutex);
    if (work && m_impl)
        m_impl->Post(std::move(work));
}

void PostponedExec::Stop() {
    std::unique_lock lock(m_mutex);
    const std::unique_ptr<Impl> stopped = std::move(m_impl);
    lock.unlock();
}

void PostponedExec::StopAndDrop() {
    std::unique_lock lock(m_mutex);
    const std::unique_ptr<Impl> stopped = std::move(m_impl);
    lock.unlock();

    if (stopped)
        stopped->Drop();
}

} // namespace VeskCommon
