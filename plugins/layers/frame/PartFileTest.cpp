#include "plugins/layers/frame/PartFile.h"

#include "platform/text/CodePages.h"
#include "plugins/layers/kml/Pictures.h"
#include "plugins/layers/kml/TKMLParser.h"
#include "plugins/shared/saving/testing/OtherWindow.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

#include <thread>

using namespace LumoLayer;
using testing::UnorderedElementsAre;

namespace fs = std::filesystem;

namespace {

/// Points of these names, each with a style and a picture of its own.
TKMLDraft Points(const std::wstring& names) {
    TKMLParser parser;
    parser.NewDocument(L"");
    TKMLDocument& document = parser.Root()->AddDocument();
    document.mapName = L"Город";
    for (const wchar_t name : names) {
        TKMLPlaceMark& point = document.AddPlacemark();
        point.name = std::wstring(1, name);
        point.uid = std::to_wstring(name); // which each view has given to its own
        TKMLStyle& style = document.AddStyle();
        style.Id = name + std::wstring(L"_Style_0000000A");
        document.features.back()->styleUrl = L'#' + style.Id;
        parser.LinkPicture(style.GetIconStyle().GetIcon().href, L"icon.png",
                           std::make_shared<const std::string>(Platform::ToUtf8({&name, 1})));
    }
    return parser.TakeDraft();
}

class PartFiles : public testing::Test {
protected:
    PartFiles() {
        fs::remove_all(folder);
        fs::create_directories(folder);
    }

    std::unique_ptr<PartFile> Open() const {
        const std::wstring path = Platform::FromUtf8((folder / "").native());
        auto file = std::make_unique<PartFile>(path, L"town", L"Город", [](const std::wstring&) {});
        file->Open();
        return file;
    }
    /// Each name with what its picture holds, if that is there.
    std::vector<std::wstring> Saved() const {
        TKMLParser parser;
        parser.FileManager().baseFolder = Platform::FromUtf8((folder / "").native());
        std::vector<std::wstring> saved;
        if (!parser.Load(L"town.kml") || !parser.Parse())
            return saved;
        auto& document = dynamic_cast<TKMLDocument&>(*parser.Root()->objects.front());
        for (const auto& feature : document.features) {
            const auto& style = dynamic_cast<TKMLStyle&>(*parser.FindStyle(feature->styleUrl, &document));
            std::string picture = Platform::ToUtf8(style.IconStyle->Icon->href);
            std::ranges::replace(picture, '\\', '/');
            const bool isThere = fs::exists(folder / picture);
            saved.push_back(feature->name + Platform::FromUtf8(isThere ? Testing::ReadBytes(folder / picture) : ""));
        }
        return saved;
    }

    const fs::path folder = Testing::ScratchFolder() / "part";
};

TEST_F(PartFiles, KeepTheWorkOfTwoViewsThatSaveInTurns) {
    const auto one = Open(), two = Open();
    std::uintmax_t size = 0;
    for (int i = 0; i < 10; ++i) {
        EXPECT_FALSE(one->Save(Points(L"AB")));
        EXPECT_FALSE(two->Save(Points(L"C")));
        EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB", L"CC"));
        size = i == 1 ? fs::file_size(folder / "town.kml") : size;
    }
    EXPECT_EQ(fs::file_size(folder / "town.kml"), size);
    EXPECT_FALSE(one->Save(Points(L"BD")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"BB", L"CC", L"DD"));
    EXPECT_FALSE(two->Save(Points(L"")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"BB", L"DD"));
}

TEST_F(PartFiles, LoseNothingToAnOlderCopy) {
    const auto one = Open(), two = Open();
    EXPECT_FALSE(one->Save(Points(L"A")));
    const std::string older = Testing::ReadBytes(folder / "town.kml");
    EXPECT_FALSE(two->Save(Points(L"B")));
    EXPECT_FALSE(one->Save(Points(L"AC")));
    Testing::WriteScratchFile("part/town.kml", older);
    EXPECT_FALSE(one->Save(Points(L"CD")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"BB", L"CC", L"DD"));
}

TEST_F(PartFiles, ReplaceNoFileThatIsDamaged) {
    const auto file = Open();
    EXPECT_FALSE(file->Save(Points(L"A")));
    Testing::WriteScratchFile("part/town.kml", "<kml><Document><Folder>");
    EXPECT_FALSE(file->Save(Points(L"AB")));
    EXPECT_EQ(Testing::ReadBytes(folder / "town.kml.bad"), "<kml><Document><Folder>");
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB"));
}

/// Older versions have left them in a folder of their own.
TEST_F(PartFiles, TakeUpUnsavedLayersWithTheirPictures) {
    EXPECT_FALSE(Open()->Save(Points(L"A")));
    fs::create_directory(folder / "unsaved");
    fs::rename(folder / "town.kml", folder / "unsaved/town.kml");
    fs::rename(folder / "files", folder / "unsaved/files");
    EXPECT_FALSE(PartFile(Platform::FromUtf8((folder / "").native()), L"town", L"Город", {}).Save(Points(L"B")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB"));
    EXPECT_FALSE(fs::exists(folder / "unsaved/town.kml"));
}

TEST_F(PartFiles, AreSavedWithoutThePicturesThatCannotBe) {
    const auto file = Open();
    EXPECT_FALSE(file->Save(Points(L"A")));
    fs::remove_all(folder / "files");
    Testing::WriteScratchFile("part/files", "no folder");
    const SaveResult failure = file->Save(Points(L"AB"));
    ASSERT_TRUE(failure);
    EXPECT_TRUE(failure->path.ends_with(L"part/files/icon.png"));
    EXPECT_EQ(failure->detail, L"картинку");
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"A", L"B"));
    fs::remove(folder / "files");
    EXPECT_FALSE(file->Save(Points(L"AB")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB"));
}

TEST_F(PartFiles, KeepWhatNewerVersionsHavePutThere) {
    EXPECT_FALSE(Open()->Save(Points(L"AB")));
    std::string text = Platform::ToUtf8(Platform::FromUtf16Bytes(Testing::ReadBytes(folder / "town.kml")));
    const auto insert = [&](const std::string& place, const std::string& part) {
        text.insert(text.find(place) + place.size(), part);
    };
    text.erase(0, text.find("<kml"));
    insert("<Document", " format=\"2\"");
    insert("<name>A</name>", "<gloss a=\"1\">x&amp;y</gloss>");
    insert("<name>B</name>", "<gloss>z</gloss>");
    insert("</Placemark>", "<Circle uid=\"c1\"/><Circle uid=\"c2\"/>");
    Testing::WriteScratchFile("part/town.kml", text);

    const auto one = Open(), two = Open();
    EXPECT_FALSE(one->Save(Points(L"AC")));
    EXPECT_FALSE(two->Save(Points(L"ABD")));
    text = Platform::ToUtf8(Platform::FromUtf16Bytes(Testing::ReadBytes(folder / "town.kml")));
    for (const char* part : {" format=\"2\"", "<gloss a=\"1\">x&amp;y</gloss>", "<Circle uid=\"c1\"/>", "uid=\"c2\""}) {
        const std::size_t place = text.find(part);
        EXPECT_TRUE(place != text.npos && text.find(part, place + 1) == text.npos) << part << text;
    }
    EXPECT_EQ(text.find("<gloss>z"), text.npos);
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"CC", L"DD"));
}

TEST_F(PartFiles, AreJoinedWithWhatCouldNotWait) {
    const VirtualClock clock;
    const auto one = Open(), two = Open();
    EXPECT_FALSE(one->Save(Points(L"AX")));
    {
        const OtherWindow other(L"Local\\VeskLayers");
        EXPECT_FALSE(one->Save(Points(L"AB"), true));
        EXPECT_FALSE(two->Save(Points(L"C"), true));
        EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"XX"));
    }
    Open();
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB", L"CC"));
}

