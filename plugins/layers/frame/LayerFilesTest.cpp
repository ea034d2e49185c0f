#include "plugins/layers/frame/LayerFiles.h"

#include "platform/system/CodePages.h"
#include "plugins/layers/kml/TKMLParser.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace LumoLayer;

namespace {

/// With a separator at its end.
std::wstring Folder(std::string_view name) {
    return Platform::FromUtf8((Testing::ScratchFolder() / name / "").native());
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
        {"the city's", {"Город.kml"}, L"town", L"Город", L"Город.kml"},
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
            Testing::WriteScratchFile(name + file, "");
        const FoundLayerFile found = FindLayerFile(Folder(name), each.base, each.city);
        EXPECT_EQ(found.path, each.found.empty() ? L"" : Folder(name) + each.found);
        EXPECT_EQ(found.isOfOtherCity, each.isOfOtherCity);
    }
}

TEST(LayerFiles, AreKeptApartForCitiesWhoseFilesHaveOneName) {
    const std::wstring folder = Folder("apart");
    EXPECT_EQ(OwnLayerFile(folder, L"town", L"Город"), folder + L"town.kml");
    const std::tuple<std::string, std::wstring, std::wstring> cases[] = {
        {"<mapName>Город</mapName>", L"Город", L"town.kml"},
        {"<name>Другой</name>", L"Город", L"town.kml"},
        {"<mapName>Самара</mapName>", L"Самарская область", L"town.kml"},
        {"<mapName>A &amp; B</mapName>", L"A & B", L"town.kml"},
        {"<mapName>Другой</mapName>", L"Город", L"town.Город.kml"},
        {"<mapName>Другой</mapName>", L"Город/2", L"town.Город_2.kml"},
        {"<mapName>Другой", L"Город", L"town.kml"},
    };
    for (const auto& [name, city, file] : cases) {
        const std::wstring text = Platform::FromUtf8("<kml><Document>" + name + "<Folder/></Document></kml>");
        Testing::WriteScratchFile("apart/town.kml", "\xFF\xFE" + Platform::ToUtf16Bytes(text));
        EXPECT_EQ(OwnLayerFile(folder, L"town", city), folder + file) << name;
        EXPECT_EQ(FindLayerFile(folder, L"town", city).path, file == L"town.kml" ? folder + file : L"") << name;
    }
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
