#include "platform/programs/Resources.h"

#include "platform/programs/Libraries.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {

std::string BytesOf(const wchar_t* name, const wchar_t* type) {
    const auto bytes = Platform::ResourceBytes(nullptr, name, type);
    return {bytes.begin(), bytes.end()};
}

TEST(Resources, AreFoundByTypeAndNumber) {
    EXPECT_TRUE(BytesOf(MAKEINTRESOURCEW(997), L"zip").starts_with("PK"));
    EXPECT_EQ(BytesOf(MAKEINTRESOURCEW(997), L"PNG"), "");
    EXPECT_EQ(BytesOf(MAKEINTRESOURCEW(99), L"ZIP"), "");
    EXPECT_EQ(BytesOf(L"997", L"ZIP"), "");
}

TEST(Resources, BelongToTheirModule) {
    const std::wstring path = Platform::FromUtf8(Testing::BuildPath("tests/libother_module.so").native());
    const HMODULE other = LoadLibraryW(path.c_str());
    ASSERT_NE(other, nullptr);
    EXPECT_EQ(Platform::ResourceText(other, 128), L"Другой модуль");
    EXPECT_EQ(Platform::ResourceText(nullptr, 128), L"Velm");
    EXPECT_EQ(Platform::ResourceText(other, 824), L"");

    wchar_t name[4096];
    EXPECT_EQ(std::wstring(name, GetModuleFileNameW(other, name, std::size(name))), path);
    EXPECT_TRUE(FreeLibrary(other));
}

TEST(Resources, HoldTheBytesOfTheirFiles) {
    for (const auto& [folder, type] : {std::pair{"PNG", L"PNG"}, {"CURSOR", RT_CURSOR}}) {
        std::error_code none;
        for (const auto& entry : fs::directory_iterator(Testing::SourcePath("resources/files") / folder, none)) {
            const fs::path& file = entry.path();
            const std::wstring name = Platform::FromUtf8(file.stem().native());
            const auto number = static_cast<WORD>(std::wcstoul(name.c_str(), nullptr, 10));
            EXPECT_EQ(BytesOf(number ? MAKEINTRESOURCEW(number) : name.c_str(), type), Testing::ReadBytes(file))
                << file;
        }
    }
}

} // namespace
