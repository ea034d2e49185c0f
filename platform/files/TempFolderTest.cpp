#include "platform/files/TempFolder.h"

#include "platform/files/Paths.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

TEST(TempFolder, IsTheUsersAloneAndGoesWithItsFiles) {
    fs::path folder;
    {
        const Platform::TempFolder first, second;
        EXPECT_NE(first.Path(), second.Path());
        folder = Platform::NativePath(first.Path());
        EXPECT_EQ(fs::status(folder).permissions(), fs::perms::owner_all);
        fs::create_directory(folder / "files");
        std::ofstream(folder / "files/doc.kml") << "x";
    }
    EXPECT_FALSE(fs::exists(folder));
}

TEST(TempFolder, TakesAKilledProgramsAlong) {
    const Platform::TempFolder living;
    const fs::path used = Platform::NativePath(living.Path());
    const fs::path left = used.parent_path() / "vesk-temp-killed", fresh = used.parent_path() / "vesk-temp-fresh";
    fs::create_directories(left / "files");
    fs::create_directory(fresh);
    for (const fs::path& folder : {used, left})
        fs::last_write_time(folder, fs::file_time_type::clock::now() - std::chrono::hours(25));

    EXPECT_FALSE(Platform::TempFolder().Path().empty());
    EXPECT_TRUE(fs::exists(used));
    EXPECT_FALSE(fs::exists(left));
    EXPECT_TRUE(fs::remove(fresh));
}

TEST(TempFolder, LeavesAloneWhatOthersPutThere) {
    if (geteuid() != 0)
        GTEST_SKIP() << "Only root can play another user";
    const Platform::TempFolder living;
    const fs::path trap = fs::path(Platform::NativePath(living.Path())).parent_path() / "vesk-temp-trap";
    fs::create_directory(trap);
    fs::last_write_time(trap, fs::file_time_type::clock::now() - std::chrono::hours(25));
    ASSERT_EQ(chown(trap.c_str(), 1000, 1000), 0);

    EXPECT_FALSE(Platform::TempFolder().Path().empty());
    EXPECT_TRUE(fs::remove(trap));
}

} // namespace
