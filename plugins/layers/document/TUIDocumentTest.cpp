#include "platform/windows/MessageBox.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"

#include <gmock/gmock.h>

using namespace LumoLayer;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// A file with a folder of each name.
std::string Layers(const std::vector<std::string>& names, const std::string& attributes = {}) {
    std::string text = "<kml><Document>" + attributes;
    for (const std::string& name : names)
        text += "<Folder><name>" + name + "</name></Folder>";
    return text + "</Document></kml>";
}

std::vector<std::wstring> NamesIn(const TUIFolder& folder) {
    std::vector<std::wstring> names;
    for (int i = 0; i < folder.ChildCount(); ++i)
        names.push_back(folder.Child(i).FName);
    return names;
}

std::string TextOf(const TestCity& city, const char* file) {
    return Platform::ToUtf8(Platform::FromUtf16Bytes(Testing::ReadBytes(city.folder / file)));
}

/// Takes that much room on the map.
struct Spot : TUIPoint {
    using TUIPoint::TUIPoint;
    TMapRectRec GetExtent() const override { return rect; }
    TMapRectRec rect;
};

TEST(TUIFolder, IsAsLargeAsItsVisibleChildren) {
    TestCity city;
    auto& folder = city.document->Make<TUIFolder>();
    EXPECT_EQ(folder.GetExtent(), TMapRectRec());
    EXPECT_FALSE(folder.GetVisible());
    auto& first = folder.Make<Spot>();
    first.rect = {5, 6, 7, 8};
    EXPECT_EQ(folder.GetExtent(), TMapRectRec(-5, -4, 17, 18));
    folder.Make<Spot>().rect = {1, 7, 2, 9};
    folder.Make<TUIFolder>(); // which is empty, and nowhere
    EXPECT_EQ(folder.GetExtent(), TMapRectRec(1, 6, 7, 9));
    first.FVisible = false;
    EXPECT_EQ(folder.GetExtent(), TMapRectRec(1, 7, 2, 9));
    EXPECT_TRUE(folder.GetVisible());
    folder.Child(1).FVisible = false;
    EXPECT_FALSE(folder.GetVisible());
    EXPECT_EQ(folder.GetExtent(), TMapRectRec());
}

TEST(TUIObject, PassesTheTimeFilter) {
    TestCity city;
    TUIDocument& document = *city.document;
    auto& object = document.Make<TUILine>();
    for (const auto& [isRange, isNow, begin, end, passes] : {std::tuple(false, false, 50, 60, true),
                                                             {true, false, 11, 13, true},
                                                             {true, false, 12, 14, false},
                                                             {true, true, 8, 10, false},
                                                             {false, true, 9, 11, true},
                                                             {false, true, 11, 11, true},
                                                             {false, true, 12, 14, false}}) {
        document.FRangeFilter = isRange;
        document.FNowFilter = isNow;
        document.FBegin = 10;
        document.FEnd = 12;
        document.FNow = 11;
        static_cast<TTimeSpan&>(object) = {true, DATE(begin), DATE(end)};
        EXPECT_EQ(object.PassesTimeFilter(), passes) << begin;
        object.FHasTimeSpan = false;
        EXPECT_TRUE(object.PassesTimeFilter());
    }
}

TEST(TUIDocument, KeepsItsPartsApart) {
    TestCity city;
    TUIDocument& document = *city.document;
    EXPECT_EQ(city.Reader().LoadReleasePart(city.File("r.kml", Layers({"r1", "r2"})), false), OpenResult::Done);
    EXPECT_EQ(city.Reader().AppendUserPart(city.File("u.kml", Layers({"u1", "u2"}))), OpenResult::Done);
    EXPECT_EQ(document.FName, L"Дополнительные слои");
    city.Reader().OpenFile(city.File("o.kml", Layers({"o"})), true, {});

    const auto parts = [&] {
        std::wstring text;
        for (int i = 0; i < document.ChildCount(); ++i)
            text += document.Child(i).FName + (document.IsInUserPart(document.Child(i)) ? L"+ " : L"- ");
        return text;
    };
    ASSERT_EQ(parts(), L"r1- r2- u1+ u2+ o+ ");
    auto moved = document.RemoveChild(document.Child(0));
    EXPECT_EQ(moved->FParent, nullptr);
    EXPECT_EQ(parts(), L"r2- u1+ u2+ o+ ");
    TChildren::Objects objects;
    objects.push_back(std::move(moved));
    document.InsertChildren(std::move(objects), &document.Child(0));
    EXPECT_EQ(parts(), L"r1- r2- u1+ u2+ o+ ");
    document.AddChild(document.RemoveChild(document.Child(1)));
    EXPECT_EQ(parts(), L"r1- u1+ u2+ o+ r2+ ");
    const ULONG handle = document.Child(2).FHandle;
    EXPECT_EQ(document.FindObject(handle), &document.Child(2));
    document.RemoveChild(document.Child(2));
    EXPECT_EQ(document.FindObject(handle), nullptr);
}

