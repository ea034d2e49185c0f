#include "plugins/layers/frame/LayerStorage.h"

#include "platform/windows/Input.h"
#include "platform/windows/TestDrive.h"
#include "plugins/layers/document/testing/TestDocument.h"
#include "plugins/layers/kml/TextValues.h"
#include "plugins/layers/testing/Pixel.h"
#include "plugins/layers/tree/Places.h"

#include <gmock/gmock.h>

#include <bitset>
#include <fstream>

using namespace LumoLayer;
using testing::_;
using testing::ElementsAre;
using testing::EndsWith;
using testing::UnorderedElementsAre;

namespace {

class LayerStorages : public testing::Test {
protected:
    /// A page with only the tree.
    struct Page {
        explicit Page(TLayerSession& session)
            : window(
                  [](HWND handle, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
                      if (message == WM_APP)
                          PostMessageW(FindWindowW(nullptr, L"Дополнительные слои"), WM_COMMAND, IDCANCEL, 0);
                      return DefWindowProcW(handle, message, wParam, lParam);
                  },
                  {.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 300, 300}}),
              tree(session, window.Handle(), {[] {}, [] {}, [](POINT) {}}), storage(session, tree) {}

        CallbackWindow window;
        TLayerTree tree;
        LayerStorage storage;
    };

    void SetUp() override { Prepare(session, city); }

    static void Prepare(TLayerSession& session, const TestCity& city) {
        session.Document = city.document;
        session.UserFolder = city.Path("");
        session.ReleaseFolder = city.Path("velm/");
        session.ClearMapHighlights = session.UpdateTimePanel = [] {};
    }

