#include "platform/files/FileContent.h"
#include "platform/files/FileDraft.h"
#include "platform/files/FileObject.h"
#include "platform/files/Mapping.h"
#include "platform/files/Paths.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <fcntl.h>
#include <gtest/gtest.h>

namespace {

constexpr DWORD kShareAll = FILE_SHARE_READ | FILE_SHARE_WRITE;

std::wstring Scratch(const std::wstring& name) {
    return Platform::FromUtf8(Testing::ScratchFolder().native()) + L'/' + name;
}

HANDLE Open(const std::wstring& name, DWORD access, DWORD share, DWORD disposition) {
    return CreateFileW(Scratch(name).c_str(), access, share, nullptr, disposition, 0, nullptr);
}

DWORD OpenError(const std::wstring& name, DWORD access, DWORD share, DWORD disposition) {
    const HANDLE file = Open(name, access, share, disposition);
    return file != INVALID_HANDLE_VALUE && CloseHandle(file) ? ERROR_SUCCESS : GetLastError();
}

TEST(Files, OpeningTellsWhatIsWrong) {
    Testing::WriteScratchFile("город/файл", "x");
    EXPECT_EQ(OpenError(L"город\\файл", GENERIC_READ, 0, OPEN_EXISTING), ERROR_SUCCESS);
    EXPECT_EQ(OpenError(L"город/файл", GENERIC_WRITE, 0, CREATE_NEW), ERROR_FILE_EXISTS);
    EXPECT_EQ(OpenError(L"город/нет", GENERIC_READ, 0, OPEN_EXISTING), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(OpenError(L"нет/нет", GENERIC_READ, 0, OPEN_EXISTING), ERROR_PATH_NOT_FOUND);
    EXPECT_EQ(OpenError(L"город", GENERIC_READ, 0, OPEN_EXISTING), ERROR_ACCESS_DENIED);
    EXPECT_FALSE(RemoveDirectoryW(Scratch(L"город").c_str()));
    EXPECT_EQ(GetLastError(), ERROR_DIR_NOT_EMPTY);
}

TEST(Files, SharingBindsBothOpeners) {
    const auto path = Testing::WriteScratchFile("shared", "kept");
    const HANDLE reader = Open(L"shared", GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
    EXPECT_EQ(OpenError(L"shared", GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING), ERROR_SUCCESS);
    EXPECT_EQ(OpenError(L"shared", GENERIC_READ, 0, OPEN_EXISTING), ERROR_SHARING_VIOLATION);
    EXPECT_EQ(OpenError(L"shared", GENERIC_WRITE, kShareAll, CREATE_ALWAYS), ERROR_SHARING_VIOLATION);
    EXPECT_EQ(Testing::ReadBytes(path), "kept");
    CloseHandle(reader);
    EXPECT_EQ(OpenError(L"shared", GENERIC_WRITE, 0, CREATE_ALWAYS), ERROR_SUCCESS);
    EXPECT_EQ(Testing::ReadBytes(path), "");
}

TEST(Files, WhoMayOnlyReadKeepsNoReaderOut) {
    const std::filesystem::path path = Testing::WriteScratchFile("of all", "x");
    const Platform::Descriptor other(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    struct flock everything {
        .l_type = F_RDLCK, .l_whence = SEEK_SET, .l_start = 0, .l_len = 0
    };
    ASSERT_EQ(fcntl(other.Get(), F_OFD_SETLK, &everything), 0);
    EXPECT_EQ(OpenError(L"of all", GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING), ERROR_SUCCESS);
}

TEST(Files, TwoAppendersLoseNothing) {
    const HANDLE first = Open(L"appended", FILE_APPEND_DATA, kShareAll, OPEN_ALWAYS);
    const HANDLE second = Open(L"appended", FILE_APPEND_DATA, kShareAll, OPEN_ALWAYS);
    EXPECT_TRUE(WriteFile(first, "a", 1, nullptr, nullptr) && WriteFile(second, "bb", 2, nullptr, nullptr) &&
                WriteFile(first, "c", 1, nullptr, nullptr));
    EXPECT_EQ(Testing::ReadBytes(Testing::ScratchFolder() / "appended"), "abbc");
    EXPECT_TRUE(CloseHandle(first) && CloseHandle(second));
}

TEST(Files, ReadsFollowThePointerAndStopAtTheEnd) {
    Testing::WriteScratchFile("digits", "0123456789");
    const HANDLE file = Open(L"digits", GENERIC_READ, 0, OPEN_EXISTING);
    char bytes[8] = {};
    DWORD count = 0;
    EXPECT_TRUE(ReadFile(file, bytes, 7, nullptr, nullptr));
    EXPECT_TRUE(ReadFile(file, bytes, 7, &count, nullptr));
    EXPECT_EQ(std::string(bytes, count), "789");
    EXPECT_FALSE(WriteFile(file, "x", 1, nullptr, nullptr));

    const HANDLE mapping = CreateFileMappingW(file, nullptr, PAGE_READONLY, 0, 0, nullptr);
    EXPECT_EQ(MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 11), nullptr);
    EXPECT_EQ(MapViewOfFile(mapping, FILE_MAP_READ, 0, 1, 1), nullptr);
    EXPECT_TRUE(CloseHandle(mapping) && CloseHandle(file));
}

TEST(Files, AViewOfACutFileHoldsZeroes) {
    const std::filesystem::path path = Testing::WriteScratchFile("cut", std::string(100'000, 'x'));
    const HANDLE file = Open(L"cut", GENERIC_READ, FILE_SHARE_READ, OPEN_EXISTING);
    const HANDLE mapping = CreateFileMappingW(file, nullptr, PAGE_READONLY, 0, 0, nullptr);
    const auto* view = static_cast<const volatile char*>(MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 0));
    const auto* address = const_cast<const char*>(view);
    const auto* other = MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 0);
    ASSERT_TRUE(view && other && CloseHandle(mapping) && CloseHandle(file));

    EXPECT_EQ(view[99'999], 'x');
    EXPECT_TRUE(Platform::IsViewReadable(address));
    std::filesystem::resize_file(path, 10);
    EXPECT_EQ(view[50'000], 0);
    EXPECT_EQ(view[0], 0);
    EXPECT_FALSE(Platform::IsViewReadable(address));
    EXPECT_TRUE(Platform::IsViewReadable(other));
    EXPECT_TRUE(UnmapViewOfFile(address) && UnmapViewOfFile(other));
    EXPECT_FALSE(UnmapViewOfFile(address));
}

TEST(Files, PathsAreTranslated) {
    EXPECT_EQ(Platform::NativePath(L"C:\\Данные\\a"), "/Данные/a");
    EXPECT_EQ(Platform::NativePath(L"a:b/c"), "a:b/c");
    const std::wstring longName(300, L'я');
    const std::wstring path = L"/a/./b\\..\\" + longName;
    EXPECT_EQ(Platform::AskText(
                  [&](DWORD size, wchar_t* text) { return GetFullPathNameW(path.c_str(), size, text, nullptr); }),
              L"/a/" + longName);
}

TEST(Files, AnyTextCanBecomeAName) {
    const std::wstring cyrillic(300, L'я');
    const std::tuple<std::wstring, std::wstring, std::wstring> cases[] = {
        {L"Нижний Новгород: центр (2)", L".xml", L"Нижний Новгород: центр (2).xml"},
        {L"Яр\\..\\../evil", L".xml", L"Яр_.._.._evil.xml"},
        {L"a\tb\n" + std::wstring(1, 0), L"", L"a\tb\n_"},
        {L"..", L".xml", L"...xml"},
        {L"..", L"", L"__"},
        {L"", L".", L"_"},
        {cyrillic, L".xml", cyrillic.substr(0, 121) + L".xml"},
    };
    for (const auto& [text, ending, name] : cases) {
        EXPECT_EQ(Platform::FileNameOf(text, ending), name);
        const std::wstring path = Platform::FromUtf8((Testing::ScratchFolder() / "").native()) + name;
        const Platform::FileDraft anothers(path);
        EXPECT_TRUE(Platform::ReplaceFileContent(path, "1")) << GetLastError();
    }
}

} // namespace
