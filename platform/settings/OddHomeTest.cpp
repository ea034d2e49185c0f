#include "platform/files/LockPlace.h"
#include "platform/settings/RegistryBatch.h"
#include "platform/settings/SettingsTrouble.h"
#include "platform/settings/UserSecret.h"
#include "platform/sync/SharedState.h"
#include "platform/sync/Sync.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdarg>
#include <cstdlib>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr const char* kOddHome = "/odd-home";
int lockCalls = 0;

bool LiesInOddHome(int file) {
    char path[4096];
    const ssize_t length = readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof path);
    return std::string_view(path, std::max<ssize_t>(length, 0)).find(kOddHome) != std::string_view::npos;
}

bool IsLockCommand(int command) {
    constexpr int kCommands[] = {F_GETLK, F_SETLK, F_SETLKW, F_OFD_GETLK, F_OFD_SETLK, F_OFD_SETLKW};
    return std::ranges::count(kCommands, command) != 0;
}

} // namespace

// In place of the C library's, for all that the test program calls: a folder of that name has no locks.

extern "C" int fcntl64(int file, int command, ...) {
    va_list rest;
    va_start(rest, command);
    const long argument = va_arg(rest, long);
    va_end(rest);
    lockCalls += IsLockCommand(command);
    if (IsLockCommand(command) && LiesInOddHome(file)) {
        errno = ENOLCK;
        return -1;
    }
    return static_cast<int>(syscall(SYS_fcntl, file, command, argument));
}

extern "C" int fcntl(int file, int command, ...) {
    va_list rest;
    va_start(rest, command);
    const long argument = va_arg(rest, long);
    va_end(rest);
    return fcntl64(file, command, argument);
}

extern "C" int flock(int file, int operation) noexcept {
    if (!LiesInOddHome(file))
        return static_cast<int>(syscall(SYS_flock, file, operation));
    errno = ENOLCK;
    return -1;
}

namespace {

void InHomeWithoutLocks(const std::function<void()>& checks) {
    Testing::InFreshProcess([&] {
        const fs::path home = Testing::ScratchFolder().native() + kOddHome;
        fs::create_directories(home);
        setenv("XDG_CONFIG_HOME", home.c_str(), 1);
        unsetenv("VESK_OBJECTS_FOLDER");
        ASSERT_FALSE(Platform::HasLocks(home));
        ASSERT_TRUE(Platform::HasLocks(Testing::ScratchFolder()));
        checks();
        fs::remove_all(home);
    });
}

LSTATUS Count(const std::wstring& name) {
    HKEY key = nullptr;
    RegCreateKeyExW(HKEY_CURRENT_USER, L"Counts", 0, nullptr, 0, KEY_READ | KEY_WRITE, nullptr, &key, nullptr);
    return RegSetValueExW(key, name.c_str(), 0, REG_BINARY, reinterpret_cast<const BYTE*>("x"), 1);
}

DWORD CountOfValues() {
    HKEY key = nullptr;
    REG_KEY_INFO info{};
    RegOpenKeyExW(HKEY_CURRENT_USER, L"Counts", 0, KEY_READ, &key);
    RegQueryInfoKeyW(key, &info);
    return info.values;
}

/// A distant one takes long for each question.
TEST(OddHome, IsAskedOnceForSettingsThatNobodyChanges) {
    Count(L"a");
    EXPECT_EQ(CountOfValues(), 1u);
    const int before = lockCalls;
    EXPECT_GT(before, 0);
    EXPECT_EQ(CountOfValues(), 1u);
    EXPECT_EQ(lockCalls, before);
}

/// Else it might never get its turn among many.
TEST(OddHome, IsAskedOftenByWhoWaitsToWrite) {
    Testing::InFreshProcess([] {
        Count(L"a");
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        if (fork() == 0) {
            const Platform::RegistryBatch batch;
            Count(L"b");
            _exit(write(ready[1], "x", 1) != 1 || sleep(1) != 0);
        }
        char byte;
        ASSERT_EQ(read(ready[0], &byte, 1), 1);
        const int before = lockCalls;
        EXPECT_EQ(Count(L"c"), ERROR_SUCCESS);
        EXPECT_GT(lockCalls - before, 100);
        wait(nullptr);
    });
}

TEST(OddHome, SettingsOfSeveralProgramsAreAllKeptWithoutLocks) {
    InHomeWithoutLocks([] {
        constexpr int kWriters = 4, kEach = 10;
        for (int writer = 0; writer < kWriters; ++writer)
            if (fork() == 0) {
                bool isSaved = true;
                for (int i = 0; i < kEach; ++i)
                    isSaved &= Count(std::to_wstring(writer * kEach + i)) == ERROR_SUCCESS;
                _exit(!isSaved);
            }
        for (int status = 0; wait(&status) > 0;)
            EXPECT_EQ(status, 0);
        EXPECT_EQ(CountOfValues(), kWriters * kEach);
        const fs::path file = fs::path(std::getenv("XDG_CONFIG_HOME")) / "vesk/registry.db";
        EXPECT_EQ(fs::status(file).permissions(), fs::perms(0600));
    });
}

TEST(OddHome, WaitsNotLongForAnotherProcessWithoutLocks) {
    InHomeWithoutLocks([] {
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        const pid_t other = fork();
        if (other == 0) {
            const Platform::RegistryBatch batch;
            Count(L"0");
            [[maybe_unused]] const auto written = write(ready[1], "x", 1);
            pause();
        }
        char byte;
        ASSERT_EQ(read(ready[0], &byte, 1), 1);
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(Count(L"1"), ERROR_BUSY);
        EXPECT_EQ(Count(L"2"), ERROR_BUSY);
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15)); // half of an urgent change's
        kill(other, SIGKILL);
        waitpid(other, nullptr, 0);
        EXPECT_FALSE(Platform::TakeSettingsTrouble());
        EXPECT_EQ(CountOfValues(), 2u);
    });
}

TEST(OddHome, ObjectsOfAllSessionsStillExcludeOthers) {
    InHomeWithoutLocks([] {
        const HANDLE mutex = CreateMutexW(nullptr, TRUE, L"Global\\VeskOddHomeTest");
        ASSERT_NE(mutex, nullptr);
        const pid_t other = fork();
        if (other == 0) {
            const Platform::SharedState::Record any{.kind = Platform::SharedState::Kind::Mutex};
            const auto same =
                Platform::SharedState::Open(Platform::SharedState::PathOf(L"Global\\VeskOddHomeTest"), any, false);
            _exit(!same || same->TryHold());
        }
        int status = -1;
        waitpid(other, &status, 0);
        EXPECT_EQ(status, 0);
    });
}

TEST(OddHome, WhatOthersHavePutInItsPlaceIsRefused) {
    Testing::InFreshProcess([] {
        constexpr uid_t kStranger = 54321;
        if (geteuid() != 0)
            return;
        const fs::path folder = "/tmp/vesk-objects-" + std::to_string(kStranger);
        fs::create_directory(folder); // root's
        ASSERT_EQ(seteuid(kStranger), 0);
        const fs::path refused = Platform::LocalLockFolder();
        ASSERT_EQ(seteuid(0), 0);
        fs::remove(folder);
        EXPECT_EQ(refused, "");
    });
}

} // namespace
