#include "platform/sync/Sync.h"

#include "platform/sync/SharedWork.h"
#include "platform/system/Errors.h"
#include "testing/TestFiles.h"

#include <atomic>
#include <csignal>
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr DWORD kLongEnough = 300'000;

/// Runs `work` in another process, which then stays until it is killed.
class OtherProcess {
public:
    explicit OtherProcess(const std::function<void()>& work) : m_id(fork()) {
        if (m_id != 0)
            return;
        work();
        for (;;)
            pause();
    }

    ~OtherProcess() {
        kill(m_id, SIGKILL);
        waitpid(m_id, nullptr, 0);
    }

private:
    pid_t m_id;
};

/// An object that another process is about to make.
HANDLE Await(HANDLE (*find)()) {
    for (const DWORD start = GetTickCount(); GetTickCount() - start < kLongEnough; Sleep(1))
        if (const HANDLE object = find())
            return object;
    return nullptr;
}

void RunOnThread(const std::function<void()>& work) {
    const HANDLE thread = CreateThread(work);
    ASSERT_EQ(WaitForSingleObject(thread, kLongEnough), WAIT_OBJECT_0);
    CloseHandle(thread);
}

TEST(Sync, OnlyAutomaticEventsAreResetByAWait) {
    for (const wchar_t* name : {L"", L"Local\\Событие"}) {
        const HANDLE events[] = {CreateEventW(nullptr, FALSE, TRUE, name), CreateEventW(nullptr, TRUE, TRUE, nullptr)};
        EXPECT_EQ(WaitForMultipleObjects(2, events, FALSE, 0), WAIT_OBJECT_0);
        EXPECT_EQ(WaitForMultipleObjects(2, events, FALSE, 0), WAIT_OBJECT_0 + 1);
        EXPECT_EQ(WaitForMultipleObjects(2, events, FALSE, 0), WAIT_OBJECT_0 + 1);
        ResetEvent(events[1]);
        EXPECT_EQ(WaitForMultipleObjects(2, events, FALSE, 1), WAIT_TIMEOUT);
        std::ranges::for_each(events, CloseHandle);
        EXPECT_EQ(WaitForSingleObject(events[0], 0), WAIT_FAILED);
    }
}

