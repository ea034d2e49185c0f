#pragma once

#include "core/file/UniqueHandle.h"
#include "platform/sync/Sync.h"
#include "update/protocol/Stopping.h"

#include <memory>
#include <mutex>
#include <optional>

namespace UpdateUtil {

/// The way back for the answer to one question. Any thread may use it, also after the asker has gone.
template <class Value>
class Reply {
public:
    /// Calls `ask` with a shared Reply, and waits for the answer. Throws InterruptedException on the stop, and when the
    /// question is dropped: when the last owner of the Reply lets it go unanswered.
    template <class Ask>
    static Value Await(HANDLE stopEvent, Ask ask) {
        const auto state = std::make_shared<State>();
        ask(std::shared_ptr<Reply>(new Reply(state)));
        WaitUnlessStopped(state->over.get(), stopEvent);

        const std::lock_guard lock(state->mutex);
        if (!state->answer)
            throw InterruptedException();
        return *state->answer;
    }

    ~Reply() {
        if (const auto state = m_state.lock())
            SetEvent(state->over.get());
    }

    bool IsAwaited() const { return !m_state.expired(); }

    void Give(Value answer) {
        if (const auto state = m_state.lock()) {
            const std::lock_guard lock(state->mutex);
            state->answer = std::move(answer);
            SetEvent(state->over.get());
        }
    }

private:
    struct State {
        const Tesvil::unique_handle over{CreateEventW(nullptr, TRUE, FALSE, nullptr)};
        std::mutex mutex;
        std::optional<Value> answer;
    };

    explicit Reply(std::weak_ptr<State> state) : m_state(std::move(state)) {}

    const std::weak_ptr<State> m_state;
};

} // namespace UpdateUtil
