#include "platform/sync/SharedWork.h"

#include "platform/sync/Scheduler.h"

#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <thread>

namespace Platform {
namespace {

struct Job {
    void Work() try {
        for (int number; (number = next++) < count;)
            part(number);
    } catch (...) {
        next = count;
        if (!failed.test_and_set())
            error = std::current_exception();
    }

    const int count;
    const std::function<void(int)>& part;
    std::atomic<int> next = 0;
    std::atomic_flag failed;
    std::exception_ptr error;
};

/// Threads that sleep between the jobs. They live as long as the process, and nothing needs them: whoever has a job
/// works himself, and waits only for those who have come to help.
class Crew {
public:
    static Crew& Get() {
        static Crew& crew = *new Crew;
        return crew;
    }

    void Run(Job& job) {
        const std::unique_lock alone(m_busy, std::try_to_lock);
        if (!alone)
            return job.Work();

        Offer(&job);
        job.Work();
        Offer(nullptr);
        std::unique_lock lock(m_mutex);
        m_left.wait(lock, [this] { return m_helping == 0; });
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

    void Offer(Job* job) {
        {
            const std::lock_guard lock(m_mutex);
            m_job = job;
            m_offers += job != nullptr;
        }
        if (job)
            m_offered.notify_all();
    }

    void Help() {
        std::unique_lock lock(m_mutex);
        for (std::size_t seen = 0;;) {
            m_offered.wait(lock, [&] { return m_job && m_offers != seen; });
            seen = m_offers;
            Job& job = *m_job;
            ++m_helping;
            lock.unlock();
            job.Work();
            lock.lock();
            if (--m_helping == 0)
                m_left.notify_one();
        }
    }

    std::mutex m_busy; ///< Held by the thread whose job it is.
    std::mutex m_mutex;
    std::condition_variable m_offered;
    std::condition_variable m_left;
    Job* m_job = nullptr;
    std::size_t m_offers = 0; ///< How many jobs there have been.
    int m_helping = 0;
};

/// Who drives a program on the virtual clock looks at all its threads again and again: more of them would slow it down.
bool IsDriven() {
    const Lock lock = LockScheduler();
    return IsClockVirtual();
}

} // namespace

void ShareWork(int count, const std::function<void(int)>& part) {
    Job job{count, part};
    if (count > 1 && !IsDriven())
        Crew::Get().Run(job);
    else
        job.Work();
    if (job.error)
        std::rethrow_exception(job.error);
}

} // namespace Platform
