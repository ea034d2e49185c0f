#include "core/fs/Operations.h"
#include "core/fs/TempFile.h"
#include "core/text/Conversion.h"
#include "testing/ErrorOf.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace Tesvil::fs;
using Testing::ErrorOf;

namespace {

using Cases = std::initializer_list<std::pair<const wchar_t*, const wchar_t*>>;

path Any(std::wstring_view text) {
    return {text, NoNameCheck};
}

TEST(Path, IsBuiltInGenericForm) {
    for (const auto& [text, generic] : Cases{{L"C:\\Program Files\\x", L"C:/Program Files/x"},
                                             {L"\\\\server\\share\\a", L"//server/share/a"},
                                             {L"./a/./b/", L"a/b"},
                                             {L".", L"."},
                                             {L"/../../a", L"/a"},
                                             {L"c:/..", L"c:/"},
                                             {L"a/../b", L"a/../b"},
                                             {L"c:a", L"c:a"}})
        EXPECT_EQ(path(text, WindowsNameCheck).string(), generic);
    for (const auto& [text, generic] :
         Cases{{L"a\\b", L"a\\b"}, {L"a//b", L"a/b"}, {L"/время 9:/дом.", L"/время 9:/дом."}})
        EXPECT_EQ(Any(text).string(), generic);
    EXPECT_EQ(Any(L"//server/a").root_name(), L"//server");
    EXPECT_EQ(Any(L"c:/a/b").native(), L"c:\\a\\b");
    for (const std::string name : {"b ", "b.", "b<", "b\t", ""})
        EXPECT_EQ(ErrorOf([&] { path(AnsiToWide("a/" + name + "/c"), WindowsNameCheck); }),
                  "Tesvil::fs::path: invalid name \"" + name + "\" in path: \"a/" + name + "/c\"");
}

TEST(Path, Algebra) {
    for (const auto& [text, normal] : Cases{{L"a/b/../c", L"a/c"},
                                            {L"a/..", L"."},
                                            {L"../a/..", L".."},
                                            {L"../../a", L"../../a"},
                                            {L"c:/a/../..", L"c:/"},
                                            {L"/a/../..", L"/"},
                                            {L"/a/../../b", L"/b"},
                                            {L"a/..x", L"a/..x"},
                                            {L"a//", L"a"},
                                            {L"/", L"/"}})
        EXPECT_EQ(Any(text).normalize().string(), normal);
    for (const auto& [text, parent] : Cases{{L"a/b", L"a"},
                                            {L"/a", L"/"},
                                            {L"c:/a", L"c:/"},
                                            {L"c:a", L"c:"},
                                            {L"a/b//", L"a/b"},
                                            {L"a", L""},
                                            {L"/", L""},
                                            {L"//server/a", L"//server/"}})
        EXPECT_EQ(Any(text).parent_path().string(), parent);
    for (const auto& [text, completed] : Cases{{L"a", L"c:/base/a"}, {L"/a", L"c:/a"}, {L"d:/a", L"d:/a"}, {L"", L""}})
        EXPECT_EQ(complete(Any(text), Any(L"c:/base")).string(), completed);
    EXPECT_EQ(complete(Any(L"/a"), Any(L"/base")).string(), L"/a");
}

TEST(Path, IsCompleteWhenItStartsAtARoot) {
    for (const wchar_t* text : {L"/", L"/opt/a.so", L"c:/a", L"c:", L"//server"})
        EXPECT_TRUE(Any(text).is_complete()) << WideToAnsi(text);
    for (const wchar_t* text : {L"", L".", L"a/b", L"../a", L"c:a", L"a/время:"})
        EXPECT_FALSE(Any(text).is_complete()) << WideToAnsi(text);
    EXPECT_TRUE(system_complete(Any(L"a")).is_complete());
}

TEST(Path, OperationsTakeRelativeRussianPaths) {
    Testing::InFreshProcess([] {
        const auto folder =
            std::filesystem::canonical(Testing::WriteScratchFile("папка и т.д./файл", "").parent_path());
        std::filesystem::current_path(folder);
        EXPECT_EQ(current_path().string(), AnsiToWide(folder.native()));
        EXPECT_EQ(system_complete(Any(L"а/../б")), current_path() / Any(L"б"));
        EXPECT_TRUE(create_directories(Any(L"а/б/в")));
        EXPECT_FALSE(create_directories(Any(L"а/б")) || create_directory(Any(L"а")));
        EXPECT_TRUE(FileExists(L"а\\б/в"));
        EXPECT_FALSE(FileExists(L"файл/нет") || FileExists(L""));
        EXPECT_EQ(ErrorOf([] { create_directories(Any(L"файл/а")); }),
                  "Tesvil::fs::create_directories: \"файл\": path exists and is not a directory");
        EXPECT_EQ(ErrorOf([] { is_directory(Any(L"а/нет")); }),
                  "Tesvil::fs::is_directory: \"а\\нет\": Файл не найден.");
        EXPECT_THAT([] { create_directory(Any(L"нет/а")); }, testing::Throws<filesystem_error>(testing::Property(
                                                                 &filesystem_error::kind, error_kind::not_found)));
    });
}

TEST(TempFile, IsNewAndEmpty) {
    const std::wstring folder = AnsiToWide(Testing::ScratchFolder().native());
    const std::string first = WideToAnsi(MakeTempFileName(folder, L"chm"));
    const std::string second = WideToAnsi(MakeTempFileName(folder + L'/', L"chm"));
    EXPECT_NE(first, second);
    EXPECT_THAT((std::array{first, second}), testing::Each(testing::MatchesRegex(".*[^/]/gt[0-9]{6}\\.chm")));
    EXPECT_EQ(Testing::ReadBytes(first), "");
    EXPECT_EQ(ErrorOf([&] { MakeTempFileName(folder + L"/absent", L"chm"); }), "can't generete temporary file");
}

} // namespace
