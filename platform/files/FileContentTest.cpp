#include "platform/files/FileContent.h"

#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace Platform;

namespace {

struct FileContent : testing::Test {
    const std::filesystem::path folder = Testing::WriteScratchFile("content/ключ", "old").parent_path();
    const std::wstring path = FromUtf8((folder / "ключ").string());

    std::ptrdiff_t FilesInFolder() const { return std::distance(std::filesystem::directory_iterator(folder), {}); }
};

TEST_F(FileContent, IsReplacedInOneStep) {
    std::ifstream reader(folder / "ключ");
    ASSERT_TRUE(ReplaceFileContent(path, std::string_view("new\0content", 11)));
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(reader), {}), "old");
    EXPECT_EQ(ReadFileContent(path), std::string("new\0content", 11));
    EXPECT_EQ(ReadFileContent(path, 3), "new");
    EXPECT_EQ(FilesInFolder(), 1);
}

TEST_F(FileContent, AFailedWriteKeepsTheOldOne) {
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit;
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit small{.rlim_cur = 1000, .rlim_max = limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(ReplaceFileContent(path, std::string(2000, 'x')));
    setrlimit(RLIMIT_FSIZE, &limit);
    EXPECT_EQ(ReadFileContent(path), "old");
    EXPECT_EQ(FilesInFolder(), 1);
}

TEST_F(FileContent, NeitherAFolderNorAMissingOneTakesAFile) {
    EXPECT_FALSE(ReplaceFileContent(FromUtf8(folder.string()), "x"));
    EXPECT_EQ(GetLastError(), ERROR_ACCESS_DENIED);
    EXPECT_FALSE(ReplaceFileContent(path + L"/absent/file", "x"));
    EXPECT_FALSE(ReadFileContent(path + L"2"));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

} // namespace
