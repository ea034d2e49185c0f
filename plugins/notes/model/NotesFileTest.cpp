#include "plugins/notes/model/NotesFile.h"

#include "plugins/notes/model/testing/CityIssue.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

#include <deque>
#include <random>

using namespace LumoNotes;
using namespace std::string_literals;
using testing::HasSubstr;
using testing::Not;
using testing::UnorderedElementsAre;

namespace {

constexpr const char* kFolder = ".config/Vesk/DirNotes/";

NotesFile FileOf(const std::wstring& city) {
    return {L"/cities/town.jqdat", city, [](const std::wstring&) {}};
}

std::string Saved(const std::string& name) {
    return Testing::ReadBytes(Testing::ScratchFolder() / kFolder / name);
}

void Write(const std::string& name, const std::string& city, const std::string& rest) {
    Testing::WriteScratchFile(kFolder + name, "<DirectoryNotes><MapName>" + city + "</MapName>" + rest);
}

TEST(NotesFile, KeepsWhatNewerVersionsHavePutThere) {
    Testing::InFreshProcess([] {
        Write("town.xml", "Город",
              "<Groups a='1'/><Note format='2'><id>1001</id><comment><text>a</text><font>b</font></comment></Note>"
              "<Note><id>1002</id><photo>c</photo></Note><Note><id>1003</id><comment><text>d</text></comment>"
              "<photo>e</photo></Note></DirectoryNotes>");
        NotesFile one = FileOf(L"Город"), two = FileOf(L"Город");
        const NotesContent loaded = one.Load();
        two.Load();
        EXPECT_THAT(loaded.notes, UnorderedElementsAre(Note(1001, L"a"), Note(1003, L"d")));
        EXPECT_FALSE(one.Save({{Note(1001, L"x")}, loaded.categories}));
        EXPECT_FALSE(two.Save({{Note(1001, L"a"), Note(1003, L"d"), Note(1004, L"y")}, loaded.categories}));
        std::string text = Saved("town.xml");
        text.replace(text.find("<font>b"), 7, "<font>f"); // while both are open
        Testing::WriteScratchFile(kFolder + "town.xml"s, text);
        EXPECT_FALSE(two.Save({{Note(1001, L"a"), Note(1004, L"y")}, loaded.categories}));
        text = Saved("town.xml");
        for (const char* part : {"<Groups a=\"1\"", "<Note format=\"2\"", "<font>f", "<photo>c", "[x]", "[y]"})
            EXPECT_THAT(text, HasSubstr(part));
        EXPECT_THAT(text, Not(HasSubstr("<photo>e")));
    });
}

TEST(NotesFile, LeavesTextsWithoutAnOrganisationWhereTheyAre) {
    Testing::InFreshProcess([] {
        Write("town.xml", "Город",
              "<Note><comment><text>a</text></comment></Note><Note><comment><text>b</text></comment></Note>"
              "</DirectoryNotes>");
        NotesFile file = FileOf(L"Город");
        NotesCollection notes = NotesOf(1);
        EXPECT_EQ(notes.LoadReplace(file.Load().notes), 0);
        EXPECT_FALSE(file.Save({notes.Elements(), {}}));
        EXPECT_THAT(Saved("town.xml"), AllOf(HasSubstr("<text>a<"), HasSubstr("<text>b<")));
    });
}

TEST(NotesFile, IsFoundBesideADamagedOneOfAnotherCity) {
    Testing::InFreshProcess([] {
        Write("town.xml", "Другой", "<Note>");
        Write("town.Город.xml", "Город",
              "<Note><id>1001</id><comment><text>a</text></comment></Note></DirectoryNotes>");
        EXPECT_THAT(FileOf(L"Город").Load().notes, UnorderedElementsAre(Note(1001, L"a")));
        EXPECT_THAT(FileOf(L"Третий").Load().notes, UnorderedElementsAre());
        EXPECT_THAT(Saved("town.xml"), HasSubstr("Другой"));
        FileOf(L"Другой").Load();
        EXPECT_THAT(Saved("town.xml.bad"), HasSubstr("Другой"));
    });
}

TEST(NotesFile, StaysInItsFolderWhateverTheCityIsCalled) {
    Testing::InFreshProcess([] {
        Write("town.xml", "Другой", "</DirectoryNotes>");
        EXPECT_FALSE(FileOf(L"Яр\\..\\..\\evil").Save({{Note(1001, L"a")}, {}}));
        EXPECT_THAT(Saved("town.Яр_.._.._evil.xml"), HasSubstr("1001"));
        EXPECT_THAT(FileOf(L"Яр\\..\\..\\evil").Load().notes, UnorderedElementsAre(Note(1001, L"a")));
    });
}

TEST(NotesFile, JoinsNotesOfOneOrganisation) {
    Testing::InFreshProcess([] {
        const auto text = [](const char* note) {
            return "<Note><id>1001</id><comment><text>" + std::string(note) +
                   "</text></comment></Note></DirectoryNotes>";
        };
        Write("town.xml", "Город", text("a"));
        Write("town.Город.xml", "Город", text("b"));
        NotesFile file = FileOf(L"Город");
        EXPECT_THAT(file.Load().notes, UnorderedElementsAre(Note(1001, L"a\n \nb")));
        EXPECT_FALSE(std::filesystem::exists(Testing::ScratchFolder() / kFolder / "town.Город.xml"));
    });
}

/// Three windows add, change and delete notes, while older copies of their file come back, and an older version writes
/// it.
TEST(NotesFile, HasEachNoteOnceWhateverComesBack) {
    Testing::InFreshProcess([] {
        struct Window {
            NotesFile file = FileOf(L"Город");
            std::vector<CollectionElement> notes = file.Load().notes;
        };
        const std::filesystem::path path = Testing::ScratchFolder() / kFolder / "town.xml";
        for (unsigned seed = 0; seed < 20; ++seed) {
            std::filesystem::remove(path);
            std::mt19937 random(seed);
            const auto choose = [&](std::size_t count) { return random() % count; };
            std::deque<Window> windows;
            std::vector<std::string> copies;
            std::map<int, std::wstring> last;
            for (int step = 0; step < 40; ++step) {
                if (windows.size() < 3 && !choose(2))
                    windows.emplace_back();
                if (windows.empty())
                    continue;
                auto& [file, notes] = windows[choose(windows.size())];
                const std::size_t place = choose(notes.size() + 2);
                if (place >= notes.size())
                    notes.push_back(Note(1000 + step, L""));
                CollectionElement& note = notes[std::min(place, notes.size() - 1)];
                if (choose(4)) {
                    note.SetText(last[note.GetId()] = L'<' + std::to_wstring(step) + L'>');
                } else {
                    last.erase(note.GetId());
                    notes.erase(notes.begin() + (&note - notes.data()));
                }
                ASSERT_FALSE(file.Save({notes, {}}));
                const std::string bytes = Testing::ReadBytes(path);
                copies.push_back(bytes);
                if (!choose(4))
                    Testing::WriteScratchFile(kFolder + "town.xml"s, copies[choose(copies.size())]);
                else if (!choose(4))
                    Testing::WriteScratchFile(kFolder + "town.xml"s, bytes.substr(0, bytes.find("<!--")));
            }
            for (Window& window : windows)
                ASSERT_FALSE(window.file.Save({window.notes, {}}));
            std::map<int, std::wstring> saved;
            for (const CollectionElement& note : Window().notes)
                EXPECT_TRUE(saved.emplace(note.GetId(), note.GetText()).second) << seed;
            for (const auto& [id, text] : last)
                EXPECT_NE(saved[id].find(text), text.npos) << seed << ' ' << id;
        }
    });
}

} // namespace
