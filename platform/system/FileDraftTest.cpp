#include "platform/system/FileDraft.h"

#include "platform/system/CodePages.h"
#include "platform/system/Paths.h"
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
    Testing::WriteScratchFile("заметки/notes.xml.new", "somebody's own");
    {
        const Platform::FileDraft draft(Wide(notes));
        std::ofstream(Platform::NativePath(draft.Path())) << "half";
        EXPECT_EQ(Testing::ReadBytes(notes), "old");
    }
    Platform::FileDraft draft(Wide(notes));
    std::ofstream(Platform::NativePath(draft.Path())) << "new";
    EXPECT_TRUE(draft.Commit());
    EXPECT_EQ(Testing::ReadBytes(notes), "new");
    EXPECT_EQ(Testing::ReadBytes(notes.native() + ".new"), "somebody's own");
    EXPECT_EQ(CountFiles(notes.parent_path()), 2);
}

} // namespace
