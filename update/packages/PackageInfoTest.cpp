#include "update/packages/PackageInfo.h"

#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "update/packages/PackageLists.h"
#include "update/packages/writer/PackageTexts.h"

#include <gmock/gmock.h>

namespace UpdateServerLib::V3 {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;

const std::string kCommon = "<full_name>city~lite-1.2</full_name><title>Город &amp; пригород</title><issue>7</issue>"
                            "<issue_date>01.12.2011</issue_date><author/><data_size> 1500 bytes</data_size>"
                            "<description>a&lt;br&gt;&amp;quot;b</description>"
                            "<features><feature/><feature>map-2</feature></features>";

const std::string kFormat2 = "<package_info>" + kCommon + R"(
    <requirements><feature op="gteq" fwd="true">f-1</feature><package fwd="TRUE">p-1</package><package/></requirements>
    <categories><meta_category metaid="000000Hidden"/><category catid="City">x</category>
    <category catid="002000DB">Города</category></categories></package_info>)";

const std::string kFormat3 = R"(<package_info version="3">)" + kCommon + R"(<file_name>c.msi</file_name>
    <requirements><requirement op="gteq" fwd="true">p-1</requirement></requirements>
    <categories><category id="City" description="Города"/></categories>
    <package_platforms><package_platform id="linux_wine"/></package_platforms>
    <package_languages><package_language id="it">Italiano</package_language></package_languages></package_info>)";

PackageInfo Parse(const std::string& text, int kind, bool lenient = false) {
    PackageInfo package;
    EXPECT_EQ(ParsePackageInfoXml(text, package, lenient), kind);
    return package;
}

std::string ErrorOfParsing(const std::string& text) {
    PackageInfo package;
    return Testing::ErrorOf([&] { ParsePackageInfoXml(text, package, false); });
}

std::string Changed(std::string text, std::string_view from, std::string_view to) {
    return text.replace(text.find(from), from.size(), to);
}

TEST(PackageInfoTest, Format2IsConvertedAndGetsDefaults) {
    const PackageInfo package = Parse(kFormat2, 1);
    EXPECT_EQ(package.parsedName.description, "lite");
    EXPECT_EQ(package.dataSize, 1500);
    EXPECT_THAT(package.features, ElementsAre(L"map-2"));
    EXPECT_THAT(package.requirements, ElementsAre(FieldsAre(L"p-1", L"eq", false), FieldsAre(L"f-1", L"gteq", true)));
    EXPECT_THAT(package.categories, ElementsAre(FieldsAre(L"City", L"Города"), FieldsAre(L"Hidden", L"")));
    EXPECT_THAT(package.platforms, ElementsAre(L"win32"));
    EXPECT_THAT(package.languages, ElementsAre(FieldsAre(L"ru", L"RU")));
}

TEST(PackageInfoTest, Format3IsReadAsItStandsAndSurvivesRewriting) {
    const PackageInfo original = Parse(kFormat3, 2);
    const std::string mark = MakeDescription(original, DescriptionForm::Mark);
    for (const PackageInfo& package : {original, Parse(mark, 2, true)}) {
        EXPECT_EQ(package.title, L"Город & пригород");
        EXPECT_EQ(package.fileName, L"c.msi");
        EXPECT_THAT(package.requirements, ElementsAre(FieldsAre(L"p-1", L"gteq", true)));
        EXPECT_THAT(package.categories, ElementsAre(FieldsAre(L"City", L"Города")));
        EXPECT_THAT(package.platforms, ElementsAre(L"linux_wine"));
        EXPECT_THAT(package.languages, ElementsAre(FieldsAre(L"it", L"Italiano")));
    }
    EXPECT_EQ(ErrorOfParsing(mark), "В файле описания пакета не найдена секция: data_size");
    EXPECT_EQ(Parse(MakeDescription(original, DescriptionForm::Format2), 1).categories, original.categories);
}

TEST(PackageInfoTest, EachFaultHasItsMessage) {
    const std::pair<std::string, std::string> cases[] = {
        {"<a><b></a>", "Ошибка при разборе XML: <a><b></a>"},
        {"<a/>", "В файле описания пакета не найдена секция package_info"},
        {Changed(kFormat3, "\"3\"", "\"4\""), "Не поддерживаемая версия info файла4"},
        {Changed(kFormat3, "<author/>", "<a><author/></a>"), "В файле описания пакета не найдена секция: author"},
        {Changed(kFormat3, "op=", "po="), "Не найден обязательный аттрибут op в requirement"},
        {Changed(kFormat2, "metaid", "id"), "Не найден обязательный аттрибут metaid в meta_category"},
        {Changed(kFormat3, "Italiano", ""), "В тэге package_language не найдено значение"},
        {Changed(kFormat2, "city~lite-1.2", ""), "Невозможно разобрать полное имя пакета (нет знака '-'): "}};
    for (const auto& [text, error] : cases)
        EXPECT_EQ(ErrorOfParsing(text), error);
}

TEST(PackageInfoTest, DamagedDescriptionsNeitherCrashNorHang) {
    for (unsigned seed = 0; seed < Testing::DamageRounds(1000); ++seed)
        ErrorOfParsing(Testing::Damaged(seed % 2 ? kFormat2 : kFormat3, seed));

    std::string bottomless;
    while (bottomless.size() < 1'000'000)
        bottomless += "<a b='/>'>";
    for (const std::string& text : {bottomless, std::string("<package_info><title>a long text that ends in \xF0"),
                                    std::string("<package_info>\xEF"), std::string("<?xml version\xEF")})
        EXPECT_NE(ErrorOfParsing(text), "");
}

TEST(PackageInfoTest, FieldsAreShownAsTexts) {
    PackageInfo package = Parse(kFormat3, 2);
    const std::pair<const char*, const char*> cases[] = {{"Title", "Город & пригород"},
                                                         {"Descr", "a\n\"b"},
                                                         {"Issue", "декабрь 2011"},
                                                         {"MsiSize", "1.5 КБ"},
                                                         {"Id", "city~lite-1.2"},
                                                         {"ShortName", "city"},
                                                         {"title", ""}};
    for (const auto& [field, text] : cases)
        EXPECT_EQ(GetPackageFieldText(package, field), text);

    package.categories = {{L"Plugin"}};
    EXPECT_EQ(GetIssueText(package), L"7");
}

TEST(PackageInfoTest, GroupsAreSortedAndHoldHiddenPackagesOnlyOnRequest) {
    const std::vector<PackageInfo> packages = {{.title = L"б", .categories = {{L"City"}, {L"city"}}},
                                               {.title = L"в", .categories = {{L"City"}, {L"Hidden"}}},
                                               {.title = L"а", .categories = {{L"City"}}},
                                               {.title = L"г"}};
    PackageGroups groups;
    const auto group = [&](bool includeHidden) {
        GroupPackagesByCategory(groups, packages, includeHidden);
        std::wstring text;
        for (const auto& [category, members] : groups) {
            text += L' ' + CategoryName(category) + L':';
            for (const PackageInfo& member : members)
                text += member.title;
        }
        return text;
    };
    EXPECT_EQ(group(true), L" Hidden:в City:абв :б");
    EXPECT_EQ(group(false), L" City:аб :б");
}

} // namespace
} // namespace UpdateServerLib::V3
