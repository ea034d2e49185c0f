#pragma once

#include <atomic>
#include <exception>
#include <functional>

namespace Platform {

/// Work in parts that other cores do while its owner goes on with something else.
class SharedWork {
public:
    /// From now on, `part` is called with each number from 0 to `count` - 1, in any order and on several cores at once.
    SharedWork(int count, std::function<void(int)> part);
    /// Without Finish, parts that nobody has begun are left undone.
    ~SharedWork();
    SharedWork(const SharedWork&) = delete;
    SharedWork& operator=(const SharedWork&) = delete;

    /// Does what is left, and returns when every call has. Once a part has thrown, no other begins, and this throws the
    /// same.
    void Finish();

private:
    class Crew;

    bool HasParts() const { return m_next < m_count; }
    /// False when none is left.
    bool DoPart();
    void AwaitHelpers();

    const bool m_isShared;
    const int m_count;
    const std::function<void(int)> m_part;
    std::atomic<int> m_next = 0;
    std::atomic_flag m_hasFailed;
    std::exception_ptr m_error;
    int m_helping = 0; ///< Of the crew, which guards it.
};

/// Calls `part` with each number from 0 to `count` - 1, and returns when every call has. Meant for short work between
/// two messages.
void ShareWork(int count, const std::function<void(int)>& part);

} // namespace Platform
