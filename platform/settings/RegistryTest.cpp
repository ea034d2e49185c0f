#include "platform/settings/Registry.h"

#include "platform/settings/RegistryBatch.h"
#include "platform/settings/SettingsTrouble.h"
#include "platform/text/CodePages.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <chrono>
#include <csignal>
#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

HKEY Create(HKEY root, const wchar_t* path) {
    HKEY key = nullptr;
    EXPECT_EQ(RegCreateKeyExW(root, path, 0, nullptr, 0, KEY_READ | KEY_WRITE, nullptr, &key, nullptr), ERROR_SUCCESS);
    return key;
}

LSTATUS Set(HKEY key, const std::wstring& name, DWORD type, std::string_view data) {
    return RegSetValueExW(key, name.c_str(), 0, type, reinterpret_cast<const BYTE*>(data.data()), data.size());
}

/// "type:data", or the error number.
std::string Get(HKEY root, const wchar_t* path, const wchar_t* name) {
    HKEY key = nullptr;
    char data[8];
    DWORD type = 0, size = sizeof data;
    LSTATUS status = RegOpenKeyExW(root, path, 0, KEY_READ, &key);
    if (status == ERROR_SUCCESS)
        status = RegQueryValueExW(key, name, nullptr, &type, reinterpret_cast<BYTE*>(data), &size);
    RegCloseKey(key);
    return status ? std::to_string(status) : std::to_string(type) + ':' + std::string(data, size);
}

