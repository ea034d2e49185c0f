#include "platform/sync/Sync.h"

#include "platform/PluginCalls.h"
#include "platform/sync/Scheduler.h"
#include "platform/sync/SharedState.h"
#include "platform/sync/Waitable.h"
#include "platform/system/Errors.h"

#include <map>
#include <thread>

using namespace Platform;

namespace {

using Record = SharedState::Record;

/// An event or a mutex: its record is in memory, or shared when it has a name. Methods need the scheduler's lock.
class SyncObject : public Waitable {
public:
    SyncObject(Record initial, std::unique_ptr<SharedState> shared) : m_shared(std::move(shared)), m_record(initial) {}

    bool NeedsPolling() const override { return m_shared != nullptr; }

    /// Returns the flag as it was.
    bool SetFlag(bool value) {
        return Update([&](Record& record) { record.flag = value; }).flag;
    }

protected:
    Record Update(const std::function<void(Record&)>& change) {
        if (m_shared)
            return m_shared->Update(change);
        const Record before = m_record;
        change(m_record);
        return before;
    }

    std::unique_ptr<SharedState> m_shared;

private:
    Record m_record;
};

class Event final : public SyncObject {
public:
    using SyncObject::SyncObject;

    State TryAcquire() override {
        const Record before = Update([](Record& record) { record.flag = record.flag && record.manualReset; });
        return before.flag ? State::Signalled : State::Unsignalled;
    }

    bool WakeByItself() override { return m_shared->WakeOnChange(); }
};

class Mutex final : public SyncObject {
public:
    Mutex(Record initial, std::unique_ptr<SharedState> shared) : SyncObject(initial, std::move(shared)) {
        {
            const std::lock_guard lock(AllMutex());
            All().push_back(this);
        }
        if (initial.flag && (!m_shared || m_shared->IsNew()))
            Take();
    }

    ~Mutex() override {
        const std::lock_guard lock(AllMutex());
        std::erase(All(), this);
    }

    State TryAcquire() override {
        if (m_holder == GetCurrentThreadId()) {
            ++m_depth;
            return State::Signalled;
        }
        if (m_holder || (m_shared && !m_shared->TryHold()))
            return State::Unsignalled;
        Take();
        return SetFlag(true) ? State::Abandoned : State::Signalled;
    }

    bool Release() {
        if (m_holder != GetCurrentThreadId())
            return false;
        if (--m_depth == 0) {
            SetFlag(false);
            LetGo();
        }
        return true;
    }

private:
    void Take() {
        m_holder = GetCurrentThreadId();
        m_depth = 1;
        thread_local bool watched = false;
        if (!std::exchange(watched, true))
            CurrentWaiter().atExit.push_back(AbandonAllOfThisThread);
    }

    void LetGo() {
        m_holder = 0;
        if (m_shared)
            m_shared->LetGo();
        WakeObjectWaiters();
    }

    static void AbandonAllOfThisThread(Lock&) {
        const std::lock_guard lock(AllMutex());
        for (Mutex* mutex : All())
            if (mutex->m_holder == GetCurrentThreadId())
                mutex->LetGo();
    }

    // The list has a lock of its own: the last reference to a mutex may go with or without the scheduler's.
    static std::mutex& AllMutex() {
        static auto& mutex = *new std::mutex;
        return mutex;
    }

    static std::vector<Mutex*>& All() {
        static auto& all = *new std::vector<Mutex*>;
        return all;
    }

    DWORD m_holder = 0;
    int m_depth = 0;
};

class Thread final : public Waitable {
public:
    State TryAcquire() override { return ended ? State::Signalled : State::Unsignalled; }

