#include "platform/files/FileDraft.h"

#include "platform/files/FileContent.h"
#include "platform/files/Paths.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <fstream>
#include <gtest/gtest.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

std::wstring Wide(const fs::path& path) {
    return Platform::FromUtf8(path.native());
}

std::ptrdiff_t CountFiles(const fs::path& folder) {
    return std::distance(fs::directory_iterator(folder), {});
}

std::vector<fs::path> flushed;
/// Of all disks; 0 for the real ones.
long fileSystem = 0;
bool isPulledOut = false;

} // namespace

// In place of the C library's, for all that the test program calls.

extern "C" int statfs(const char* path, struct statfs* disk) noexcept {
    const int result = static_cast<int>(syscall(SYS_statfs, path, disk));
    disk->f_type = fileSystem ? fileSystem : disk->f_type;
    return result;
}

extern "C" int fsync(int file) {
    flushed.push_back(fs::read_symlink("/proc/self/fd/" + std::to_string(file)));
    if (!isPulledOut)
        return static_cast<int>(syscall(SYS_fsync, file));
    fs::remove(flushed.back());
    errno = EIO;
    return -1;
}

namespace {

/// Or a stick that is pulled out soon has neither the new file nor the old one.
TEST(FileDraft, IsOnTheDiskUnderItsNewName) {
    const fs::path layers = Testing::WriteScratchFile("флешка/layers.kml", "old");
    for (const long each : {MSDOS_SUPER_MAGIC, EXT4_SUPER_MAGIC}) {
        fileSystem = each;
        Platform::FileDraft draft(Wide(layers));
        const fs::path written = Platform::NativePath(draft.Path());
        flushed.clear();
        EXPECT_TRUE(draft.Commit());
        EXPECT_EQ(flushed, each == EXT4_SUPER_MAGIC ? std::vector{written}
                                                    : std::vector({written, layers, layers.parent_path()}));
    }
    fileSystem = 0;
}

TEST(FileDraft, TellsWhyItIsNotOnTheDisk) {
    {
        Platform::FileDraft draft(Wide(Testing::WriteScratchFile("флешка/layers.kml", "old")));
        isPulledOut = true;
        EXPECT_FALSE(draft.Commit());
        isPulledOut = false;
    }
    EXPECT_EQ(GetLastError(), ERROR_WRITE_FAULT);
}

TEST(FileDraft, ReplacesTheFileAsAWhole) {
    const fs::path notes = Testing::WriteScratchFile("заметки/notes.xml", "old");
    Testing::WriteScratchFile("заметки/notes.xml.vesk-new", "another's, who is at work");
    {
        const Platform::FileDraft draft(Wide(notes));
        std::ofstream(Platform::NativePath(draft.Path())) << "half";
        EXPECT_EQ(Testing::ReadBytes(notes), "old");
    }
    Platform::FileDraft draft(Wide(notes));
    std::ofstream(Platform::NativePath(draft.Path())) << "new";
    EXPECT_TRUE(draft.Commit());
    EXPECT_EQ(Testing::ReadBytes(notes), "new");
    EXPECT_EQ(Testing::ReadBytes(notes.native() + ".vesk-new"), "another's, who is at work");
    EXPECT_EQ(CountFiles(notes.parent_path()), 2);
}

void Age(const fs::path& path) {
    fs::last_write_time(path, fs::file_time_type::clock::now() - std::chrono::hours(25));
}

TEST(FileDraft, ClearsAwayWhatKilledProgramsHaveLeft) {
    const fs::path left = Testing::WriteScratchFile("убитые/list.xml.vesk-new2.a1B2c3", "half");
    const fs::path users = Testing::WriteScratchFile("убитые/list.xml.new", "the user's");
    const fs::path fresh = Testing::WriteScratchFile("убитые/a.vesk-new", "just made");
    const Platform::FileDraft living(Wide(left.parent_path() / "other.xml"));
    for (const fs::path& path : {left, users, fs::path(Platform::NativePath(living.Path()))})
        Age(path);

    const Platform::FileDraft draft(Wide(left.parent_path() / "new.xml"));
    EXPECT_FALSE(fs::exists(left));
    EXPECT_TRUE(fs::exists(users));
    EXPECT_TRUE(fs::exists(fresh));
    EXPECT_TRUE(fs::exists(Platform::NativePath(living.Path())));
}

TEST(FileDraft, GoesWhereTheUsersOwnLinkLeads) {
    const fs::path home = Testing::ScratchFolder() / "home", synced = Testing::ScratchFolder() / "synced";
    struct Case {
        const char* target;
        bool isFollowed;
    };
    for (const auto& [target, isFollowed] : {Case{"../synced/old.xml", true},
                                             {"../synced/none.xml", true},
                                             {"../synced/link.xml", true},
                                             {"../absent/none.xml", false},
                                             {"notes.xml", false},
                                             {"../synced/pipe", false},
                                             {"../synced/a\\b.xml", false},
                                             {"../synced/\xE3.xml", false}, // in an older encoding
                                             {"../synced/closed/none.xml", geteuid() == 0}}) {
        SCOPED_TRACE(target);
        fs::remove_all(home);
        fs::remove_all(synced);
        fs::create_directories(home);
        fs::create_directories(synced / "closed");
        fs::permissions(synced / "closed", fs::perms::owner_read | fs::perms::owner_exec);
        std::ofstream(synced / "old.xml") << "old";
        ASSERT_EQ(mkfifo((synced / "pipe").c_str(), 0600), 0);
        fs::create_symlink("old.xml", synced / "link.xml");
        fs::create_symlink(target, home / "notes.xml");
        EXPECT_TRUE(Platform::ReplaceFileContent(Wide(home / "notes.xml"), "new"));
        EXPECT_EQ(fs::is_symlink(home / "notes.xml"), isFollowed);
        EXPECT_TRUE(fs::is_symlink(synced / "link.xml"));
        EXPECT_EQ(Testing::ReadBytes(home / "notes.xml"), "new");
    }
}

TEST(FileDraft, FollowsNoLinkOfAnotherUser) {
    if (geteuid() != 0)
        GTEST_SKIP() << "Only root can give a link away";
    const fs::path secret = Testing::WriteScratchFile("чужие/secret", "old"), link = secret.parent_path() / "link";
    fs::create_symlink(secret, link);
    ASSERT_EQ(lchown(link.c_str(), 1, 1), 0);
    EXPECT_TRUE(Platform::ReplaceFileContent(Wide(link), "new"));
    EXPECT_EQ(Testing::ReadBytes(secret), "old");
    EXPECT_EQ(Testing::ReadBytes(link), "new");
}

} // namespace
