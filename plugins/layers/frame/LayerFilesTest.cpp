#include "plugins/layers/frame/LayerFiles.h"

#include "platform/text/CodePages.h"
#include "plugins/layers/frame/PartFile.h"
#include "plugins/layers/kml/TKMLParser.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace LumoLayer;

namespace {

/// With a separator at its end.
std::wstring Folder(std::string_view name) {
    return Platform::FromUtf8((Testing::ScratchFolder() / name / "").native());
}

std::wstring Open(const std::wstring& folder, const std::wstring& baseName, const std::wstring& cityName) {
    return PartFile(folder, baseName, cityName, [](const std::wstring&) {}).Open().path;
}

TEST(LayerFiles, AreFoundByTheCityFileAndThenByTheCity) {
    struct Case {
        const char* what;
        std::vector<const char*> files;
        const wchar_t* base;
        const wchar_t* city;
        std::wstring found;
        bool isOfOtherCity = false;
    };
    const Case cases[] = {
        {"nothing", {"other.kml", "town.kmz"}, L"town", L"Город", L""},
        {"the city file's own first", {"town.kml", "Город.kml"}, L"town", L"Город", L"town.kml"},
        {"the city's, which move", {"Город.kml"}, L"town", L"Город", L"town.kml"},
        {"the first with the mark",
         {"MySamaraLayers.KML", "a.kml", "oldsamar.kml"},
         L"SAMARA_2",
         L"Самара",
         L"MySamaraLayers.KML",
         true},
        {"no mark in the city file's name", {"MySamaraLayers.kml"}, L"town", L"Город", L""},
        {"its own before one with the mark", {"a_samara.kml", "samara.kml"}, L"samara", L"Самара", L"samara.kml"},
        {"the region's for the city", {"Самарская область.kml"}, L"s63", L"САМАРА", L"Самарская область.kml", true},
        {"the city's for the region", {"Самара.kml"}, L"s63", L"Самарская область", L"Самара.kml", true},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        const std::string name = std::to_string(&each - cases) + "/";
        for (const char* file : each.files)
            Testing::WriteScratchFile(name + file, "<kml><Document/></kml>");
        const std::wstring found = each.found.empty() ? L"" : Folder(name) + each.found;
        EXPECT_EQ(Open(Folder(name), each.base, each.city), each.isOfOtherCity ? L"" : found);
        const std::filesystem::directory_iterator left(Testing::ScratchFolder() / name);
        EXPECT_EQ(std::distance(left, {}), std::ssize(each.files)); // another copy may need the city's
        if (each.isOfOtherCity || found.empty()) {
            EXPECT_EQ(FindRelatedLayers(Folder(name), each.base, each.city), found);
        }
    }
}

TEST(LayerFiles, AreKeptApartForCitiesWhoseFilesHaveOneName) {
    const std::wstring folder = Folder("apart");
    const std::tuple<std::string, std::wstring, bool> cases[] = {
        {"<mapName>Город</mapName>", L"Город", true},
        {"<name>Другой</name>", L"Город", true},
        {"<mapName>Самара</mapName>", L"Самарская область", true},
        {"<mapName>A &amp; B</mapName>", L"A & B", true},
        {"<mapName>Другой</mapName>", L"Город", false},
        {"<mapName>Другой", L"Город", true},
    };
    for (const auto& [name, city, isOwn] : cases) {
        const std::wstring text = Platform::FromUtf8("<kml><Document>" + name + "<Folder/></Document></kml>");
        Testing::WriteScratchFile("apart/town.kml", "\xFF\xFE" + Platform::ToUtf16Bytes(text));
        EXPECT_EQ(Open(folder, L"town", city), isOwn ? folder + L"town.kml" : L"") << name;
    }
    EXPECT_EQ(LayerPlaces(folder, L"town", L"Город\\../2").names[1], folder + L"town.Город_.._2.kml");
}

/// A large file is not read for it.
TEST(LayerFiles, TellTheirCityAtTheStart) {
    const std::string text = "<kml><Document><mapName>Город</mapName><Placemark>";
    Testing::WriteScratchFile("start.kml", text);
    EXPECT_EQ(CityOfFile(Folder("") + L"start.kml"), L"Город");
    TKMLParser parser;
    parser.NewDocument(L"a.kmz");
    parser.Root()->AddDocument().mapName = L"Город";
    ASSERT_TRUE(parser.Save(Folder("") + L"start.kmz"));
    EXPECT_EQ(CityOfFile(Folder("") + L"start.kmz"), L"Город");
    EXPECT_EQ(CityOfFile(Folder("") + L"none.kmz"), L"");
}

TEST(LayerFiles, TellTheirCityInBothEncodings) {
    const std::wstring text = L"<kml><Document><mapName>Самара</mapName></Document></kml>";
    Testing::WriteScratchFile("utf8.kml", Platform::ToUtf8(text));
    Testing::WriteScratchFile("utf16.kml", "\xFF\xFE" + Platform::ToUtf16Bytes(text));
    for (const wchar_t* file : {L"utf8.kml", L"utf16.kml"}) {
        EXPECT_TRUE(IsMadeForCity(Folder("") + file, L"Самара"));
        EXPECT_TRUE(IsMadeForCity(Folder("") + file, L"Самарская область"));
        EXPECT_FALSE(IsMadeForCity(Folder("") + file, L"Город"));
    }
    EXPECT_FALSE(IsMadeForCity(Folder("") + L"none.kml", L"Самара"));
}

} // namespace
