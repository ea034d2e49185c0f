#include "platform/files/FileInformation.h"

#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

namespace {

std::wstring InScratch(std::wstring_view name) {
    return Platform::FromUtf8(Testing::ScratchFolder().string()) + L"\\" + std::wstring(name);
}

std::vector<std::wstring> List(std::wstring_view pattern) {
    std::vector<std::wstring> names;
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW(InScratch(pattern).c_str(), &found);
    if (search == INVALID_HANDLE_VALUE)
        return names;
    do
        names.push_back(found.cFileName + (found.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY ? L"/" : L""));
    while (FindNextFileW(search, &found));
    EXPECT_EQ(GetLastError(), ERROR_NO_MORE_FILES);
    EXPECT_TRUE(FindClose(search));
    return names;
}

TEST(FileInformation, AFolderIsListedByPattern) {
    for (const char* name :
         {"b.dat", "A.DAT", "город.dat.dat", "b.data", "[x]", "sub.dat/inner.dat", "Ёлка.txt", "абв.txt", "Бор.txt"})
        Testing::WriteScratchFile(std::string("listed/") + name, "");

    using Names = std::vector<std::wstring>;
    EXPECT_EQ(List(L"listed\\*.dat"), (Names{L"A.DAT", L"b.dat", L"sub.dat/", L"город.dat.dat"}));
    EXPECT_EQ(List(L"listed/?.d*a*"), (Names{L"A.DAT", L"b.dat", L"b.data"}));
    EXPECT_EQ(List(L"listed/[x]"), (Names{L"[x]"}));
    EXPECT_EQ(List(L"listed/sub.dat/*.*"), (Names{L"./", L"../", L"inner.dat"}));

    EXPECT_EQ(List(L"listed/*Б*.TXT"), (Names{L"абв.txt", L"Бор.txt"}));

    EXPECT_EQ(List(L"listed/*.kml"), Names{});
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(List(L"absent/*"), Names{});
    EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
}

TEST(FileInformation, TellsIdentitySizeAndTime) {
    const auto path = Testing::WriteScratchFile("first", "12345");
    Testing::WriteScratchFile("other", "12345");
    std::filesystem::create_hard_link(path, Testing::ScratchFolder() / "link");
    const timespec times[] = {{1, 0}, {0, 700}};
    utimensat(AT_FDCWD, path.c_str(), times, 0);

    const auto ask = [](const wchar_t* name) {
        BY_HANDLE_FILE_INFORMATION information{};
        const HANDLE file = CreateFileW(InScratch(name).c_str(), 0, 0, nullptr, OPEN_EXISTING, 0, nullptr);
        EXPECT_TRUE(GetFileInformationByHandle(file, &information));
        CloseHandle(file);
        return information;
    };
    EXPECT_EQ(ask(L"first").ftLastWriteTime, (FILETIME{0xD53E8007, 0x019DB1DE}));
    EXPECT_EQ(ask(L"first").nFileSizeLow, 5u);
    EXPECT_EQ(ask(L"first").nFileIndexLow, ask(L"link").nFileIndexLow);
    EXPECT_NE(ask(L"first").nFileIndexLow, ask(L"other").nFileIndexLow);
}

} // namespace
