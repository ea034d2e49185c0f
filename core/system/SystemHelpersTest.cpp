#include "core/system/SystemHelpers.h"

#include "core/registry/RegistryWrite.h"
#include "core/system/UiLanguage.h"
#include "core/system/VersionInfo.h"
#include "core/system/testing/ModuleWithVersion.h"
#include "core/text/Conversion.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace VeskCommon;
using namespace std::literals;
using Testing::ModuleWithVersion;

namespace {

std::wstring Saved(std::string_view bytes) {
    return AnsiToWide(Testing::WriteScratchFile("модуль", bytes).native());
}

TEST(VersionInfo, OfTheProgramIsThatOfTheResources) {
    EXPECT_THAT(Testing::ReadBytes(Testing::SourcePath("resources/Version.txt")),
                testing::HasSubstr("\nfile " + WideToAnsi(CVersionInfo().FileVersionText()) + '\n'));
}

TEST(VersionInfo, OfAFileHasTheNearestTranslation) {
    const std::wstring path = Saved(ModuleWithVersion("\x19\x04\xB0\x04\x19\x04\xE3\x04\x09\x04\xE4\x04"));
    EXPECT_EQ(CVersionInfo(path).FileVersionText(), L"1.2.3.4");
    EXPECT_EQ(SplitVersion(CVersionInfo(path).ProductVersion()), (VersionParts{5, 6, 7, 8}));
    EXPECT_EQ(CVersionInfo(path, LANGID_RUSSIAN, 1251).TranslationKey(), L"041904e3");
    EXPECT_EQ(CVersionInfo(path, LANGID_RUSSIAN, 866).TranslationKey(), L"041904b0");
    EXPECT_EQ(CVersionInfo(path, LANGID_KAZAKH).TranslationKey(), L"040904e4");
    EXPECT_EQ(CVersionInfo(Saved(ModuleWithVersion("\x10\x04\x01\x01")), LANGID_KAZAKH).TranslationKey(), L"04100101");
}

TEST(VersionInfo, OfOtherFilesIsRefused) {
    const auto errorOf = [](const std::wstring& path) { return Testing::ErrorOf([&] { CVersionInfo{path}; }); };
    EXPECT_EQ(errorOf(L"/bin/sh"), "Can't find module version information: /bin/sh");
    EXPECT_EQ(errorOf(Saved(ModuleWithVersion(""))), "no translation info");
    for (unsigned seed = 0; seed < Testing::DamageRounds(200); ++seed)
        EXPECT_THAT(errorOf(Saved(Testing::Damaged(ModuleWithVersion("\x10\x04\x01\x01"), seed))),
                    testing::AnyOf("", "no translation info", testing::StartsWith("Can't find")));
}

TEST(SystemHelpers, FindTheOldUpdateClientOnlyWhereItExists) {
    std::wstring found = L"unchanged";
    EXPECT_FALSE(FindOldUpdateClientPath(&found));
    const std::wstring program = Saved("");
    RegistryWrite key(HKEY_CLASSES_ROOT, kOldUpdateClientKey);
    key.SetString(L"", L'"' + program + L"\" /server");
    EXPECT_FALSE(FindOldUpdateClientPath(&found));
    EXPECT_EQ(found, L"unchanged");
    key.SetString(L"", L'"' + program + L'"');
    EXPECT_TRUE(FindOldUpdateClientPath(&found));
    EXPECT_EQ(found, program);
}

TEST(SystemHelpers, AMessageHasItsDetailAfterAnEmptyLine) {
    testing::internal::CaptureStderr(); // where a message box goes without a display
    ShowResourceMessage(824, 128, L"x");
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::AllOf(testing::HasSubstr("Velm"), testing::HasSubstr("доп.\n\nx")));
}

TEST(UiLanguage, MakesTheThreadRussian) {
    EXPECT_TRUE(GetUiLanguage().Apply());
    EXPECT_EQ(GetThreadUILanguage(), 0x0419);
}

} // namespace