TEST(TUIDocument, SavesWhatItLoads) {
    std::string release, user;
    {
        TestCity city;
        city.hostView->issued = 44'562; // 1 January 2022
        city.Reader().LoadReleasePart(city.File("r.kml", Layers({"r1", "r2"})), false);
        city.Reader().AppendUserPart(city.File("u.kml", Layers({"u1"})));
        city.Reader().OpenFile(city.File("o.kml", Layers({"o"})), true, {});
        EXPECT_TRUE(city.Writer().DraftParts(true).release.FileContent().Replace(city.Path("r.kml")));
        EXPECT_TRUE(city.Writer().SaveUserPart(L"u.kmz"));
        release = Testing::ReadBytes(city.folder / "r.kml");
        user = Testing::ReadBytes(city.folder / "u.kmz");
        EXPECT_THAT(TextOf(city, "r.kml"), HasSubstr("<mapName>Город</mapName><issueDate>20220101</issueDate>"));
    }
    for (const auto& [issued, distrustsName, distrusts] :
         {std::tuple(44'562.5, false, false), {44'562.0, true, true}, {44'593.0, false, true}}) {
        TestCity city;
        city.hostView->issued = issued;
        EXPECT_EQ(city.Reader().LoadReleasePart(city.File("r.kml", release), distrustsName), OpenResult::Done);
        EXPECT_EQ(city.document->FDistrustIndices, distrusts) << issued;
        EXPECT_EQ(city.Reader().AppendUserPart(city.File("u.kmz", user)), OpenResult::Done);
        EXPECT_THAT(NamesIn(*city.document), ElementsAre(L"r1", L"r2", L"u1"));
    }
}

TEST(TUIDocument, LosesNothingToABadFile) {
    TestCity city;
    TUIDocument& document = *city.document;
    std::wstring removed;
    const auto onRemove = [&](TUIObject& object) { removed += object.FName; };
    const std::wstring good = city.File("u.kml", Layers({"u1", "u2"}));
    city.Reader().LoadReleasePart(city.File("r.kml", Layers({"r"})), false);
    city.Reader().AppendUserPart(good);
    for (const std::string bad : {"", "<kml><Document><Folder>", "<kml/>", "<html/>", "PK\x03\x04"}) {
        for (const char* name : {"bad.kml", "bad.kmz"}) {
            const std::wstring file = city.File(name, bad);
            EXPECT_EQ(city.Reader().RestoreUserPart(file, onRemove).result, OpenResult::Unreadable) << bad;
            EXPECT_EQ(city.Reader().AppendUserPart(file), OpenResult::Unreadable);
        }
    }
    const std::wstring foreign = city.File("foreign.kml", Layers({"f"}, "<mapName>Тверь</mapName>"));
    EXPECT_EQ(city.Reader().RestoreUserPart(foreign, onRemove).Complaint(), L"Файл был создан для города \"Тверь\".");
    EXPECT_THAT(NamesIn(document), ElementsAre(L"r", L"u1", L"u2"));
    EXPECT_EQ(removed, L"");
    document.FDistrustIndices = false;
    EXPECT_EQ(city.Reader().RestoreUserPart(city.File("b.kml", Layers({"b"})), onRemove).result, OpenResult::Done);
    EXPECT_THAT(NamesIn(document), ElementsAre(L"r", L"b"));
    EXPECT_EQ(removed, L"u1u2");
    EXPECT_TRUE(document.FDistrustIndices);

    std::filesystem::create_directory(city.folder / "taken.kml");
    EXPECT_FALSE(city.Writer().SaveUserPart(L"taken.kml"));
    EXPECT_FALSE(city.Writer().SaveUserPart(city.Path("absent/u.kmz")));
}

TEST(TUIDocument, LosesNothingToASavedFileThatIsTakenForABackup) {
    TestCity city;
    std::wstring removed;
    city.Reader().AppendUserPart(city.File("u.kml", Layers({"u1", "u2"})));
    ASSERT_TRUE(city.Writer().SaveObject(city.Path("u1.kmz"), city.document->Child(0)));
    const auto onRemove = [&](TUIObject& object) { removed += object.FName; };
    EXPECT_EQ(city.Reader().RestoreUserPart(city.Path("u1.kmz"), onRemove).result, OpenResult::Done);
    EXPECT_THAT(NamesIn(*city.document), ElementsAre(L"u1", L"u2", L"u1"));
    EXPECT_EQ(removed, L"");
}

TEST(TUIDocument, BlamesTheNetworkOnlyForWhatComesFromThere) {
    TestDrive drive;
    TestCity city;
    const auto complaintOf = [&](const std::wstring& location) {
        return city.Reader().OpenFile(location, false, {}).Complaint();
    };
    EXPECT_EQ(complaintOf(L"http://127.0.0.1:1/a.kml"), L"Не удалось подключиться к интернет");
    EXPECT_EQ(complaintOf(city.File("bad.kml", "<kml>")), L"Файл недоступен для чтения или испорчен.");
}

TEST(TUIDocument, TellsWhenAnObjectCannotBeSaved) {
    TestDrive drive;
    WindowThread thread;
    std::unique_ptr<TestCity> city;
    bool isSaved = true;
    thread.Run([&] {
        city = std::make_unique<TestCity>();
        auto& folder = city->document->Make<TUIFolder>();
        folder.Make<TUIFolder>();
        EXPECT_TRUE(city->Writer().SaveObject(L"own.kmz", folder));
        EXPECT_TRUE(city->Writer().SaveObject(L"own.kml", folder.Child(0))); // whose folder's style was in the other
    });
    EXPECT_THAT(TextOf(*city, "own.kml"), HasSubstr("<name>own.kml</name>"));
    thread.Start([&] { isSaved = city->Writer().SaveObject(city->Path("absent/a.kmz"), city->document->Child(0)); });
    const HWND message = GetForegroundWindow();
    EXPECT_EQ(GetWindowTextW(message), L"Ошибка сохранения");
    EXPECT_EQ(GetWindowTextW(GetDlgItem(message, kMessageBoxTextId)),
              L"Файл недоступен для записи. Запись отменена.\nПуть не найден.");
    drive.CloseWindow(message);
    EXPECT_FALSE(isSaved);
    thread.Run([&] { city = nullptr; });
}

TEST(TUIDocument, LendsEachParserToOneAlone) {
    TestCity city;
    auto& folder = city.document->Make<TUIFolder>();
    const auto parser = city.document->FParsers.Lend();
    parser->NewDocument(L"a.kmz");
    const auto root = parser->Root();
    EXPECT_TRUE(city.Writer().SaveObject(L"b.kmz", folder));
    city.document->FParsers.UseFolder(L"/elsewhere/");
    EXPECT_NE(city.document->FParsers.Lend(), parser);
    EXPECT_EQ(parser->Root(), root);
    EXPECT_EQ(parser->FileManager().baseFolder, city.Path(""));
}

TEST(TUIDocument, OpensFilesForItsCity) {
    using Result = OpenResult;
    const std::string region = "<mapName>САМАРСКАЯ ОБЛАСТЬ</mapName>";
    const std::tuple<const wchar_t*, std::string, Result, std::size_t> cases[] = {
        {L"Город", Layers({"a", "b"}), Result::Done, 2},
        {L"Город", Layers({"a"}, "<mapName>Город</mapName>"), Result::Done, 1},
        {L"Город", Layers({"a"}, region), Result::OtherCity, 0},
        {L"Самара", Layers({"a"}, region), Result::Done, 1},
        {L"Самарская область", Layers({"a"}, "<mapName>самара</mapName>"), Result::Done, 1},
        {L"Город", "<kml><Folder/><Placemark><Point><coordinates>1,2</coordinates></Point></Placemark></kml>",
         Result::Done, 2},
        {L"Город",
         "<kml><Document><Placemark><MultiGeometry><Point><coordinates>1,2</coordinates></Point><LinearRing/><Polygon/>"
         "<MultiGeometry><LineString><coordinates>1,2 3,4</coordinates></LineString></MultiGeometry></MultiGeometry>"
         "</Placemark><Placemark/><NetworkLink/></Document></kml>",
         Result::Done, 2},
        {L"Город", "<html/>", Result::Done, 0},
        {L"Город", "<kml", Result::Unreadable, 0},
    };
    for (const auto& [name, bytes, result, count] : cases) {
        TestCity city(name);
        std::vector<TUIObject*> added;
        const auto opened = city.Reader().OpenFile(city.File("a.kml", bytes), false,
                                                   [&](TUIObject& object) { added.push_back(&object); });
        EXPECT_EQ(opened.result, result) << bytes;
        EXPECT_EQ(added.size(), count) << bytes;
        EXPECT_TRUE(std::ranges::all_of(added, &TUIObject::FHideLabel)) << "unless the file says otherwise";
        EXPECT_EQ(opened.first, added.empty() ? nullptr : added.front());
        EXPECT_EQ(city.document->ChildCount(), count);
    }
    EXPECT_EQ(TestCity().Reader().OpenFile(L"/absent.kml", false, {}).result, Result::Unreadable);
}

TEST(TUIDocument, ShowsOffersUntilTheFirstThatIsOver) {
    const auto folder = [](const std::string& begin, const std::string& end) {
        return "<Folder><TimeSpan><begin>" + begin + "</begin><end>" + end + "</end></TimeSpan></Folder>";
    };
    TestCity city;
    const std::wstring file = city.File("a.kml", "<kml><Document><Folder/>" + folder("1", "900000") + folder("1", "2") +
                                                     "<Folder/></Document></kml>");
    city.Reader().OpenFile(file, true, {});
    EXPECT_EQ(city.document->ChildCount(), 2);
    EXPECT_TRUE(city.document->Child(1).FReadOnly);
    city.Reader().OpenFile(file, false, {});
    EXPECT_EQ(city.document->ChildCount(), 6);
}

TEST(TUIDocument, MayCloseWhileItOpensAFile) {
    TestCity city;
    int added = 0;
    const auto opened = city.Reader().OpenFile(city.File("a.kml", Layers({"a", "b"})), false, [&](TUIObject&) {
        ++added;
        city.document->Close();
    });
    EXPECT_EQ(added, 1);
    EXPECT_EQ(opened.first, nullptr);
}

TEST(TUIDocument, TakesOverTheNotesOfAnOlderVersion) {
    TestCity city;
    const std::wstring notes = city.File("a.mns", Platform::ToCp1251(L"n a:b:c:d:10:20:g:h:i:j:Вход: слева\r\n"
                                                                     L"n a:b:c:d:1x:20:g:h:i:j:text\n"
                                                                     L"n a:b:c:d:10:20:g:h:i:j:\n"
                                                                     L"a:b:c:d:10:20:g:h:i:j:text\n"
                                                                     L" ::::-10:20:::::-"));
    const TUIFolder& folder =
        city.Reader().AddMapNotesFolder(notes, MakePicture("picture"), L"defnote.png", city.Path("files/"));
    EXPECT_EQ(Testing::ReadBytes(city.folder / "files/defnote.png"), "picture");
    EXPECT_TRUE(folder.FSpecial);
    EXPECT_THAT(NamesIn(folder), ElementsAre(L"Заметка 1", L"2", L"3", L"4", L"Заметка 5"));
    const auto& first = dynamic_cast<TUIPoint&>(folder.Child(0));
    EXPECT_EQ(first.FDescription, L"Вход: слева");
    EXPECT_EQ(first.FPoints, std::vector{TMapPointRec(10, 20)});
    EXPECT_EQ(dynamic_cast<TUIPoint&>(folder.Child(4)).FPoints, std::vector{TMapPointRec(-10, 20)});
    EXPECT_EQ(city.Reader().AddMapNotesFolder(L"/absent", nullptr, L"", L"").ChildCount(), 0);
}

} // namespace
