#pragma once

#include "core/file/UniqueHandle.h"
#include "platform/sync/Sync.h"

namespace VeskUtil {

/// Runs a task on a thread for which nobody waits. The thread shares the task, which needs `Run`, and `Cancel` to ask
/// for an early end.
template <class Task>
class AsyncWorker {
public:
    explicit AsyncWorker(std::shared_ptr<Task> task) : m_task(std::move(task)) {}
    ~AsyncWorker() { m_task->Cancel(); }

    AsyncWorker(const AsyncWorker&) = delete;
    AsyncWorker& operator=(const AsyncWorker&) = delete;

    /// `onFinished` is called on that thread however the task has ended, also when this object is gone; and at once
    /// when there is no thread to be had.
    void Start(const std::function<void(const Task&)>& onFinished) {
        const Tesvil::unique_handle thread(CreateThread([task = m_task, onFinished] {
            try {
                task->Run();
            } catch (...) {
                // The task stays without a result.
            }
            onFinished(*task);
        }));
        if (!thread)
            onFinished(*m_task);
    }

private:
    const std::shared_ptr<Task> m_task;
};

} // namespace VeskUtil
