#include "platform/programs/Libraries.h"

#include "platform/programs/EmbeddedResources.h"
#include "platform/system/Errors.h"
#include "platform/text/CodePages.h"
#include "testing/TestFiles.h"

#include <gtest/gtest.h>

using namespace Platform;

namespace {

TEST(Libraries, OneThatIsCutAnywhereIsRefusedOrWhole) {
    const std::string whole = Testing::ReadBytes(Testing::BuildPath("tests/libother_module.so"));
    for (std::size_t size = 0; size <= whole.size(); size += 101) {
        const auto path = Testing::WriteScratchFile("cut" + std::to_string(size) + ".so", whole.substr(0, size));
        if (const HMODULE module = LoadLibraryW(FromUtf8(path.native()).c_str())) {
            EXPECT_EQ(ModuleAt(GetProcAddress(module, Resources::kTableSymbol)), module);
            EXPECT_TRUE(FreeLibrary(module));
            return;
        }
        ASSERT_EQ(GetLastError(), ERROR_BAD_EXE_FORMAT) << size;
    }
    FAIL() << "it was never loaded";
}

TEST(Libraries, ABareNameIsNotSearchedFor) {
    EXPECT_FALSE(LoadLibraryW(L"libm.so.6"));
    EXPECT_EQ(GetLastError(), ERROR_MOD_NOT_FOUND);
    EXPECT_FALSE(LastLoadFailure().empty());
}

} // namespace