TEST(Registry, KeepsValuesExactlyAndIgnoresTheCaseOfNames) {
    const HKEY key = Create(HKEY_CURRENT_USER, L"Exact\\Раздел");
    Set(key, L"Имя", REG_DWORD, "old");
    Set(key, L"", REG_BINARY, "");
    Set(key, L"long", REG_SZ, "123456789");
    Set(key, L"имя", 0xFFFFFFFF, std::string("a\0b", 3));
    EXPECT_EQ(Get(HKEY_CURRENT_USER, L"EXACT\\раздел\\", L"ИМЯ"), std::string("4294967295:a\0b", 14));
    EXPECT_EQ(Get(key, nullptr, nullptr), "3:");
    EXPECT_EQ(Get(key, L"", L"long"), "234");
    EXPECT_EQ(Get(HKEY_LOCAL_MACHINE, L"Exact\\Раздел", L"Имя"), "2");

    wchar_t name[16];
    DWORD length = std::size(name);
    EXPECT_EQ(RegEnumValueW(key, 0, name, &length, nullptr, nullptr, nullptr, nullptr), ERROR_SUCCESS);
    EXPECT_STREQ(name, L"Имя");
    EXPECT_EQ(RegEnumKeyW(Create(HKEY_CURRENT_USER, L"exact"), 0, name, std::size(name)), ERROR_SUCCESS);
    EXPECT_STREQ(name, L"Раздел");
    EXPECT_EQ(RegDeleteValueW(key, L"long"), ERROR_SUCCESS);
    EXPECT_EQ(RegDeleteValueW(key, L"long"), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(RegEnumValueW(key, 2, name, &length, nullptr, nullptr, nullptr, nullptr), ERROR_NO_MORE_ITEMS);
}

TEST(Registry, ProcessesThatWriteTogetherAreAllSeenAtOnce) {
    Testing::InFreshProcess([] {
        constexpr int kWriters = 4;
        for (int i = 0; i < kWriters; ++i)
            if (fork() == 0)
                _exit(static_cast<int>(Set(Create(HKEY_CURRENT_USER, L"Race"), std::to_wstring(i), REG_BINARY, "x")));
        for (int status = 0; wait(&status) > 0;)
            EXPECT_EQ(status, 0);
        for (int i = 0; i < kWriters; ++i)
            EXPECT_EQ(Get(HKEY_CURRENT_USER, L"Race", std::to_wstring(i).c_str()), "3:x");
    });
}

TEST(Registry, WhatOthersHaveChangedIsReadAtOnce) {
    Testing::InFreshProcess([] {
        const HKEY key = Create(HKEY_CURRENT_USER, L"Read");
        Set(key, L"", REG_BINARY, "old");
        EXPECT_EQ(Get(key, L"", L""), "3:old");
        if (fork() == 0)
            _exit(static_cast<int>(Set(key, L"", REG_BINARY, "new")));
        wait(nullptr);
        EXPECT_EQ(Get(key, L"", L""), "3:new");

        // Another file that has been changed as often, and by another tool.
        const std::filesystem::path file = Testing::ScratchFolder() / ".config/vesk/registry.db";
        std::string bytes = Testing::ReadBytes(file);
        bytes.replace(bytes.find("new"), 3, "odd");
        bytes[18] = bytes[19] = 2; // changes go to a log beside it
        std::filesystem::rename(Testing::WriteScratchFile(".config/other.db", bytes), file);
        EXPECT_EQ(Get(key, L"", L""), "3:odd");
    });
}

TEST(Registry, TheUsersClassesHideTheMachines) {
    Set(Create(HKEY_CLASSES_ROOT, L"Hidden"), L"", REG_BINARY, "machine");
    EXPECT_EQ(Get(HKEY_LOCAL_MACHINE, L"Software\\Classes\\Hidden", L""), "3:machine");
    Set(Create(HKEY_CURRENT_USER, L"Software\\Classes\\Hidden"), L"", REG_BINARY, "user");
    EXPECT_EQ(Get(HKEY_CLASSES_ROOT, L"Hidden", L""), "3:user");
}

TEST(Registry, AnOrdinaryUserOnlyReadsTheMachinesKeys) {
    Testing::InFreshProcess([] {
        namespace fs = std::filesystem;
        constexpr uid_t kNobody = 65534;
        Set(Create(HKEY_LOCAL_MACHINE, L"Guarded"), L"", REG_BINARY, "x");
        fs::permissions(Testing::ScratchFolder(), fs::perms(0755));
        fs::permissions(Testing::ScratchFolder() / ".machine", fs::perms(0755));
        fs::permissions(Testing::ScratchFolder() / ".machine/vesk/registry.db", fs::perms(0444));
        ASSERT_TRUE(getuid() != 0 || seteuid(kNobody) == 0);

        HKEY key = nullptr;
        EXPECT_EQ(Get(HKEY_LOCAL_MACHINE, L"Guarded", L""), "3:x");
        EXPECT_EQ(RegOpenKeyExW(HKEY_LOCAL_MACHINE, L"Guarded", 0, KEY_WRITE, &key), ERROR_ACCESS_DENIED);
        EXPECT_EQ(RegCreateKeyExW(HKEY_LOCAL_MACHINE, L"New", 0, nullptr, 0, KEY_READ, nullptr, &key, nullptr),
                  ERROR_ACCESS_DENIED);
        ASSERT_EQ(seteuid(getuid()), 0);
        RegOpenKeyExW(HKEY_LOCAL_MACHINE, L"Guarded", 0, KEY_READ, &key);
        EXPECT_EQ(Set(key, L"", REG_BINARY, "y"), ERROR_ACCESS_DENIED);
    });
}

TEST(Registry, WhoReadsTheMachinesKeysHoldsUpNoChange) {
    Testing::InFreshProcess([] {
        Set(Create(HKEY_LOCAL_MACHINE, L"Read"), L"", REG_BINARY, "old");
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t reader = fork();
        if (reader == 0) {
            const Platform::RegistryBatch batch;
            const bool hasRead = Get(HKEY_LOCAL_MACHINE, L"Read", L"") == "3:old";
            EXPECT_EQ(write(ends[1], &hasRead, 1), 1);
            for (;;)
                pause();
        }
        bool hasRead = false;
        ASSERT_EQ(read(ends[0], &hasRead, 1), 1);
        EXPECT_TRUE(hasRead);
        EXPECT_EQ(Set(Create(HKEY_LOCAL_MACHINE, L"Read"), L"", REG_BINARY, "new"), ERROR_SUCCESS);
        EXPECT_EQ(Get(HKEY_LOCAL_MACHINE, L"Read", L""), "3:new");

        const auto damaged = Testing::WriteScratchFile(".machine/vesk/registry.db", std::string(5000, 'x'));
        EXPECT_EQ(Set(Create(HKEY_LOCAL_MACHINE, L"Read"), L"", REG_BINARY, "3"), ERROR_SUCCESS);
        EXPECT_EQ(std::filesystem::status(damaged).permissions(), std::filesystem::perms(0644));
        kill(reader, SIGKILL);
        waitpid(reader, nullptr, 0);
    });
}

/// Enough for many pages.
void FillUsersFile() {
    Platform::RegistryBatch batch;
    for (int i = 0; i < 200; ++i)
        Set(Create(HKEY_CURRENT_USER, (L"Filled\\" + std::to_wstring(i)).c_str()), L"", REG_BINARY,
            std::string(200, 'x'));
    ASSERT_EQ(batch.Commit(), ERROR_SUCCESS);
}

TEST(Registry, ADamagedFileIsPutAsideAndTheUserIsToldOnce) {
    Testing::InFreshProcess([] {
        const std::filesystem::path file = Testing::ScratchFolder() / ".config/vesk/registry.db";
        constexpr std::size_t kPage = 4096;
        const std::tuple<std::size_t, std::size_t, char> damages[] = {
            {0, 16, 'x'}, {16, 2, 0}, {18, 1, 9}, {0, kPage, 0}, {kPage, kPage, 0}, {kPage, 100 * kPage, 'x'}};
        for (const auto& [offset, size, byte] : damages) {
            FillUsersFile();
            const HKEY open = Create(HKEY_CURRENT_USER, (L"Open\\" + std::to_wstring(offset)).c_str());
            std::string bytes = Testing::ReadBytes(file);
            std::fill_n(bytes.begin() + offset, std::min(size, bytes.size() - offset), byte);
            Testing::WriteScratchFile(".config/vesk/registry.db", bytes);

            EXPECT_EQ(Set(open, L"", REG_BINARY, "x"), ERROR_SUCCESS) << offset;
            EXPECT_EQ(Get(open, L"", L""), "3:x") << offset;
            EXPECT_EQ(Set(Create(open, L"New"), L"", REG_BINARY, "x"), ERROR_SUCCESS) << offset;
            EXPECT_EQ(Get(open, L"New", L""), "3:x") << offset;
            const auto trouble = Platform::TakeSettingsTrouble();
            ASSERT_TRUE(trouble && trouble->wasDamaged) << offset;
            EXPECT_EQ(std::filesystem::file_size(Platform::ToUtf8(trouble->file)), bytes.size());
            EXPECT_FALSE(Platform::TakeSettingsTrouble());
        }
    });
}

TEST(Registry, ProcessesThatMeetDamageTogetherBeginOneNewFile) {
    Testing::InFreshProcess([] {
        for (int round = 0; round < 5; ++round) {
            Testing::WriteScratchFile(".config/vesk/registry.db", std::string(5000, 'x'));
            constexpr int kWriters = 4;
            for (int i = 0; i < kWriters; ++i)
                if (fork() == 0)
                    _exit(
                        static_cast<int>(Set(Create(HKEY_CURRENT_USER, L"Race"), std::to_wstring(i), REG_BINARY, "x")));
            for (int status = 0; wait(&status) > 0;)
                EXPECT_EQ(status, 0);
            for (int i = 0; i < kWriters; ++i)
                EXPECT_EQ(Get(HKEY_CURRENT_USER, L"Race", std::to_wstring(i).c_str()), "3:x");
        }
    });
}

TEST(Registry, WhatCannotBeSavedIsToldOnceAndHarmsNothing) {
    Testing::InFreshProcess([] {
        FillUsersFile();
        const std::filesystem::path file = Testing::ScratchFolder() / ".config/vesk/registry.db";
        const std::string bytes = Testing::ReadBytes(file);
        signal(SIGXFSZ, SIG_IGN);
        const rlimit full{bytes.size(), RLIM_INFINITY}, usual{RLIM_INFINITY, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &full);
        // Not every version of SQLite passes on why.
        const LSTATUS error = Set(HKEY_CURRENT_USER, L"", REG_BINARY, std::string(100'000, 'x'));
        EXPECT_TRUE(error == ERROR_CANTWRITE || error == ERROR_DISK_FULL) << error;
        EXPECT_EQ(Set(HKEY_CURRENT_USER, L"", REG_BINARY, std::string(100'000, 'x')), error);
        setrlimit(RLIMIT_FSIZE, &usual);

        const auto trouble = Platform::TakeSettingsTrouble();
        ASSERT_TRUE(trouble);
        EXPECT_FALSE(trouble->wasDamaged);
        EXPECT_EQ(trouble->file, Platform::FromUtf8(file.native()));
        EXPECT_EQ(trouble->error, static_cast<DWORD>(error));
        EXPECT_FALSE(Platform::TakeSettingsTrouble());
        EXPECT_TRUE(Testing::ReadBytes(file) == bytes);
    });
}

TEST(Registry, TellsWhyNothingCanBeSaved) {
    Testing::InFreshProcess([] {
        const std::filesystem::path folder = Testing::ScratchFolder() / ".config";
        std::filesystem::create_directories(folder);
        const auto mountDisk = [&](unsigned long flags, const char* options) {
            return mount("none", folder.c_str(), "tmpfs", flags, options) == 0;
        };
        if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
            !mountDisk(0, "nr_inodes=1")) {
            std::cerr << "This system lets nobody mount a disk for a test\n";
            return;
        }
        const auto expectError = [](DWORD error) {
            EXPECT_EQ(Set(HKEY_CURRENT_USER, L"", REG_BINARY, "x"), static_cast<LSTATUS>(error));
            const auto trouble = Platform::SaveUnsavedSettings();
            EXPECT_TRUE(trouble && trouble->error == error);
        };
        expectError(ERROR_DISK_FULL);
        ASSERT_TRUE(mountDisk(MS_RDONLY, nullptr));
        expectError(ERROR_WRITE_PROTECT);
        ASSERT_TRUE(mountDisk(0, nullptr));
        FillUsersFile();
        ASSERT_TRUE(mountDisk(MS_REMOUNT | MS_RDONLY, nullptr));
        expectError(ERROR_WRITE_PROTECT);
        while (umount2(folder.c_str(), MNT_DETACH) == 0) // or the folder could not be deleted
            continue;
    });
}

TEST(Registry, WaitsNotLongForAnotherProcessAndLosesNothing) {
    Testing::InFreshProcess([] {
        FillUsersFile();
        Platform::NoteDamagedSettings("aside");
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        const pid_t other = fork();
        if (other == 0) {
            const Platform::RegistryBatch batch;
            Set(HKEY_CURRENT_USER, L"", REG_BINARY, "0");
            [[maybe_unused]] const auto written = write(ready[1], "x", 1);
            pause();
        }
        char byte;
        ASSERT_EQ(read(ready[0], &byte, 1), 1);
        const auto start = std::chrono::steady_clock::now();
        const auto trouble = Platform::TakeSettingsTrouble();
        EXPECT_TRUE(trouble && trouble->wasDamaged);
        for (const wchar_t* name : {L"a", L"b", L"c"})
            EXPECT_EQ(Set(HKEY_CURRENT_USER, name, REG_BINARY, "x"), ERROR_BUSY);
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(9)); // three times the patience
        EXPECT_FALSE(Platform::TakeSettingsTrouble());
        kill(other, SIGKILL);
        waitpid(other, nullptr, 0);
        EXPECT_FALSE(Platform::TakeSettingsTrouble());
        for (const wchar_t* name : {L"a", L"b", L"c"})
            EXPECT_EQ(Get(HKEY_CURRENT_USER, L"", name), "3:x");
    });
}

TEST(Registry, WhatCouldNotBeSavedIsSavedLater) {
    Testing::InFreshProcess([] {
        FillUsersFile();
        signal(SIGXFSZ, SIG_IGN);
        const rlimit full{1, RLIM_INFINITY}, usual{RLIM_INFINITY, RLIM_INFINITY};
        const auto setWithoutRoom = [&](const wchar_t* key, const char* value) {
            setrlimit(RLIMIT_FSIZE, &full);
            EXPECT_NE(Set(Create(HKEY_CURRENT_USER, key), L"", REG_BINARY, value), ERROR_SUCCESS);
            EXPECT_TRUE(Platform::SaveUnsavedSettings());
            setrlimit(RLIMIT_FSIZE, &usual);
        };
        setWithoutRoom(L"New\\Key", "1");
        setWithoutRoom(L"New\\Key", "2");
        EXPECT_EQ(Get(HKEY_CURRENT_USER, L"New\\Key", L""), std::to_string(ERROR_FILE_NOT_FOUND));
        EXPECT_EQ(Set(HKEY_CURRENT_USER, L"", REG_BINARY, "x"), ERROR_SUCCESS);
        EXPECT_EQ(Get(HKEY_CURRENT_USER, L"New\\Key", L""), "3:2");

        setWithoutRoom(L"Last", "3");
        EXPECT_FALSE(Platform::SaveUnsavedSettings());
        EXPECT_EQ(Get(HKEY_CURRENT_USER, L"Last", L""), "3:3");
        EXPECT_FALSE(Platform::TakeSettingsTrouble());
    });
}

} // namespace