    void Open(bool isStopped) {
        session.Loading = true;
        thread.Run([&] { page.emplace(session); });
        if (isStopped)
            PostMessageW(page->window.Handle(), WM_APP, 0, 0); // for the loop that runs while the file is read
        thread.Start([&] { page->storage.LoadAtStart(); });
        if (isStopped)
            drive.TapKey(VK_RETURN);
    }
    void Close() {
        thread.Run([&] {
            page->storage.Save();
            page->tree.Clear();
            city.document->RemoveBothParts();
            page.reset();
        });
    }
    std::vector<std::wstring> Names() const {
        std::vector<std::wstring> names;
        for (int i = 0; i < city.document->ChildCount(); ++i)
            names.push_back(city.document->Child(i).FName);
        return names;
    }
    /// The folder "Старое" comes back beside what is made after its loading was stopped.
    void AddAfterTheStop() {
        thread.Run([&] {
            city.document->Make<TUIFolder>().FName = L"Новое";
            page->storage.Changed();
        });
        drive.Advance(3'000);
        Close();
        Open(false);
        EXPECT_THAT(Names(), UnorderedElementsAre(L"Старое", L"Новое"));
        Close();
    }

    TestDrive drive;
    WindowThread thread;
    TestCity city;
    TLayerSession session{.View = city.view, .Map = city.map};
    std::optional<Page> page;
};

/// As a full disk does, but for a single file.
class NoRoom {
public:
    explicit NoRoom(std::string file) : m_drafts(std::move(file) + ".vesk-new") {
        ForEach([](const std::string& draft) { std::filesystem::create_directories(draft); });
    }
    ~NoRoom() {
        ForEach([](const std::string& draft) { std::filesystem::remove(draft); });
    }

private:
    void ForEach(void (*act)(const std::string&)) const {
        act(m_drafts);
        for (int i = 1; i <= 100; ++i)
            act(m_drafts + std::to_string(i));
    }
    const std::string m_drafts;
};

TEST_F(LayerStorages, WhatMovesFromPartToPartIsAlwaysInOne) {
    const std::string name = Platform::ToUtf8(city.view.GetBaseFileName()) + ".kml";
    const std::string user = Platform::ToUtf8(session.UserFolder) + name;
    const std::string release = Platform::ToUtf8(session.ReleaseFolder) + name;
    std::filesystem::create_directories(city.folder / "velm");
    const auto write = [](const std::string& file, const std::string& folder, bool hasMark) {
        std::ofstream(file) << "<kml><Document><mapName>Город</mapName><Folder uid='1'><name>" << folder << "</name>"
                            << (hasMark ? "<Placemark uid='2'><name>Дача</name><Point><coordinates>5,6</coordinates>"
                                          "</Point></Placemark>"
                                        : "")
                            << "</Folder></Document></kml>";
    };
    const auto folder = [&](int index) -> TUIFolder& { return dynamic_cast<TUIFolder&>(city.document->Child(index)); };
    /// In the release's folder, in the user's, and beside them.
    const auto marks = [&] {
        return std::array{folder(0).ChildCount(), folder(1).ChildCount(), city.document->ChildCount() - 2};
    };
    using Marks = std::array<int, 3>;
    struct Case {
        bool isToRelease;
        const std::string& full;
        Marks left;
    };
    for (const auto& [isToRelease, full, left] : {Case{true, release, {0, 0, 1}},
                                                  {true, user, {0, 1, 0}},
                                                  {false, release, {0, 1, 0}},
                                                  {false, user, {1, 0, 0}}}) {
        SCOPED_TRACE(full + (isToRelease ? " to release" : " to user"));
        write(user, "Мои", isToRelease);
        write(release, "Чужие", !isToRelease);
        Open(false);
        std::string userThen, releaseThen;
        {
            const NoRoom noRoom(full);
            thread.Run([&] {
                MoveObjects({folder(!isToRelease), nullptr}, std::array{&folder(isToRelease).Child(0)});
                page->storage.Changed();
            });
            drive.Advance(3'000);
            drive.TapKey(VK_RETURN); // the message
            userThen = Testing::ReadBytes(user);
            releaseThen = Testing::ReadBytes(release);
        }
        Close();
        const std::string releaseLater = Testing::ReadBytes(release);
        const auto openWith = [&](const std::string& userFile, const std::string& releaseFile) {
            std::ofstream(user) << userFile;
            std::ofstream(release) << releaseFile;
            Open(false);
            const Marks found = marks();
            Close();
            return found;
        };
        const Marks moved{isToRelease, !isToRelease, 0};
        Open(false);
        EXPECT_EQ(marks(), moved);
        Close();
        EXPECT_EQ(openWith(userThen, releaseThen), left) << "killed then";
        if (full == release) {
            EXPECT_EQ(openWith(userThen, releaseLater), moved) << "killed between the two files";
        }
    }

    write(user, "Мои", true);
    write(release, "Чужие", true);
    Open(false);
    EXPECT_EQ(marks(), Marks({1, 1, 0})) << "the user has copied the file";
    Close();
}

/// With its icon, and the names of its folders.
std::wstring Describe(const TUIObject& object) {
    const auto* const point = dynamic_cast<const TUIPoint*>(&object);
    const std::wstring own = object.FName + (point ? L' ' + std::wstring(WithoutNumber(point->FIconName.Get())) : L"");
    return object.FParent->FParent ? Describe(*object.FParent) + L'/' + own : own;
}

void ListMarks(const TUIFolder& folder, std::vector<std::wstring>& marks) {
    for (int i = 0; i < folder.ChildCount(); ++i)
        if (const auto* const inner = dynamic_cast<const TUIFolder*>(&folder.Child(i)))
            ListMarks(*inner, marks);
        else
            marks.push_back(Describe(folder.Child(i)));
}

TEST_F(LayerStorages, WhatOneWindowChangesAndAnotherMovesIsThereOnce) {
    TestCity otherCity;
    TLayerSession otherSession{.View = otherCity.view, .Map = otherCity.map};
    Prepare(otherSession, otherCity);
    const std::string name = Platform::ToUtf8(city.view.GetBaseFileName()) + ".kml";
    const auto write = [&](const std::string& part, const std::string& objects) {
        std::ofstream(city.folder / (part + name)) << "<kml><Document><mapName>Город</mapName><Style "
                                                      "id='dot'><IconStyle><Icon><href>files/dot.png</href></Icon>"
                                                      "</IconStyle></Style><Style id='notes'><IconStyle><Icon><href>"
                                                      "files/dot.png</href></Icon></IconStyle><ListStyle><special>1"
                                                      "</special></ListStyle></Style>"
                                                   << objects << "</Document></kml>";
        Testing::WriteScratchFile("document/" + part + "files/dot.png", kPixel);
    };
    const std::string group = "<refresh><Link><href>/absent.kml</href></Link></refresh>";
    const std::string marks =
        "<Placemark uid='2'><name>Дача</name><styleUrl>#dot</styleUrl><Point><coordinates>5,6</coordinates></Point>"
        "</Placemark><Placemark uid='3'><name>Дом</name><styleUrl>#dot</styleUrl><Point><coordinates>5,7</coordinates>"
        "</Point></Placemark>";
    const auto folderIn = [](const TestCity& where, int index) -> TUIFolder& {
        return dynamic_cast<TUIFolder&>(where.document->Child(index));
    };
    for (unsigned bits = 0; bits < 48; ++bits) {
        const std::bitset<6> all(bits);
        const bool isToRelease = all[0], movesFolder = all[1], movesFirst = all[2], closesEarly = all[3],
                   isDisputed = all[4], isGroup = all[5];
        SCOPED_TRACE(all);
        std::filesystem::create_directories(city.folder / "velm");
        const std::string full = "<Folder uid='1'><name>Было</name><styleUrl>#notes</styleUrl><Folder "
                                 "uid='4'><name>Сад</name><styleUrl>#notes</styleUrl>" +
                                 (isGroup ? group : "") + marks + "</Folder></Folder>";
        const std::string empty = "<Folder uid='5'><name>Стало</name><styleUrl>#dot</styleUrl></Folder>";
        write("", isToRelease ? full : empty);
        write("velm/", isToRelease ? empty : full);
        Open(false);
        page->storage.Changed(); // so that both windows read the program's own form
        Close();
        Open(false);
        std::optional<Page> otherPage;
        thread.Run([&] {
            otherPage.emplace(otherSession);
            otherPage->storage.LoadAtStart();
        });
        const auto change = [&] {
            TUIProxy mark(dynamic_cast<TUIFolder&>(folderIn(city, isToRelease).Child(0)).Child(0));
            mark.FName = L"Баня";
            mark.FIcon = MakePicture(kPixel);
            mark.FIconName = L"sauna.png";
            mark.Commit();
            page->storage.Changed();
        };
        const auto move = [&] {
            auto& garden = dynamic_cast<TUIFolder&>(folderIn(otherCity, isToRelease).Child(0));
            TUIObject* const moved = movesFolder ? &garden : &garden.Child(0);
            if (isDisputed) {
                TUIProxy mark(garden.Child(0));
                mark.FName = L"Изба";
                mark.Commit();
            }
            MoveObjects({folderIn(otherCity, !isToRelease), nullptr}, std::array{moved});
            otherPage->storage.Changed();
        };
        for (const bool isMove : {movesFirst, !movesFirst}) {
            thread.Run([&] { isMove ? move() : change(); });
            drive.Advance(3'000);
            if (closesEarly && !isMove)
                Close();
        }
        thread.Run([&] {
            otherPage->storage.Save();
            otherPage->tree.Clear();
            otherCity.document->RemoveBothParts();
            otherPage.reset();
            otherSession.Loading = true;
        });
        if (page)
            Close();
        Open(false);
        std::vector<std::wstring> found;
        ListMarks(*city.document, found);
        const std::wstring place = movesFolder ? L"Стало/Сад/" : L"Стало/";
        const std::wstring house = (movesFolder ? place : L"Было/Сад/") + L"Дом dot.png";
        if (isDisputed)
            EXPECT_THAT(found, UnorderedElementsAre(place + L"Изба dot.png", EndsWith(L"/Баня sauna.png"), house));
        else
            EXPECT_THAT(found, UnorderedElementsAre(place + L"Баня sauna.png", house));
        Close();
    }
}

TEST_F(LayerStorages, AnOlderCopyOfTheFileOverwritesNothingThatHasMoved) {
    const std::string name = Platform::ToUtf8(city.view.GetBaseFileName()) + ".kml";
    const std::filesystem::path user = city.folder / name;
    std::filesystem::create_directories(city.folder / "velm");
    const std::string start = "<kml><Document><mapName>Город</mapName><Folder uid='";
    std::ofstream(user) << start
                        << "1'><name>Мои</name><Placemark uid='2'><name>Дача</name><Point><coordinates>5,6"
                           "</coordinates></Point></Placemark></Folder></Document></kml>";
    std::ofstream(city.folder / "velm" / name) << start << "5'><name>Чужие</name></Folder></Document></kml>";
    const auto folder = [&](int index) -> TUIFolder& { return dynamic_cast<TUIFolder&>(city.document->Child(index)); };
    std::string copy;
    for (const wchar_t* const text : {L"Баня", L"Изба"}) {
        copy = Testing::ReadBytes(user);
        Open(false);
        thread.Run([&] {
            TUIProxy mark(folder(1).Child(0));
            mark.FName = text;
            mark.Commit();
            page->storage.Changed();
        });
        Close();
    }
    Open(false);
    thread.Run([&] {
        MoveObjects({folder(0), nullptr}, std::array{&folder(1).Child(0)});
        page->storage.Changed();
    });
    Close();
    std::ofstream(user) << copy;
    Open(false);
    std::vector<std::wstring> found;
    ListMarks(*city.document, found);
    EXPECT_THAT(found, UnorderedElementsAre(testing::StartsWith(L"Чужие/Изба"), testing::StartsWith(L"Мои/Баня")));
    Close();
}

TEST_F(LayerStorages, WhoStopsTheLoadingWorksOnAndLosesNothing) {
    const std::string path = Platform::ToUtf8(session.UserFolder + city.view.GetBaseFileName() + L".kml");
    const std::string kml = "<kml><Document><mapName>Город</mapName><Folder><name>Старое</name><description>" +
                            std::string(8 << 20, 'x') + "</description></Folder></Document></kml>";
    std::ofstream(path) << kml;

    // On a busy machine the file may be read before the stop comes.
    for (Open(true); !Names().empty(); Open(true))
        Close();
    EXPECT_FALSE(session.Loading);
    AddAfterTheStop();
    Open(false);
    EXPECT_THAT(Names(), UnorderedElementsAre(L"Старое", L"Новое"));
    Close();
}

TEST_F(LayerStorages, WhoStopsTheLoadingOfAnotherCopysLayersGetsThemLater) {
    city.hostView->path = L"/Старый.jqdat";
    std::ofstream(city.folder / "Город.kml")
        << "<kml><Document><mapName>Город</mapName><Folder><name>Старое</name><description>" +
               std::string(8 << 20, 'x') + "</description></Folder></Document></kml><!--descent 1 2 3-->\r\n";
    for (Open(true); !Names().empty(); Open(true)) {
        Close();
        std::filesystem::remove(city.folder / "Старый.kml");
    }
    AddAfterTheStop();
    EXPECT_TRUE(std::filesystem::exists(city.folder / "Город.kml"));
}

TEST_F(LayerStorages, CopiesOfACityTakeNothingFromEachOther) {
    std::set<std::wstring> pictures;
    const auto openAndAdd = [&](const wchar_t* cityFile, const wchar_t* added) {
        city.hostView->path = cityFile;
        Open(false);
        const std::vector<std::wstring> names = Names();
        thread.Run([&] {
            if (names.size() == 1)
                city.document->Make<TUIGroup>().FName = L"Радар";
            pictures.insert(dynamic_cast<TUIGroup&>(city.document->Child(1)).PictureFolder());
            city.document->Make<TUIFolder>().FName = added;
            page->storage.Changed();
        });
        Close();
        return names;
    };
    EXPECT_THAT(openAndAdd(L"/Город.jqdat", L"а"), ElementsAre(L"Заметки на карте"));
    EXPECT_THAT(openAndAdd(L"/Старый.jqdat", L"б"), ElementsAre(_, L"Радар", L"а"));
    EXPECT_THAT(openAndAdd(L"/Город.jqdat", L"в"), ElementsAre(_, L"Радар", L"а"));
    EXPECT_THAT(openAndAdd(L"/Старый.jqdat", L"г"), ElementsAre(_, L"Радар", L"а", L"б"));
    EXPECT_TRUE(std::filesystem::exists(city.folder / "velm/Город.kml"));
    EXPECT_THAT(openAndAdd(L"/Город.jqdat", L"д"), ElementsAre(_, L"Радар", L"а", L"в"));
    EXPECT_EQ(pictures.size(), 2u); // one folder for each
}

} // namespace
