#include "plugins/notes/model/NotesFile.h"

#include "plugins/notes/model/testing/CityIssue.h"
#include "testing/FreshProcess.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

using namespace LumoNotes;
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
        const std::string text = Saved("town.xml");
        for (const char* part : {"<Groups a=\"1\"", "<Note format=\"2\"", "<font>b", "<photo>c", "[x]", "[y]"})
            EXPECT_THAT(text, HasSubstr(part));
        EXPECT_THAT(text, Not(HasSubstr("<photo>e")));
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
        EXPECT_THAT(file.Load().notes, UnorderedElementsAre(Note(1001, L"a\nb")));
        EXPECT_FALSE(std::filesystem::exists(Testing::ScratchFolder() / kFolder / "town.Город.xml"));
    });
}

} // namespace