TEST(Sync, ANameLivesAsLongAsItsHandles) {
    const HANDLE first = CreateEventW(nullptr, TRUE, TRUE, L"Local\\Name");
    EXPECT_EQ(GetLastError(), ERROR_SUCCESS);
    const HANDLE second = CreateEventW(nullptr, TRUE, FALSE, L"Name");
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    EXPECT_EQ(WaitForSingleObject(second, 0), WAIT_OBJECT_0);
    EXPECT_EQ(OpenMutexW(SYNCHRONIZE, FALSE, L"Global\\Name"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(CreateMutexW(nullptr, FALSE, L"Name"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);

    CloseHandle(first);
    CloseHandle(second);
    EXPECT_EQ(OpenMutexW(SYNCHRONIZE, FALSE, L"Name"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    const HANDLE fresh = CreateEventW(nullptr, TRUE, FALSE, L"Name");
    EXPECT_EQ(WaitForSingleObject(fresh, 0), WAIT_TIMEOUT);
    CloseHandle(fresh);
}

TEST(Sync, AMutexBelongsToOneThreadUntilThatEnds) {
    const HANDLE mutex = CreateMutexW(nullptr, TRUE, L"Local\\Held");
    EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_OBJECT_0);
    EXPECT_TRUE(ReleaseMutex(mutex));
    RunOnThread([&] {
        EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_TIMEOUT);
        EXPECT_FALSE(ReleaseMutex(mutex));
        EXPECT_EQ(GetLastError(), ERROR_NOT_OWNER);
    });
    EXPECT_TRUE(ReleaseMutex(mutex));
    RunOnThread([&] { EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_OBJECT_0); });
    EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_ABANDONED);
    CloseHandle(mutex);
}

TEST(Sync, AMutexHeldByAKilledProcessCanBeTaken) {
    std::optional<OtherProcess> holder([] { CreateMutexW(nullptr, TRUE, L"Global\\Access"); });
    const HANDLE mutex = Await([] { return OpenMutexW(SYNCHRONIZE, FALSE, L"Global\\Access"); });
    EXPECT_EQ(WaitForSingleObject(mutex, 20), WAIT_TIMEOUT);
    holder.reset();
    EXPECT_EQ(WaitForSingleObject(mutex, kLongEnough), WAIT_ABANDONED);
    EXPECT_TRUE(ReleaseMutex(mutex));
    EXPECT_EQ(WaitForSingleObject(mutex, 0), WAIT_OBJECT_0);
    CloseHandle(mutex);
}

TEST(Sync, EventsWakeOtherProcesses) {
    const OtherProcess other([] {
        WaitForSingleObject(CreateEventW(nullptr, FALSE, FALSE, L"Local\\Question"), INFINITE);
        SetEvent(CreateEventW(nullptr, FALSE, FALSE, L"Local\\Answer"));
    });
    const HANDLE answer = CreateEventW(nullptr, FALSE, FALSE, L"Local\\Answer");
    const HANDLE question = Await([] {
        const HANDLE event = CreateEventW(nullptr, FALSE, FALSE, L"Local\\Question");
        return GetLastError() == ERROR_ALREADY_EXISTS || !CloseHandle(event) ? event : nullptr;
    });
    EXPECT_EQ(WaitForSingleObject(answer, 200), WAIT_TIMEOUT) << "after such a time neither side polls any more";
    SetEvent(question);
    EXPECT_EQ(WaitForSingleObject(answer, kLongEnough), WAIT_OBJECT_0);
    CloseHandle(question);
    CloseHandle(answer);
}

TEST(Sync, TheVirtualClockEndsWaitsInTheirOrder) {
    constexpr DWORD kHour = 3'600'000;
    const VirtualClock clock;
    const DWORD start = GetTickCount();
    std::vector<DWORD> hours;
    const auto sleepAndNote = [&](DWORD count) {
        Sleep(count * kHour);
        hours.push_back((GetTickCount() - start) / kHour);
    };
    const HANDLE threads[] = {CreateThread([&] { sleepAndNote(3); }), CreateThread([&] { sleepAndNote(1); })};
    sleepAndNote(2);
    EXPECT_EQ(WaitForSingleObject(threads[0], 1), WAIT_TIMEOUT);
    EXPECT_EQ(WaitForSingleObject(threads[0], INFINITE), WAIT_OBJECT_0);
    EXPECT_THAT(hours, testing::ElementsAre(1, 2, 3));
    EXPECT_EQ(GetTickCount() - start, 3 * kHour);
    std::ranges::for_each(threads, CloseHandle);
}

TEST(SharedWork, EveryPartIsDoneOnceBeforeTheCallReturns) {
    const auto share = [] {
        for (int round = 0; round < 500; ++round) {
            std::vector<std::atomic<int>> done(round % 40);
            Platform::ShareWork(static_cast<int>(done.size()), [&](int part) { ++done[part]; });
            ASSERT_TRUE(std::ranges::all_of(done, [](int times) { return times == 1; })) << round;
        }
    };
    std::jthread beside(share);
    share();
}

TEST(SharedWork, AFailureOfAPartComesOutOfTheCall) {
    const auto fail = [](int part) {
        if (part == 7)
            throw std::out_of_range("7");
    };
    EXPECT_THROW(Platform::ShareWork(50, fail), std::out_of_range);
}

TEST(SharedWork, IsDoneWhileItsOwnerGoesOnOrInTheEnd) {
    for (int round = 0; round < 500; ++round) {
        std::atomic<int> done = 0;
        {
            Platform::SharedWork beside(3, [&](int) { Platform::ShareWork(5, [&](int) { ++done; }); });
            Platform::ShareWork(7, [](int) {});
            if (round % 2 == 0)
                beside.Finish();
        }
        ASSERT_TRUE(round % 2 == 0 ? done == 15 : done % 5 == 0) << round << ' ' << done;
    }
}

TEST(NamedObjects, NoOtherUserCanOpenThem) {
    namespace fs = std::filesystem;
    const std::string isolated = std::getenv("VESK_OBJECTS_FOLDER");
    unsetenv("VESK_OBJECTS_FOLDER");
    unsetenv("XDG_RUNTIME_DIR");
    const HANDLE objects[] = {CreateMutexW(nullptr, FALSE, L"Local\\Own"),
                              CreateMutexW(nullptr, FALSE, L"Global\\Own")};
    setenv("VESK_OBJECTS_FOLDER", isolated.c_str(), 1);

    for (const char* base : {".cache", ".config/vesk"}) {
        const fs::path folder = Testing::ScratchFolder() / base / "vesk-objects";
        EXPECT_EQ(fs::status(folder).permissions(), fs::perms::owner_all);
        EXPECT_FALSE(fs::is_empty(folder));
    }
    for (const HANDLE object : objects)
        EXPECT_TRUE(CloseHandle(object));
}

} // namespace
