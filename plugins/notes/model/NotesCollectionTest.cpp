#include "plugins/notes/model/NotesCollection.h"

#include "plugins/notes/model/NoteTexts.h"
#include "plugins/notes/model/testing/CityIssue.h"

#include <gtest/gtest.h>

namespace {

using namespace LumoNotes;

TEST(NotesCollection, MergesImportedNotes) {
    NotesCollection notes = NotesOf(3);
    notes.Put(1, Note(1001, L"a"));
    notes.Put(2, {});
    EXPECT_EQ(notes.Count(), 1);

    const std::vector<CollectionElement> imported{Note(1001, L"b"), Note(1002, L"c"), Note(1009, L"d")};
    EXPECT_EQ(notes.LoadKeep(imported), 2); // the last one's organisation has closed
    EXPECT_EQ(notes.Find(1)->GetText(), L"a");
    EXPECT_EQ(notes.FindById(1009)->GetText(), L"d");
    EXPECT_EQ(notes.LoadKeep({Note(1001, L"b"), Note(1009, L"e")}), 0);
    EXPECT_EQ(notes.FindById(1009)->GetText(), L"d");
    EXPECT_EQ(notes.LoadOverwrite({Note(1001, L"b"), Note(1009, L"e")}), 2);
    EXPECT_EQ(notes.Find(1)->GetText(), L"b");
    EXPECT_EQ(notes.FindById(1009)->GetText(), L"e");
    EXPECT_EQ(notes.Count(), 3);
}

TEST(NotesCollection, TellsFiltersWhereToGoOn) {
    NotesCollection notes = NotesOf(20);
    EXPECT_EQ(notes.CategorySkipCount(1, 0), -1);
    notes.Put(5, Note(1005, L"Ёлка", {2}));
    notes.Put(9, Note(1009, L"", {1}));

    const std::pair<int, int> byCategory[] = {{1, 4}, {5, 0}, {6, 3}, {9, -1}, {10, -1}};
    for (const auto& [row, skip] : byCategory)
        EXPECT_EQ(notes.CategorySkipCount(row, 2), skip) << row;
    EXPECT_EQ(notes.TextSkipCount(5, ToUpperForMatch(L"ёлк")), 0);
    EXPECT_EQ(notes.TextSkipCount(5, L"X"), 4);
    EXPECT_EQ(notes.TextSkipCount(9, L""), 0);
}

} // namespace
