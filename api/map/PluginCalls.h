#pragma once

#include "api/util/ApiCall.h"

#include <memory>

// For the wrappers through which the map engine calls a plug-in.

/// Whatever the plug-in fails with ends the body and goes no further.
template <class Body>
void IgnoreFailure(Body&& body) noexcept {
    ApiCall([&] { body(); });
}

/// The same for a body with an answer.
template <class Answer, class Body>
Answer AnswerOr(Answer fallback, Body&& body) noexcept {
    IgnoreFailure([&] { fallback = body(); });
    return fallback;
}

/// The base of a wrapper whose plug-in may remove it while the wrapper is calling that plug-in.
class RemovableWrapper {
public:
    /// Holds off the end that Retire brings.
    [[nodiscard]] std::shared_ptr<const void> KeepAlive() const { return m_owner; }
    bool IsRetired() const { return !m_owner; }

    /// Takes the pointer that owns this wrapper, and ends it: at once, or when the last result of KeepAlive goes.
    void Retire(std::shared_ptr<void> self) { *std::exchange(m_owner, nullptr) = std::move(self); }

private:
    std::shared_ptr<std::shared_ptr<void>> m_owner = std::make_shared<std::shared_ptr<void>>();
};