    DWORD id = 0;
    bool ended = false;
};

HANDLE Answer(std::shared_ptr<KernelObject> object, DWORD error) {
    SetLastError(error);
    return object ? OpenHandle(std::move(object)) : nullptr;
}

/// All handles of one name stand for one object here, so a mutex knows its holder through any of them.
std::weak_ptr<SyncObject>& KnownObject(const std::string& path) {
    static auto& known = *new std::map<std::string, std::weak_ptr<SyncObject>>;
    return known[path];
}

template <class T>
HANDLE OpenNamed(const wchar_t* name, Record initial, bool create) {
    const std::string path = SharedState::PathOf(name ? name : L"");
    if (path.empty())
        return Answer(nullptr, ERROR_INVALID_NAME);
    const DWORD whenExisting = create ? ERROR_ALREADY_EXISTS : ERROR_SUCCESS;
    if (const auto known = KnownObject(path).lock())
        return dynamic_cast<T*>(known.get()) ? Answer(known, whenExisting) : Answer(nullptr, ERROR_INVALID_HANDLE);

    auto shared = SharedState::Open(path, initial, create);
    if (!shared)
        return nullptr;
    const DWORD outcome = shared->IsNew() ? ERROR_SUCCESS : whenExisting;
    const auto object = std::make_shared<T>(initial, std::move(shared));
    KnownObject(path) = object;
    return Answer(object, outcome);
}

template <class T>
HANDLE Create(const wchar_t* name, Record initial) {
    const Lock lock = LockScheduler();
    if (name && *name)
        return OpenNamed<T>(name, initial, true);
    return Answer(std::make_shared<T>(initial, nullptr), ERROR_SUCCESS);
}

BOOL ChangeEvent(HANDLE handle, bool signalled) {
    const auto event = FromHandle<Event>(handle);
    if (!event)
        return FALSE;
    const Lock lock = LockScheduler();
    event->SetFlag(signalled);
    WakeObjectWaiters();
    return TRUE;
}

void BeginThread(Waiter& waiter, const std::shared_ptr<Thread>& thread) {
    const Lock lock = LockScheduler();
    AdoptWaiter(waiter);
    thread->id = waiter.id;
    WakeObjectWaiters();
}

} // namespace

HANDLE CreateEventW(const void*, BOOL manualReset, BOOL initialState, const wchar_t* name) {
    return Create<Event>(name, {SharedState::Kind::Event, manualReset != FALSE, initialState != FALSE});
}

HANDLE OpenEventW(DWORD, BOOL, const wchar_t* name) {
    const Lock lock = LockScheduler();
    return OpenNamed<Event>(name, {SharedState::Kind::Event}, false);
}

BOOL SetEvent(HANDLE event) {
    return ChangeEvent(event, true);
}

BOOL ResetEvent(HANDLE event) {
    return ChangeEvent(event, false);
}

HANDLE CreateMutexW(const void*, BOOL initialOwner, const wchar_t* name) {
    return Create<Mutex>(name, {.kind = SharedState::Kind::Mutex, .flag = initialOwner != FALSE});
}

HANDLE OpenMutexW(DWORD, BOOL, const wchar_t* name) {
    const Lock lock = LockScheduler();
    return OpenNamed<Mutex>(name, {SharedState::Kind::Mutex}, false);
}

BOOL ReleaseMutex(HANDLE handle) {
    const auto mutex = FromHandle<Mutex>(handle);
    if (!mutex)
        return FALSE;
    const Lock lock = LockScheduler();
    if (mutex->Release())
        return TRUE;
    SetLastError(ERROR_NOT_OWNER);
    return FALSE;
}

HANDLE CreateThread(std::function<void()> work, DWORD* threadId) {
    const auto thread = std::make_shared<Thread>();
    Lock lock = LockScheduler();
    Waiter& waiter = AddWaiter();
    waiter.tracked = true;
    try {
        // Not in the thread: an exception there, for want of memory, would end the program.
        waiter.atExit.push_back([thread](Lock&) {
            thread->ended = true;
            WakeObjectWaiters();
        });
        std::thread([&waiter, thread, work = std::move(work)] {
            BeginThread(waiter, thread);
            work();
        }).detach();
    } catch (const std::exception&) {
        RemoveWaiter(waiter);
        return Answer(nullptr, ERROR_NOT_ENOUGH_MEMORY);
    }
    CurrentWaiter().watchesObjects = true;
    while (!thread->id)
        Block(lock, Pause::Waiting, kNever);
    CurrentWaiter().watchesObjects = false;
    if (threadId)
        *threadId = thread->id;
    return OpenHandle(thread);
}

DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds) {
    return WaitForMultipleObjects(1, &object, FALSE, milliseconds);
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* objects, BOOL waitAll, DWORD milliseconds) {
    if (count == 0 || (waitAll && count > 1)) {
        SetLastError(count == 0 ? ERROR_INVALID_PARAMETER : ERROR_NOT_SUPPORTED);
        return WAIT_FAILED;
    }
    ObjectWait wait({objects, count});
    if (!wait.IsValid())
        return WAIT_FAILED;
    const Instant deadline = DeadlineAfter(milliseconds);
    for (Lock lock = LockScheduler();; wait.BlockUntil(lock, deadline)) {
        const DWORD result = wait.TryAcquire();
        if (result != WAIT_TIMEOUT || Now() >= deadline)
            return result;
    }
}
