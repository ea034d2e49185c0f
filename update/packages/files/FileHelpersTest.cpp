#include "update/packages/files/FileHelpers.h"

#include "testing/ErrorOf.h"
#include "update/packages/testing/SignedFiles.h"

#include <gtest/gtest.h>

using namespace Testing;

TEST(FileHelpersTest, PathsAreSplitAtEitherSeparator) {
    EXPECT_EQ(GetFileDirectory(L"C:\\a/b\\c.txt"), L"C:\\a/b\\");
    EXPECT_EQ(GetFileDirectory(L"c.txt"), L"");
    EXPECT_EQ(GetFileNameFromPath("a\\archive.tar.gz"), "archive.tar");
    EXPECT_EQ(GetFileNameFromPath("a.b/c"), "c");
}

TEST(FileHelpersTest, FoldersAreMadeListedAndDeleted) {
    const std::wstring root = Wide(ScratchFolder()) + L"\\корень\\";
    EXPECT_TRUE(CreateFileFolder(root + L"x.mark\\y\\file"));
    EXPECT_TRUE(CreateDirectoryRecursive(root + L"x.mark\\"));
    WriteScratchFile("корень/a.mark", "abc");
    WriteScratchFile("корень/b", "");
    EXPECT_FALSE(CreateDirectoryRecursive(root + L"b"));

    const auto list = [&](const wchar_t* pattern, EnumFiles::Kind kind) {
        std::wstring names;
        for (const WIN32_FIND_DATAW& entry : EnumFiles::EnumSubFiles(root + pattern, kind))
            names += entry.cFileName + L' ';
        return names;
    };
    EXPECT_EQ(list(L"*", EnumFiles::Kind::All), L"a.mark b x.mark ");
    EXPECT_EQ(list(L"*", EnumFiles::Kind::Folders), L"x.mark ");
    EXPECT_EQ(list(L"*.mark", EnumFiles::Kind::Files), L"a.mark ");
    EXPECT_EQ(GetFileSizeOrThrowW(root + L"a.mark"), 3u);
    EXPECT_EQ(ReadWholeFile(root + L"b"), "");

    DeleteFolderTree(WideToAnsi(root));
    EXPECT_EQ(list(L"*", EnumFiles::Kind::All), L"");
    EXPECT_EQ(ErrorOf([&] { GetFileSizeOrThrowW(root + L"b"); }),
              "Невозможно получить размер файла: " + WideToAnsi(root) + "b");
}
