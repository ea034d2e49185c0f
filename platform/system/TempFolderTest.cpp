#include "platform/system/TempFolder.h"

#include "platform/system/Paths.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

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

} // namespace
