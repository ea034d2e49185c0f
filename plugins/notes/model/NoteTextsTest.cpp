#include "plugins/notes/model/NoteTexts.h"

#include "plugins/notes/model/TextConversions.h"

#include <gtest/gtest.h>

namespace {

using namespace LumoNotes;

TEST(NoteTexts, EscapeAndUnescapeHtml) {
    EXPECT_EQ(EscapeHtml(L"& <b>\r\n\"&lt;\""), L"&amp; &lt;b&gt;<br/>&quot;&amp;lt;&quot;");
    for (const std::wstring text : {L"", L"a & b", L"&lt;<br/>\n\n\"&amp;quot;\"", L"&amp;lt;", L"ёлка <3"})
        EXPECT_EQ(UnescapeHtml(EscapeHtml(text)), text);

    std::wstring text = L"aaab";
    ReplaceAllText(text, L"a", L"aa");
    EXPECT_EQ(text, L"aaaaaab");
}

TEST(NoteTexts, CountNotesInRussian) {
    const std::pair<int, std::wstring> counts[] = {
        {1, L"1 заметка"},   {21, L"21 заметка"}, {101, L"101 заметка"}, {2, L"2 заметки"},   {4, L"4 заметки"},
        {22, L"22 заметки"}, {0, L"0 заметок"},   {5, L"5 заметок"},     {11, L"11 заметок"}, {14, L"14 заметок"},
        {20, L"20 заметок"}, {19, L"19 заметок"}, {112, L"112 заметок"}, {-1, L"-1 заметок"}};
    for (const auto& [count, text] : counts)
        EXPECT_EQ(NotesCountText(count), text);
    EXPECT_EQ(NotesCountText(3, true), L"3&nbsp;заметки");
}

TEST(NoteTexts, MatchInAnyCase) {
    EXPECT_EQ(ToUpperForMatch(L"ёЁ азАЗ az[`{ 7"), L"ЁЁ АЗАЗ AZ[`{ 7");
}

TEST(TextConversions, TakeWellFormedTextsOnly) {
    const std::pair<std::wstring, std::string> same[] = {
        {L"", ""},
        {L"\x7F\x80\x7FF\x800\xFFFF", "\x7F\xC2\x80\xDF\xBF\xE0\xA0\x80\xEF\xBF\xBF"},
        {L"\xD83D\xDE00!", "\xF0\x9F\x98\x80!"},
        {L"\xDBFF\xDFFF", "\xF4\x8F\xBF\xBF"},
        {L"a\xDE00z", "a\xED\xB8\x80z"}};
    for (const auto& [wide, bytes] : same) {
        EXPECT_EQ(Utf16ToUtf8(wide), bytes);
        EXPECT_EQ(Utf8ToUtf16(bytes), wide);
    }
    EXPECT_EQ(Utf8ToUtf16("\xC1\xA1"), L"a");
    for (const std::wstring broken : {L"a\xD83D", L"\xD83Dz", L"\xD83D\xD83D\xDE00"})
        EXPECT_EQ(Utf16ToUtf8(broken), "");
    for (const std::string broken :
         {"a\x80", "a\xD0", "a\xE2\x82", "\xE2\x28\xA1", "\xF4\x90\x80\x80", "\xF8\x88\x80\x80\x80"})
        EXPECT_EQ(Utf8ToUtf16(broken), L"");
}

} // namespace
