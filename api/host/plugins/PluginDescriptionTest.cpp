#include "api/host/plugins/PluginDescription.h"

#include "api/host/plugins/DescriptorFiles.h"
#include "core/text/Conversion.h"
#include "core/text/Utf8.h"
#include "map/engine/device/JQRaster.h"
#include "platform/objects/ComError.h"
#include "testing/Damage.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace {

const std::string kModule = "<module_dll path='a.so'/>";
const std::string kNames = "<tag>t</tag><name>Имя</name>";

std::wstring InScratch(const std::string& relative) {
    return AnsiToWide((Testing::ScratchFolder() / relative).native());
}

PluginDescription ReadFile(const std::string& text) {
    return PluginDescription(AnsiToWide(Testing::WriteScratchFile("мой: модуль/a.jqxpi", text).native()));
}

PluginDescription Read(const std::string& elements) {
    return ReadFile("<vesk_plugin_info>" + elements + "</vesk_plugin_info>");
}

PluginDescription WithInfo(const std::wstring& requirements, const std::wstring& others = {}) {
    PluginDescription plugin = Read(kModule + kNames + "<description>old</description>");
    plugin.ParseRequirements(L"<vesk_plugin_info><requirements>" + requirements + L"</requirements>" + others +
                             L"</vesk_plugin_info>");
    return plugin;
}

TEST(PluginDescription, ReadsADescriptorAsUtf8WhateverItSays) {
    const PluginDescription plugin = ReadFile(
        "\xEF\xBB\xBF<?xml version='1.0' encoding='windows-1251'?><other/><vesk_plugin_info>"
        "<module_com/><module_dll path='lib\\a.so'/><name>Имя</name><name>Другое</name><tag>t</tag><description/>"
        "<copyright>\xFF</copyright><helpfile page='b.html'>/usr/a.chm</helpfile><small_icon/><icon><icon_data>"
        "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJ\n  AAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==AAAA"
        "</icon_data></icon></vesk_plugin_info>");

    EXPECT_EQ(plugin.GetModulePath(), InScratch("мой: модуль/lib/a.so"));
    EXPECT_EQ(plugin.GetHelpFile(), L"/usr/a.chm::/b.html");
    EXPECT_EQ(plugin.GetName(), L"Имя");
    EXPECT_EQ(plugin.GetCopyright(), L"");
    EXPECT_EQ(plugin.GetIcon()->GetWidth(), 1);
    EXPECT_FALSE(plugin.GetSmallIcon());
    EXPECT_TRUE(plugin.IsApiSupported());
}

TEST(PluginDescription, PrefersAClassIdToAProgId) {
    const auto plugin = Read("<module_com progid='A.B' clsid='{1fe40ea0-BCD0-4235-B5F1-72123E3BA724}'/>" + kNames);
    EXPECT_EQ(plugin.GetClassId().Data1, 0x1FE40EA0u);
    EXPECT_EQ(plugin.GetProgId(), L"");
    EXPECT_THROW(Read("<module_com progid='A.B' clsid='A.B'/>" + kNames), _com_error);
}

