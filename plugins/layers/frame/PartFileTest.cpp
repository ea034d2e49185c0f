#include "plugins/layers/frame/PartFile.h"

#include "platform/system/CodePages.h"
#include "plugins/layers/kml/TKMLParser.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace LumoLayer;
using testing::UnorderedElementsAre;

namespace fs = std::filesystem;

namespace {

/// Points of these names, each with a style and a picture of its own.
TKMLDraft Points(const std::wstring& names) {
    TKMLParser parser;
    parser.NewDocument(L"");
    TKMLDocument& document = parser.Root()->AddDocument();
    for (const wchar_t name : names) {
        TKMLPlaceMark& point = document.AddPlacemark();
        point.name = name;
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

    PartFile Open() const {
        const std::wstring path = Platform::FromUtf8((folder / "").native());
        return {path, L"town", L"Город", path + L"town.kml"};
    }
    /// Each name with what its picture holds.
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
            saved.push_back(feature->name + Platform::FromUtf8(Testing::ReadBytes(folder / picture)));
        }
        return saved;
    }

    const fs::path folder = Testing::ScratchFolder() / "part";
};

TEST_F(PartFiles, KeepTheWorkOfTwoViewsThatSaveInTurns) {
    PartFile one = Open(), two = Open();
    std::uintmax_t size = 0;
    for (int i = 0; i < 10; ++i) {
        EXPECT_FALSE(one.Save(Points(L"AB")));
        EXPECT_FALSE(two.Save(Points(L"C")));
        EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB", L"CC"));
        size = i == 1 ? fs::file_size(folder / "town.kml") : size;
    }
    EXPECT_EQ(fs::file_size(folder / "town.kml"), size);
    EXPECT_FALSE(one.Save(Points(L"BD")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"BB", L"CC", L"DD"));
    EXPECT_FALSE(two.Save(Points(L"")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"BB", L"DD"));
}

TEST_F(PartFiles, ReplaceNoFileThatCannotBeRead) {
    PartFile file = Open();
    EXPECT_FALSE(file.Save(Points(L"A")));
    Testing::WriteScratchFile("part/town.kml", "<kml><Document><Folder>");
    EXPECT_FALSE(file.Save(Points(L"AB")));
    EXPECT_EQ(Testing::ReadBytes(folder / "town.kml.bad"), "<kml><Document><Folder>");
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB"));
}

TEST_F(PartFiles, FailWithTheirPictures) {
    PartFile file = Open();
    EXPECT_FALSE(file.Save(Points(L"A")));
    fs::remove_all(folder / "files");
    Testing::WriteScratchFile("part/files", "no folder");
    const SaveResult failure = file.Save(Points(L"AB"));
    ASSERT_TRUE(failure);
    EXPECT_TRUE(failure->path.ends_with(L"part/files/icon.png"));
    fs::remove(folder / "files");
    EXPECT_FALSE(file.Save(Points(L"AB")));
    EXPECT_THAT(Saved(), UnorderedElementsAre(L"AA", L"BB"));
}

} // namespace
