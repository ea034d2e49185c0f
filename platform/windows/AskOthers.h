#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>

// How a window waits for somebody else, such as another program, a server or the desktop, who may never answer.
//
// The question is put on a thread of its own, which is left behind if need be. Meanwhile the loop of the asking thread
// goes on (ThreadLoop.h), so all its windows live. The wait ends with the answer, when the time is over, or when the
// user goes on: with a key, a button, the wheel, or by closing a window. What he does is only handled after the wait,
// so he works with what he sees, and a late answer reaches nobody. An answer that comes at once is taken even so, for
// who types ahead has not given up.

namespace Platform {

/// As AskOthers, for a question that keeps its answer itself.
bool AwaitOthers(std::function<void()> question, std::chrono::milliseconds patience);

/// The same for one that needs several answers and counts them: the patience is for each.
bool AwaitAnswers(std::function<void(std::atomic<int>& count)> question, std::chrono::milliseconds patience);

/// Nothing when no answer has come. The question must own all that it uses; what it throws in time comes out here.
template <class Question, class Answer = std::invoke_result_t<Question&>>
std::optional<Answer> AskOthers(Question question, std::chrono::milliseconds patience) {
    const auto owned = std::make_shared<Question>(std::move(question));
    const auto answer = std::make_shared<std::optional<Answer>>();
    const bool hasCome = AwaitOthers([=] { answer->emplace((*owned)()); }, patience);
    return hasCome ? std::move(*answer) : std::nullopt;
}

/// Whether the user has done something that the calling thread has yet to read. After a wait without an answer, he then
/// no longer cares about it.
bool HasUserGoneOn();

} // namespace Platform
