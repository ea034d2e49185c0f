#include "platform/files/FileDraft.h"

#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <fstream>
#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {

std::wstring Wide(const fs::path& path) {
    return Platform::FromUtf8(path.native());
}

std::ptrdiff_t CountFiles(const fs::path& folder) {
    return std::distance(fs::directory_iterator(folder), {});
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

} // namespace
