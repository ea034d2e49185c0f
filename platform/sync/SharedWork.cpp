#include "platform/sync/SharedWork.h"

#include "platform/sync/Scheduler.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace Platform {
namespace {

/// Who drives a program on the virtual clock looks at all its threads again and again: more of them would slow it down.
bool HasHelpers() {
    static const bool hasCores = std::thread::hardware_concurrency() > 1;
    const Lock lock = LockScheduler();
    return hasCores && (!IsClockVirtual() || DoesClockJump());
}

} // namespace

/// Threads that sleep between the works. They live as long as the process, and nothing needs them: whoever has work
/// does it himself in the end, and waits only for those who have come to help.
class SharedWork::Crew {
public:
    static Crew& Get() {
        static Crew& crew = *new Crew;
        return crew;
    }

    void Add(SharedWork& work) {
        {
            const std::lock_guard lock(m_mutex);
            // What a helper shares goes first: others wait for the work that it is part of.
            m_works.insert(s_isHelper ? m_works.begin() : m_works.end(), &work);
        }
        work.m_count == 1 ? m_added.notify_one() : m_added.notify_all();
    }

    /// Returns when nobody is at it any more.
    void Remove(const SharedWork& work) {
        std::unique_lock lock(m_mutex);
        std::erase(m_works, &work);
        m_left.wait(lock, [&] { return work.m_helping == 0; });
    }

private:
    Crew() {
        try {
            for (unsigned core = 1; core < std::thread::hardware_concurrency(); ++core)
                std::thread(&Crew::Help, this).detach();
        } catch (const std::system_error&) {
            // Where memory is short, those that have started are enough.
        }
    }

    void Help() {
        s_isHelper = true;
        std::unique_lock lock(m_mutex);
        while (true) {
            auto open = m_works.end();
            m_added.wait(lock, [&] {
                open = std::ranges::find_if(m_works, &SharedWork::HasParts);
                return open != m_works.end();
            });
            SharedWork& work = **open;
            ++work.m_helping;
            lock.unlock();
            work.DoPart();
            lock.lock();
            if (--work.m_helping == 0)
                m_left.notify_all();
        }
    }

    static inline thread_local bool s_isHelper = false;

    std::mutex m_mutex;
    std::condition_variable m_added;
    std::condition_variable m_left;
    std::vector<SharedWork*> m_works;
};

SharedWork::SharedWork(int count, std::function<void(int)> part)
    : m_isShared(HasHelpers()), m_count(count), m_part(std::move(part)) {
    if (m_isShared)
        Crew::Get().Add(*this);
}

SharedWork::~SharedWork() {
    m_next = m_count;
    AwaitHelpers();
}

void SharedWork::Finish() {
    while (DoPart()) {
    }
    AwaitHelpers();
    if (m_error)
        std::rethrow_exception(m_error);
}

void SharedWork::AwaitHelpers() {
    if (m_isShared)
        Crew::Get().Remove(*this);
}

bool SharedWork::DoPart() try {
    const int number = m_next++;
    if (number >= m_count)
        return false;
    m_part(number);
    return true;
} catch (...) {
    m_next = m_count;
    if (!m_hasFailed.test_and_set())
        m_error = std::current_exception();
    return false;
}

void ShareWork(int count, const std::function<void(int)>& part) {
    if (count > 1)
        SharedWork(count, part).Finish();
    else if (count == 1)
        part(0);
}

} // namespace Platform