TEST(PluginDescription, NamesWhatIsWrongWithADescriptor) {
    const std::pair<std::string, std::string> cases[] = {
        {"<tag>", "неправильный синтаксис"},
        {kNames, "не найден элемент module_dll или module_com"},
        {"<module_dll/>", "не найден атрибут path в элементе module_dll"},
        {"<module_com/>", "не найден атрибут clsid или progid в элементе module_com"},
        {kModule, "не найден тэг плагина - tag"},
        {kModule + "<tag/>", "пустой тэг"},
        {kModule + "<tag>t</tag>", "не найдено название плагина - name"},
        {kModule + kNames + "<icon><icon_data>=AAAA</icon_data></icon>", "invlaid image buffer"},
        {kModule + kNames + "<small_icon><icon_data>AAAA</icon_data></small_icon>", "invalid image format"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(Testing::ErrorOf([&] { Read(row.first); }), "Ошибка при разборе XML-файла плагина: " + row.second);
}

TEST(PluginDescription, DamagedTextsGiveAnErrorOrAPlugin) {
    const std::string descriptor = Testing::ReadBytes(Testing::SourcePath("plugins/notes/LumoNotes.jqxpi"));
    const std::string info = "<vesk_plugin_info><requirements><requirement_api>API-1.3</requirement_api>"
                             "<requirement_plugin optional='true'>a</requirement_plugin></requirements>"
                             "<helpfile>b.chm</helpfile></vesk_plugin_info>";
    for (unsigned seed = 0; seed < Testing::DamageRounds(300); ++seed) {
        Testing::ErrorOf([&] { ReadFile(Testing::Damaged(descriptor, seed)); });
        Testing::ErrorOf([&] { Read(kModule + kNames).ParseRequirements(Utf8ToWide(Testing::Damaged(info, seed))); });
    }

    std::string bottomless;
    while (bottomless.size() < 300'000)
        bottomless += "<a>";
    EXPECT_THAT(Testing::ErrorOf([&] { Read(bottomless); }), testing::EndsWith("неправильный синтаксис"));
}

TEST(PluginDescription, SupportsOnlyAListOfKnownVersions) {
    const auto api = [](const std::wstring& name) { return L"<requirement_api>" + name + L"</requirement_api>"; };
    EXPECT_TRUE(WithInfo(api(L"API-1.0") + api(L"API-1.2a")).IsApiSupported());
    EXPECT_FALSE(WithInfo(api(L"API-1.3") + api(L"api-1.3")).IsApiSupported());
    EXPECT_FALSE(WithInfo(L"", api(L"API-1.3")).IsApiSupported());
}

TEST(PluginDescription, TheInfoAddsRequirementsAndReplacesTexts) {
    PluginDescription plugin = WithInfo(L"<requirement_plugin optional='true'>a</requirement_plugin>"
                                        L"<requirement_plugin optional='TRUE'>b</requirement_plugin>",
                                        L"<tag/><description/><helpfile>b.chm</helpfile>");
    EXPECT_THAT(plugin.GetRequiredPlugins(),
                testing::ElementsAre(PluginRequirement{L"a", false}, PluginRequirement{L"b", true}));
    EXPECT_EQ(plugin.GetTag(), L"");
    EXPECT_EQ(plugin.GetName(), L"Имя");
    EXPECT_EQ(plugin.GetDescription(), L"old");
    EXPECT_EQ(plugin.GetHelpFile(), InScratch("мой: модуль/b.chm"));

    const std::pair<std::wstring, std::string> cases[] = {
        {L"", "неправильный синтаксис"},
        {L"<other/>", "не найден базовый элемент - vesk_plugin_info"},
        {L"<vesk_plugin_info/>", "не найден список требований - requirements"},
    };
    for (const auto& row : cases)
        EXPECT_EQ(Testing::ErrorOf([&] { plugin.ParseRequirements(row.first); }),
                  "Ошибка при разборе XML-Info плагина: " + row.second);
}

TEST(DescriptorFiles, ComeBeforeThoseOfSubFoldersAndOnceDespiteLinks) {
    for (const char* name :
         {"walk/a/x.jqxpi", "walk/z.JQXPI", "walk/b.jqxpi", "walk/c.jqxpi/y.jqxpi", "walk/d.txt", "elsewhere/e.jqxpi"})
        Testing::WriteScratchFile(name, "");
    std::filesystem::create_directory_symlink("..", Testing::ScratchFolder() / "walk/a/up");
    std::filesystem::create_directory_symlink("../elsewhere", Testing::ScratchFolder() / "walk/link");

    EXPECT_THAT(FindPluginDescriptorFiles(InScratch("walk")),
                testing::ElementsAre(InScratch("walk/b.jqxpi"), InScratch("walk/z.JQXPI"), InScratch("walk/a/x.jqxpi"),
                                     InScratch("walk/c.jqxpi/y.jqxpi"), InScratch("walk/link/e.jqxpi")));
    EXPECT_THAT(FindPluginDescriptorFiles(InScratch("missing")), testing::IsEmpty());
}

} // namespace