/// A group's former pictures go, unless the file has the work of others, who may show them.
TEST_F(PartFiles, ClearOnlyTheirOwnGroups) {
    const auto one = Open(), two = Open();
    for (const bool isAlone : {true, false}) {
        const fs::path former = Testing::WriteScratchFile("part/files/group-1/former.png", "former");
        fs::last_write_time(former, fs::file_time_type::clock::now() + std::chrono::hours(1)); // by a wrong clock
        const fs::path latest = Testing::WriteScratchFile("part/files/group-1/latest.png", "latest");
        GroupPictures::MarkAsNew(Platform::FromUtf8(latest.native()));
        TKMLDraft draft = Points(isAlone ? L"A" : L"AB");
        draft.ofGroups.AddFrom(L"group-1/", L"");
        EXPECT_FALSE(one->Save(draft));
        EXPECT_EQ(fs::exists(former), !isAlone);
        EXPECT_TRUE(fs::exists(latest));
        EXPECT_FALSE(two->Save(Points(L"C")));
    }
}

TEST_F(PartFiles, GiveEachPictureAName) {
    constexpr int kWindows = 8;
    std::vector<std::wstring> names(kWindows, L"icon.png");
    {
        std::vector<std::jthread> windows;
        for (int i = 0; i < kWindows; ++i)
            windows.emplace_back(
                [&, i] { StorePicture(Platform::FromUtf8((folder / "").native()), names[i], std::to_string(i)); });
    }
    for (int i = 0; i < kWindows; ++i)
        EXPECT_EQ(Testing::ReadBytes(folder / Platform::ToUtf8(names[i])), std::to_string(i));
}

TEST_F(PartFiles, FindThePicturesOfOneNameAgain) {
    std::vector<std::wstring> names(30, L"icon.png");
    for (std::size_t i = 0; i < names.size(); ++i)
        StorePicture(Platform::FromUtf8((folder / "").native()), names[i], std::to_string(i));
    EXPECT_EQ((std::set<std::wstring>(names.begin(), names.end()).size()), names.size());
    for (std::size_t i = 0; i < names.size(); ++i) {
        std::wstring name = L"icon.png";
        StorePicture(Platform::FromUtf8((folder / "").native()), name, std::to_string(i));
        EXPECT_EQ(name, names[i]);
    }
}

TEST_F(PartFiles, FindNamesThatFit) {
    TKMLParser parser;
    parser.NewDocument(L"");
    TKMLStyle& style = parser.Root()->AddDocument().AddStyle();
    const auto picture = std::make_shared<const std::string>("picture");
    parser.LinkPicture(style.GetIconStyle().GetIcon().href, std::wstring(246, L'x') + L".png", picture);
    EXPECT_FALSE(Open()->Save(parser.TakeDraft()));
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "files"), fs::directory_iterator()), 1);
}

} // namespace
