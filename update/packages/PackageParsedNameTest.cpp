#include "update/packages/PackageParsedName.h"

#include "testing/ErrorOf.h"

#include <gtest/gtest.h>

namespace UpdateServerLib::V3 {
namespace {

std::string FieldsOf(const PackageParsedName& n) {
    return n.name + '|' + n.description + '|' + n.version.number + '|' + n.version.qualifier + '|' +
           n.sourceVersion.number + '|' + n.sourceVersion.qualifier + (n.isDelta ? "|delta" : "");
}

TEST(PackageParsedNameTest, NamesAreSplitAndJoinedAgain) {
    const std::pair<std::string, std::string> cases[] = {
        {"город-1.0", "город||1.0|||"},
        {"city~lite-2.1~beta-from-2.0~rc~1", "city|lite|2.1|beta|2.0|rc~1|delta"},
        {"city-1.0-from-0.9-rc", "city||1.0||0.9-rc||delta"},
        {"city-1.0-from-", "city||1.0||||delta"},
        {"-", "|||||"}};
    for (const auto& [text, fields] : cases) {
        const PackageParsedName name(text);
        EXPECT_EQ(FieldsOf(name), fields);
        EXPECT_EQ(PackageParsedName(name.GetFullNameW()).GetFullName(), text);
    }
    EXPECT_EQ(ParsePackageFullName("city~-1.0~").GetFullName(), "city-1.0");
}

TEST(PackageParsedNameTest, MalformedNamesSayWhatIsMissing) {
    const std::pair<std::string, std::string> cases[] = {
        {"city", "нет знака '-'"},
        {"my-city-1.0", "нет второго знака '-' в версии дельта-пакета"},
        {"city-1.0-from", "нет второго знака '-' в версии дельта-пакета"},
        {"city-1.0-FROM-0.9", "нет слова from в версии дельта-пакета"}};
    for (const auto& [text, reason] : cases) {
        EXPECT_EQ(Testing::ErrorOf([&] { ParsePackageFullName(text); }),
                  "Невозможно разобрать полное имя пакета (" + reason + "): " + text);
    }
}

TEST(PackageParsedNameTest, VersionsAreComparedFromTheLeftWithoutQualifiers) {
    EXPECT_GT(ParsePackageVersion("1.10"), ParsePackageVersion("1.9"));
    EXPECT_EQ(ParsePackageVersion("2.0~beta"), ParsePackageVersion("2.0"));
    EXPECT_GT(ParsePackageVersion("02.01.2012"), ParsePackageVersion("01.12.2011"));
    EXPECT_LT(ParsePackageVersion("01.01.2012"), ParsePackageVersion("01.12.2011"));
}

TEST(PackageParsedNameTest, ADeltaJoinsTwoWholeVersionsOfOnePackage) {
    const auto delta = [](const char* target, const char* source) {
        std::string name;
        const std::string error = Testing::ErrorOf([&] {
            name = MakeDeltaPackageName(ParsePackageFullName(target), ParsePackageFullName(source)).GetFullName();
        });
        return name + error;
    };
    EXPECT_EQ(delta("city~a-2.0~x", "city~a-1.0~y"), "city~a-2.0~x-from-1.0~y");
    EXPECT_EQ(delta("city-2.0", "town-1.0"), "Запрошено имя дельта-пакета для разных пакетов");
    EXPECT_EQ(delta("city~a-2", "city~b-1"), "Запрошено имя дельта-пакета для разных пакетов(отличается описание)");
    EXPECT_EQ(delta("city-3", "city-2-from-1"), "Запрошено имя дельта-пакета для неполных пакетов");
}

TEST(PackageParsedNameTest, NamesThatCouldChangeAPathOrARequestAreUnsafe) {
    EXPECT_TRUE(IsSafeInFileName("Ольховец~lite-01.12.2011"));
    for (const char character : std::string_view("/\\\"'*?\n\r\x7F\0", 10))
        EXPECT_FALSE(IsSafeInFileName(std::string("a-1") + character + 'x')) << int{character};
}

} // namespace
} // namespace UpdateServerLib::V3
